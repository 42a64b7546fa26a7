/*
 * Tests the rules behind the punch button without a page or a phone: whether a position is in
 * range, and which text and punch type follow from a shift and its record. The state cases spread
 * a few fields over one shared shift and record, so a row shows just what differs. The moment is
 * passed in, so the results don't hang on the present time.
 */
import type { AttendanceRecord, Shift } from '@contract'
import { describe, expect, it } from 'vitest'
import { isInRange, transformFromWGSToGCJ } from './distance'
import { clockText, punchState } from './punchState'

describe('the range', () => {
  it('moves positions within China onto its maps, and leaves others alone', () => {
    const { latitude, longitude } = transformFromWGSToGCJ({ latitude: 31.2304, longitude: 121.4737 })
    expect([latitude.toFixed(6), longitude.toFixed(6)]).toEqual(['31.228458', '121.478223'])
    // Its longitude is beyond the eastern limit of 137.8347, so the point comes back unchanged.
    const tokyo = { latitude: 35.68, longitude: 139.77 }
    expect(transformFromWGSToGCJ(tokyo)).toEqual(tokyo)
  })

  // 6378137 m * π / 180, from the radius that the distance formula uses.
  const METRES_A_DEGREE = 111_319.49
  it.each([
    [100, 100.9, true],
    [100, 101.01, false],
    [undefined, 0, false],
    [100, undefined, false],
    [20_100_000, undefined, true],
  ])('of %s m, from %s m away: %s', (punchRange, metres, passes) => {
    // Longitude 8 is outside the limits of China, so no offset distorts the distance, which runs
    // along a meridian. With a range of 100, 100.9 m is below 101 and passes, while 101.01 m
    // fails.
    const position =
      metres === undefined ? undefined : { latitude: 50 + metres / METRES_A_DEGREE, longitude: 8 }
    // The two are swapped here because `isInRange` swaps them back.
    expect(isInRange({ punchRange, latitude: '8', longitude: '50' }, position)).toBe(passes)
  })
})

describe('the state', () => {
  const shift = { onTime: '11:00', offTime: '23:00', restStartTime: '17:00', restEndTime: '18:00' } as Shift
  const at = (time: string) => Date.parse(`2026-03-${time}+08:00`)
  const punched = { time: '2026-03-05', startTime: '10:55' } as AttendanceRecord
  const left = { restStartTime: '17:02' }
  const back = { ...left, restEndTime: '17:50' }

  // At 12:00 exactly one hour has passed since 11:00, which is not more than 1, so the guess is
  // still the clock-in (1); at 12:01 it is the clock-out (4). The row on the 6th still counts from
  // the record's date, the 5th.
  it.each([
    [1, '0', {}, 1, '05T12:00', '上班中 | 排钟时间  11:00 | 1'],
    [1, 0, {}, 1, '05T12:01', '上班中 | 排钟时间  11:00 | 4'],
    [1, 0, {}, 1, '06T00:30', '上班中 | 排钟时间  11:00 | 4'],
    [3, 0, back, 1, '05T17:55', '上班中 | 排钟时间  18:00 | 4'],
    [1, 1, {}, 1, '05T15:00', '上班中 | 中休时间  17:00 | 1'],
    [3, 1, {}, '0', '05T11:10', '上班中 | 下班时间  23:00 | 4'],
    [1, 1, back, 1, '05T19:00', '上班中 | 下班时间  23:00 | 4'],
    [1, 1, left, 1, '05T19:00', '打卡下班 | 上班时间  11:00 | 4'],
    [5, 0, left, 1, '05T17:30', '中休中 | 中休结束  18:00 | 1'],
    [2, 0, {}, 1, '05T11:30', '未打卡上班 | 上班时间  11:00 | 1'],
    [1, 1, { startTime: '' }, 0, '05T15:00', '未打卡上班 | 上班时间  11:00 | 1'],
    [2, 0, { endTime: '23:05' }, 1, '05T23:06', '已下班 |  | '],
  ])('duty %i, queued %s, %j, break %s, at %s', (workStatus, isCompane, punches, isRest, now, expected) => {
    const recordPO = { ...punched, ...punches }
    const state = punchState(
      { recordPO, shiftsPO: { ...shift, isRest }, staffPO: { workStatus, isCompane } },
      at(now),
    )!
    // A missing punch type joins as an empty string, hence the bare separator at the end of the
    // finished shift.
    expect([state.text, state.detail, state.clockType].join(' | ')).toBe(expected)
  })

  it('is none without a shift, or with a record of nobody', () => {
    expect(punchState({ recordPO: punched, staffPO: { workStatus: 1, isCompane: 1 } }, 0)).toBeUndefined()
    expect(punchState({ recordPO: punched, shiftsPO: shift }, 0)).toBeUndefined()
  })
})

it.each([
  [{ lunClock: 3, dianClock: 0, jiaClock: 1, yueClock: 2, minClock: 4 }, '轮3  加1  约2  小项4'],
  [{ lunClock: 0, dianClock: 2 }, '  点2'],
  [{ lunClock: 0 }, '无'],
])('counts the clocks of %j', (work, text) => expect(clockText(work)).toBe(text))
