/*
 * Joins the payment endpoints with the bill details, which staff and owners request under separate
 * paths but get from one handler.
 */
import type { BillQuery } from '@contract'
import { listOf, type Received } from '../core/params'
import { endpoints, type EitherContext } from '../endpoints'
import { billLines } from '../ledger/openBills'
import { roomsIn, tagsByCode } from '../rules/rooms'
import { paymentEndpoints } from './payments'
import { billLine } from './shapes'

function detailList({ roomIds, handCodes }: Received<BillQuery>, context: EitherContext) {
  // `listOf` takes an array or comma-joined text and drops duplicates, so a tag code sent twice is
  // looked up once.
  const payers = { rooms: roomsIn(context, roomIds), tags: tagsByCode(context, listOf(handCodes)) }
  return billLines(context.world, context.store, payers).map((line) => billLine(context, line))
}

export const checkoutEndpoints = [
  ...paymentEndpoints,
  ...endpoints('staff', { 'POST /api/staffApplet/room/getDetailList': detailList }),
  ...endpoints('owner', { 'POST /api/homeApplet/room/getDetailList': detailList }),
]
