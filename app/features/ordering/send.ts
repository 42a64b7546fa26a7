import { same } from '@contract'
import type { askHere } from '@/common/askHere'
import { inBackground, soon } from '@/common/looks'
import { NotSent } from '@/common/request'
import { ifPermitted, justSeen, lookAndAsk, sendSeen } from '@/common/seen'
import { isSameOrder, seenBefore, sendOnce } from '@/common/sendOnce'
import { lookWhere, nameOf, sendFor, type Guests } from '@/features/guests/whereabouts'
import type { Line } from './lines'
import { readPosition } from './position'
import { billAt, clocksAt, gainOf, namesOf, orderedIn, servedOf } from './served'

/**
 * Returns a function that orders for these guests. If a colleague has ordered the same for them meanwhile, the user is
 * asked first.
 */
export function orderFor(guests: Guests<'guests' | 'room' | 'tags'>) {
  /** The bill as the user knows it. Undefined if it can't be read: not everybody who may order may read bills. */
  let known = inBackground(() => billAt(guests.place))

  function send(lines: Line[], remark: string, ask: ReturnType<typeof askHere>) {
    const order = orderedIn(lines)

    async function look() {
      const [bill, clocks] = await lookWhere(guests, (place) =>
        Promise.all([ifPermitted(billAt(place)), ifPermitted(clocksAt(place, order))]),
      )
      const former = await soon(known)
      const gain = bill && former && namesOf(gainOf(servedOf(order, bill), servedOf(order, former)))
      return { bill, clocks, gain }
    }
    const questionsAbout = ({ gain }: Awaited<ReturnType<typeof look>>) => [
      gain
        ? {
            ask,
            content: `刚刚，${nameOf(guests.place)}已新增${gain}。\n是否仍要下单？`,
            nevertheless: '仍要下单',
            otherwise: new NotSent('未下单'),
          }
        : undefined,
    ]

    return sendOnce({
      key: `order ${nameOf(guests.place)}`,
      order,
      async before() {
        const { bill, clocks } = await lookAndAsk(look, questionsAbout)
        known = Promise.resolve(bill)
        return bill && servedOf(order, bill, clocks)
      },
      send() {
        const { ground, place } = guests
        const { localFloorNum, localAreaId } = readPosition()
        const createList = lines.map((line) => ({ handId: null, handCode: null, ...line, ...place }))
        const body = { createList, remark, localFloorNum, localAreaId }
        return sendSeen('POST /api/staffApplet/room/batchCreate', body, justSeen(ground, place))
      },
      async trace({ order: sent, seen }) {
        const { place } = guests
        const [bill, clocks] = await Promise.all([billAt(place), clocksAt(place, sent)])
        const gain = gainOf(servedOf(sent, bill, clocks), seenBefore(seen))
        // The user is told of it now, and needn't be asked about it again. But an order that they have changed since may
        // still hold what has arrived.
        if (isSameOrder(sent, order)) known = Promise.resolve(bill)
        else known = known.then((former) => former?.filter(({ id }) => !gain.some((one) => same(one.id, id))))
        return gain.length > 0 && `${nameOf(place)}已新增${namesOf(gain)}`
      },
    })
  }

  return (lines: Line[], remark = '') => sendFor(guests, '下单', (ask) => send(lines, remark, ask))
}
