/*
 * Tests who may reach what through the API, and that bad input ends in a refusal rather than a
 * crash or a half-made change. The main test runs once per endpoint name: it builds a world, lays
 * what `fitting` adds over the `usual` parameters, calls `act` directly and compares the world
 * before and after. The tests below it take one rule each: some go through `post`, which signs a
 * request as a phone would, others use the helpers of `floorOf` or open a real WebSocket. Lookups
 * in the seeded world end in `!`, so the seed must hold a record for each.
 */
import { createHash } from 'node:crypto'
import {
  errCodes,
  handStates,
  livePathOf,
  roomStates,
  serviceStates,
  type Api,
  type Endpoint,
  type MemberCard,
} from '@contract'
import { expect, it } from 'vitest'
import { WebSocket } from 'ws'
import { signInAs } from './account'
import { act, api, endpointNames } from './index'
import type { Backend } from '../backend'
import type { Approval, HandTag } from '../world'
import { Refusal } from '../core/refusal'
import { MINUTE } from '../core/time'
import { floorOf } from '../testing/floor'
import { people } from '../seed/people'
import { demoCardPassword, regularsCardId, regularsId } from '../seed/regulars'
import { serve } from '../server'

type Floor = ReturnType<typeof floorOf>

/** Parameters that suit most requests: about a room with its guests, about a free one, a member, a store, a stock taking. */
function usual({ world, room, staff, groups, time }: Floor, code: string, tag: string) {
  const { id } = room(code)
  // A room without a running clock borrows the first clock of the world. The staff, item and tag
  // ids then belong together, but to another room than `id`.
  const running = world.clocks.find((one) => one.roomId === id) ?? world.clocks[0]!
  const { staffId, itemId, handId } = running
  const otherTag = world.handTags.at(-1)!.id
  // One flat object carries the same record under many names, because endpoints name it
  // differently. Lists of ids differ in form too: `roomIds` is an array, while `handIds` is text,
  // so tags 7 and 40 become '7,40'.
  return {
    id,
    roomId: id,
    roomIds: [id],
    ids: id,
    roomCode: code,
    roomCodes: code,
    oldRoomId: id,
    oldRoomCode: code,
    newRoomCode: '805',
    changeRoomCode: '805',
    handCode: tag,
    handCodeString: tag,
    handCodeList: tag,
    newHandId: otherTag,
    handIds: [handId, otherTag].join(),
    staffId,
    companeRoomId: running.id,
    companeId: running.id,
    itemId,
    changeItemId: itemId,
    groupId: groups[0]!.id,
    saleId: staff('901').id,
    dataRatioUserList: [{ userId: staff('901').id }],
    recordIds: [staff('20').id],
    createList: [{ itemType: 2, itemId: world.goods[0]!.id, number: 1, roomId: id, handId }],
    callServiceList: [{ serviceId: world.callServices[0]!.id, count: 1 }],
    detailList: [{ id: running.id }],
    dataId: itemId,
    checkoutCreateDTO: { discountList: [{ id: running.id }] },
    cashierCreateList: [{ paymentId: 1, receiptsMoney: running.price }],
    authNo: '130001',
    totalFee: '1.00',
    returnReason: '发错牌',
    paramName: 'ministerName',
    type: 1,
    isSplit: 0,
    isPunch: 0,
    msgSwitch: 1,
    addClockNum: 1,
    customerCount: 1,
    lunRoyaltyAll: 1,
    time: '2026-03-04',
    yearMonth: '2026-03',
    startTime: '2026-03-01',
    endTime: time.text(time.now() + 60 * MINUTE),
    offset: 1,
    size: 100,
    ...aboutMember,
    ...aboutStore,
    ...aboutStock(world),
  }
}

/**
 * Both ids are computed from the store and a number, without a world, so they can be constants
 * here and fit each floor that the tests build.
 */
