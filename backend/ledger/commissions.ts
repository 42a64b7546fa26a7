import { clockTypes, payStates, timeBases } from '@contract'
import { roundToCent, total } from '../core/amounts'
import type { Store, World } from '../world'
import { booksOf } from './books'
import { within, type Period } from './period'
import { priceOf, type Bill, type Line, type Task } from './records'

/**
 * One thing by which a staff member has earned. Every sum, list, table and ranking of commissions is made of these
 * rows.
 */
export interface Commission {
  kind: keyof typeof shares | Task['kind']
  staffId: number
  number: number
  /** The performance that it counts as, before and after discounts. */
  before: number
  after: number
  /** What the staff member gets; for a punishment, what they lose. */
  pay: number
  overtimePay: number
  /** See `payStates`. What has no bill counts as settled as soon as it is done. */
  state: number
  /** The moment that decides for which day it counts. */
  at: number
  /** What it was earned by. For a card sale, only `bill`. */
  line?: Line
  bill?: Bill
  task?: Task
}

const shares = { clock: 0.35, sale: 0.03, reception: 0.02, card: 0.03 }
/** What each clock in overtime earns besides, in yuan. */
const OVERTIME = 10
const overtimePayOf = ({ staffId, overtime, number }: Line) => (staffId && overtime ? OVERTIME * number : 0)

/**
 * Adds to `rows` what a line earns for the technician, for whoever sold it and for whoever received the guests. A
 * refunded line earns nothing, and the service fee is the store's alone. With `only`, just that staff member's rows are
 * added.
 */
function addLine(rows: Commission[], line: Line, state: number, at: number, only?: number) {
  const { staffId, saleId, receptionId, number, fee = 0, paid, bill } = line
  const before = priceOf(line)
  const earning = state === payStates.refunded ? 0 : before
  const after = paid === undefined ? earning : Math.max(0, roundToCent(paid - fee))
  function earn(kind: keyof typeof shares, by: number | undefined, overtimePay = 0) {
    if (!by || (only && by !== only)) return
    const pay = roundToCent(earning * shares[kind])
    rows.push({ kind, staffId: by, number, before, after, pay, overtimePay, state, at, line, bill })
  }
  earn('clock', staffId, state === payStates.refunded ? 0 : overtimePayOf(line))
  earn('sale', saleId)
  earn('reception', receptionId)
}

/** What a settled line has earned in each way, overtime included. It creates no rows, so sums over months use it. */
export function payOfLine(line: Line) {
  const price = priceOf(line)
  const payFor = (kind: keyof typeof shares, by?: number) => (by ? roundToCent(price * shares[kind]) : 0)
  const { staffId, saleId, receptionId } = line
  return {
    clock: payFor('clock', staffId) + overtimePayOf(line),
    sale: payFor('sale', saleId),
    reception: payFor('reception', receptionId),
  }
}

/** A card sold or recharged earns for its sellers, each by their part of it. */
export const commissionsOfBill = (bill: Bill): Commission[] =>
  (bill.topUp?.sellers ?? []).map(({ staffId, money }) => ({
    kind: 'card',
    staffId,
    number: 1,
    before: money,
    after: money,
    pay: roundToCent(money * shares.card),
    overtimePay: 0,
    state: payStates.settled,
    at: bill.paidAt,
    bill,
  }))

const ofTask = (task: Task): Commission => ({
  kind: task.kind,
  staffId: task.staffId,
  number: task.count ?? 1,
  before: 0,
  after: 0,
  pay: task.money,
  overtimePay: 0,
  state: payStates.settled,
  at: task.doneAt,
  task,
})

/** Settled and unpaid: all that staff can expect to be paid. */
export const expected = [payStates.unpaid, payStates.settled]

export interface Counting {
  /** See `timeBases`; by default the store's own. An unsettled line always counts by its time of entry. */
  basis?: number
  /** Which `payStates` count; by default only what is settled. */
  states?: number[]
  /** Only this person's earnings; by default everybody's. */
  staffId?: number
}

/** What a store's staff have earned in a period, the latest first. */
export function commissionsIn(world: World, store: Store, period: Period, counting: Counting = {}) {
  const { basis = store.settings.statisticsType, states = [payStates.settled], staffId } = counting
  const books = booksOf(world, store)
  const rows: Commission[] = []
  function count(line: Line, state: number) {
    const at = line.bill && basis === timeBases.checkout ? line.bill.paidAt : line.createdAt
    // A line that counts by its time of entry can fall on a cleared day, though its bill was paid later.
    if (line.bill && books.isCleared(at, line.bill.paidAt)) return
    if (within(period, at) && states.includes(state)) addLine(rows, line, state, at, staffId)
  }
  for (const line of books.lines) count(line, line.bill ? payStates.settled : payStates.unpaid)
  for (const line of books.all('refunds')) count(line, payStates.refunded)
  if (states.includes(payStates.settled)) {
    for (const bill of books.all('bills'))
      if (within(period, bill.paidAt)) rows.push(...commissionsOfBill(bill))
    for (const task of books.all('tasks')) if (within(period, task.doneAt)) rows.push(ofTask(task))
  }
  return rows.filter((row) => !staffId || row.staffId === staffId).sort((a, b) => b.at - a.at)
}

export const ofKind = (rows: Commission[], kind: Commission['kind']) =>
  rows.filter((row) => row.kind === kind)

/** The sum of rows as pay: with overtime, less punishments. */
export const payOf = (rows: Commission[]) =>
  total(rows, ({ kind, pay, overtimePay }) => (kind === 'punishment' ? -pay : pay + overtimePay))

/** How many clocks or goods these are: one line may hold several of the same. */
export const numberIn = (rows: { number: number }[]) => total(rows, ({ number }) => number)

const { requested, added, booked, rotation, outside } = clockTypes

/**
 * Which of the four kinds of clock a service counts as. One outside the rotation counts as the kind that it was given
 * for.
 */
export function countsAs({ clockType, clockType1 }: Line): number {
  const given = clockType === outside ? clockType1 : clockType
  return [requested, added, booked].find((kind) => kind === given) ?? rotation
}

/** How many clocks these services are, of each of the four kinds. */
export function clocksByKind(services: Line[]) {
  const count = (kind: number) => numberIn(services.filter((line) => countsAs(line) === kind))
  return { lun: count(rotation), dian: count(requested), jia: count(added), yue: count(booked) }
}

/**
 * Returns a check for lines of main items. Stores count their clocks and guests by these; small items are sold beside
 * them.
 */
export function isMainIn(world: World) {
  const mains = new Set(world.items.filter((item) => !item.small).map((item) => item.id))
  return ({ itemId }: Line) => !!itemId && mains.has(itemId)
}
