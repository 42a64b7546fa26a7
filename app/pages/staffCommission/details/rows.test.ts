/*
 * Checks how `rowsOf` words the records of a commission group and in which order it lists them.
 * `texts` flattens each row into one string, so a case compares label, title, amount, time and
 * detail at once. The first test feeds one record at a time, the second fills every kind together.
 */
import type { CommissionDetailGroup, LineRecord } from '@contract'
import { expect, it } from 'vitest'
import { rowsOf, type Reading } from './rows'

/**
 * The two times lie on either side of midnight, so a row that picks the wrong one shows another
 * day.
 */
const [ENTERED, PAID] = ['2026-03-04 23:10:00', '2026-03-05 00:20:05']
/**
 * A settled line with every place filled in; a case overrides what it is about, and null takes a
 * place away. The clock type is a string here and a number in some cases, so both forms are
 * covered.
 */
const line = (given: Partial<LineRecord>) => ({
  itemName: '足疗',
  number: 1,
  clockType: '6',
  payStatus: 1,
  createTime: ENTERED,
  payTime: PAID,
  roomCode: '101',
  roomName: '听雨',
  handCode: 'A8',
  checkoutCode: '881',
  ...given,
})
const room = { roomCode: '101', roomName: '听雨', roomTypeName: '双人间' }
const card = { typeName: '金卡', cardNo: '8801', billMoney: 1000, royaltyMoney: 30, payTime: PAID }
const reward = { rewardTypeName: '迟到', rewardMoney: 12.5, createTime: PAID, refuseRemark: '<b> & #1' }

const texts = (group: object, reading: Partial<Reading> = {}) =>
  rowsOf(group as CommissionDetailGroup, { timeType: 1, ...reading }).map(
    ({ label, title, amount, time, unsettled, detail }) =>
      [label, title, amount, time + (unsettled ? '未结' : ''), detail].join('|'),
  )

// Each case holds the list's name, its record, the expected text and, if it matters, a reading
// that overrides time basis 1.
it.each<[string, object, string, Partial<Reading>?]>([
  [
    'clockList',
    line({ consumeRoyalty: 2.2, overtimeRoyalty: 10.1, isOvertime: true }),
    '上钟|足疗*1【轮】【加班】|12.3|03-05 00:20:05|房间101，手牌A8，账单号881',
  ],
  [
    'clockList',
    line({ consumeRoyalty: 70, clockType: 4, handCode: null }),
    '上钟|足疗*1|70|03-04 23:10:00|房间101账单号881',
    { timeType: 2 },
  ],
  [
    'saleList',
    line({ saleRoyalty: 6, clockType: 1, payStatus: 0, payTime: null, checkoutCode: null }),
    '销售|足疗*1【点】|6|03-04 23:10:00未结|房间听雨，手牌A8',
    { byName: true },
  ],
  [
    'receptionList',
    line({ receptionRoyalty: 4, payStatus: 3, roomCode: null, roomName: null, checkoutCode: null }),
    '接待|足疗*1|4|03-05 00:20:05|手牌A8',
  ],
  [
    'cardList',
    { ...card, checkOutType: 1, checkoutCode: '77' },
    '办卡|办卡1000|30|03-05 00:20:05|金卡8801，账单号77',
  ],
  ['cardList', { ...card, checkOutType: 2 }, '充值|充值1000|30|03-05 00:20:05|金卡8801，'],
  ['cleanList', { ...room, commission: 5, startTime: PAID }, '房扫|打扫房间【101】|5|03-05 00:20:05|双人间'],
  [
    'reservationCommissionList',
    { ...room, reservationCommission: 10, actualEndTime: PAID },
    '定房|预定房间【101】|10|03-05 00:20:05|双人间',
  ],
  [
    'callList',
    { serviceName: '毛毯', count: 2, commission: 4, handleTime: PAID },
    '呼叫|毛毯*2|4|03-05 00:20:05|',
  ],
  ['staffPunishList', reward, '惩罚|迟到|-12.5|03-05 00:20:05|<b> & #1'],
])('a record of %s reads as its row %#', (list, record, text, reading) => {
  expect(texts({ [list]: [record] }, reading)).toEqual([text])
})

it('lists a group kind after kind, under either name of a list', () => {
  // Exactly the reverse of the expected order, so the result can't come from the order of the
  // keys. The three kinds with two list names appear here under the name that the cases above
  // don't use.
  const lists = [
    'staffPunishList',
    'staffRewardList',
    'callCommissionList',
    'reservationList',
    'cleanCommissionList',
    'cardList',
    'receptionList',
    'saleList',
    'clockList',
  ]
  // The bare line has no `checkOutType`, which is why the card list answers with 充值. Every label
  // is two characters long, so the slice cuts out just the label.
  const labels = texts(Object.fromEntries(lists.map((name) => [name, [line({})]]))).map((text) =>
    text.slice(0, 2),
  )
  expect(labels.join(' ')).toBe('上钟 销售 接待 充值 房扫 定房 呼叫 奖励 惩罚')
})
