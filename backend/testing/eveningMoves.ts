/*
 * Acts out what staff and guests do in a store, as named moves that evening.test.ts draws at
 * random. Each move picks its rooms, tags, clocks and cards through the evening's any and some,
 * which sometimes return one that doesn't fit, so refusals are a normal outcome. Most moves only
 * send requests. Those that take or shift money also update the tally, and do so after the request
 * has succeeded, because reportsAgree later compares that tally with the reports. movesIn joins
 * the groups of moves into one weighted list.
 */
import {
  auditStates,
  clockTypes,
  handleTypes,
  hasGuests,
  isOn,
  lineTypes,
  payStates,
  punchTypes,
  roomStates,
  roundings,
  same,
  serviceStates,
  type BillLine,
  type BookedStaff,
  type CashierLine,
  type CheckoutOrder,
  type ConsumptionLine,
  type DispatchWish,
  type MemberCardDTO,
  type Repricing,
  type Verdict,
} from '@contract'
import { fileSample } from '../api/approvals/command'
import { cents } from '../api/checkout/price'
import { Refusal, refuse } from '../core/refusal'
import { MINUTE } from '../core/time'
import { methodOf, type Payment } from '../ledger/records'
import { fileRequest } from '../rules/approvals'
import { demoCardPassword } from '../seed/regulars'
import type { HandTag, Room, ServiceClock } from '../world'
import { bookingState, clocksIn, hasTags, tagsIn } from '../world/derive'
import type { Evening } from './evening'

/* The moves of an evening. Each sends the requests that a person's phone would send, and ends at the first refusal. */

export function passRefusal(error: unknown) {
  // Anything but a Refusal is a real error, including a failed expectation inside a request, and
  // must reach the test.
  if (!(error instanceof Refusal)) throw error
}

type Move = (evening: Evening) => Promise<unknown>
const ROOM = '/api/staffApplet/room'
const HAND = '/api/staffApplet/hand'
const MEMBER = '/api/staffApplet/member'

const idsOf = (list: { id: number }[]) => list.map(({ id }) => id)
const codesOf = (list: { code: string }[]) => list.map(({ code }) => code)
/**
 * The room is usually free, but any may return an occupied one, so callers must be ready for a
 * refusal.
 */
const vacant = ({ any, own, world }: Evening) =>
  any(own(world.rooms), (room) => room.status === roomStates.free)
const anyRoom = (e: Evening) => (e.random.chance(0.5) ? vacant(e) : e.occupied())
const tags = ({ some, own, world }: Evening, fits: (tag: HandTag) => unknown, most?: number) =>
  some(own(world.handTags), fits, most)
/**
 * With a most of 1 exactly one tag is drawn, so the list has a single entry.
 */
const tag = (e: Evening, fits: (tag: HandTag) => unknown) => tags(e, fits, 1)[0]
const item = ({ any, own, world }: Evening) => any(own(world.items))
const later = ({ time, random }: Evening) => time.text(time.now() + random.int(5, 120) * MINUTE)
/** Technicians and the front desk can both operate a clock. */
const atClock = (e: Evening, { staffId }: ServiceClock) =>
  e.as(e.random.chance(0.4) ? e.technicians.find(({ id }) => id === staffId) : undefined)

/**
 * Asks either for a certain technician with a clock type, in about four cases of ten, or for
 * whoever is available through lunRoyaltyAll. The item comes from the chosen group, so the two fit
 * together.
 */
function wish({ any, groups, random, technicians }: Evening): Partial<DispatchWish> {
  const group = any(groups)
  const asked = { cardNo: any(technicians).cardNo, clockType: String(random.int(1, 5)) }
  return {
    groupId: group.id,
    itemId: any(group.itemIds),
    ...(random.chance(0.4) ? asked : { lunRoyaltyAll: 1 }),
  }
}