const member = regularsId(11, 1)
const card = regularsCardId(11, '8803')
const aboutMember = {
  userId: member,
  memberUserId: member,
  cardId: card,
  memberCardId: card,
  param: '118801',
  password: demoCardPassword,
  name: '新客',
  phone: '15900000001',
}

/** What an owner's phone says of one or several stores, and which figures it asks for. */
const aboutStore = {
  storeId: 11,
  companyId: 1,
  defaultStore: 12,
  storeIds: '11,12',
  storeList: [{ storeId: 11, targetMoney: '5000' }],
  reportFormType: '2,7',
  isExamine: 1,
  incomeType: 1,
  ratio: 60,
  handleHistory: true,
  billData: 8,
  subject: '11',
  flag: 1,
  exceptionType: '',
  startConsumptionTime: '2026-03-01',
  endConsumptionTime: '2026-03-05',
  checkOutType: 1,
  queryType: 0,
  wordState: 0,
}

/**
 * The names cross over: the `id` of a stock taking is sent as `serialCode`, and its `taskId` as
 * `stockTakeId`. The goods are those of its first line, so the request names something that this
 * stock taking really counts.
 */
function aboutStock({ stockTakes, goods }: Floor['world']) {
  const { id: serialCode, taskId, warehouseId, lines } = stockTakes[0]!
  const { code, name } = goods.find(({ id }) => id === lines[0]!.goodsId)!
  return {
    serialCode,
    warehouseId,
    stockTakeId: taskId,
    goodsCode: code,
    goodsName: name,
    auxiliaryNumber1: 1,
    auxiliaryNumber2: 1,
    basicUnit: '瓶',
    auxiliaryUnit: '箱',
    unitConversion: 6,
  }
}

