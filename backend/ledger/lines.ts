import { serviceStates } from '@contract'
import { roundToCent } from '../core/amounts'
import { find, type Order, type ServiceClock, type World } from '../world'
import { priceOf, type Line } from './records'

/**
 * The lines of clocks and orders, in the order in which they were entered. A service is charged once its technician has
 * reported it. Lines are created anew at every call, so they always match their clocks.
 */
export function linesFrom(world: World, clocks: ServiceClock[], orders: Order[]): Line[] {
  const begun = clocks.filter(({ serviceStatus }) => serviceStatus !== serviceStates.notReported)
  const firsts = firstServices(world, begun)
  const services = begun.map((clock) => serviceLine(clock, firsts.has(clock)))
  const ordered = orders.map(({ storeId: _store, closedAt: _closed, ...line }): Line => line)
  return [...services, ...ordered]
    .map((line) => withFee(world, line))
    .sort((a, b) => a.createdAt - b.createdAt)
}

function withFee(world: World, line: Line): Line {
  const rate = world.items.find(({ id }) => id === line.itemId)?.feeRate
  return rate ? { ...line, fee: roundToCent(priceOf(line) * rate) } : line
}

/** What a line sells, and which discounts and payments it allows. */
export function termsOf(world: World, { itemId, goodsId }: Line) {
  const item = itemId ? find(world.items, itemId, '项目') : undefined
  const goods = item ? undefined : find(world.goods, goodsId, '商品')
  return {
    sold: item ?? goods!,
    isService: !!item,
    takesPlan: !!item,
    earnsPoints: !!item,
    takesCard: !goods?.noCard,
    isMinor: !!item?.small,
  }
}

function serviceLine(clock: ServiceClock, first: boolean): Line {
  const { id, itemId, price, createdAt, roomId, handId, saleId, receptionId } = clock
  const { staffId, clockType, clockType1, startedAt, endedAt, overtime } = clock
  const service = { staffId, clockType, clockType1, startedAt, endedAt, overtime, first }
  return { id, itemId, number: 1, price, createdAt, roomId, handId, saleId, receptionId, ...service }
}

/** The services that count as a guest: the first on each bill of a tag or, without tags, every main one. */
function firstServices(world: World, begun: ServiceClock[]) {
  const byGuest = new Map<string, ServiceClock>()
  for (const clock of begun.toSorted((a, b) => a.startedAt! - b.startedAt!)) {
    const { id, handId, closedAt, parentId, itemId } = clock
    if (parentId || (!handId && find(world.items, itemId, '项目').small)) continue
    const guest = handId ? `${handId} until ${closedAt}` : String(id)
    if (!byGuest.has(guest)) byGuest.set(guest, clock)
  }
  return new Set(byGuest.values())
}
