import type { AttendanceRecord, Shift } from '@contract'
import { expect, it } from 'vitest'
import { batchProgress } from './batchProgress'
import { fullBssid } from './bssid'
import { punchSteps, shiftRules } from './shiftTexts'

it.each([
  ['0:1a:2b:3:4d:5', '00:1a:2b:03:4d:05'],
  ['A0:B:2B:03:4D:5E', 'A0:0B:2B:03:4D:5E'],
  ['', ''],
])('writes the address %s in full', (short, full) => expect(fullBssid(short)).toBe(full))

it.each<[Partial<Shift>, string[]]>([
  [
    { isNextDay: 1, isOnWork: '0', isRest: '0', isOvertimeUp: '0' },
    ['晚班 14:00-次日02:00', '上班开始排钟；'],
  ],
  [
    { isOnWork: 1, isRest: 1, isOvertimeUp: 1, overtimeUp: '0', isOvertimeDown: 1, overtimeDown: '30' },
    [
      '晚班 14:00-02:00  中休17:00-18:00',
      '刷卡上班自动排钟；休息结束统一排钟；',
      '提前上班算加班；延迟30分钟下班算加班；',
    ],
  ],
  [
    { isRest: true, isRestCompane: true, isOvertimeUp: true, overtimeUp: '15' },
    ['晚班 14:00-02:00  中休17:00-18:00', '上班开始排钟；休息刷卡排钟；', '提前15分钟上班算加班；'],
  ],
])('words the rules of %j', (rules, lines) => {
  const hours = { onTime: '14:00', offTime: '02:00', restStartTime: '17:00', restEndTime: '18:00' }
  expect(shiftRules({ name: '晚班', ...hours, ...rules } as Shift)).toEqual(lines)
})

it('lists the punches of all records, the first of several times each', () => {
  const records = [
    { startTime: '09:01,09:05', restStartTime: '12:00', restEndTime: '13:05(迟到)', endTime: '18:00,18:02' },
    { startTime: '19:00', restStartTime: '', endTime: null },
  ] as AttendanceRecord[]
  expect(punchSteps(records)).toEqual([
    '上班 09:01',
    '中休下班 12:00',
    '中休上班 13:05(迟到)',
    '下班 18:00',
    '上班 19:00',
  ])
})

it('tells a batch’s successes in one line, and failures and notes in lines of their own', () => {
  const list = (...states: number[]) => states.map((state, i) => ({ state, staffNo: `0${i}`, desc: '原因' }))
  expect(batchProgress({ percent: 80, list: list(0, 5, 0, 1, -1) }, 4)).toEqual({
    isOver: false,
    hasFailures: true,
    progressLine: '打卡中，3/5... ',
    successLine: '00，02技师下班打卡成功！',
    remarks: [
      { failed: false, text: '01技师：原因' },
      { failed: true, text: '03打卡失败：原因' },
    ],
  })
  expect(batchProgress({ percent: 100, list: list(-1) }, 1)).toMatchObject({
    hasFailures: true,
    successLine: '',
    remarks: [],
  })
  expect(batchProgress({ percent: 100, list: list(0, 5) }, 1).hasFailures).toBe(false)
})