/** What a request needs beside the usual parameters, or in place of them: a record in the right state. */
const fitting: Partial<Record<Endpoint, (floor: Floor) => object>> = {
  'GET /api/homeApplet/room/getByStatusType': toDo('cardBill', 4),
  'GET /api/homeApplet/room/reverseReduceById': toDo('bill', 2),
  'GET /api/homeAppletUser/delete': application,
  'GET /api/homeAppletUser/getInfo': application,
  'GET /api/sendMessage/cardSendSmsCode': () => ({ cardId: regularsCardId(11, '8805') }),
  'GET /api/staffApplet/hand/handInRoom': roomlessTag,
  'GET /api/staffApplet/hand/unlockHand': () => ({ handCode: 'A01' }),
  'GET /api/staffApplet/room/getByStatusType': toDo('cardBill', 4),
  'GET /api/staffApplet/room/getCreateInfo': suspended,
  'GET /api/staffApplet/room/getDiscountPlan': ({ world }) => ({ cardId: world.cardTypes[0]!.id }),
  'GET /api/staffApplet/room/handInRoom': roomlessTag,
  'GET /api/staffApplet/room/reverseReduceById': toDo('bill', 2),
  'GET /api/staffAppletCommon/getStoreById': () => ({ id: 11 }),
  'GET /api/staffAppletUser/setUniCid': () => ({ uniCid: 'one' }),
  'GET /api/staffAppletUser/updateMsgRead': message,
  'POST /api/homeAppleMemberCard/memberChangePage': () => ({ type: 3 }),
  'POST /api/homeAppleMemberUser/get': () => ({ id: member }),
  'POST /api/homeAppleMemberUser/getAnalysisPage': () => ({ orderName: 2 }),
  'POST /api/homeAppletCommission/commissionSummaryPage': () => ({ sortColumn: 1 }),
  'POST /api/homeAppletCommission/pushCardPage': () => ({ sortColumn: 1 }),
  'POST /api/homeAppletCommission/staffClockCommissionPage': () => ({ sortColumn: 2 }),
  'POST /api/homeAppletCommission/staffReceptionPage': () => ({ sortColumn: 11 }),
  'POST /api/homeAppletCommission/staffSalePage': () => ({ sortColumn: 8 }),
  'POST /api/homeAppletStoreManage/clearStoreData': () => ({ endTime: '2026-03-05' }),
  'POST /api/homeAppletStoreManage/closeStore': () => ({ type: 0 }),
  'POST /api/homeAppletStoreManage/getUntreatedDetail': toDo('reward', 2),
  'POST /api/homeAppletStoreManage/getUntreatedDetailList': toDo('reward', 2),
  'POST /api/homeAppletStoreManage/updateUntreatedDetail': toDo('reward', 2),
  'POST /api/homeAppletUser/update': application,
  'POST /api/homeAppletUserLogin/wxCreate': ({ world }) => ({ companyCode: world.companies[0]!.code }),
  'POST /api/memberUser/get': () => ({ id: member }),
  'POST /api/staffApplet/call/handle': ({ world }) => ({
    ids: world.calls.find(({ handledAt }) => !handledAt)!.id,
  }),
  'POST /api/staffApplet/customerWait/cancel': ({ world }) => ({ id: world.waiting[0]!.id }),
  'POST /api/staffApplet/member/createCard': sold,
  'POST /api/staffApplet/member/createRecharge': sold,
  'POST /api/staffApplet/member/get': () => ({ id: member }),
  'POST /api/staffApplet/member/getListByQuery': ({ world }) => ({ limitCard: world.cardTypes[0]!.id }),
  'POST /api/staffApplet/member/getRuleById': ({ world }) => ({ id: world.cardRules[0]!.id }),
  'POST /api/staffApplet/member/getTypeById': ({ world }) => ({ id: world.cardTypes[0]!.id }),
  'POST /api/staffApplet/member/update': () => ({ id: member }),
  'POST /api/staffApplet/reservation/cancelReservation': booking,
  'POST /api/staffApplet/reservation/create': booking,
  'POST /api/staffApplet/reservation/customerIn': booking,
  'POST /api/staffApplet/reservation/update': booking,
  'POST /api/staffApplet/reservationRoom/cancelReservationRoom': roomIn(roomStates.reserved),
  'POST /api/staffApplet/reservationRoom/updateReservationRoom': roomIn(roomStates.reserved),
  'POST /api/staffApplet/room/cancelCircleCard': (floor) => ({
    ...suspended(floor),
    companeGroupList: [floor.groups[0]!.id],
  }),
  'POST /api/staffApplet/room/checkOutBatchRoom': ({ room }) => ({ ids: room('804').id }),
  'POST /api/staffApplet/room/checkPassword': () => ({ id: card }),
  'POST /api/staffApplet/room/clearRoom': roomIn(roomStates.toClean),
  'POST /api/staffApplet/room/settingLinkRoom': ({ room }) => ({
    type: 0,
    roomId: `${room('803').id},${room('804').id}`,
  }),
  'POST /api/staffApplet/room/staffCancelReservation': ({ world }) => ({
    staffId: world.reservations.find(({ staffIds }) => staffIds.length)!.staffIds[0],
  }),
  'POST /api/staffApplet/room/upClock'({ world }) {
    // The clock and the tag have to agree: the tag is looked up by the room of the clock found,
    // not taken from `usual`. `companeRoomId` is the id of the clock, not that of the room.
    const { id, roomId } = world.clocks.find((one) => one.serviceStatus === serviceStates.notReported)!
    return { companeRoomId: id, handCode: world.handTags.find((tag) => tag.roomId === roomId)!.code }
  },
  'POST /api/staffApplet/room/updateRoomStatus': (floor) => ({
    ...roomIn(roomStates.free)(floor),
    status: 2,
  }),
  'POST /api/staffAppletUser/getUntreatedDetail': toDo('reward', 2),
  'POST /api/staffAppletUser/getUntreatedDetailList': toDo('reward', 2),
  'POST /api/staffAppletUser/updateMsgIsCheck': message,
  'POST /api/staffAppletUser/updateUntreatedDetail': toDo('reward', 2),
  'POST /api/staffStorage/add': ({ world: { goods, warehouses } }) => ({
    cardNo: '118803',
    records: [
      { goodsId: goods.find(({ storable }) => storable)!.id, number: 1, warehouseId: warehouses[0]!.id },
    ],
  }),
}