const roomMoves: Record<string, Move> = {
  // Several free tags are sent as one string, such as 07/12. A store without tags sends no code.
  open: (e) =>
    e.as()(`POST ${ROOM}/openRoom`, {
      roomId: vacant(e).id,
      handCode: hasTags(e.store) ? codesOf(tags(e, ({ roomId }) => !roomId)).join('/') : '',
      roomCardCode: e.any(e.own(e.world.roomCards))?.number,
    }),
  changeRoom: (e) =>
    e.as()(`POST ${ROOM}/changeRoom`, { oldRoomId: e.occupied().id, newRoomCode: vacant(e).code }),
  // some removes duplicates, so a draw of three can name fewer rooms, even a single one.
  joinRooms: (e) =>
    e.as()(`POST ${ROOM}/settingLinkRoom`, {
      type: e.random.chance(0.3) ? 1 : 0,
      roomId: idsOf(e.some(e.own(e.world.rooms), hasGuests)).join(),
    }),
  rest: (e) =>
    e.as()(`POST ${ROOM}/updateGuestRest`, { roomId: e.occupied().id, state: e.random.chance(0.5) ? 1 : 0 }),
  call: (e) => e.as()('POST /api/staffApplet/call/callAttendant', { roomCode: e.occupied().code }),
  handleCalls: (e) => e.as()('POST /api/staffApplet/call/handleByRoom', { roomId: e.occupied().id }),
  hold: (e) =>
    e.as()('POST /api/staffApplet/reservationRoom/create', {
      roomId: vacant(e).id,
      endTime: later(e),
      saleId: e.any(e.desk).id,
    }),
  // Sends all rooms of the store with isOpen false, as settle does for its own rooms when it
  // unlocks. This lets bills that were left locked be settled later.
  unlock: (e) =>
    e.as()(`POST ${ROOM}/updateBatchStatusManMade`, { ids: idsOf(e.own(e.world.rooms)), isOpen: false }),
  vacate: (e) => e.as()(`POST ${ROOM}/checkOutBatchRoom`, { ids: e.occupied().id }),
  clean(e) {
    const dirty: number[] = [roomStates.toClean, roomStates.cleaning]
    const room = e.any(e.own(e.world.rooms), ({ status }) => dirty.includes(status))
    return e.as(e.any(e.own(e.world.staff)))(`POST ${ROOM}/clearRoom`, { roomId: room.id })
  },
}

/**
 * movesIn adds these only for a store with tags, as the picks below count on finding at least one.
 */
const tagMoves: Record<string, Move> = {
  issue: (e) =>
    e.as()(`POST ${HAND}/giveHand`, {
      handCodeString: tag(e, ({ status }) => !status)!.code,
      staffId: e.any(e.desk).id,
    }),
  enter: (e) =>
    e.as()(`GET ${HAND}/handInRoom`, {
      handCodeString: tag(e, ({ status, roomId }) => status && !roomId)!.code,
      roomId: anyRoom(e).id,
    }),
  stepOut: (e) => e.as()(`GET ${HAND}/handOutRoom`, { handCodeString: tag(e, (one) => one.roomId)!.code }),
  moveTag: (e) =>
    e.as()(`GET ${ROOM}/handChangeRoom`, {
      handCode: tag(e, (one) => one.roomId)!.code,
      changeRoomCode: anyRoom(e).code,
    }),
  replaceTag(e) {
    // The id sent as companeRoomId is that of the service clock, not of a room. The same holds for
    // the clock moves below.
    const { id, staffId } = e.clock()
    return e.as()('POST /api/staff/replaceHand', {
      companeRoomId: id,
      staffId,
      newHandId: tag(e, ({ roomId }) => !roomId)!.id,
    })
  },
  joinTags: (e) =>
    e.as()(`GET ${ROOM}/handleGroup`, {
      isSplit: e.random.chance(0.3) ? 1 : 0,
      handIds: idsOf(tags(e, ({ status }) => status)).join(),
    }),
  unlockTag: (e) => e.as()(`GET ${HAND}/unlockHand`, { handCode: tag(e, ({ lock }) => lock)!.code }),
  returnTags: (e) =>
    e.as()('POST /api/merchant/sicHand/returnHandsAndDownClock', {
      handCodeList: codesOf(tags(e, ({ status }) => status, 2)),
      returnReason: '离店',
    }),
}

