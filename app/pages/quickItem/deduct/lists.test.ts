import { expect, it } from 'vitest'
import { factsOf } from './facts'
import { listKinds, maskCardNo, recordTypes, textsOf } from './lists'

const clock = {
  id: 1,
  itemName: '足疗',
  number: 1,
  roomCode: '101',
  createTime: '录单',
  payTime: '结账',
  clockType: '1',
}

it('tells a record in two lines', () => {
  expect(
    textsOf(listKinds.clock, { ...clock, handCode: 'A8', isOvertime: true, overtimeRoyalty: 10 }, true),
  ).toEqual({
    title: '足疗*1',
    line: '房间101 | 手牌A8 | 结账|点钟',
    overtime: '加班补助10元',
  })
  expect(
    textsOf(listKinds.clock, { ...clock, clockType: '4', isOvertime: 1, overtimeRoyalty: 0 }, false),
  ).toMatchObject({ line: '房间101 | 录单', overtime: '加班' })
  expect(['8801', '118801', null].map(maskCardNo)).toEqual(['8801', '***8801', null])
})

it('leaves out what a record lacks, though not a gift of 0 or a "no"', () => {
  expect(
    factsOf(recordTypes.clock, { id: 1, price: 0, remark: '', isOvertime: false, clockType: '5' }),
  ).toEqual([
    ['钟类型', ''],
    ['是否加班', '否'],
  ])
  expect(factsOf(recordTypes.card, { id: 1, checkOutType: 2, billMoney: 0, giveMoney: 0 })).toEqual([
    ['类型', '充值'],
    ['赠送金额', 0],
  ])
})
