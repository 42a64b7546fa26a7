import { clockTypes, same } from '@contract'
import { failing } from '@/common/feedback'
import { dataOf } from '@/common/request'
import type { ClockReader } from '@/features/technicians/clockReader'
import { clockOperations, senders, type Outcome, type Wording } from '@/features/technicians/clockOperations'
import { emit, useSubmitLock } from '@/frame'
import { useLive } from '@/store/live'
import { ownClockOf, type OwnClock } from './clock'
import { getStaffInfo } from './requests'
import { useOwnState } from './state'

const current = async () => ownClockOf(await dataOf(getStaffInfo()))

/** Technicians read their own state, which shows the last of their clocks: not everybody may read rooms. */
const ownReader: ClockReader = {
  async read({ id }) {
    const now = await current()
    return now && same(now.id, id) ? { ...now, addClockList: [] } : undefined
  },
  async isExtended({ id }) {
    const now = await current()
    return !!now && !same(now.id, id) && same(now.clockType, clockTypes.added)
  },
  async isInRoom({ id }, roomCode) {
    const now = await current()
    return !!now && same(now.id, id) && same(now.roomCode, roomCode)
  },
}

export const ownOperations = (clock: OwnClock) => clockOperations(clock, senders.ownClock, ownReader)

/** The own clock's pages tell a success and a failure for this long. */
export const briefly = { duration: 1500, doneFor: 1500 }

export const failingBriefly = (words: string): Wording => ({ ...briefly, ...failing(words) })

/** The voice clips of a success. */
export const prompts = { reported: 1, added: 2, ended: 3 }

/** What follows an operation. */
export interface Sequel {
  /** The voice prompt of a success. */
  prompt?: number
  /** A refusal, too, closes the page. */
  oneTry?: boolean
}

/**
 * The submit of an operation's page; `send` answers nothing where the form isn't ready. The page stays for what can be
 * corrected or tried again. Whatever came of it, the own state is read again: a reply may have got lost.
 */
export function useSubmit(send: () => Promise<Outcome | void>, close: () => void, sequel: Sequel = {}) {
  return useSubmitLock(async () => {
    const outcome = await send()
    if (!outcome) return false
    if (outcome === 'done') {
      emit('FreshHome')
      if (sequel.prompt) useLive().audioPlaybackIndex = sequel.prompt
    } else void useOwnState().reloadQuietly()

    const stays = outcome === 'failed' || (outcome === 'refused' && !sequel.oneTry)
    if (!stays) close()
    return !stays
  })
}
