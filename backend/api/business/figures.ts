import {
  bookingStates,
  clockTypes,
  isOn,
  type BusinessStatement,
  type DetailCombine,
  type HandSum,
} from '@contract'
import { moneyOf, total } from '../../core/amounts'
import { booksOf } from '../../ledger/books'
import { clocksByKind, countsAs, isMainIn, numberIn } from '../../ledger/commissions'
import { within, type Period } from '../../ledger/period'
import { costOf, payMethods, type Bill, type Line } from '../../ledger/records'
import { find, ofStore, type Store, type World } from '../../world'
import { bookingState, hasTags, waitingIn } from '../../world/derive'

/** The bills that were paid in a period, with their lines; clocks are divided into main and small ones. */
export function settledIn(world: World, store: Store, period: Period) {
  const books = booksOf(world, store)
  const isMain = isMainIn(world)
  const paid = books.lines.filter(({ bill }) => bill && within(period, bill.paidAt))
  const services = paid.filter((line) => line.staffId)
  return {
    bills: books.all('bills').filter((bill) => within(period, bill.paidAt)),
    lines: paid,
    mains: services.filter(isMain),
    smalls: services.filter((line) => !isMain(line)),
  }
}

/** What was settled in a period. Working it out takes time, so a request does it only once. */
export type Settled = ReturnType<typeof settledIn>

export const paymentsOf = (bills: Bill[], ...kinds: Bill['kind'][]) =>
  bills.filter((bill) => kinds.includes(bill.kind)).flatMap((bill) => bill.payments)
export const methodWith = (id: number) => payMethods.find((method) => method.id === id)

/** What a bill adds to each of the three incomes. For reservations and cards, all that was paid counts. */
export function incomeOf({ kind, payments }: Bill) {
  const sum = (counts: 'cash' | 'turnover') =>
    moneyOf(payments.filter(({ methodId }) => methodWith(methodId)?.[counts]))
  return {
    cashMoney: sum('cash'),
    turnoverBusinessMoney: kind === 'consumption' ? sum('turnover') : 0,
    nonBusinessMoney: kind === 'consumption' ? 0 : moneyOf(payments),
  }
}

export function detailCombine(
  world: World,
  store: Store,
  period: Period,
  { bills, mains, smalls }: Settled = settledIn(world, store, period),
): DetailCombine {
  const incomes = bills.map(incomeOf)
  const { lun, dian, jia, yue } = clocksByKind(mains)
  return {
    cashMoney: total(incomes, ({ cashMoney }) => cashMoney),
    turnoverBusinessMoney: total(incomes, ({ turnoverBusinessMoney }) => turnoverBusinessMoney),
    nonBusinessMoney: total(incomes, ({ nonBusinessMoney }) => nonBusinessMoney),
    totalClock: numberIn(mains),
    smallTotalClock: numberIn(smalls),
    lunNumber: lun,
    dianNumber: dian,
    jiaNumber: jia,
    yueNumber: yue,
  }
}

export function handSum(world: World, store: Store, period: Period): HandSum {
  const { tags } = booksOf(world, store)
  const issued = tags.filter((tag) => within(period, tag.issuedAt))
  return {
    sendCardCount: issued.length,
    endCardCount: tags.filter((tag) => tag.consumed && tag.returnedAt && within(period, tag.returnedAt))
      .length,
    refundCardCount: issued.filter((tag) => !tag.consumed).length,
  }
}

/** Counts guests by main services. The company decides whether added clocks count as further guests. */
export function guestsAmong(world: World, store: Store, lines: Line[]) {
  const { roomFlow } = find(world.companies, store.companyId, '企业')
  const isMain = isMainIn(world)
  return numberIn(
    lines.filter((line) => isMain(line) && (isOn(roomFlow) || countsAs(line) !== clockTypes.added)),
  )
}

/** True if the store counts its guests by hand tags. */
export const countsByTags = (world: World, store: Store) =>
  hasTags(store) && isOn(find(world.companies, store.companyId, '企业').handFlow)

export function businessStatement(
  world: World,
  store: Store,
  period: Period,
  now: number,
): BusinessStatement {
  const guestsOf = (lines: Line[]) => guestsAmong(world, store, lines)
  const { bills, lines } = settledIn(world, store, period)
  const open = booksOf(world, store).lines.filter((line) => !line.bill)
  const openNow = open.filter((line) => within(period, line.createdAt))
  const openBefore = open.filter((line) => line.createdAt < period.from)
  const expected = ofStore(world.reservations, store).filter(
    (booking) => bookingState(booking, now) === bookingStates.expected && within(period, booking.comingAt),
  )

  const card = { money: moneyOf(paymentsOf(bills, 'card')) }
  const recharge = { money: moneyOf(paymentsOf(bills, 'recharge')) }
  const consumption = { money: moneyOf(paymentsOf(bills, 'consumption')), buyMoney: total(lines, costOf) }
  const unConsumption = {
    unConsumptionMoney: total(openNow, costOf),
    unHistoryConsumptionMoney: total(openBefore, costOf),
    zunTotalClock: guestsOf(openNow),
    zunHistoryTotalClock: guestsOf(openBefore),
  }
  const reservationIncomeMoney = moneyOf(paymentsOf(bills, 'reservation'))
  const guests = {
    consumptionItemNumber: guestsOf(lines),
    waitCount: waitingIn(world, store.id).length,
    reservationCount: expected.reduce((sum, booking) => sum + booking.people, 0),
  }
  const hands = handSum(world, store, period)
  const byHands = countsByTags(world, store)
  const { zunTotalClock, zunHistoryTotalClock, unConsumptionMoney, unHistoryConsumptionMoney } = unConsumption
  return {
    card,
    recharge,
    consumption,
    unConsumption,
    reservationIncomeMoney,
    // What was paid, plus what discounts took off, plus what is still due.
    totalIncome: total(
      [
        card.money,
        recharge.money,
        consumption.buyMoney,
        unConsumptionMoney,
        unHistoryConsumptionMoney,
        reservationIncomeMoney,
      ],
      (money) => money,
    ),
    ...guests,
    ...hands,
    showCardCount: byHands ? 1 : 0,
    passengerFlow: byHands
      ? hands.sendCardCount - hands.refundCardCount
      : total([...Object.values(guests), zunTotalClock, zunHistoryTotalClock], (count) => count),
  }
}
