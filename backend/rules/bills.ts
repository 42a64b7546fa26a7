import { boardOps } from '@contract'
import { moneyOf, roundToCent, total } from '../core/amounts'
import { refuse } from '../core/refusal'
import { booksOf, dueOf } from '../ledger/books'
import { presentLines } from '../ledger/openBills'
import { payMethods, type Bill, type Line, type Payment, type Reduction } from '../ledger/records'
import { find, type HandTag, type Right, type Room } from '../world'
import { consumedBy } from '../world/derive'
import { tiles } from '../world/workbench'
import type { Floor } from './floor'

/** Every right that leads to the till. */
export const settling: Right[] = [
  boardOps.checkOut,
  { menu: '手牌管理', child: '结账' },
  { menu: '手牌管理', child: '手牌组结账' },
  { menu: '手牌管理', child: '单手牌结账' },
  tiles.手牌结账,
  tiles.房间结账,
]
export const changingPlans: Right = { menu: '手牌管理', child: '结账切换折扣方案' }

/** A line as the till has priced it, with its reductions. Its cost comes from the books. */
export interface PricedLine {
  id: unknown
  reductions?: Reduction[]
}

const isCents = (money: number) => Number.isFinite(money) && roundToCent(money) === money
const isSound = ({ kind, money }: Reduction) =>
  isCents(money) && (money >= 0 || kind === 'rounding' || kind === 'groupBuy')

/** The room on whose bill a line stands, and its tag. */
function placeOf({ world }: Floor, { roomId, handId }: Line) {
  const tag = world.handTags.find(({ id }) => id === handId)
  return { tag, room: world.rooms.find(({ id }) => id === (tag ? tag.roomId : roomId)) }
}

/**
 * Settles some or all lines of present guests. The lines stay on their bill, marked as settled, until they leave.
 * `offWhole` is taken off the sum, such as a rounding. The payments must equal the rest to the cent.
 */
export function settle(
  floor: Floor,
  priced: PricedLine[],
  payments: Payment[],
  offWhole: Reduction[] = [],
): Bill {
  const { world, store, staff, time, changed } = floor
  const open = presentLines(world, store)
  const charges = priced.map(({ id, reductions = [] }) => ({ line: find(open, id, '消费'), reductions }))
  const lines = new Set(charges.map(({ line }) => line))
  if (!lines.size || lines.size < charges.length) refuse('结账明细有误')
  if (charges.some(({ line }) => line.bill)) refuse('消费已结账，请刷新后再试')

  const places = [...lines].map((line) => placeOf(floor, line))
  for (const held of places.flatMap(({ room, tag }) => [room, tag]))
    if (held?.lock && held.lock.staffId !== staff.id) refuse(`${held.code}正在由他人结账`)

  const reductions = [...charges.flatMap((charge) => charge.reductions), ...offWhole]
  if (!reductions.every(isSound) || charges.some((charge) => dueOf(charge) < 0)) refuse('优惠金额有误')
  for (const { methodId, money } of payments) {
    find(payMethods, methodId, '支付方式')
    if (!isCents(money) || money < 0) refuse('收款金额有误')
  }
  if (moneyOf([...payments, ...offWhole]) !== total(charges, dueOf)) refuse('收款金额与应收金额不符')

  for (const { room } of places) if (room) changed.rooms.add(room)
  const receipt = {
    id: world.newId(),
    paidAt: time.now(),
    cashierId: staff.id,
    payments,
    reductions: offWhole,
  }
  return booksOf(world, store).settle(charges, receipt)
}

/** Ends a room's bill when it is vacated. What is on a tag stays on that tag's bill. */
export function closeRoomBill({ world, time }: Floor, room: Room) {
  const { clocks, orders } = consumedBy(world, { rooms: [room] })
  for (const one of [...clocks, ...orders]) if (!one.handId) one.closedAt = time.now()
}

/** Ends a tag's bill when it is returned. Its next guest begins with no lines and no bound member. */
export function closeTagBill({ world, time }: Floor, tag: HandTag) {
  const { clocks, orders } = consumedBy(world, { tags: [tag] })
  for (const one of [...clocks, ...orders]) one.closedAt = time.now()
  world.bindings = world.bindings.filter(({ handId }) => handId !== tag.id)
}
