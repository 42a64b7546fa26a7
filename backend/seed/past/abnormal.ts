import { abnormalKinds } from '@contract'
import type { Random } from '../../core/random'
import { MINUTE } from '../../core/time'
import type { AbnormalOperation, Bill } from '../../ledger/records'
import { timesADay, type Chapter } from './days'

const kinds = abnormalKinds

/** Operations on a bill that a member's card has paid. */
const ofMembersBills = {
  [kinds.consumption]: '消费金额高于该会员平时的消费',
  [kinds.suddenConsumption]: '会员长期未到店，突然消费',
}
/** Operations on any bill of guests. */
const ofBills = {
  [kinds.billCommissionsChanged]: '结账后修改了提成人员',
  [kinds.billDiscount]: '当日整单打折次数超过提醒次数',
  [kinds.freeBill]: '当日整单免单次数超过提醒次数',
  [kinds.freeItem]: '当日单项免单次数超过提醒次数',
}
/** Operations on a card or its holder. */
const ofCards = {
  [kinds.cardSale]: '赠送比例高于门店规则',
  [kinds.transferIn]: '当日转入次数超过提醒次数',
  [kinds.moneyGift]: '当日赠送次数超过提醒次数',
  [kinds.writeOff]: '当日冲减次数超过提醒次数',
  [kinds.voucherGift]: '当日赠送券次数超过提醒次数',
  [kinds.voucherWriteOff]: '当日券冲减次数超过提醒次数',
  [kinds.phoneChanged]: '会员手机号已更换',
  [kinds.consumptionSmsOff]: undefined,
  [kinds.cardSmsOff]: undefined,
  [kinds.checkSmsOff]: '会员要求不再验证',
  [kinds.passwordCleared]: '会员忘记密码',
  [kinds.cardReturned]: '会员申请退卡',
}

const entriesOf = (texts: Record<number, string | undefined>) =>
  Object.entries(texts).map(([kind, remark]) => ({ kind: Number(kind), remark }))
const billEntries = entriesOf(ofBills)
const cardEntries = entriesOf(ofCards)
const membersBillEntries = entriesOf(ofMembersBills)
const MORNING = 7 * 60 * MINUTE

/** Adds a few unusual operations a day, for the owner to look at. */
export const abnormal: Chapter = ({ books, store, front }) => {
  let lastBill: Bill | undefined
  // These have ids of their own, so that the ids of bills stay the same whatever is added here.
  let lastId = store.id * 10_000_000 + 9_000_000
  function write(random: Random, at: number) {
    const operation = { id: ++lastId, at, by: random.pick(front) }
    const enter = (rest: Pick<AbnormalOperation, 'kind' | 'remark' | 'cardId'>) =>
      books.enter('abnormal', { ...operation, ...rest })
    const bill = books.kept('bills').findLast(({ kind }) => kind === 'consumption')
    if (bill && bill !== lastBill && random.chance(0.4)) {
      lastBill = bill
      const cardId = bill.payments.find((payment) => payment.cardId)?.cardId
      const { kind, remark } = random.pick(cardId ? membersBillEntries : billEntries)
      return enter({ kind, cardId, remark: `账单${bill.id}，${remark}` })
    }
    const cards = books.kept('cards')
    return cards.length && enter({ ...random.pick(cardEntries), cardId: random.pick(cards).id })
  }

  return (day) => [
    // One in the early morning, so that there is always one today.
    { at: day.midnight + MORNING, write: (random) => write(random, day.midnight + MORNING) },
    ...timesADay(day, day.random.int(1, 5), write),
  ]
}
