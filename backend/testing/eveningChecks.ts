/*
 * Compares what the pages, frames, ledger and reports say about the same evening. watch loads the
 * boards once and returns a function that runs five checks in a fixed order. Three of them keep
 * state between calls: the boards as a phone would hold them, the lines last seen and the sums of
 * locked bills. It must therefore be set up before the first move and run after each one.
 * reportsAgree is the wider comparison with the tally, and reuses the sum owed that pagesAgree
 * returns.
 */
import {
  handStates,
  hasGuests,
  payStates,
  roomStates,
  same,
  serviceStates,
  timeBases,
  type BillLine,
  type CommissionSum,
  type SumField,
} from '@contract'
import { expect } from 'vitest'
import { cents } from '../api/checkout/price'
import { moneyOf, roundToCent, total } from '../core/amounts'
import { dateOf } from '../core/time'
import { billLines, presentLines, sumsOf } from '../ledger/openBills'
import { businessDay } from '../ledger/period'
import { costOf, priceOf, type Line } from '../ledger/records'
import { reportsAgreeOn } from './reportAgreement'
import { find } from '../world'
import { hasTags } from '../world/derive'
import type { Evening } from './evening'

/* Checks that must hold after every move. */

const ROOM = '/api/staffApplet/room'
/** Fields that phones count on by themselves. */
const MINUTES = /^(date|time|(leave|cost|call|waitArrange|remaining)Time|distanceMin)$/
/**
 * JSON leaves out fields whose value is undefined, so the round trip removes the time fields at
 * every depth and also returns a copy that later frames can't alter.
 */
const timeless = (shown: unknown) =>
  JSON.parse(JSON.stringify(shown, (field, value: unknown) => (MINUTES.test(field) ? undefined : value)))

/**
 * Renames the fields of a queue entry to those of companeStaff in a frame: id becomes staffId,
 * code becomes cardNo, and name becomes shifts once staffName has taken its place. Without this,
 * an entry replaced by a frame would differ from a freshly loaded one.
 */
async function loadBoards({ does, groups, queue }: Evening) {
  const tiles = await does(`POST ${ROOM}/getHomeInfo`)
  const queues = await Promise.all(groups.map(queue))
  return {
    rooms: Object.fromEntries(tiles.map((tile) => [tile.id, tile])),
    queues: queues.map((seats) =>
      seats.map(({ id, code, staffName, name, time: _time, ...rest }) => ({
        ...rest,
        staffId: id,
        cardNo: code,
        name: staffName,
        shifts: name,
      })),
    ) as { staffId: unknown }[][],
  }
}

/**
 * Checks that a phone which loaded both boards once, and since then only got frames, still shows what a fresh one
 * would.
 */
async function framesKeepBoardsTrue(evening: Evening) {
  const boards = await loadBoards(evening)
  return async () => {
    // Taking the frames out of the shared list means that each one is applied once, in the order
    // sent.
    for (const { data } of evening.frames.splice(0)) {
      // A frame without groupList is a whole room tile and replaces the old one.
      if (!data.groupList) boards.rooms[data.id] = data
      for (const { groupId, seatIndex, companeStaff } of data.groupList ?? []) {
        const at = evening.groups.findIndex(({ id }) => id === groupId)
        // The technician is taken out before being put back, so seatIndex counts the others only.
        // In a queue A, B, C, a frame for A with seatIndex 2 gives B, C, A.
        const others = boards.queues[at]!.filter(({ staffId }) => staffId !== companeStaff.staffId)
        boards.queues[at] = others.toSpliced(seatIndex, 0, companeStaff)
      }
    }
    // The kept boards are not replaced by the fresh ones, as that would hide a change for which no
    // frame was sent.
    expect(timeless(boards)).toEqual(timeless(await loadBoards(evening)))
  }
}

function sumsIn(lines: BillLine[]) {
  const cost = (line: BillLine) => line.originalMoney + line.serviceMoney
  const unpaid = lines.filter(({ payStatus }) => payStatus === payStates.unpaid)
  return { total: total(lines, cost), due: total(unpaid, cost) }
}