/**
 * Turns an action on a clock into a move. The clock and the person are drawn once and handed to
 * the action, so a move with several requests sends them all as the same person. Without a state,
 * the default of e.clock applies and a clock in service is preferred.
 */
const onClock =
  (
    act: (ask: ReturnType<typeof atClock>, clock: ServiceClock, e: Evening) => Promise<unknown>,
    state?: number,
  ): Move =>
  (e) => {
    const clock = e.clock(state)
    return act(atClock(e, clock), clock, e)
  }

const clockMoves: Record<string, Move> = {
  dispatch: (e) => e.as()(`POST ${ROOM}/dispatchTechnician`, { ...wish(e), roomId: anyRoom(e).id }),
  report: onClock(async (ask, { id, roomId }, { any }) => {
    // The tags on offer are loaded first, as a phone would do. The first is usually chosen, and
    // with none on offer the report goes out without a handCode.
    const offered = await ask(`POST ${ROOM}/getCurrentAndFreeHand`, { roomId })
    const chosen = any(offered, (one) => one === offered[0])
    return ask(`POST ${ROOM}/upClock`, { companeRoomId: id, handCode: chosen?.handCode })
  }, serviceStates.notReported),
  add: onClock((ask, { id, itemId }, { random }) =>
    ask(`POST ${ROOM}/addClock`, { companeRoomId: id, itemId, addClockNum: random.int(1, 2) }),
  ),
  changeItem: onClock((ask, { id, itemId }, e) =>
    ask(`POST ${ROOM}/staffChangeItem`, { companeRoomId: id, itemId, changeItemId: item(e).id }),
  ),
  replace: onClock((ask, { id }, e) =>
    ask(`POST ${ROOM}/replaceStaff`, { companeRoomId: id, dispatchTechnicianRO: wish(e) as DispatchWish }),
  ),
  moveTechnician: onClock((ask, { staffId, roomId }, e) =>
    ask(`POST ${ROOM}/staffChangeRoom`, {
      staffId,
      oldRoomCode: e.world.rooms.find(({ id }) => id === roomId)!.code,
      changeRoomCode: anyRoom(e).code,
    }),
  ),
  giveBack: onClock((ask, { staffId }) => ask(`POST ${ROOM}/guestBackClock`, { staffId })),
  end: onClock((ask, { id }, { random }) =>
    ask(`POST ${ROOM}/${random.chance(0.9) ? 'downClock' : 'downClockSuspension'}`, { companeId: id }),
  ),
  suspend: (e) => e.as()(`GET ${ROOM}/circleCard`, { staffId: e.any(e.technicians).id }),
  async resume(e) {
    const ask = e.as()
    // Technicians whose turn is suspended are preferred. If nobody is suspended, any falls back to
    // the whole list and the request is made for somebody who isn't away.
    const away = e.world.turns.filter(({ suspendedAt }) => suspendedAt).map(({ staffId }) => staffId)
    const staffId = e.any(e.technicians, ({ id }) => away.includes(id)).id
    const { companeGroupDTOS } = await ask(`GET ${ROOM}/getCreateInfo`, { staffId })
    // The groups must come from the answer for this technician, as other technicians may have
    // others.
    const companeGroupList = e.some(companeGroupDTOS).map(({ groupId }) => groupId)
    return ask(`POST ${ROOM}/cancelCircleCard`, { staffId, companeGroupList, position: e.random.int(0, 2) })
  },
  punch: (e) =>
    e.as(e.any(e.technicians))('POST /api/staffAttendanceRecord/createRecord', {
      type: e.random.chance(0.8) ? punchTypes.in : punchTypes.out,
    }),
  book: (e) =>
    e.as()('POST /api/staffApplet/reservation/create', {
      staffs: [{ staffId: e.any(e.technicians).id } as BookedStaff],
      peopleNum: 1,
      comingTime: later(e),
      beforeTime: 30,
      keepTime: 20,
      saleId: e.any(e.desk).id,
    }),
  checkIn(e) {
    // Prefers bookings for which bookingState gives nothing at the present time. The seller of the
    // booking checks the guests in; if that person isn't at the desk, find returns undefined and
    // as draws somebody from the desk.
    const booking = e.any(e.own(e.world.reservations), (one) => !bookingState(one, e.time.now()))
    return e.as(e.desk.find(({ id }) => id === booking.saleId))(
      'POST /api/staffApplet/reservation/customerIn',
      {
        id: booking.id,
        staffs: booking.staffIds.map((staffId) => ({ staffId }) as BookedStaff),
        itemId: booking.itemId ?? item(e).id,
        roomId: vacant(e).id,
      },
    )
  },
}

