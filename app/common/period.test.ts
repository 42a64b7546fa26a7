import dayjs from 'dayjs'
import { expect, it } from 'vitest'
import {
  businessMonths,
  businessWindow,
  calendarMonths,
  monthsInProgress,
  monthsToDate,
  presets,
} from './period'

const { yesterday, today, lastMonth, thisMonth, tenDays } = presets

it.each([
  [today, '2026-12-20 16:40', '10:00', '2026-12-20 10:00:00', '2026-12-21 09:59:59'],
  [today, '2026-12-20 10:00', '10:00:30', '2026-12-20 10:00:00', '2026-12-21 09:59:59'],
  [today, '2026-12-20 09:59', '10:00', '2026-12-19 10:00:00', '2026-12-20 09:59:59'],
  [today, '2026-12-20 16:40', '00:00', '2026-12-20 00:00:00', '2026-12-20 23:59:59'],
  [yesterday, '2027-01-01 02:00', '10:00', '2026-12-30 10:00:00', '2026-12-31 09:59:59'],
  [thisMonth, '2026-12-20 16:40', '10:00', '2026-12-01 10:00:00', '2027-01-01 09:59:59'],
  [thisMonth, '2027-01-01 02:00', '10:00', '2027-01-01 10:00:00', '2027-02-01 09:59:59'],
  [lastMonth, '2026-03-31 16:40', '10:00', '2026-02-01 10:00:00', '2026-03-01 09:59:59'],
])(
  'preset %i at %s, the day beginning at %s, runs from %s to %s',
  (preset, now, setTime, startTime, endTime) => {
    const period = calendarMonths(preset, dayjs(now).valueOf(), setTime)
    expect(businessWindow(period, setTime)).toEqual({ startTime, endTime })
  },
)

it.each([
  [thisMonth, '2026-03-01 05:59', '06:00', '2026-02-01', '2026-02-28'],
  [lastMonth, '2026-03-01 05:59', '06:00', '2026-01-01', '2026-01-31'],
  [thisMonth, '2026-03-01 06:00', '06:00:00', '2026-03-01', '2026-03-31'],
  [thisMonth, '2026-03-31 23:59', '00:00', '2026-03-01', '2026-03-31'],
  [today, '2026-03-31 00:00', '', '2026-03-31', '2026-03-31'],
  [tenDays, '2027-01-05 05:59', '06:00', '2026-12-25', '2027-01-04'],
])(
  'by the business date, preset %i at %s with the day beginning at %s is %s to %s',
  (preset, now, setTime, first, last) => {
    expect(businessMonths(preset, dayjs(now).valueOf(), setTime)).toEqual({ preset, first, last })
  },
)

it.each([
  [yesterday, '2024-05-01 07:30', '2024-04-29', '2024-04-29'],
  [lastMonth, '2024-05-01 07:30', '2024-04-01', '2024-04-30'],
  [thisMonth, '2024-05-01 07:30', '2024-04-01', '2024-04-30'],
  [thisMonth, '2024-05-01 08:00', '2024-05-01', '2024-05-01'],
])('to date, preset %i at %s with the day beginning at 08:00 is %s to %s', (preset, now, first, last) => {
  expect(monthsToDate(preset, dayjs(now).valueOf(), '08:00')).toEqual({ preset, first, last })
})

it.each([
  [yesterday, '2024-05-01 07:30', '2024-04-29', '2024-04-29'],
  [today, '2024-05-01 07:30', '2024-04-30', '2024-04-30'],
  [lastMonth, '2024-05-01 07:30', '2024-04-01', '2024-04-30'],
  [thisMonth, '2024-05-01 07:30', '2024-04-01', '2024-05-31'],
  [thisMonth, '2024-05-01 08:00', '2024-05-01', '2024-05-31'],
])(
  'with the day in progress, preset %i at %s with the day beginning at 08:00 is %s to %s',
  (preset, now, first, last) => {
    expect(monthsInProgress(preset, dayjs(now).valueOf(), '08:00')).toEqual({ preset, first, last })
  },
)
