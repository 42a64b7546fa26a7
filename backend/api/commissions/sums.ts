import { clockTypes, type CommissionSum, type RecordSum, type SumField } from '@contract'
import { roundToCent, total } from '../../core/amounts'
import { countsAs, isMainIn, ofKind, type Commission } from '../../ledger/commissions'
import type { Step, World } from '../../world'
import { payTermsOf, statisticalTime, type Asked, type Kind } from './query'

export const sumOf = (rows: Commission[], field: 'number' | 'before' | 'after' | 'pay' | 'overtimePay') =>
  total(rows, (row) => row[field])

export function clocksByKind(clocks: Commission[]) {
  const count = (kind: number) => clocks.filter(({ line }) => countsAs(line!) === kind).length
  const { rotation, requested, added, booked } = clockTypes
  return { lun: count(rotation), dian: count(requested), jia: count(added), yue: count(booked) }
}

function mainClocks(world: World, rows: Commission[]) {
  const isMain = isMainIn(world)
  return ofKind(rows, 'clock').filter(({ line }) => isMain(line!))
}

/** Counts the clocks among these rows, each once: main services by kind, and small ones separately. */
export function clocksAmong(world: World, rows: Commission[]) {
  const mains = mainClocks(world, rows)
  return { ...clocksByKind(mains), min: ofKind(rows, 'clock').length - mains.length }
}

export function commissionSum(asked: Asked, rows: Commission[]) {
  const sum = (kind: Kind, field: Parameters<typeof sumOf>[1]) => sumOf(ofKind(rows, kind), field)
  return {
    ...clocksAmong(asked.world, rows),
    overtime: ofKind(rows, 'clock').filter(({ line }) => line!.overtime).length,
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
  ...clocksByKind(ofKind(rows, 'clock')),
  number: sumOf(rows, 'number'),
  money: sumOf(rows, 'before'),
})

/** What an amount earns on a ladder: each step pays for the part of the amount that lies on it. */
export const climbed = (ladder: Step[], reached: number) =>
  total(ladder, (step) => {
    const top = ladder.find(({ from }) => from > step.from)?.from ?? Infinity
    return roundToCent(Math.max(0, Math.min(reached, top) - step.from) * step.rate)
  })

export const clockLadderPay = (asked: Asked, rows: Commission[]) =>
  climbed(payTermsOf(asked).clockLadder, mainClocks(asked.world, rows).length)

export const cardLadderPay = (asked: Asked, rows: Commission[]) =>
  climbed(payTermsOf(asked).cardLadder, sumOf(ofKind(rows, 'card'), 'after'))