/**
 * Draws both a line of goods and a service before choosing one. The price here is the same for
 * whatever is ordered, and settle takes the sums owed from the loaded bill instead. handId stays
 * undefined in a room without tags.
 */
function orderLine(e: Evening, room: Room): ConsumptionLine {
  const { any, random, world } = e
  const goods = { itemType: lineTypes.goods, itemId: any(e.own(world.goods)).id }
  const service = {
    itemType: lineTypes.service,
    itemId: item(e).id,
    technicianId: any(e.technicians).id,
    clockType: random.pick([clockTypes.rotation, clockTypes.requested, clockTypes.added]),
    isDispatch: random.int(0, 1),
  }
  const place = { roomId: room.id, roomCode: room.code, handId: any(tagsIn(world, room))?.id }
  const sold = random.chance(0.5) ? goods : service
  return { ...place, ...sold, number: random.int(1, 3), itemName: '', price: '12.35' }
}

/**
 * Takes cents and sends yuan as text, so 1235 becomes 12.35. Fields in more come last and override
 * the others.
 */
const paid = (paymentName: string, amount: number, more?: Partial<CashierLine>): CashierLine => ({
  paymentId: methodOf(paymentName),
  paymentName,
  receiptsMoney: (amount / 100).toFixed(2),
  ...more,
})
/**
 * Converts each field to cents before adding, so fractions of yuan don't pile up rounding errors.
 * A field that a line lacks counts as 0.
 */
const centsIn = (lines: BillLine[], ...fields: Extract<keyof BillLine, `${string}Money`>[]) =>
  lines.flatMap((line) => fields.map((field) => cents(line[field] ?? 0))).reduce((a, b) => a + b, 0)

