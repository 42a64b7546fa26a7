import { isOn, same, type BillLine, type Id, type OrderPlace } from '@contract'
import { askHere } from '@/common/askHere'
import { newRows, seenBefore, sendOnce } from '@/common/sendOnce'
import { NotSent } from '@/common/request'
import { inBackground, soon } from '@/common/looks'
import { ifPermitted, Outdated, sendSeen, type Seen } from '@/common/seen'
import { loadBill } from '@/features/bills/bill'
import { seeRoom } from '@/features/guests/seeRoom'
import { seeTag } from '@/features/guests/seeTag'
import { readTag } from '@/features/handTags/requests'
import { clocksInRoom } from '@/features/technicians/requests'
import { isSameEntry, type Line } from './lines'
import { readPosition } from './position'

const billOf = ({ roomId, handCode }: OrderPlace) =>
  loadBill(handCode ? { handCodes: [handCode] } : { roomIds: [roomId] })

/** Something that the guests have got: a line of their bill, or a technician's clock. */
interface Served {
  id: Id
  text: string
}

/** What tells one order from another. */
type Ordered = Pick<Line, 'itemId' | 'itemType' | 'number' | 'price' | 'isDispatch' | 'technicianId'>

/** The lines of a bill with the same goods and services as the ordered ones. */
const billed = (bill: BillLine[], lines: Ordered[]): Served[] =>
  bill
    .filter((one) => lines.some((line) => isSameEntry(line, one)))
    .map(({ id, itemName, number }) => ({ id, text: `${itemName}×${number}` }))

/** The clocks of technicians whom an order sends. They are on the bill only once the technician reports the begin. */
async function clocksOf(lines: Ordered[], { roomId }: OrderPlace, bill: BillLine[]): Promise<Served[]> {
  const sent = lines.filter(({ isDispatch }) => isOn(isDispatch))
  if (!sent.length || !roomId) return []
  return (await clocksInRoom(roomId))
    .filter(({ id }) => !bill.some((one) => same(one.id, id)))
    .filter(({ staffId }) => sent.some(({ technicianId }) => same(technicianId, staffId)))
    .map(({ id, itemName, cardNo }) => ({ id, text: `${itemName}（技师${cardNo}）` }))
}

/** Names what is in `now` but wasn't in `former`. */
const gainedText = (now: Served[], former: Served[]) =>
  newRows(now, former, ({ id }) => id)
    .map(({ text }) => text)
    .join('、')

/** For whom an order is. */
interface Guests {
  seen: Seen<'guests' | 'room' | 'tags'>
  /** Where they are now. */
  placeNow: () => Promise<OrderPlace>
}

/** For the front desk. A guest with a tag may change rooms while the order is put together. */
function guestsAt(place: OrderPlace): Guests {
  const { roomId, roomCode, handId, handCode } = place
  if (!handCode) return { seen: seeRoom({ id: roomId, code: roomCode }).guests, placeNow: async () => place }
  const tag = { id: handId ?? handCode, handCode }
  return {
    seen: seeTag(tag),
    async placeNow() {
      const now = await ifPermitted(readTag(tag))
      return now ? { ...place, roomId: now.roomId ?? '', roomCode: now.roomCode ?? '' } : place
    },
  }
}

/**
 * Returns a function that orders for the guests who have the room or the hand tag now. A colleague may order the same
 * for them meanwhile: if their bill has gained any of it, the user is asked first.
 */
export function orderFor(place: OrderPlace, { seen: guests, placeNow } = guestsAt(place)) {
  const whose = place.handCode ? `手牌【${place.handCode}】` : `房间【${place.roomCode}】`
  /** The bill as the user knows it. Undefined if it can't be read: not everybody who may order may read bills. */
  let known = inBackground(() => billOf(place))

  const send = (lines: Line[], remark: string, ask: ReturnType<typeof askHere>) => {
    const { localFloorNum, localAreaId } = readPosition()
    const order = lines.map(({ itemId, itemType, number, price, isDispatch, technicianId }): Ordered => ({
      itemId,
      itemType,
      number,
      price,
      isDispatch,
      technicianId,
    }))
    let target = place
    return sendOnce({
      key: `order ${whose}`,
      order,
      async before() {
        target = await placeNow()
        const [now, former] = await Promise.all([ifPermitted(billOf(target)), soon(known)])
        const gain = now && former && gainedText(billed(now, order), billed(former, order))
        if (gain && !(await ask(`刚刚，${whose}已新增${gain}。是否仍要下单？`, '仍要下单')))
          throw new NotSent('未下单')
        known = Promise.resolve(now)
        const clocks = await ifPermitted(clocksOf(order, target, now ?? []))
        return now && [...billed(now, order), ...(clocks ?? [])]
      },
      send() {
        const createList = lines.map((line) => ({ handId: null, handCode: null, ...line, ...target }))
        const body = { createList, remark, localFloorNum, localAreaId }
        return sendSeen('POST /api/staffApplet/room/batchCreate', body, guests)
      },
      async trace({ order: sent, seen }) {
        const now = await billOf(target)
        const gain = gainedText(
          [...billed(now, sent), ...(await clocksOf(sent, target, now))],
          seenBefore(seen),
        )
        // The user is told of it now, and needn't be asked about it again.
        if (gain) known = Promise.resolve(now)
        return gain && `${whose}已新增${gain}`
      },
    })
  }

  /** If the guests have changed, the user is asked: otherwise all that was chosen would have to be entered again. */
  return async (lines: Line[], remark = '') => {
    const ask = askHere()
    return send(lines, remark, ask).catch(async (error: unknown) => {
      const isMeant =
        error instanceof Outdated && (await ask(`${whose}的客人已变化。是否仍要下单？`, '仍要下单'))
      if (!isMeant) throw error
      return send(lines, remark, ask)
    })
  }
}
