import { toCents } from '../core/amounts'
import { costOf, type Bill, type Line } from './records'

/** Something that a staff member did and earns by. */
export interface Commission {
  kind: 'clock' | 'sale' | 'reception' | 'card'
  staffId: number
  number: number
  /** The performance that it counts for, before and after discounts. */
  before: number
  after: number
  /** What the staff member gets. */
  money: number
}

const shares = { clock: 0.35, sale: 0.03, reception: 0.02, card: 0.03 }
const OVERTIME = 10

/** A line earns for the technician, for whoever sold it and for whoever received the guests. */
export function ofLine(line: Line): Commission[] {
  const { staffId, overtime, saleId, receptionId, number, paid } = line
  const before = costOf(line)
  const after = paid ?? before
  const earned = (kind: keyof typeof shares, by: number | undefined, extra = 0): Commission[] =>
    by ? [{ kind, staffId: by, number, before, after, money: toCents(before * shares[kind]) + extra }] : []
  return [
    ...earned('clock', staffId, overtime ? OVERTIME : 0),
    ...earned('sale', saleId),
    ...earned('reception', receptionId),
  ]
}

/** A card sold or recharged earns for its sellers, each by their part of it. */
export const ofBill = ({ topUp }: Bill): Commission[] =>
  (topUp?.sellers ?? []).map(({ staffId, money }) => ({
    kind: 'card',
    staffId,
    number: 1,
    before: money,
    after: money,
    money: toCents(money * shares.card),
  }))