/** Settles a bill with a random mix of plan, card, coupon, vouchers and scan. */
async function settle(e: Evening, payers: { roomIds: number[]; handCodes?: string[] }) {
  const { random, any, store, tally } = e
  const ask = e.as(any(e.desk, ({ withheld }) => !withheld))
  const { roomIds, handCodes } = payers
  // Locks by tags if the payers have any, otherwise by rooms. The value true locks and false
  // unlocks.
  const lock = (isOpen: boolean) =>
    handCodes
      ? ask(`GET ${ROOM}/${isOpen ? 'lockHands' : 'unlockHands'}`, { handCodeList: handCodes.join() })
      : ask(`POST ${ROOM}/updateBatchStatus`, { ids: roomIds, isOpen })
  // This stands before the try on purpose: if the lock is refused, the finally below must not
  // release a lock that another cashier holds.
  await lock(true)
  // Sometimes the cashier's phone goes dark and the bill stays locked.
  if (random.chance(0.15)) return
  try {
    const card = random.chance(0.5) ? any(e.cards) : undefined
    const plans = await (card
      ? ask(`GET ${ROOM}/getDiscountPlan`, { cardId: card.typeId })
      : ask(`GET ${ROOM}/getAllUserDiscountPlan`, {}))
    // A plan is chosen in about seven cases of ten, and then usually the first on the list.
    const discountId = random.chance(0.7) ? (any(plans, (plan) => plan === plans[0])?.id ?? '') : ''
    const bill = await ask(`POST ${ROOM}/getDetailList`, handCodes ? { handCodes } : { roomIds })
    let lines = bill.filter(({ payStatus }) => payStatus === payStates.unpaid)
    // A function rather than a list, because each repricing replaces lines and the next request
    // must send the latest ones.
    const chosen = () => lines.map((line) => ({ ...line, discountId }))
    // The answer becomes the new lines, so the steps build on each other: first the plan, then a
    // group-buying offer, then a voucher or a coupon.
    const reprice = async (more: Partial<Repricing> = {}) =>
      (lines = await ask(`POST ${ROOM}/updateDetailListByNumber`, { detailList: chosen(), ...more }))
    await reprice()

    // Only offers for items on this bill are considered, and there may be none.
    const offer = any(
      e.world.groupBuyOffers.filter(({ itemId }) => lines.some((one) => one.itemId === itemId)),
    )
    if (offer && random.chance(0.2))
      await reprice({ tuanItemId: offer.itemId, tuanDiscountId: offer.id, tuanNumber: 1 })
    if (card) {
      const cardId = card.id
      const coupons = await ask(`POST ${ROOM}/getCouponListByItems`, { cardId, detailList: chosen() })
      const itemIds = lines.map(({ itemId }) => itemId)
      const [voucher] = await ask(`POST ${ROOM}/getCountListByItems`, { cardId, itemIds })
      // A voucher is used half of the time when there is one. Otherwise a coupon is tried, so a
      // bill never gets both.
      if (voucher && random.chance(0.5)) await reprice({ itemNumberList: [{ ...voucher, number: 1 }] })
      else if (coupons.length)
        await reprice({ handleType: handleTypes.coupon, cardId, couponId: any(coupons).id })
    }

    const sum = centsIn(lines, 'totalMoney', 'serviceMoney')
    const { isWipe } = store.settings
    // For a sum of 12360 cents, wipe gives 12300 and toYuan gives 12400. Any other setting leaves
    // toYuan false and the sum at 12360.
    const toYuan = same(isWipe, roundings.wipe) ? Math.floor : same(isWipe, roundings.toYuan) && Math.round
    const due = toYuan ? toYuan(sum / 100) * 100 : sum
    // The limit is the balance or one cent more, so the edge is tried as well: a card with 5000
    // can be asked for 5001 if the bill is that high.
    const byCard = card ? Math.min(random.int(0, due), tally.balances.get(card)! + random.int(0, 1)) : 0
    const scanned = random.chance(0.3) ? random.int(0, due - byCard) : 0
    // Cash takes what card and scan leave, so the parts add up to due. Of 12300, with 5000 by card
    // and 3000 scanned, 4300 is cash.
    const payments = [paid('现金', due - byCard - scanned)]
    if (scanned) {
      const scan = { authNo: `${random.int(1e8, 1e9)}1`, totalFee: (scanned / 100).toFixed(2) }
      // The scan has to be paid before the checkout, which refers to it by the trace returned
      // here.
      const { terminal_trace } = await ask('POST /api/billCheckout/checkoutPrePay', scan)
      payments.push(paid('扫呗支付', scanned, { payTrace: terminal_trace }))
    }
    if (card) {
      const bySms = isOn(store.settings.isConsumeSms)
      if (bySms) await ask('GET /api/sendMessage/cardSendSmsCode', { cardId: card.id })
      // The code is read from the newest message in the outbox, so it must be requested
      // immediately before.
      const proof = bySms
        ? { checkSmsCode: '1', smsCode: e.backend.logins.outbox.at(-1)!.code }
        : { password: demoCardPassword }
      payments.push(paid('会员卡', byCard, { memberId: card.id, ...proof }))
    }
    const checkoutCreateDTO = { cardId: card?.id, discountId, discountList: chosen() } as CheckoutOrder
    await ask(`POST ${ROOM}/createCheckout`, { cashierCreateList: payments, checkoutCreateDTO })

    const byPlatforms = centsIn(lines, 'tuanRealMoney')
    // Reached only if the checkout succeeded. With 12300 due, 2000 from platforms and 5000 by
    // card, consumption grows by 14300 and cash by 9300, since cash here means everything not paid
    // from a card.
    tally.consumption += due + byPlatforms
    tally.cash += due + byPlatforms - byCard
    if (card) tally.balances.set(card, tally.balances.get(card)! - byCard)
  } finally {
    // Runs after a refusal too, so only the early return above leaves a bill locked.
    await lock(false)
  }
}

