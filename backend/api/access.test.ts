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
import { Refusal } from '../core/refusal'
import { MINUTE } from '../core/time'
import { floorOf } from '../testing/floor'
import { people } from '../seed/people'
import { reportEndpoints } from './reports'
import { demoCardPassword, regularsCardId, regularsId } from '../seed/regulars'
import { serve } from '../server'

type Floor = ReturnType<typeof floorOf>

/** Parameters that suit most requests: a room, a tag and a technician. */
function usual({ world, room, staff, groups, time }: Floor, code: string, tag: string) {
  const { id } = room(code)
  const running = world.clocks.find((one) => one.roomId === id) ?? world.clocks[0]!
  const { staffId, itemId } = running
  return {
    id,
    roomId: id,
    ids: id,
    roomCode: code,
    oldRoomId: id,
    oldRoomCode: code,
    newRoomCode: '805',
    changeRoomCode: '805',
    handCode: tag,
    handCodeString: tag,
    handCodeList: tag,
    staffId,
    companeRoomId: running.id,
    companeId: running.id,
    itemId,
    changeItemId: itemId,
    groupId: groups[0]!.id,
    saleId: staff('901').id,
    time: '2026-03-04',
    yearMonth: '2026-03',
    recordIds: [staff('20').id],
    isPunch: 0,
    type: 1,
    createList: [{ itemType: 2, itemId: world.goods[0]!.id, number: 1, roomId: id, handId: running.handId }],
    callServiceList: [{ serviceId: world.callServices[0]!.id, count: 1 }],
    returnReason: '发错牌',
    isSplit: 0,
    newHandId: world.handTags.at(-1)!.id,
    handIds: [running.handId, world.handTags.at(-1)!.id].join(),
    roomCodes: code,
    offset: 1,
    size: 100,
    roomIds: [id],
    detailList: [{ id: running.id }],
    dataId: itemId,
    authNo: '130001',
    totalFee: '1.00',
    checkoutCreateDTO: { discountList: [{ id: running.id }] },
    cashierCreateList: [{ paymentId: 1, receiptsMoney: running.price }],
    msgSwitch: 1,
    paramName: 'ministerName',
    addClockNum: 1,
    customerCount: 1,
    lunRoyaltyAll: 1,
    startTime: '2026-03-01',
    endTime: time.text(time.now() + 60 * MINUTE),
  }
}

/** The same for requests whose `id` is a booking's. */
function booked(floor: Floor) {
  const { id, staffIds, comingAt } = floor.world.reservations[0]!
  return {
    ...usual(floor, '805', 'B09'),
    id,
    staffs: staffIds.map((staffId) => ({ staffId })),
    peopleNum: 1,
    beforeTime: 0,
    keepTime: 20,
    comingTime: floor.time.text(comingAt + 120 * MINUTE),
  }
}

/** The same for requests about a member. `id` is the member's, or the card's where that is checked. */
function known(floor: Floor, name: string) {
  const [userId, cardId] = [regularsId(11, 3), regularsCardId(11, '8805')]
  return {
    ...usual(floor, '803', 'A05'),
    id: name.endsWith('checkPassword') ? cardId : userId,
    userId,
    cardId,
    password: demoCardPassword,
    memberUserId: userId,
    memberCardId: cardId,
    param: '118801',
    name: '新客',
    phone: '15900000001',
  }
}

/** The same for card sales, whose `id` is a card type's or a rule's, and for a member's bottles. */
function sold(floor: Floor, name: string) {
  const { cardTypes, cardRules, goods, warehouses } = floor.world
  const { id, typeId, price, gift } = cardRules[0]!
  const [userId, cardId] = [regularsId(11, 1), regularsCardId(11, '8803')]
  const terms = { realMoney: price, giveType: 1, giveMoney: gift }
  return {
    ...usual(floor, '803', 'A05'),
    id: name.endsWith('getRuleById') ? id : typeId,
    limitCard: cardTypes[0]!.id,
    memberCardDTO: { id: cardId, userId, typeId, cardNo: 'N1', ...terms },
    cashierCreateList: [{ paymentId: 1, receiptsMoney: price }],
    userId,
    cardId,
    cardNo: '118803',
    records: [
      { goodsId: goods.find(({ storable }) => storable)!.id, number: 1, warehouseId: warehouses[0]!.id },
    ],
  }
}

/** The same for stock takings. `id` is a line's, or the task's where that is handed in. */
function counted(floor: Floor, name: string) {
  const { id: serialCode, taskId, warehouseId, lines } = floor.world.stockTakes[0]!
  return {
    ...usual(floor, '803', 'A05'),
    id: name.endsWith('commit') ? taskId : lines[0]!.id,
    serialCode,
    warehouseId,
    auxiliaryNumber1: 1,
    auxiliaryNumber2: 1,
    basicUnit: '瓶',
    auxiliaryUnit: '箱',
    unitConversion: 6,
  }
}