/**
 * Has to stay a function declaration, like the other helpers below: `fitting` above calls or names
 * them while the module loads, which works only because declarations are hoisted. The search for a
 * room waits in the returned function until there is a floor.
 */
function roomIn(state: number) {
  return ({ world }: Floor) => {
    const { id } = world.rooms.find(({ storeId, status }) => storeId === 11 && status === state)!
    return { id, roomId: id }
  }
}
function roomlessTag({ world }: Floor) {
  // In use but tied to no room: both conditions count, since a tag with a room would not suit the
  // `handInRoom` requests.
  const isMeant = ({ storeId, status, roomId }: HandTag) =>
    storeId === 11 && status === handStates.inUse && !roomId
  return { handCodeString: world.handTags.find(isMeant)!.code }
}
/**
 * Takes the staff member from a turn whose `suspendedAt` is set. `cancelCircleCard` spreads this
 * result and adds a group to it.
 */
function suspended({ world }: Floor) {
  return { staffId: world.turns.find(({ suspendedAt }) => suspendedAt)!.staffId }
}
/** A booking, for requests that make or change one. */
function booking({ world, time, room }: Floor) {
  // Keeps the id and the staff of the first booking, but moves it to room 805 and two hours later:
  // one for 18:00 is sent as 20:00.
  const { id, staffIds, comingAt } = world.reservations[0]!
  return {
    id,
    staffs: staffIds.map((staffId) => ({ staffId })),
    peopleNum: 1,
    beforeTime: 0,
    keepTime: 20,
    comingTime: time.text(comingAt + 120 * MINUTE),
    roomId: room('805').id,
  }
}
/**
 * Serves both the sale of a card and a recharge. The amount paid has to match the terms, so both
 * come from the same rule: with a price of 1000 and a gift of 100, `realMoney` and `receiptsMoney`
 * are 1000 and `giveMoney` is 100.
 */
function sold({ world }: Floor) {
  const { typeId, price, gift } = world.cardRules[0]!
  const terms = { realMoney: price, giveType: 1, giveMoney: gift }
  return {
    memberCardDTO: { id: card, userId: member, typeId, cardNo: 'N1', ...terms },
    cashierCreateList: [{ paymentId: 1, receiptsMoney: price }],
  }
}
/** A request of this kind that nobody has decided yet. */
function toDo(kind: Approval['kind'], type: number) {
  return ({ world }: Floor) => {
    const { id } = world.approvals.find((one) => one.kind === kind && !one.decision)!
    return { id, type, statusType: type, auditFlag: 2 }
  }
}
function message({ world }: Floor) {
  const { id } = world.messages[0]!
  return { msgId: id, ids: id, isCheck: 1 }
}
/** Somebody who has asked to become a member of the owner's company. */
function application({ world }: Floor) {
  // The id is that of the membership, not of the owner who asked for it.
  return { id: world.owners[1]!.memberships[0]!.id }
}

/** True for a chain card: every store of the company finds it, with vouchers of the store that sold it. */
const isChainCard = (value: unknown) => {
  // The JSON replacer below passes in every value of a reply, also null, which can’t be
  // destructured; hence the empty object. Numbers and texts simply have neither field and give
  // false.
  const { isChain, cardNo } = (value ?? {}) as Partial<MemberCard>
  return !!(isChain && cardNo)
}

/**
 * The tests here send these endpoints only requests that are refused. An accepted one needs a whole form, or something
 * outside the store's records: a phone that listens, a code that was sent, a payment or a job that runs. The tests of
 * each business send those.
 */
