import type { CommissionSum, DisplayFlag, PayrollSet, RecordSum, SumField } from '@contract'
import type { Earner } from '../business/rankings'
import { roundToCent, total } from '../../core/amounts'
import { listOf } from '../../core/params'
import { clocksByKind, isMainIn, numberIn, ofKind, payOf, type Commission } from '../../ledger/commissions'
import { businessMonth, type Period } from '../../ledger/period'
import type { Place } from '../../rules/floor'
import type { Step, World } from '../../world'
import { payTermsOf, statisticalTime, type Asked, type Kind } from './query'

export const sumOf = (rows: Commission[], field: 'number' | 'before' | 'after' | 'pay' | 'overtimePay') =>
  total(rows, (row) => row[field])

/** The services that these commissions are for. */
export const servicesOf = (clocks: Commission[]) => clocks.map(({ line }) => line!)

function mainClocks(world: World, rows: Commission[]) {
  const isMain = isMainIn(world)
  return ofKind(rows, 'clock').filter(({ line }) => isMain(line!))
}

/** Counts the clocks among these rows: main services by kind, and small ones separately. */
export function clocksAmong(world: World, rows: Commission[]) {
  const mains = mainClocks(world, rows)
  return { ...clocksByKind(servicesOf(mains)), min: numberIn(ofKind(rows, 'clock')) - numberIn(mains) }
}

export function commissionSum(asked: Asked, rows: Commission[]) {
  const sum = (kind: Kind, field: Parameters<typeof sumOf>[1]) => sumOf(ofKind(rows, kind), field)
  return {
    ...clocksAmong(asked.world, rows),
    overtime: numberIn(ofKind(rows, 'clock').filter(({ line }) => line!.overtime)),
    beforeClockMoney: sum('clock', 'before'),
    clockMoney: sum('clock', 'after'),
    consumeRoyalty: sum('clock', 'pay'),
    overtimeRoyalty: sum('clock', 'overtimePay'),
    receptionNumber: sum('reception', 'number'),
    beforeReceptionMoney: sum('reception', 'before'),
    receptionMoney: sum('reception', 'after'),
    receptionRoyalty: sum('reception', 'pay'),
    saleNumber: sum('sale', 'number'),
    beforeSaleMoney: sum('sale', 'before'),
    saleMoney: sum('sale', 'after'),
    saleRoyalty: sum('sale', 'pay'),
    cardNumber: sum('card', 'number'),
    cardMoney: sum('card', 'after'),
    cardRoyalty: sum('card', 'pay'),
    reservationNumber: sum('booking', 'number'),
    reservationRoyalty: sum('booking', 'pay'),
    cleanNumber: sum('cleaning', 'number'),
    cleanRoyalty: sum('cleaning', 'pay'),
    callNumber: sum('call', 'number'),
    callRoyalty: sum('call', 'pay'),
    rewardNumber: sum('reward', 'number'),
    rewardRoyalty: sum('reward', 'pay'),
    punishNumber: sum('punishment', 'number'),
    punishRoyalty: sum('punishment', 'pay'),
    statisticalTime: statisticalTime(asked),
  } satisfies CommissionSum & Record<SumField, number>
}

/** The sum above a list of one kind. `money` is before discounts, as in the summary that leads to the list. */
export const recordSum = (asked: Asked, rows: Commission[]): RecordSum => ({
  ...commissionSum(asked, rows),
  ...clocksByKind(servicesOf(ofKind(rows, 'clock'))),
  number: sumOf(rows, 'number'),
  money: sumOf(rows, 'before'),
})

/** What an amount earns on a ladder: each step pays for the part of the amount that lies on it. */
export const climbed = (ladder: Step[], reached: number) =>
  total(ladder, (step) => {
    const top = ladder.find(({ from }) => from > step.from)?.from ?? Infinity
    return roundToCent(Math.max(0, Math.min(reached, top) - step.from) * step.rate)
  })

export const clockLadderPay = (place: Place, rows: Commission[]) =>
  climbed(payTermsOf(place).clockLadder, numberIn(mainClocks(place.world, rows)))

export const cardLadderPay = (place: Place, rows: Commission[]) =>
  climbed(payTermsOf(place).cardLadder, sumOf(ofKind(rows, 'card'), 'after'))

interface MonthPay {
  /** A payroll template that includes this pay has `code` in this list. */
  list: keyof PayrollSet
  code: string
  payFor: (place: Place, rows: Commission[], salary: number) => number
}

/** What a whole month pays besides commissions. */
const monthPay: Partial<Record<DisplayFlag, MonthPay>> = {
  clockStepShow: { list: 'clockCommission', code: '10', payFor: clockLadderPay },
  cardStepShow: { list: 'otherCommission', code: '7', payFor: cardLadderPay },
  baseShow: { list: 'basicCommission', code: '1', payFor: (_place, _rows, salary) => salary },
}

/** All that one person gets for their rows of a period, as their statement adds it up. */
export function wagesOf(place: Place & { period: Period }, { id, salary }: Earner, rows: Commission[]) {
  const { world, store, period } = place
  const month = businessMonth(period.from, store.setTime)
  if (period.from !== month.from || period.to !== month.to) return payOf(rows)
  const { payroll } = payTermsOf(place)
  // Without a payroll template, the person gets what their own statement is set to show.
  const shown = world.payViews.find(({ staffId }) => staffId === id)?.on ?? []
  const more = Object.entries(monthPay).map(([flag, { list, code, payFor }]) => {
    const counts = payroll ? listOf(payroll[list]).includes(code) : shown.includes(flag as DisplayFlag)
    return counts ? payFor(place, rows, salary ?? 0) : 0
  })
  return total([payOf(rows), ...more], (pay) => pay)
}
