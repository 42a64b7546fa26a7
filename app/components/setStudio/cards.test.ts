import type { Limit, RoomReminder } from '@contract'
import { describe, expect, test } from 'vitest'
import { handSection, roomSection, staffSection } from './onSite'
import { minutesToCancel, reminderText } from './reminderText'

describe('on-site card', () => {
  test.each<[limit: Limit | undefined, used: number, mark: string]>([
    [5, 5, '闲'],
    [5, 6, '忙'],
    ['10' as never, 9, '闲'],
    [0, 6, ''],
    ['', 6, ''],
    [null, 6, ''],
    [undefined, 6, '闲'],
  ])('a limit of %j with %i tags in use', (limit, count, mark) => {
    const handSetting = limit === undefined ? [] : [{ handItemName: '足疗', count: limit }]
    const info = {
      handStatusCount: { freeHand: 0, useHand: count, lockHand: 0 },
      handUsedCnt: [{ handItemName: '足疗', count }],
    }
    expect(handSection(info, { handSetting }).rows).toEqual([{ mark, text: `足疗：使用中${count}人` }])
  })

  test('rooms to clean, being cleaned and under repair are one figure; service over is in none', () => {
    const roomStatus = [1, '2', 3, 4, 6].map((status) => ({
      roomStatus: status,
      count: '1' as never as number,
    }))
    const counts = roomSection({ roomStatus, freeCountByRoomType: [] }).figures!.map(({ figure }) => figure)
    expect(counts).toEqual([0, 1, 0, 3])
  })

  test.each([
    [1, 1, ''],
    [9, 3, '，最早6分钟下钟'],
    [0, 1, ''],
    [-2, 5, '，最早0分钟下钟'],
  ])('%i minutes to the end of a clock, moved by %i', (preStaffMin, passed, text) => {
    const group = { groupName: '足疗组', freeCount: 0, waitCount: 2, preStaffMin }
    const { rows } = staffSection({ status: [], staffHomepageList: [group] }, passed)
    expect(rows).toEqual([{ mark: '忙', text: `足疗组：空闲0，2人等${text}` }])
  })
})

describe('room reminders', () => {
  const textOf = (type: number, fields: Partial<RoomReminder['object']>, passed: number) =>
    reminderText({ type, object: { roomCode: '', roomName: '', ...fields } }, passed)
      .map((piece) => (typeof piece === 'string' ? piece : `${piece.minutes}′`))
      .join('')

  test.each([
    [1, { waitTimeNum: 4, estimateTimeNum: 3 }, 1, '已等5′，预计等2′'],
    [1, { waitTimeNum: '-4', estimateTimeNum: -1 }, 3, '已等7′，预计等0′'],
    [2, { min: 6 }, 1, '超时未报7′'],
    [3, { leaveTime: -8 }, 1, '服务超时9′'],
    [4, { leaveTime: '8' }, 2, '待付款10′'],
    [5, { formattedEndTime: '15:10' }, 1, '预约至15:10，请尽快入客'],
    [6, { minutesSinceEnd: 0 }, 1, '呼叫服务员1′'],
    [7, { minutesSinceEnd: 2 }, 1, '呼叫茶水3′'],
    [8, { leaveTime: 5 }, 1, '待退房6′'],
  ])('kind %i', (type, fields, passed, text) => expect(textOf(type, fields, passed)).toBe(text))

  test('a booking counts down to 0 and stays there', () => {
    const booking = { type: 5, object: { roomCode: '', roomName: '', minutesSinceEnd: 3 } }
    expect([1, 2, 3, 4].map((passed) => minutesToCancel(booking, passed))).toEqual([2, 1, 0, 0])
  })
})
