import { isOn, same, type BillLine, type Id, type OrderPlace } from '@contract'
import { newRows } from '@/common/sendOnce'
import { loadBill } from '@/features/bills/bill'
import { clocksInRoom } from '@/features/technicians/requests'
import { isSameEntry, type Line } from './lines'

/* What guests have got of an order. That tells whether it has arrived, and whether a colleague was faster. */

/** What tells one order from another. */
export type Ordered = Pick<Line, 'itemId' | 'itemType' | 'number' | 'price' | 'isDispatch' | 'technicianId'>

export const orderedIn = (lines: Line[]) =>
  lines.map(({ itemId, itemType, number, price, isDispatch, technicianId }): Ordered => ({
    itemId,
    itemType,
    number,
    price,
    isDispatch,
    technicianId,
  }))

/** A line of the bill, or a technician's clock. */
export interface Served {
  id: Id
  text: string
}

export const billAt = ({ roomId, handCode }: OrderPlace) =>
  loadBill(handCode ? { handCodes: [handCode] } : { roomIds: [roomId] })

/** The lines of a bill with the same goods and services as the ordered ones. */
export const billed = (bill: BillLine[], order: Ordered[]): Served[] =>
  bill
    .filter((one) => order.some((line) => isSameEntry(line, one)))
    .map(({ id, itemName, number }) => ({ id, text: `${itemName}×${number}` }))

/** The clocks of the technicians whom an order sends. */
export async function clocksAt({ roomId }: OrderPlace, order: Ordered[]) {
  const sent = order.filter(({ isDispatch }) => isOn(isDispatch))
  if (!sent.length || !roomId) return []
  const clocks = await clocksInRoom(roomId)
  return clocks.filter(({ staffId }) => sent.some(({ technicianId }) => same(technicianId, staffId)))
}

/** A sent technician is on the bill only once the begin of the service is reported. */
export const servedBy = (
  bill: BillLine[],
  clocks: Awaited<ReturnType<typeof clocksAt>>,
  order: Ordered[],
): Served[] => [
  ...billed(bill, order),
  ...clocks
    .filter(({ id }) => !bill.some((one) => same(one.id, id)))
    .map(({ id, itemName, cardNo }) => ({ id, text: `${itemName}（技师${cardNo}）` })),
]

/** Names what is in `now` but wasn't in `former`; empty if nothing. */
export const gainedText = (now: Served[], former: Served[]) =>
  newRows(now, former, ({ id }) => id)
    .map(({ text }) => text)
    .join('、')