const onlyRefused: Endpoint[] = [
  'GET /api/homeAppletUser/testHomePushMsg',
  'GET /api/saas/store/getClearLog/:jobId',
  'GET /api/staffApplet/room/getRoomInfoByRoomCard',
  'GET /api/staffApplet/room/getStaffInfo',
  'GET /api/staffAppletUser/switchId',
  'GET /api/staffAppletUser/testPushMsg',
  'GET /api/staffAttendanceRecord/getClockInResult',
  'POST /api/billCheckout/getResult',
  'POST /api/homeAppleMemberCard/reverseReduce',
  'POST /api/homeApplet/room/reverseReduce',
  'POST /api/homepage/saveHomepageStaffConfig',
  'POST /api/homepage/updateSetting',
  'POST /api/merchant/sicHand/returnHandsAndDownClock',
  'POST /api/roomCard/bindCard',
  'POST /api/staffApplet/hand/returnHands',
  'POST /api/staffApplet/room/mcReverseReduce',
  'POST /api/staffApplet/room/replaceStaff',
  'POST /api/staffApplet/room/reverseReduce',
  'POST /api/staffAppletCommission/getDetailList',
  'POST /api/staffAppletUser/delMsg',
  'POST /api/staffAppletUserLogin/unionLogin',
  'POST /api/staffAttendanceSettings/updatePunchSettings',
  'POST /api/stockTakeOrder/commit',
]

/**
 * Sends parameters that fit, until the endpoint accepts some. After each try, the fields that it has read are replaced
 * one by one by odd values.
 */