/** Checks that all pages agree on what guests owe. Returns that sum, as a cashier would find it. */
async function pagesAgree({ does, store }: Evening) {
  const dues: number[] = []
  const billOf = async (payers: object) => sumsIn(await does(`POST ${ROOM}/getDetailList`, payers))
  for (const { id, code, status, paidMoney, handList } of await does(`POST ${ROOM}/getHomeInfo`)) {
    // A free room is skipped unless it still shows money, so a leftover sum on an empty room is
    // checked too.
    if (same(status, roomStates.free) && !paidMoney) continue
    const { billMoney, unsettledMoney } = await does(`POST ${ROOM}/getRoomInfo`, { roomId: id })
    const handCodes = handList!.map(({ handCode }) => handCode)
    const bill = await billOf(hasTags(store) ? { handCodes } : { roomIds: [id] })
    expect([paidMoney, billMoney, unsettledMoney], code).toEqual([bill.total, bill.total, bill.due])
    // Where guests have tags, the dues are collected per tag below. Adding the room's sum as well
    // would count them twice.
    if (!hasTags(store)) dues.push(bill.due)
  }
  const inUse = { handStatus: [handStates.inUse, handStates.locked] }
  const rows = await does('POST /api/staffApplet/hand/pageByGroup', inUse)
  for (const { handCode, unPayMoney } of rows.flatMap(({ handList }) => handList)) {
    const { detailList } = await does('GET /api/staffApplet/hand/getHandBillDetail', { handCode })
    expect(unPayMoney, handCode).toBe(sumsIn(detailList).due)
    dues.push(Number(unPayMoney))
  }
  return total(dues, (due) => due)
}

function nobodyServesTwice({ own, world }: Evening) {
  const running = own(world.clocks).filter(({ serviceStatus }) => serviceStatus !== serviceStates.finished)
  for (const clock of running) {
    const { staffId, roomId, handId, parentId, closedAt, leftAt } = clock
    // In a chain of added clocks each is compared with the one before it. Clocks 5, 8 and 9 of one
    // technician pass if 8 has parent 5 and 9 has parent 8.
    const before = running.findLast((one) => one.staffId === staffId && one.id < clock.id)
    // A second clock is allowed only if it was added to the first, for the same guest.
    if (before) expect([parentId, roomId, handId]).toEqual([before.id, before.roomId, before.handId])
    // A clock that isn't finished needs guests in its room and may not be marked as closed or
    // left.
    expect([hasGuests(find(world.rooms, roomId, '房间')), closedAt, leftAt]).toEqual([
      true,
      undefined,
      undefined,
    ])
  }
}

/**
 * Checks that a line disappears only if it was paid, given back, or is to be reported again by another technician, and
 * that a paid line stays as it is.
 */
function nothingOwedVanishes({ own, world, store, books }: Evening) {
  const seen = new Map<number, Line>()
  return () => {
    const present = presentLines(world, store)
    const all = books.linesOf(own(world.clocks), own(world.orders))
    const unpaid = (lines: Line[]) => lines.filter(({ bill }) => !bill).map(({ id }) => id)
    expect(unpaid(present)).toEqual(unpaid(all))
    for (const was of seen.values()) {
      const now = all.find(({ id }) => id === was.id)
      const clock = world.clocks.find(({ id }) => id === was.id)
      // A paid line must keep its cost and its bill. An unpaid one may be missing only with an
      // entry in the refunds, or while its clock waits to be reported.
      if (was.bill) expect([now && costOf(now), now?.bill?.id]).toEqual([costOf(was), was.bill.id])
      else if (!now && clock?.serviceStatus !== serviceStates.notReported)
        expect(books.entered('refunds', was.id)).toBeDefined()
    }
    // The next call compares with the lines of this one, so the first call has nothing to compare.
    seen.clear()
    for (const line of all) seen.set(line.id, line)
  }
}

/** Checks that nobody else changes a bill while a cashier holds it. */
function heldBillsStand({ own, world, store }: Evening) {
  let held = new Map<string, number>()
  return () => {
    const bills = [
      ...own(world.rooms).map((room) => ({ ...room, payers: { rooms: [room] } })),
      ...own(world.handTags).map((tag) => ({ ...tag, payers: { tags: [tag] } })),
    ].flatMap(({ code, lock, payers }) =>
      lock ? [[`${code} since ${lock.since}`, sumsOf(billLines(world, store, payers)).total] as const] : [],
    )
    // The name contains the time of the lock, so a bill that is released and locked again starts
    // with a new sum. A bill seen for the first time is compared with itself and passes.
    for (const [name, sum] of bills) expect(sum, name).toBe(held.get(name) ?? sum)
    held = new Map(bills)
  }
}

