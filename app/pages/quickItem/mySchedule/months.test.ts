/*
 * Pins how month steps and day lookup behave at the end of a long month, seen from 31 January.
 */
import { expect, it } from 'vitest'
import { monthsAround, sameDayIn } from './months'

it('offers every month once on a 31st, and chooses no day in a shorter one', () => {
  const now = Date.parse('2026-01-31T12:00+08:00')
  expect(monthsAround(now).join(' ')).toBe('2025-10 2025-11 2025-12 2026-01 2026-02 2026-03 2026-04')
  expect([sameDayIn('2026-03', now), sameDayIn('2026-04', now)]).toEqual(['2026-03-31', undefined])
})