it.each(endpointNames)('%s stands whatever a phone sends', async (name) => {
  // All worlds begin at the same moment.
  const newFloor = () => floorOf(11, { stopped: true })
  // Is replaced by a new floor after each request that changed something. Ids and texts taken from
  // the first world stay valid for the later ones only because `newFloor` builds equal worlds.
  let floor = newFloor()
  const { world } = floor
  const stateOf = ({ world }: Floor) => JSON.stringify(world)
  // The whole world as text is the measure of change. If two new floors differed in anything, even
  // a time, each later request would look as if it had changed the world.
  const untouched = stateOf(floor)
  const elsewhere = ({ world }: Floor) =>
    [world.rooms, world.staff, world.clocks, world.items, world.handTags, world.queueGroups]
      .flat()
      .filter(({ storeId }) => storeId !== 11)
  const others = JSON.stringify(elsewhere(floor))
  // Holds bare ids without their kind. A record of store 11 that shared its id with, say, a room
  // of store 12 would therefore be reported as foreign, so the seed has to keep such ids apart.
  const foreign = new Set(elsewhere(floor).map(({ id }) => id))

  // Collects the messages of all refusals, from the fitting requests as well as the odd ones, for
  // the failure text at the end. The set keeps each message once.
  const reasons = new Set<string>()
  /**
   * Returns false if the request is refused. Checks that a refusal changes nothing, and that no other store's data is
   * read or changed.
   */
  async function isAccepted(phone: string, params: object) {
    const call = act(floor.backend, phone, name, params as Api[Endpoint]['params'])
    // Gives undefined for a reply and the error for a failure. A failed expectation in the first
    // callback is not caught by the second, as both belong to the same `then`; it rejects the
    // awaited promise and fails the test.
    const refusal = await call.then(
      (reply) => {
        // Called by `JSON.stringify` for each field of the reply, at any depth. Under a name that
        // ends in id, in whatever case, an id of another store becomes the word 'foreign'. A chain
        // card loses its vouchers first, since those may rightly come from another store; its
        // other fields are still looked at.
        const telltale = (field: string, value: unknown) => {
          if (isChainCard(value)) return { ...(value as MemberCard), itemList: [] }
          return /id$/i.test(field) && foreign.has(value as number) ? 'foreign' : value
        }
        // `JSON.stringify` gives undefined for an endpoint that returns nothing, and `toContain`
        // needs a text.
        expect(JSON.stringify(reply, telltale) ?? '').not.toContain('"foreign"')
      },
      (error: unknown) => error,
    )
    // Only a `Refusal` is a proper answer to bad input. Anything else, such as a TypeError from
    // reading a field of null, is thrown on and fails the test.
    if (refusal && !(refusal instanceof Refusal)) throw refusal
    if (refusal) reasons.add((refusal as Refusal).message)
    // An unchanged world settles it: accepted if there was no refusal, as with a request that only
    // reads. The floor can then serve the next request too.
    if (stateOf(floor) === untouched) return !refusal
    // From here on the world has changed. A refusal at this point would mean that the endpoint
    // wrote something before it checked everything.
    expect(refusal).toBeUndefined()
    expect(JSON.stringify(elsewhere(floor))).toBe(others)
    // The next request has to start from the untouched state again, or the comparison above would
    // count this change as its own.
    floor = newFloor()
    return true
  }

  // Wrong in kind (an object, a list with null in it), in range (-1, 1e9), missing, naming one tag
  // twice, or an existing room where something else may be meant.
  const oddities = [undefined, null, 'abc', -1, 1e9, {}, [null], 'A05,A05', world.rooms.at(-1)!.id]
  const situations = [usual(floor, '803', 'A05'), usual(floor, '805', 'B09')]
  // The fitting request goes first, as it has the best chance. It is laid over the parameters for
  // room 803, so an entry of `fitting` needs to name only what differs.
  if (fitting[name]) situations.unshift({ ...situations[0]!, ...fitting[name](floor) })
  const phones = [people.all.phone, people.owner.phone]
  // Tries all situations with the first phone, then with the owner’s: four requests, or six if the
  // endpoint has an entry in `fitting`.
  for (const [phone, sound] of phones.flatMap((phone) => situations.map((one) => [phone, one] as const))) {
    const read = new Set<string>()
    // The proxy notes which fields the endpoint asks for, so that odd values go only where they
    // are read. Fields inside nested objects are not noted; an odd value replaces the whole outer
    // field.
    const get = (_: object, field: string) => {
      read.add(field)
      return sound[field as keyof typeof sound]
    }
    const accepted = await isAccepted(phone, new Proxy(sound, { get }))
    // Runs after refused tries too, and before the return below. An endpoint that read three
    // fields gets 27 more requests here. Their results are ignored, as the checks are inside
    // `isAccepted`; some of them may well be accepted.
    for (const field of read)
      for (const oddity of oddities) await isAccepted(phone, { ...sound, [field]: oddity })
    // Keeps `onlyRefused` honest: once an example is accepted, the endpoint has to leave that
    // list.
    if (accepted) return expect(onlyRefused, 'it was accepted after all').not.toContain(name)
  }
  if (!onlyRefused.includes(name))
    expect.fail(
      `None of the example requests was accepted: add what this endpoint needs to \`fitting\`. The refusals were: ${[...reasons].join()}`,
    )
})

/**
 * Gives each request a timestamp of its own. With equal ones, a second request could be taken for
 * a repetition of the first and not be carried out.
 */
let requests = 0
/** Sends a request as a phone does. */
async function post(
  backend: Backend,
  token: string,
  path: string,
  body: string,
  {
    secret = 'x',
    type = 'application/x-www-form-urlencoded',
    timestamp = String(++requests),
    server = api(backend),
  } = {},
) {
  // The signature covers the path without its query: '/api/a/b?name=1' is signed as '/api/a/b'.
  // The body is not part of it.
  const text = `secret=${secret}&token=${token}&timestamp=${timestamp}&url=${path.split('?')[0]}`
  const sign = createHash('md5').update(text).digest('hex').toUpperCase()
  const headers = { token, sign, timestamp, 'content-type': type }
  const reply = await server.request(path, { method: 'POST', headers, body })
  return (await reply.json()).errCode as number
}

