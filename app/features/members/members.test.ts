import type { CardFlowEntry } from '@contract'
import { expect, it, vi } from 'vitest'
import { waysFor } from './checkWays'
import { countRow, moneyRow, pointsRow } from './detail/histories'
import { faultsOf } from './useEnrolment'

vi.mock('@/common/config', () => ({}))

const SET = '*'.repeat(11)

it.each([
  ['', 0, false, []],
  ['*'.repeat(10), 0, false, []],
  [SET, 0, false, ['1']],
  [null, 1, false, ['2']],
  ['short', 1, false, ['1']],
  [SET, 1, false, ['1', '2']],
  ['', 0, true, ['2']],
  [SET, 1, true, ['2']],
])(
  'a card with password %j and isCardSms %i, always by SMS %s, is checked by %j',
  (password, isCardSms, always, ways) => {
    expect(waysFor({ password, isCardSms }, always)).toEqual(ways)
  },
)

it.each([
  [{}, {}],
  [
    { name: '', phone: '' },
    { name: '请输入姓名', phone: '请输入11位手机号' },
  ],
  [{ phone: '12900000001' }, { phone: '请输入11手机号' }],
  [{ phone: '15900000001 ' }, { phone: '请输入11手机号' }],
  [{ birthday: '229' }, { birthday: '请输入4位数字' }],
])('an enrolment with %j has the faults %j', (typed, faults) => {
  expect(faultsOf({ name: '王', phone: '15900000001', birthday: '', ...typed })).toEqual(faults)
})

const flow = {
  id: 1,
  type: 3,
  changeRealMoney: 38.1,
  changeGiveMoney: 4.2,
  finalTotalMoney: 50,
  createTime: '',
}

it.each<[Partial<CardFlowEntry>, object]>([
  [{}, { name: '充值', change: '+42.3', tone: 'warn', elsewhere: false }],
  [{ changeGiveMoney: -38.1 }, { change: '0' }],
  [{ changeRealMoney: -0.1, changeGiveMoney: -0.2 }, { change: '-0.3' }],
  [{ cardStoreId: 12, storeId: '12' }, { elsewhere: false }],
  [{ cardStoreId: 12, storeId: 13 }, { elsewhere: true }],
  [{ type: 14 }, { name: '', icon: undefined }],
])('a change of money with %j reads %j', (entry, row) => {
  expect(moneyRow({ ...flow, ...entry }, false)).toMatchObject(row)
})

it('signs and colours uses and points differently in the report', () => {
  const uses = { sourceType: 2, consumeTimes: 3, itemName: '', createTime: '', cardStoreId: 11, storeId: 12 }
  const points = { changeIntegral: -5, commodityName: '', createTime: '' }
  const drawn = (report: boolean) =>
    [countRow(uses, report), pointsRow(points, report)].map((row) => [
      row.change,
      row.tone,
      row.elsewhere,
      !!row.icon,
    ])
  expect(drawn(false)).toEqual([
    ['3', 'warn', true, true],
    ['-5', 'brand', false, true],
  ])
  expect(drawn(true)).toEqual([
    ['+3', 'bad', false, false],
    ['-5', undefined, false, false],
  ])
})
