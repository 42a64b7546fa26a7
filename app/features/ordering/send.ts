import { same, type Id, type OrderPlace } from '@contract'
import { newRows, sendOnce } from '@/common/sendOnce'
import { sendPost } from '@/common/request'
import { loadBill } from '@/features/bills/bill'
import { tagGuests } from '@/features/handTags/requests'
import { roomGuests } from '@/features/rooms/operations'
import { clocksInRoom } from '@/features/technicians/requests'
import { isSameEntry, type Line } from './lines'
import { readPosition } from './position'

/** Something that guests have, by the id of its line or its clock. */
interface Sign {
  id: Id
  text: string
}

/** What tells one order from another. */
type Ordered = Pick<Line, 'itemId' | 'itemType' | 'number' | 'price' | 'isDispatch' | 'technicianId'>

/** What these guests have of the things that are ordered. A technician who is sent isn't on the bill yet. */
async function signsOf({ roomId, handCode }: OrderPlace, lines: Ordered[]): Promise<Sign[]> {
  const sent = lines.filter(({ isDispatch }) => same(isDispatch, 1))
  const [bill, clocks] = await Promise.all([
    loadBill(handCode ? { handCodes: [handCode] } : { roomIds: [roomId] }),
    sent.length && roomId ? clocksInRoom(roomId) : [],
  ])
  return [
    ...bill
      .filter((billed) => lines.some((line) => isSameEntry(line, billed)))
      .map(({ id, itemName, number }) => ({ id, text: `${itemName}×${number}` })),
    ...clocks
      .filter(({ id }) => !bill.some((billed) => same(billed.id, id)))
      .filter(({ staffId }) => sent.some(({ technicianId }) => same(technicianId, staffId)))
      .map(({ id, itemName, cardNo }) => ({ id, text: `${itemName}（技师${cardNo}）` })),
  ]
}

/** Remembers whose bill this is. What it returns rejects once other guests have it. */
export function guestsAt({ roomId, roomCode, handId, handCode }: OrderPlace) {
  const [tags, rooms] = [tagGuests(), roomGuests()]
  const tag = handCode ? { id: handId ?? handCode, handCode } : undefined
  const room = { id: roomId, code: roomCode }
  if (tag) tags.see(tag)
  else rooms.see(room)
  return () => (tag ? tags.check([tag]) : rooms.check([room]))
}

interface Conditions {
  remark?: string
  /** Rejects when the guests aren't those whom the order is for. */
  checkGuests: () => Promise<void>
}

/** Books lines onto a room or a hand tag. What a bill gains may be a colleague's doing, so the user decides. */
export function orderOnce(place: OrderPlace, lines: Line[], { remark = '', checkGuests }: Conditions) {
  const { localFloorNum, localAreaId } = readPosition()
  const createList = lines.map((line) => ({ handId: null, handCode: null, ...line, ...place }))
  const guests = place.handCode ? `手牌【${place.handCode}】` : `房间【${place.roomCode}】`
  const order = lines.map(({ itemId, itemType, number, price, isDispatch, technicianId }): Ordered => ({
    itemId,
    itemType,
    number,
    price,
    isDispatch,
    technicianId,
  }))
  return sendOnce({
    key: `order ${guests}`,
    order,
    async before() {
      await checkGuests()
      return signsOf(place, order)
    },
    send: () =>
      sendPost(
        '/api/staffApplet/room/batchCreate',
        { createList, remark, localFloorNum, localAreaId },
        'JSON',
      ),
    async trace({ order: sent, seen }) {
      const gained = newRows(await signsOf(place, sent), seen, ({ id }) => id)
      return gained.length > 0 && `${guests}已新增${gained.map(({ text }) => text).join('、')}`
    },
  })
}