/** The kind of to-do that a request is about, and the `type` by which the request calls it. */
function todoFor(name: string) {
  if (/mcReverse|MemberCard|StatusType/.test(name)) return { kind: 'cardBill', type: 4 }
  if (name.includes('reverseReduce')) return { kind: 'bill', type: 3 }
  return { kind: 'reward', type: 2 }
}

/** The same for messages, and for requests whose `id` is a pending to-do's. */
function asked(floor: Floor, name: string) {
  const { approvals, messages } = floor.world
  const { kind, type } = todoFor(name)
  const { id } = approvals.find((one) => one.kind === kind && !one.decision)!
  const msgId = messages[0]!.id
  return {
    ...usual(floor, '803', 'A05'),
    id,
    type,
    auditFlag: 2,
    statusType: name.includes('StatusType') ? type : 2,
    reduceDTO: { id, statusType: 2 },
    msgId,
    ids: msgId,
    isCheck: 1,
  }
}

/** The same for an owner's decisions about members of the company, its stores and its targets. */
function administered(floor: Floor) {
  return {
    ...usual(floor, '803', 'A05'),
    id: floor.world.owners[1]!.memberships[0]!.id,
    companyId: 1,
    companyCode: floor.world.companies[0]!.code,
    name: '新人',
    phone: '15900000001',
    storeId: 11,
    defaultStore: 12,
    storeIds: '11,12',
    reportFormType: '2,7',
    isExamine: 1,
    incomeType: 1,
    storeList: [{ storeId: 11, targetMoney: '5000' }],
    time: '2026-3-5',
  }
}

/** The same for what an owner does to a whole store, or asks about its members. */
function managed(floor: Floor, name: string) {
  return {
    ...usual(floor, '803', 'A05'),
    storeId: 11,
    billData: 8,
    endTime: '2026-03-05',
    ratio: 60,
    dataRatioUserList: [{ userId: floor.staff('901').id }],
    handleHistory: true,
    subject: '11',
    flag: 1,
    exceptionType: '',
    startConsumptionTime: '2026-03-01',
    endConsumptionTime: '2026-03-05',
    orderName: 2,
    type: name.endsWith('memberChangePage') ? 3 : 0,
  }
}

/** The same for the reports about one of the owner's stores. */
const reported = (floor: Floor) => ({
  ...usual(floor, '803', 'A05'),
  storeId: 11,
  checkOutType: 1,
  queryType: 0,
  wordState: 0,
})

/** What a few requests need that no other does: a record in the right state. */
const fitting: Partial<Record<Endpoint, (floor: Floor) => object>> = {
  'GET /api/cicCompany/getByConfig': () => ({ companyId: 1 }),
  'GET /api/staffApplet/hand/handInRoom': ({ world }) => ({ handCodeString: roomless(world)!.code }),
  'GET /api/staffApplet/hand/unlockHand': () => ({ handCode: 'A01' }),
  'GET /api/staffApplet/room/getCreateInfo': suspended,
  'GET /api/staffApplet/room/getDiscountPlan': ({ world }) => ({ cardId: world.cardTypes[0]!.id }),
  'GET /api/staffApplet/room/handInRoom': ({ world }) => ({ handCodeString: roomless(world)!.code }),
  'GET /api/staffAppletCommon/getStoreById': () => ({ id: 11 }),
  'GET /api/staffAppletUser/setUniCid': () => ({ uniCid: 'one' }),
  'POST /api/homeAppletCommission/commissionSummaryPage': () => ({ storeId: 11, sortColumn: 1 }),
  'POST /api/homeAppletCommission/pushCardPage': () => ({ storeId: 11, sortColumn: 1 }),
  'POST /api/homeAppletCommission/staffClockCommissionPage': () => ({ storeId: 11, sortColumn: 2 }),
  'POST /api/homeAppletCommission/staffReceptionPage': () => ({ storeId: 11, sortColumn: 11 }),
  'POST /api/homeAppletCommission/staffSalePage': () => ({ storeId: 11, sortColumn: 8 }),
  'POST /api/staffApplet/call/handle': ({ world }) => ({
    ids: world.calls.find(({ handledAt }) => !handledAt)!.id,
  }),
  'POST /api/staffApplet/customerWait/cancel': ({ world }) => ({ id: world.waiting[0]!.id }),
  'POST /api/staffApplet/reservationRoom/cancelReservationRoom': roomIn(roomStates.reserved),
  'POST /api/staffApplet/reservationRoom/updateReservationRoom': roomIn(roomStates.reserved),
  'POST /api/staffApplet/room/cancelCircleCard': (floor) => ({
    ...suspended(floor),
    companeGroupList: [floor.groups[0]!.id],
  }),
  'POST /api/staffApplet/room/checkOutBatchRoom': ({ room }) => ({ ids: room('804').id }),
  'POST /api/staffApplet/room/clearRoom': roomIn(roomStates.toClean),
  'POST /api/staffApplet/room/getCouponListByItems': () => ({ cardId: regularsCardId(11, '8803') }),
  'POST /api/staffApplet/room/settingLinkRoom': ({ room }) => ({
    type: 0,
    roomId: `${room('803').id},${room('804').id}`,
  }),
  'POST /api/staffApplet/room/staffCancelReservation': ({ world }) => ({
    staffId: world.reservations.find(({ staffIds }) => staffIds.length)!.staffIds[0],
  }),
  'POST /api/staffApplet/room/upClock'({ world }) {
    const { id, roomId } = world.clocks.find((one) => one.serviceStatus === serviceStates.notReported)!
    return { companeRoomId: id, handCode: world.handTags.find((tag) => tag.roomId === roomId)!.code }
  },
  'POST /api/staffApplet/room/updateRoomStatus': (floor) => ({
    ...roomIn(roomStates.free)(floor),
    status: 2,
  }),
  'POST /api/stockTakeOrder/singFillIn': taken,
  'POST /api/stockTakeOrder/updateGoodsConfig': taken,
}
function roomIn(state: number) {
  return ({ world }: Floor) => {
    const { id } = world.rooms.find(({ storeId, status }) => storeId === 11 && status === state)!
    return { id, roomId: id }
  }
}
const roomless = ({ handTags }: Floor['world']) =>
  handTags.find(({ storeId, status, roomId }) => storeId === 11 && status === handStates.inUse && !roomId)
