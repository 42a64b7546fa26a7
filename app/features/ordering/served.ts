import { isOn, pick, same, type BillLine, type Id, type OrderPlace, type RoomWorkItem } from '@contract'
import { newRows } from '@/common/sendOnce'
import { loadBill } from '@/features/bills/bill'
import { clocksInRoom } from '@/features/technicians/requests'
import { isSameEntry, type Line } from './lines'

/* What guests have got of an order tells whether it has arrived, and whether a colleague was faster. */

export const orderedIn = (lines: Line[]) =>
  lines.map(pick('itemId', 'itemType', 'number', 'price', 'isDispatch', 'technicianId'))
/** What tells one order from another. */
export type Ordered = ReturnType<typeof orderedIn>[number]

/** A line of the bill, or a technician's clock. */
export interface Served {
  id: Id
  text: string
}

export const billAt = ({ roomId, handCode }: OrderPlace) =>
  loadBill(handCode ? { handCodes: [handCode] } : { roomIds: [roomId] })

/** The clocks of the technicians whom an order sends. */
export async function clocksAt({ roomId }: OrderPlace, order: Ordered[]) {
  const sent = order.filter(({ isDispatch }) => isOn(isDispatch))
  if (!sent.length || !roomId) return []
  const clocks = await clocksInRoom(roomId)
  return clocks.filter(({ staffId }) => sent.some(({ technicianId }) => same(technicianId, staffId)))
}

/**
 * What the guests have got of an order. A service that a technician was sent for is on the bill only once its begin has
 * been reported; before that, there is only the clock.
 */
export const servedOf = (order: Ordered[], bill: BillLine[], clocks: RoomWorkItem[] = []): Served[] => [
  ...bill
    .filter((line) => order.some((one) => isSameEntry(one, line)))
    .map(({ id, itemName, number }) => ({ id, text: `${itemName}×${number}` })),
  ...clocks
    .filter(({ id }) => !bill.some((line) => same(line.id, id)))
    .map(({ id, itemName, cardNo }) => ({ id, text: `${itemName}（技师${cardNo}）` })),
]

/** What is in `now` but wasn't in `former`. */
export const gainOf = (now: Served[], former: Served[]) => newRows(now, former, ({ id }) => id)
export const namesOf = (served: Served[]) => served.map(({ text }) => text).join('、')
