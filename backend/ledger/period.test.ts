import { describe, expect, it } from 'vitest'
import { businessDay, periodOf } from './period'

describe('periods', () => {
  const time = (text: string) => new Date(text).getTime()
  it.each([
    // A date stands for its business day, whichever names it comes under.
    [{ startTime: '2026-3-4', endTime: '2026-03-05' }, '06:00:30', '2026-03-04 06:00', '2026-03-06 06:00'],
    [{ timeStart: '2026-02-28', timeEnd: '2026-02-28' }, '00:00', '2026-02-28 00:00', '2026-03-01 00:00'],
    [
      { timeStart: '2026-03-04 10:00:00', timeEnd: '2026-03-05 09:59:59' },
      '06:00',
      '2026-03-04 10:00',
      '2026-03-05 10:00',
    ],
  ])('%o', (asked, setTime, from, to) => {
    expect(periodOf(asked, setTime)).toEqual({ from: time(from), to: time(to) })
  })
  it.each([{}, { startTime: '2026-03-05' }, { startTime: '2026-03-05', endTime: '2026-03-04' }])(
    'refuses %o',
    (asked) => expect(() => periodOf(asked, '06:00')).toThrow('统计时间有误'),
  )
  it('begins a business day in its very minute', () => {
    const [before, begin, end] = [
      time('2026-03-04 10:00'),
      time('2026-03-05 10:00'),
      time('2026-03-06 10:00'),
    ]
    expect(businessDay(begin - 1, '10:00')).toEqual({ from: before, to: begin })
    expect(businessDay(begin, '10:00')).toEqual({ from: begin, to: end })
  })
})
