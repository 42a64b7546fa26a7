import type { BusinessDetail, GrantSum, MethodSum, StaffCommissionSum } from '@contract'
import {
  countsByTags,
  detailCombine,
  guestsAmong,
  handSum,
  methodWith,
  paymentsOf,
  settledIn,
  type Settled,
} from '../business/figures'
import { moneyOf, roundToCent, total } from '../../core/amounts'
import { booksOf, staffOfAllTimes } from '../../ledger/books'
import { commissionsOfBill, isMainIn, payOf, payOfLine } from '../../ledger/commissions'
import type { Voucher } from '../../ledger/memberRecords'
import { recordOf } from '../../ledger/members'
import { within, type Period } from '../../ledger/period'
import { costOf, type Bill, type Payment, type Reduction } from '../../ledger/records'
import { ofStore, type Store, type World } from '../../world'
import { giftsOf, vouchersIn } from './cardSales'
import { daysIn } from './days'

/** A share in per cent as text, with at most two decimals; 0 if the whole is 0. */
const percent = (part: number, whole: number) => `${whole ? roundToCent((part / whole) * 100) : 0}%`

/** What was paid by each method, in the order in which a store lists them. */
function byMethod(payments: Payment[]): MethodSum[] {
  const sums = new Map<number, number>()
  for (const { methodId, money } of payments)
    sums.set(methodId, roundToCent((sums.get(methodId) ?? 0) + money))
  return [...sums]
    .sort(([a], [b]) => a - b)
    .map(([id, paymentMoney]) => ({ paymentName: methodWith(id)?.name ?? '', paymentMoney }))
}

/**
 * The reductions of the bills by kind. Vouchers are divided into those for services and those for goods, as their lines
 * are.
 */
function reductionsIn({ lines }: Settled, consumption: Bill[]) {
  const all = consumption.flatMap(({ reductions }) => reductions)
  const sum = (...kinds: Reduction['kind'][]) => moneyOf(all.filter(({ kind }) => kinds.includes(kind)))
  const onGoods = lines.flatMap(({ goodsId, reductions = [] }) => (goodsId ? reductions : []))
  const quanGoodsMoney = moneyOf(onGoods.filter(({ kind }) => kind === 'count'))
  return {
    freeMoney: sum('free', 'gift'),
    discountMoney: sum('discount', 'groupBuy'),
    zeroMoney: sum('rounding'),
    quanItemMoney: roundToCent(sum('count') - quanGoodsMoney),
    quanGoodsMoney,
    detailCouponMoney: sum('coupon'),
  }
}

/** Who allowed guests not to pay, for how many bills and how much money; the largest amount first. */
function grantsIn(world: World, store: Store, consumption: Bill[]): GrantSum[] {
  const people = [...staffOfAllTimes(world, store), ...world.owners]
  const grants = new Map<number, GrantSum>()
  for (const { reductions } of consumption) {
    const granted = reductions.filter(({ grantedBy }) => grantedBy)
    for (const id of new Set(granted.map(({ grantedBy }) => grantedBy!))) {
      const name = people.find((person) => person.id === id)?.name ?? ''
      const { totalCount, totalMoney } = grants.get(id) ?? { totalCount: 0, totalMoney: 0 }
      const money = moneyOf(granted.filter(({ grantedBy }) => grantedBy === id))
      grants.set(id, { name, totalCount: totalCount + 1, totalMoney: roundToCent(totalMoney + money) })
    }
  }
  return [...grants.values()].sort((a, b) => b.totalMoney - a.totalMoney)
}

/** How many members are new, how many recharged a card, and how many paid with one. */
function membersIn(world: World, store: Store, period: Period, bills: Bill[]) {
  const holdersOf = (cardIds: (number | undefined)[]) =>
    new Set([...new Set(cardIds)].flatMap((id) => recordOf(world, store, 'cards', id)?.memberId ?? [])).size
  const voucherOf = ({ kind, sourceId }: Reduction): Voucher | undefined =>
    kind === 'count' ? recordOf(world, store, 'vouchers', sourceId) : undefined
  const consumption = bills.filter(({ kind }) => kind === 'consumption')
  return {
    cardUserNumber: booksOf(world, store)
      .all('members')
      .filter(({ createdAt }) => within(period, createdAt)).length,
    rechargeUserNumber: holdersOf(
      bills.filter(({ kind }) => kind === 'recharge').map(({ topUp }) => topUp?.cardId),
    ),
    consumptionCardCount: holdersOf(
      consumption.flatMap(({ payments, reductions }) => [
        ...payments.map(({ cardId }) => cardId),
        ...reductions.map((reduction) => voucherOf(reduction)?.cardId),
      ]),
    ),
  }
}

