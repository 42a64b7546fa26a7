import {
  cardChanges,
  cardOperations,
  couponChanges,
  same,
  type CardChangeSum,
  type CardOperationSum,
  type CouponChangeSum,
} from '@contract'
import { centsOf, inYuan, sumOf, yuanText } from '@/common/cents'
import { divided } from '@/common/money'

/** The changes that are shown together as "其他". */
const others = [
  { type: cardChanges.writtenOff, name: '冲减总额' },
  { type: cardChanges.imported, name: '导入总额' },
  { type: cardChanges.deleted, name: '删除总额' },
  { type: cardChanges.restored, name: '恢复总额' },
]

const bothIn = ({ realMoney, giveMoney }: CardChangeSum) => centsOf(realMoney) + centsOf(giveMoney)

/** How the value on members' cards has changed in a period, from the changes of each kind. */
export function sumCardChanges(changes: CardChangeSum[]) {
  const of = (...types: number[]) => changes.filter(({ type }) => types.some((one) => same(one, type)))
  const { opened, recharged, gift, consumed, reopened, imported } = cardChanges
  const paid = sumOf(of(opened, recharged), ({ realMoney }) => centsOf(realMoney))
  const given = sumOf(of(opened, recharged, gift), ({ giveMoney }) => centsOf(giveMoney))
  const spent = sumOf(of(consumed), bothIn)
  const returned = sumOf(of(reopened), bothIn)
  const rest = of(...others.map(({ type }) => type))
  const other = sumOf(rest, bothIn)
  return {
    // Imported amounts don't count, because they were on the cards before.
    net: yuanText(paid + given + spent + returned + other - sumOf(of(imported), bothIn)),
    paid: inYuan(paid),
    given: inYuan(given),
    spent: yuanText(spent),
    /** Undefined when there was none. */
    returned: returned ? yuanText(returned) : undefined,
    other: other ? yuanText(other) : undefined,
    /** What was put on the cards for each yuan that was spent from them. */
    ratio: spent ? divided(paid + given, -spent) : 1,
    otherRows: rest
      .filter((change) => centsOf(change.realMoney) || centsOf(change.giveMoney))
      .map((change) => [
        others.find(({ type }) => same(type, change.type))!.name,
        change.realMoney ?? 0,
        change.giveMoney ?? 0,
        yuanText(bothIn(change)),
      ]),
  }
}

/** Coupons and vouchers that were given, used, lapsed and deleted: how many, and what they are worth. */
export function sumCoupons(changes: CouponChangeSum[]) {
  const { opened, gift, consumed, expired, deleted } = couponChanges
  const line = (name: string, ...types: number[]) => {
    const own = changes.filter(({ sourceType }) => types.some((type) => same(type, sourceType)))
    const number = own.reduce((sum, one) => sum + Number(one.number ?? 0), 0)
    const money = sumOf(own, (one) => centsOf(one.money))
    return { name, number: Math.abs(number), money: Math.abs(inYuan(money)) }
  }
  return [
    line('赠送券', opened, gift),
    line('消费券', consumed),
    line('失效券', expired),
    line('删除券', deleted),
  ]
}

const operationNames: Record<number, string> = {
  [cardOperations.replaced]: '补卡',
  [cardOperations.handedOver]: '转卡',
  [cardOperations.transferred]: '转账',
  [cardOperations.writtenOff]: '余额充减',
  [cardOperations.points]: '积分充减',
  [cardOperations.vouchers]: '券冲减',
}

/** What was done to cards, in the backend's order. Kinds without a name are left out. */
export const operationLines = (operations: CardOperationSum[]) =>
  operations
    .filter(({ type }) => operationNames[Number(type)])
    .map(({ type, number, changeMoney }) => ({
      name: operationNames[Number(type)]!,
      text: same(type, cardOperations.transferred) ? `${number}笔，金额${changeMoney ?? 0}` : `${number}笔`,
    }))