it('answers nobody without a login of their own, and refuses what it can’t read', async () => {
  const { backend } = floorOf()
  const [ended] = errCodes.loginEnded
  const { token } = signInAs(backend, people.all.phone)
  const me = '/api/staffAppletUser/get'
  expect(await post(backend, '', me, '')).toBe(ended)
  expect(await post(backend, token, me, '', { secret: 'guessed' })).toBe(403)
  const cards = '/api/staffApplet/member/getUserPage'
  const json = { type: 'application/json' }
  // This body is cut off and can’t be parsed. The next one parses, but its `oldRoomId` can’t be
  // turned into text, because its `toString` is a number. Both have to come back as an answer with
  // `errCode` 1.
  expect(await post(backend, token, cards, '{"name":', json)).toBe(1)
  expect(
    await post(backend, token, '/api/staffApplet/room/changeRoom', '{"oldRoomId":{"toString":1}}', json),
  ).toBe(1)
  // This endpoint takes its parameters as JSON in the body only: neither a form nor a query beside
  // the JSON will do.
  expect(await post(backend, token, cards, 'name=1&offset=1&size=10')).toBe(415)
  expect(await post(backend, token, `${cards}?name=1`, '{}', json)).toBe(415)
  // The same token still works after all those refusals. Only the change of store ends it, as that
  // starts a new login.
  expect(await post(backend, token, me, '')).toBe(0)
  expect(await post(backend, token, '/api/staffAppletCommon/switchStore', 'storeId=12')).toBe(0)
  expect(await post(backend, token, me, '')).toBe(ended)
})

it('does what a browser sends twice only once, and tells nobody else how that went', async () => {
  const { backend, world } = floorOf()
  const { token } = signInAs(backend, people.all.phone)
  // Both asks must share the server and the timestamp to count as one request sent twice.
  const call = { server: api(backend), timestamp: '1' }
  const ask = (more = {}) =>
    post(backend, token, '/api/staffApplet/call/callAttendant', 'roomCode=804', { ...call, ...more })
  const calls = world.calls.length
  // The elements are evaluated from left to right, so the length is read after both asks. Both
  // answer 0, yet only one call was added.
  expect([await ask(), await ask(), world.calls.length]).toEqual([0, 0, calls + 1])
  // Repeats the timestamp with a wrong signature: it must not get the remembered answer.
  expect(await ask({ secret: 'guessed' })).toBe(403)
  expect([await ask({ timestamp: '2' }), world.calls.length]).toEqual([0, calls + 2])
  // After a minute the first request is forgotten, so the same timestamp makes a new call.
  backend.time.advance(MINUTE)
  expect([await ask(), world.calls.length]).toEqual([0, calls + 3])
})

it('asks for rights anew with every request', async () => {
  const { as, does, staff } = floorOf()
  const day = { startTime: '2026-03-05', endTime: '2026-03-05' }
  const figures = (ask: typeof does) => ask('POST /api/reportForm/getBusinessStatement', day)
  await expect(figures(as(people.technician.phone))).rejects.toThrow('没有权限')
  await expect(figures(as(people.owner.phone))).resolves.toBeTruthy()
  await expect(figures(does)).resolves.toBeTruthy()
  // Changes the record in the world, not the login: the next request through the same `does` has
  // to feel it.
  staff('901').rights = 'technician'
  await expect(figures(does)).rejects.toThrow('没有权限')
  await expect(does('POST /api/staffApplet/call/callAttendant', { roomCode: '804' })).rejects.toThrow(
    '没有权限',
  )
})

it('bears few guesses of an SMS code, and sends one a minute to a number', async () => {
  const { backend, does, time } = floorOf()
  const { logins } = backend
  const { phone } = people.all
  const send = (to: string) => does('POST /api/sendMessage/checkCode', { phone: to })
  const tries = async (wrong: number) => {
    await send(phone)
    for (let i = 0; i < wrong; i++) logins.takeCode(phone, 'x')
    // The last code in the outbox is the one for this phone only because `send` has just run. A
    // message to another number in between would break that.
    return logins.takeCode(phone, logins.outbox.at(-1)!.code)
  }
  // Four wrong guesses leave the code valid, a fifth spoils it. The second code can be sent at
  // once because the first has been used up.
  expect([await tries(4), await tries(5)]).toEqual([true, false])
  // The minute counts from the second code. 5000 ms before its end this number is still refused,
  // while another one gets its code; then the rest of the minute passes.
  time.advance(MINUTE - 5000)
  await expect(send(phone)).rejects.toThrow('一分钟')
  await send(people.owner.phone)
  time.advance(5000)
  expect(await tries(0)).toBe(true)
})

