import { clockTypes, same } from '@contract'
import { watch } from 'vue'
import { failing } from '@/common/feedback'
import { soon } from '@/common/looks'
import { dataOf } from '@/common/request'
import type { ClockReader } from '@/features/technicians/clockReader'
import { clockOperations, senders, type Outcome, type Wording } from '@/features/technicians/clockOperations'
import { emit, useSubmitLock } from '@/frame'
import { ownClockOf, type OwnClock } from './clock'
import { getStaffInfo } from './requests'
import { useOwnState } from './state'

const readOwnClock = async () => ownClockOf(await dataOf(getStaffInfo()))

/**
 * Looks for a clock in the technician's own state, because not every technician may read rooms. That state holds only
 * the latest of their clocks.
 */
const ownReader: ClockReader = {
  async read({ id }) {
    const now = await readOwnClock()
    return now && same(now.id, id) ? { ...now, addClockList: [] } : undefined
  },
  async isExtended({ id }) {
    const now = await readOwnClock()
    return !!now && !same(now.id, id) && same(now.clockType, clockTypes.added)
  },
  async isInRoom({ id }, roomCode) {
    const now = await readOwnClock()
    return !!now && same(now.id, id) && same(now.roomCode, roomCode)
  },
}

export const ownOperations = (clock: OwnClock) => clockOperations(clock, senders.ownClock, ownReader)

/** On the pages of the own clock, toasts stay for a shorter time than elsewhere. */
export const briefly = { duration: 1500, doneFor: 1500 }

export const failingBriefly = (words: string): Wording => ({ ...briefly, ...failing(words) })

/** The voice clips of a success. */
export const prompts = { reported: 1, added: 2, ended: 3 }

/** What follows an operation. */
export interface Sequel {
  /** The voice prompt of a success. */
  prompt?: number
  /** The page closes after a refusal, too. */
  oneTry?: boolean
}

/** A load of the own state that hangs for so many milliseconds holds up no submit. */
const PATIENCE = 5000

/** Settles once the own state has been read again after the last operation. */
let known = Promise.resolve()
export const untilKnown = () => soon(known, PATIENCE)

/**
 * The submit of an operation's page. `send` returns nothing if the form isn't complete yet. The page stays open if the
 * user can correct something or try again. Even after a failure the own state is read anew: maybe only the reply got
 * lost.
 */
export function useSubmit(send: () => Promise<Outcome | void>, close: () => void, sequel: Sequel = {}) {
  const own = useOwnState()
  return useSubmitLock(async () => {
    // On a slow line, what the technician did a moment ago isn't known here yet, and their clock would count as changed.
    await untilKnown()
    const outcome = await send()
    if (!outcome) return false
    if (outcome === 'done') {
      emit('FreshHome')
      if (sequel.prompt) emit('audioPlaybackIndex', sequel.prompt)
    } else void own.reloadQuietly()
    known = new Promise((done) => watch(own.state.loading, () => done(), { once: true }))

    const stays = outcome === 'failed' || (outcome === 'refused' && !sequel.oneTry)
    if (!stays) close()
    return !stays
  })
}
