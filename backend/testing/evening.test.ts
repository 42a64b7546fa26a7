/*
 * Plays random evenings in three stores and checks the state after every move. The loop advances
 * the clock, announces what the passing of time changed, makes one move and runs the checks.
 * Refusals pass, while other errors get the step and the move's name in front of their message, so
 * that a failing seed can be followed.
 */
import { afterEach, expect, it, vi } from 'vitest'
import { MINUTE } from '../core/time'
import { tellWhatTimeChanged } from '../api/changes'
import { reportsAgree, watch } from './eveningChecks'
import { eveningIn } from './evening'
import { movesIn, passRefusal } from './eveningMoves'

// For a longer search: EVENINGS=10 MOVES=1000 npx vitest run backend/testing/evening
const EVENINGS = Number(process.env.EVENINGS ?? 1)
const MOVES = Number(process.env.MOVES ?? 100)
/** Long enough to reach the next business day of every store. */
const LENGTH = 14 * 60 * MINUTE

const evenings = [11, 12, 13].flatMap((storeId) =>
  Array.from({ length: EVENINGS }, (_, i) => ({ storeId, seed: i + 1 })),
)

afterEach(() => void vi.useRealTimers())

it.each(evenings)(
  'store $storeId, evening $seed: boards, bills and books agree whatever people do',
  { timeout: MOVES * 600 },
  async ({ storeId, seed }) => {
    // Only the date is faked, so real timers and awaits keep running.
    vi.useFakeTimers({ toFake: ['Date'] })
    const evening = eveningIn(storeId, seed)
    const { backend, random, time, tally } = evening
    const moves = movesIn(evening)
    const check = await watch(evening)

    for (let step = 1; step <= MOVES; step++) {
      const since = time.now()
      // With 100 moves a step takes between 1 second and 16.8 minutes, so an evening covers about
      // LENGTH in all.
      time.advance(random.int(1000, (2 * LENGTH) / MOVES))
      tellWhatTimeChanged(backend, since)
      const { name, move } = random.pick(moves)
      try {
        await move(evening).catch(passRefusal)
        await check()
        if (step % 50 === 0) await reportsAgree(evening)
      } catch (error) {
        if (error instanceof Error) error.message = `move ${step} (${name}): ${error.message}`
        throw error
      }
    }
    // An evening in which everything is refused would prove nothing.
    expect(tally.consumption).toBeGreaterThan(0)
  },
)