export function businessDetail(
  world: World,
  store: Store,
  period: Period,
  now: number,
  statisticalTime: string,
): BusinessDetail {
  const settled = settledIn(world, store, period)
  const combined = detailCombine(world, store, period, settled)
  const { bills, lines } = settled
  const of = (wanted: Bill['kind']) => bills.filter(({ kind }) => kind === wanted)
  const [consumption, cards, recharges, reservations] = [
    of('consumption'),
    of('card'),
    of('recharge'),
    of('reservation'),
  ]
  const isCash = ({ methodId }: Payment) => !!methodWith(methodId)?.cash
  const isTurnover = ({ methodId }: Payment) => !!methodWith(methodId)?.turnover
  const cash = (some: Bill[]) => moneyOf(some.flatMap(({ payments }) => payments).filter(isCash))
  const [spent, others] = [
    paymentsOf(bills, 'consumption'),
    paymentsOf(bills, 'card', 'recharge', 'reservation'),
  ]
  const ignored = spent.filter((payment) => !isTurnover(payment))
  const booked = paymentsOf(bills, 'reservation')

  const guests = countsByTags(world, store)
    ? handSum(world, store, period).endCardCount
    : guestsAmong(world, store, lines)
  const beds = total(ofStore(world.rooms, store), (room) => room.beds)
  const days = daysIn(world, store, period, now).length
  const { totalClock, smallTotalClock, dianNumber, jiaNumber } = combined
  const vouchers = vouchersIn(world, store)

  return {
    ...combined,
    statisticalTime,

    cashCardMoney: cash(cards),
    cashRechargeMoney: cash(recharges),
    cashConsumptionMoney: cash(consumption),
    cashList: byMethod(bills.flatMap(({ payments }) => payments).filter(isCash)),

    consumptionNumber: guests,
    averageConsumption: guests ? roundToCent(combined.turnoverBusinessMoney / guests) : 0,
    originalMoney: total(lines, costOf),
    ...reductionsIn(settled, consumption),
    noTurnoverBusinessMoney: moneyOf(ignored),
    businessList: byMethod(spent.filter(isTurnover)),
    ignoreBusinessList: byMethod(ignored),
    sumTotalClock: totalClock + smallTotalClock,
    dianRate: percent(dianNumber, totalClock),
    jiaRate: percent(jiaNumber, totalClock),
    bedRate: percent(lines.filter(({ first }) => first).length, beds * days),
    grantCountList: grantsIn(world, store, consumption),

    cardMoney: moneyOf(paymentsOf(cards, 'card')),
    rechargeMoney: moneyOf(paymentsOf(recharges, 'recharge')),
    cardNumber: cards.length,
    rechargeNumber: recharges.length,
    reservationNumber: reservations.filter(({ payments }) => moneyOf(payments) > 0).length,
    reservationIncomeMoney: moneyOf(booked),
    nonBusinessList: byMethod(others),
    cardGive: total(cards, giftsOf),
    cardGiveQuanMoney: total(cards, (bill) => vouchers(bill).money),
    rechargeGive: total(recharges, giftsOf),
    rechargeGiveQuanMoney: total(recharges, (bill) => vouchers(bill).money),
    reservationMoney: moneyOf(booked.filter(({ money }) => money > 0)),
    reservationRefundMoney: moneyOf(booked.filter(({ money }) => money < 0)),

    ...membersIn(world, store, period, bills),
  }
}

/** What the staff earned by the bills of a period. Overtime pay is added to that of its clock. */
export function staffCommissions(world: World, store: Store, period: Period): StaffCommissionSum {
  const { bills, lines } = settledIn(world, store, period)
  const isMain = isMainIn(world)
  const earned = lines.map((line) => ({ ...payOfLine(line), isMain: isMain(line) }))
  const parts = {
    zhuRoyalty: total(earned, ({ clock, isMain }) => (isMain ? clock : 0)),
    minRoyalty: total(earned, ({ clock, isMain }) => (isMain ? 0 : clock)),
    receptCommission: total(earned, ({ reception }) => reception),
    saleCommission: total(earned, ({ sale }) => sale),
    cardCommission: payOf(bills.flatMap(commissionsOfBill)),
  }
  return { totalCommission: total(Object.values(parts), (part) => part), ...parts }
}