function suspended({ world }: Floor) {
  return { staffId: world.turns.find(({ suspendedAt }) => suspendedAt)!.staffId }
}
function taken({ world }: Floor) {
  const { taskId, lines } = world.stockTakes[0]!
  const { code, name } = world.goods.find(({ id }) => id === lines[0]!.goodsId)!
  return { stockTakeId: taskId, goodsCode: code, goodsName: name }
}

/** True for a chain card: every store of the company finds it, with vouchers of the store that sold it. */
const isChainCard = (value: unknown) => {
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
  'POST /api/sendMessage/checkCode',
  'POST /api/staffApplet/hand/returnHands',
  'POST /api/staffApplet/room/mcReverseReduce',
  'POST /api/staffApplet/room/replaceStaff',
  'POST /api/staffApplet/room/reverseReduce',
  'POST /api/staffAppletCommission/getDetailList',
  'POST /api/staffAppletCommon/switchStore',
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
  let floor = newFloor()
  const { world } = floor
  const stateOf = ({ world }: Floor) => JSON.stringify(world)
  const untouched = stateOf(floor)
  const elsewhere = ({ world }: Floor) =>
    [world.rooms, world.staff, world.clocks, world.items, world.handTags, world.queueGroups]
      .flat()
      .filter(({ storeId }) => storeId !== 11)
  const others = JSON.stringify(elsewhere(floor))
  const foreign = new Set(elsewhere(floor).map(({ id }) => id))

  const reasons = new Set<string>()
  /**
   * Returns false if the request is refused. Checks that a refusal changes nothing, and that no other store's data is
   * read or changed.
   */
  async function isAccepted(phone: string, params: object) {
    const call = act(floor.backend, phone, name, params as Api[Endpoint]['params'])
    const refusal = await call.then(
      (reply) => {
        const telltale = (field: string, value: unknown) => {
          if (isChainCard(value)) return { ...(value as MemberCard), itemList: [] }
          return /id$/i.test(field) && foreign.has(value as number) ? 'foreign' : value
        }
        expect(JSON.stringify(reply, telltale) ?? '').not.toContain('"foreign"')
      },
      (error: unknown) => error,
    )
    if (refusal && !(refusal instanceof Refusal)) throw refusal
    if (refusal) reasons.add((refusal as Refusal).message)
    if (stateOf(floor) === untouched) return !refusal
    expect(refusal).toBeUndefined()
    expect(JSON.stringify(elsewhere(floor))).toBe(others)
    floor = newFloor()
    return true
  }

  const oddities = [undefined, null, 'abc', -1, 1e9, {}, [null], 'A05,A05', world.rooms.at(-1)!.id]
  const situations = [usual(floor, '803', 'A05'), usual(floor, '805', 'B09')]
  if (name.includes('/reservation/')) situations.unshift(booked(floor))
  if (/member|userCare|numberPage|cardSendSms|checkPassword/i.test(name))
    situations.unshift(known(floor, name))
  if (/ById|ByQuery|createCard|createRecharge|staffStorage/.test(name)) situations.unshift(sold(floor, name))
  if (name.includes('/stockTakeOrder/')) situations.unshift(counted(floor, name))
  if (/Untreated|everseReduce|StatusType|updateMsg/.test(name)) situations.unshift(asked(floor, name))
  if (/homeAppletUser|homeTotalIncome|setTargetMoney|homeApplet.room.get(By|Mer)/.test(name))
    situations.unshift(administered(floor))
  if (/pageRecord|DataRatio|RoleAccess|ProgressBar|closeStore|clearStore|ClearLog|storeToDemo/.test(name))
    situations.unshift(managed(floor, name))
  if (/MemberWorth|pageSum|AnalysisPage|memberChangePage/.test(name)) situations.unshift(managed(floor, name))
  if (name in reportEndpoints) situations.unshift(reported(floor))
  if (fitting[name]) situations.unshift({ ...situations[0]!, ...fitting[name](floor) })
  const phones = [people.all.phone, people.owner.phone]
  for (const [phone, sound] of phones.flatMap((phone) => situations.map((one) => [phone, one] as const))) {
    const read = new Set<string>()
    const get = (_: object, field: string) => {
      read.add(field)
      return sound[field as keyof typeof sound]
    }
    const accepted = await isAccepted(phone, new Proxy(sound, { get }))
    for (const field of read)
      for (const oddity of oddities) await isAccepted(phone, { ...sound, [field]: oddity })
    if (accepted) return expect(onlyRefused).not.toContain(name)
  }
  expect(onlyRefused, `the requests were refused: ${[...reasons].join()}`).toContain(name)
})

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
  expect(await post(backend, token, cards, '{"name":', json)).toBe(1)
  expect(
    await post(backend, token, '/api/staffApplet/room/changeRoom', '{"oldRoomId":{"toString":1}}', json),
  ).toBe(1)
  expect(await post(backend, token, cards, 'name=1&offset=1&size=10')).toBe(415)
  expect(await post(backend, token, `${cards}?name=1`, '{}', json)).toBe(415)
  expect(await post(backend, token, me, '')).toBe(0)
  expect(await post(backend, token, '/api/staffAppletCommon/switchStore', 'storeId=12')).toBe(0)
  expect(await post(backend, token, me, '')).toBe(ended)
})