export async function watch(evening: Evening) {
  const boardsAreTrue = await framesKeepBoardsTrue(evening)
  const nothingHasVanished = nothingOwedVanishes(evening)
  const locksHold = heldBillsStand(evening)
  return async () => {
    await boardsAreTrue()
    await pagesAgree(evening)
    nobodyServesTwice(evening)
    nothingHasVanished()
    locksHold()
  }
}

/** Compares the real-time figures, cards and commissions since the evening began with the tally and the bills. */
export async function reportsAgree(evening: Evening) {
  const { does, owner, own, world, books, time, tally, began } = evening
  // The first move comes at least 1000 ms after the start, so this period misses none and leaves
  // out what was booked at the start itself.
  const [startTime, endTime] = [time.text(began + 1000), time.text()]
  const period = { startTime, endTime, timeStart: startTime, timeEnd: endTime }
  const statement = await does('POST /api/reportForm/getBusinessStatement', period)
  const { cashMoney } = await does('POST /api/businessStatistics/getDetailCombine', period)
  const { unConsumptionMoney, unHistoryConsumptionMoney } = statement.unConsumption
  const balances = new Map<object, number>()
  for (const card of evening.cards) {
    const { cardList } = await does('POST /api/staffApplet/member/get', { id: card.memberId })
    const { balance, realMoney } = cardList.find(({ id }) => id === card.id)!
    expect(realMoney >= 0 && realMoney <= balance, card.no).toBe(true)
    // The map is keyed by the card object, as the tally is. A negative zero becomes 0, since
    // toEqual tells the two apart.
    balances.set(card, cents(balance) || 0)
  }
  expect({
    cash: cents(cashMoney),
    consumption: cents(statement.consumption.money),
    card: cents(statement.card.money),
    recharge: cents(statement.recharge.money),
    balances,
  }).toEqual(tally)
  // Lines that the books hold without a bill are part of the report's unpaid sum but not of what
  // the pages ask from guests, so they are subtracted before the comparison.
  const onCredit = total(books.all('lines'), (line) => (line.bill ? 0 : costOf(line)))
  expect(roundToCent(unConsumptionMoney + unHistoryConsumptionMoney - onCredit)).toBe(
    await pagesAgree(evening),
  )

  const lines = books.lines.filter(({ bill }) => bill && bill.paidAt > began)
  // Lines are grouped by the identity of their bill object. Guests who owed 100 and got 20 off
  // must have lines with 80 paid and 100 of cost, against payments of 80 and reductions of 20.
  for (const bill of new Set(lines.map((line) => line.bill!))) {
    const its = lines.filter((line) => line.bill === bill)
    expect(total(its, (line) => line.paid!)).toBe(moneyOf(bill.payments))
    expect(total(its, costOf)).toBe(moneyOf([...bill.payments, ...bill.reductions]))
  }

  const sums: CommissionSum[] = []
  for (const { id: staffId, storeId } of own(world.staff)) {
    const asked = { ...period, staffId, storeId, timeType: timeBases.checkout }
    sums.push(await owner('POST /api/staffCommission/getCommissionDetailSum', asked))
  }
  const earned = (field: SumField) => cents(total(sums, (sum) => Number(sum[field])))
  // Counts the full price of each line that names somebody in this role, which must equal the base
  // of the commissions for that role over all staff.
  const sold = (role: keyof Line) => cents(total(lines, (line) => (line[role] ? priceOf(line) : 0)))
  expect([earned('beforeClockMoney'), earned('beforeSaleMoney'), earned('beforeReceptionMoney')]).toEqual([
    sold('staffId'),
    sold('saleId'),
    sold('receptionId'),
  ])
  // Each top-up names one seller for its whole price, so the base for cards equals all cards sold
  // plus all recharges.
  expect(earned('cardMoney')).toBe(tally.card + tally.recharge)

  // Takes the date on which the business day began, which can be yesterday's after midnight.
  const today = dateOf(businessDay(time.now(), evening.store.setTime).from)
  await reportsAgreeOn(evening, today)
}