it('reads no body of more than 1 MB', async () => {
  const { backend } = floorOf()
  const { token } = signInAs(backend, people.all.phone)
  const send = (length: number) => post(backend, token, '/api/staffAppletUser/get', ''.padEnd(length, 'x'))
  // The limit itself, 1048576 bytes, is still read; one byte more gives 413.
  expect([await send(2 ** 20), await send(2 ** 20 + 1)]).toEqual([0, 413])
})

it('shows the guests of a booking only to those who keep the bookings or have a part in it', async () => {
  const { as } = floorOf()
  const guests = async (who: keyof typeof people) =>
    (await as(people[who].phone)('POST /api/staffApplet/reservation/page', { status: 0 })).list.map(
      (one) => one.people,
    )
  // The order matters as well. Somebody without a part in any booking gets an empty list, not a
  // refusal.
  expect(await guests('both')).toEqual(['王女士', '李先生', '许女士', '张先生', '刘姐'])
  expect(await guests('technician')).toEqual(['李先生', '许女士'])
  expect(await guests('none')).toEqual([])
})

it('lets an owner reach into all of their stores, and staff into that of their login', async () => {
  const { as, does, world } = floorOf()
  const { id: groupId, seats } = world.queueGroups.find(({ storeId }) => storeId === 13)!
  const ask = (asks: typeof does) =>
    asks('GET /api/staffApplet/room/getDetail', { staffId: seats[0]!, groupId })
  await expect(ask(as(people.owner.phone))).resolves.toMatchObject({ detail: { id: seats[0] } })
  await expect(ask(does)).rejects.toThrow('技师不存在')
  // Takes store 13 away from the owner, who then gets the same refusal as the staff member did.
  world.owners[0]!.memberships[0]!.storeIds = [11, 12]
  await expect(ask(as(people.owner.phone))).rejects.toThrow('技师不存在')
})

it('lets a live link hear its own store, as long as its login lasts', async () => {
  const { backend, as } = floorOf()
  const { token, staffAppletUser } = signInAs(backend, people.all.phone)
  // Port 0 lets the system choose a free one, so the test doesn’t clash with a running server;
  // `address` tells which it became.
  const { address, close } = await serve(backend, { port: 0, app: '' })
  const link = (path: string, origin?: string) =>
    new Promise<WebSocket | undefined>((resolve) => {
      const socket = new WebSocket(address.replace('http', 'ws') + path, { origin })
      socket.on('open', () => resolve(socket)).on('error', () => resolve(undefined))
    })
  const own = livePathOf(11, staffAppletUser!.id)
  // The path has to name the store of the login. With the right path, a foreign origin and the
  // origin 'null' are still turned away, while a client that sends no origin gets in.
  expect(await link(livePathOf(12, staffAppletUser!.id))).toBeUndefined()
  expect(await link(own, 'http://elsewhere.example')).toBeUndefined()
  expect(await link(own, 'null')).toBeUndefined()

  const socket = (await link(own))!
  const heard: string[] = []
  socket.on('message', (text) => heard.push(String(text)))
  // Somebody else makes the calls, so that they still work after the listener’s login has ended.
  const call = () => as(people.both.phone)('POST /api/staffApplet/call/callAttendant', { roomCode: '804' })
  await call()
  await expect.poll(() => heard.length).toBe(1)
  backend.logins.end(token)
  await call()
  await expect.poll(() => socket.readyState).toBe(WebSocket.CLOSED)
  // The second call was made after the login ended and must not have reached the phone.
  expect(heard).toHaveLength(1)
  await close()
})