/** Picks guests to settle; those whose service is over come first. */
function guestsToSettle(e: Evening) {
  const room = e.any(e.own(e.world.rooms), (one) => hasGuests(one) && clocksIn(e.world, one).length)
  if (!hasTags(e.store)) return { room, payers: { roomIds: [room.id] } }
  // Takes all tags of the room or a random few from the store, which may belong to other rooms.
  // The returned room then says nothing about the payers, and leave uses it only in stores without
  // tags.
  const guests = e.random.chance(0.6) ? tagsIn(e.world, room) : tags(e, ({ status }) => status)
  return { room, payers: { roomIds: [], handCodes: codesOf(guests) } }
}

/** A card is sold or recharged by a rule whose gift comes at once. */
async function topUp(e: Evening, kind: 'card' | 'recharge') {
  // Price and gift both come from the rule for the type of a known card. A sale creates another
  // card of that type for the same member, while a recharge adds to the known card.
  const { world, tally, random } = e
  const known = e.any(e.cards)
  const rule = world.cardRules.find(({ typeId }) => typeId === known.typeId)!
  const cardNo = `N${random.int(1, 99)}`
  const price = cents(rule.price)
  const memberCardDTO = {
    ...(kind === 'card' ? { typeId: known.typeId, userId: known.memberId, cardNo } : { id: known.id }),
    realMoney: rule.price,
    giveType: 1,
    giveMoney: rule.gift,
    saleList: [{ staffId: e.any(e.desk).id, billMoney: rule.price }],
  } as MemberCardDTO
  const sale = { memberCardDTO, cashierCreateList: [paid('微信', price)] }
  await e.as()(`POST ${MEMBER}/${kind === 'card' ? 'createCard' : 'createRecharge'}`, sale)

  // The card just sold is the last in the books, so this must directly follow the request. Adding
  // it to e.cards lets later moves pay with it and has reportsAgree check its balance.
  const card = kind === 'card' ? e.books.all('cards').at(-1)! : known
  if (kind === 'card') e.cards.push(card)
  tally[kind] += price
  tally.cash += price
  // The gift raises the balance but isn't money taken. A price of 100000 with a gift of 10000 adds
  // 100000 to cash and 110000 to the balance.
  tally.balances.set(card, (tally.balances.get(card) ?? 0) + price + cents(rule.gift))
}

