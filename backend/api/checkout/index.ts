/*
 * Answers the requests of the till: the bill in detail, plans, repricing, gifts, coupons, vouchers
 * and the checkout itself. The handlers for gift rules and coupons rebuild the choices with
 * readBill from the lines in the request, then hand them to the gift and holding functions.
 * createCheckout passes the order and the payments list on to checkOut. Owners get the detail list
 * through the same function as staff.
 */
import { isOn, pick, same, type BillQuery, type CheckoutOrder, type GroupBuyVoucher } from '@contract'
import { listOf, recordsOf, textOf, type Received } from '../../core/params'
import { endpoints, withEnvelope, type EitherContext, type StaffContext } from '../../endpoints'
import { cardsIn } from '../../ledger/members'
import { billLines } from '../../ledger/openBills'
import { settling } from '../../rules/bills'
import { usableCard } from '../../rules/cards'
import { roomsIn, tagsByCode } from '../../rules/rooms'
import { find, ofStore, type Plan } from '../../world'
import { readBill } from './choices'
import { among, confirmed, ruleList } from './gifts'
import { countList, couponList } from './holdings'
import { paymentEndpoints } from './payments'
import { isUntouched, reprice } from './repricing'
import { checkOut, plansFor } from './settlement'
import { billLine } from './shapes'

function detailList({ roomIds, handCodes }: Received<BillQuery>, context: EitherContext) {
  const payers = { rooms: roomsIn(context, roomIds), tags: tagsByCode(context, listOf(handCodes)) }
  return billLines(context.world, context.store, payers).map((line) => {
    const shape = billLine(context, line)
    // A rate of 0.85 becomes the text "8.50". A rate of 0 or none gives null.
    return { ...shape, discounted: shape.discountRate ? (shape.discountRate * 10).toFixed(2) : null }
  })
}

const named = (plans: Plan[]) => plans.map(pick('id', 'name'))

/**
 * The endpoints narrow this list further: by platform for an ordinary offer, or, for topping up,
 * to other platforms and prices up to payAmount. With a payAmount of 100, an offer at 100 stays
 * and one at 120 goes. groupBuyFor applies the same two limits when the lines come back.
 */
const vouchersFor = ({ world, store }: StaffContext, itemId: unknown): GroupBuyVoucher[] =>
  ofStore(world.groupBuyOffers, store)
    .filter((offer) => same(offer.itemId, itemId))
    .map(({ id, name, price, platformId }) => ({
      id,
      name,
      payAmount: price,
      img: platformId,
      groupTypeId: platformId,
      groupTypeName: find(world.platforms, platformId, '团购平台').name,
    }))

/**
 * Where two spreads hold the same key, the later one wins. settling goes only to the last staff
 * call, so the detail lists are set up without it.
 */
export const checkoutEndpoints = {
  ...paymentEndpoints,
  ...endpoints('staff', { 'POST /api/staffApplet/room/getDetailList': detailList }),
  ...endpoints('owner', { 'POST /api/homeApplet/room/getDetailList': detailList }),

  ...endpoints(
    'staff',
    {
      'GET /api/staffApplet/room/getAllUserDiscountPlan': (_, context) => named(plansFor(context)),
      'GET /api/staffApplet/room/getDiscountPlan'({ cardId }, context) {
        const { world, store } = context
        // Card types of the chain count in every store, others only in their own. The lookup below
        // searches just these, so the id of another store's own type isn't found.
        const goodHere = world.cardTypes.filter(({ storeId, chain }) => chain || storeId === store.id)
        return named(plansFor(context, find(goodHere, cardId, '卡类型').id))
      },

      'POST /api/staffApplet/room/updateDetailListByNumber'(asked, context) {
        const { priced, coupons } = reprice(context, asked)
        // The coupons travel beside the priced result as data2, not inside it.
        return withEnvelope(priced, { data2: coupons })
      },

      'POST /api/staffApplet/room/getRuleList'({ detailList, giveItemList }, context) {
        // The store's gifts are proposed only once. After that the cashier's choice stands, even if it is
        // empty.
        const proposes = isOn(context.store.settings.clockSetting?.autoRule) && isUntouched(detailList)
        const { choices } = readBill(context, detailList)
        // When proposing, every gift is wanted, and granted narrows that down: it takes the last
        // earned tier in the rule's order, and only its first gift on the bill unless the rule
        // gives all.
        return ruleList(context, choices, proposes ? () => true : among(giveItemList))
      },
      'POST /api/staffApplet/room/confirmRule': ({ allRuleList }, context) => confirmed(context, allRuleList),

      'POST /api/staffApplet/room/getCouponListByItems': ({ cardId, detailList }, context) =>
        couponList(context, usableCard(context, cardId), readBill(context, detailList).choices),
      'POST /api/staffApplet/room/getCountListByItems'({ cardId, userId, itemIds }, context) {
        const { world, store } = context
        // Without a cardId, the member's first card found stands in. Whether vouchers of their
        // other cards are listed too depends on the store's setting, read in vouchersWith. A
        // member with no card here gets an empty list.
        const anyOfTheirs = () => cardsIn(world, store).find(({ memberId }) => same(memberId, userId))
        const card = cardId ? usableCard(context, cardId) : anyOfTheirs()
        return card ? countList(context, card, itemIds) : []
      },

      'POST /api/staffApplet/meituan/getByStore': (_, { world, store }) =>
        world.platforms.some(({ boundStoreIds }) => boundStoreIds.includes(store.id))
          ? { storeId: store.id }
          : null,
      'POST /api/staffApplet/room/getDiscountInfoForDataId': ({ dataId, groupTypeId }, context) =>
        vouchersFor(context, dataId).filter((one) => !groupTypeId || same(one.groupTypeId, groupTypeId)),
      'POST /api/staffApplet/room/getRepairDiscountList': ({ dataId, groupTypeId, payAmount }, context) =>
        vouchersFor(context, dataId).filter(
          (one) => !same(one.groupTypeId, groupTypeId) && Number(one.payAmount) <= Number(textOf(payAmount)),
        ),

      'POST /api/staffApplet/room/createCheckout'({ cashierCreateList, checkoutCreateDTO }, context) {
        // Wrapping the single order in an array lets recordsOf read it like any list. If nothing
        // comes back, an empty object takes its place, so checkOut still receives an order to read
        // from.
        const [order = {}] = recordsOf([checkoutCreateDTO as Received<CheckoutOrder>])
        checkOut(context, order, cashierCreateList)
      },
    },
    ...settling,
  ),
}