it('does what a browser sends twice only once, and tells nobody else how that went', async () => {
  const { backend, world } = floorOf()
  const { token } = signInAs(backend, people.all.phone)
  const call = { server: api(backend), timestamp: '1' }
  const ask = (more = {}) =>
    post(backend, token, '/api/staffApplet/call/callAttendant', 'roomCode=804', { ...call, ...more })
  const calls = world.calls.length
  expect([await ask(), await ask(), world.calls.length]).toEqual([0, 0, calls + 1])
  expect(await ask({ secret: 'guessed' })).toBe(403)
  expect([await ask({ timestamp: '2' }), world.calls.length]).toEqual([0, calls + 2])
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
    return logins.takeCode(phone, logins.outbox.at(-1)!.code)
  }
  expect([await tries(4), await tries(5)]).toEqual([true, false])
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
  expect([await send(2 ** 20), await send(2 ** 20 + 1)]).toEqual([0, 413])
})

it('shows the guests of a booking only to those who keep the bookings or have a part in it', async () => {
  const { as } = floorOf()
  const guests = async (who: keyof typeof people) =>
    (await as(people[who].phone)('POST /api/staffApplet/reservation/page', { status: 0 })).list.map(
      (one) => one.people,
    )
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
  world.owners[0]!.memberships[0]!.storeIds = [11, 12]
  await expect(ask(as(people.owner.phone))).rejects.toThrow('技师不存在')
})

it('lets a live link hear its own store, as long as its login lasts', async () => {
  const { backend, as } = floorOf()
  const { token, staffAppletUser } = signInAs(backend, people.all.phone)
  const { address, close } = await serve(backend, { port: 0, app: '' })
  const link = (path: string, origin?: string) =>
    new Promise<WebSocket | undefined>((resolve) => {
      const socket = new WebSocket(address.replace('http', 'ws') + path, { origin })
      socket.on('open', () => resolve(socket)).on('error', () => resolve(undefined))
    })
  const own = livePathOf(11, staffAppletUser!.id)
  expect(await link(livePathOf(12, staffAppletUser!.id))).toBeUndefined()
  expect(await link(own, 'http://elsewhere.example')).toBeUndefined()
  expect(await link(own, 'null')).toBeUndefined()

  const socket = (await link(own))!
  const heard: string[] = []
  socket.on('message', (text) => heard.push(String(text)))
  const call = () => as(people.both.phone)('POST /api/staffApplet/call/callAttendant', { roomCode: '804' })
  await call()
  await expect.poll(() => heard.length).toBe(1)
  backend.logins.end(token)
  await call()
  await expect.poll(() => socket.readyState).toBe(WebSocket.CLOSED)
  expect(heard).toHaveLength(1)
  await close()
})