const tillMoves: Record<string, Move> = {
  order(e) {
    const room = e.occupied()
    // The values 1 and 2 are not used; drawing from them just gives one or two lines.
    return e.as()(`POST ${ROOM}/batchCreate`, { createList: e.some([1, 2]).map(() => orderLine(e, room)) })
  },
  bind(e) {
    const { id, memberId } = e.any(e.cards)
    return e.as()(`POST ${MEMBER}/bindMember`, {
      memberUserId: memberId,
      memberCardId: id,
      roomId: e.occupied().id,
    })
  },
  settle: (e) => settle(e, guestsToSettle(e).payers),
  async leave(e) {
    // The guests are picked once, so those who settle are the same who then leave.
    const { room, payers } = guestsToSettle(e)
    // The till refuses guests who have nothing to pay. They can leave all the same.
    await settle(e, payers).catch(passRefusal)
    await (payers.handCodes
      ? e.as()(`POST ${HAND}/returnHands`, { handCodeList: payers.handCodes, returnReason: '离店' })
      : e.as()(`POST ${ROOM}/checkOutBatchRoom`, { ids: room.id }))
  },
  sell: (e) => topUp(e, 'card'),
  recharge: (e) => topUp(e, 'recharge'),
  approve(e) {
    // Files a request first, so that the approval has something to decide.
    fileSample(e.backend, e.random.pick(['reward', 'punishment'] as const), e.store.id)
    return e.as()('GET /api/staffAppletUser/batchUpdateUntreatedDetail', { type: '' })
  },
  /** Corrects a bill: a part that a card has paid tonight was really cash, or the other way round. */
  async correct(e) {
    const { world, tally, books } = e
    const bill = e.any(books.all('bills').filter(({ paidAt, cardId }) => paidAt > e.began && cardId))
    const [cash, byCard] = ['现金', '会员卡'].map((name) =>
      bill?.payments.find((one) => one.methodId === methodOf(name)),
    )
    // Also covers the case that no bill was found, as both payments are then undefined. The
    // refusal ends the move like any other.
    if (!cash || !byCard) refuse('没有这样的账单')
    // The range keeps both parts from going below zero. With 4300 in cash and 5000 by card it runs
    // from -4300 to 5000, and a draw of 1000 gives 5300 and 4000. The sum of the bill stays the
    // same.
    const more = e.random.int(-cents(cash.money), cents(byCard.money))
    const shift = (payment: Payment) => (payment === cash ? more : payment === byCard ? -more : 0)
    const payments = bill.payments.map((one) => ({ ...one, money: (cents(one.money) + shift(one)) / 100 }))
    const id = world.newId()
    const filed = {
      id,
      storeId: e.store.id,
      filedAt: e.time.now(),
      filedBy: bill.cashierId,
      remark: '',
      pictures: [],
    }
    // The request is put into the world directly, under an id drawn beforehand, so that decide can
    // name it.
    fileRequest(world, {
      ...filed,
      approverIds: idsOf(e.desk),
      kind: 'bill',
      billId: bill.id,
      wish: { payments },
    })
    const decide = (statusType: Verdict) => e.as()(`GET ${ROOM}/reverseReduceById`, { id, statusType })
    // If the approval is refused, the request is rejected so that it doesn't stay open, and the
    // refusal is passed on. The tally below is then left as it was.
    await decide(auditStates.approved).catch(async (refusal: unknown) => {
      await decide(auditStates.rejected)
      throw refusal
    })
    const card = e.cards.find((one) => one.id === byCard.cardId)!
    tally.cash += more
    // What moves to cash returns to the card, so both change by the same amount and consumption
    // doesn't change.
    tally.balances.set(card, tally.balances.get(card)! + more)
  },
}

/** How many times more often a move is drawn than the others. */
const weights: Record<string, number> = {
  dispatch: 6,
  report: 7,
  end: 5,
  order: 3,
  leave: 5,
  clean: 5,
  punch: 2,
}

/** The moves for a store, repeated as often as their weights say. */
export const movesIn = ({ store }: Evening) =>
  Object.entries({ ...roomMoves, ...clockMoves, ...tillMoves, ...(hasTags(store) && tagMoves) }).flatMap(
    ([name, move]) => Array.from({ length: weights[name] ?? 1 }, () => ({ name, move })),
  )
