import type { Page } from '@playwright/test'
import { act } from '../backend/api'
import type { Backend } from '../backend/backend'
import { regularsId } from '../backend/seed/regulars'
import type { Room } from '../backend/world'
import { serviceStates, type Api, type DispatchWish, type Endpoint } from '../contract'
import { expect, holdReply, open, people, replyLost, test, toast, top, wishFor } from './support/fixtures'
import { answer, button, dialog, menuOf, question, shows, sleep, tap, tapButton } from './support/screen'

/* A colleague changes what somebody is just working on: nothing lands with the wrong guests, and nobody's work is undone. */

const BOARD = 'pages/quickItem/roomTech/index'
const ROOM = 'POST /api/staffApplet/room'

const FREE = '805'
const TAKEN = '804'
const [guestsChanged, holdChanged] = ['客人', '预定'].map((what) => `的${what}已变化，请重新操作`)

/** Opens the page that sends technicians to a room's guests, and wants one more. */
async function wantTechnician(page: Page, { id, code }: Room) {
  await open(page, 'pages/dispatch/index', { room: { id, code, status: '1' } })
  await tap(button(page, '选技师').first())
  await page.getByRole('group', { name: '不限' }).getByRole('button').last().tap()
}

for (const { operation, code, meanwhile, fill, told } of [
  { operation: '接待开房', code: FREE, meanwhile: 'hold', told: holdChanged },
  { operation: '接待开房', code: FREE, meanwhile: 'next', told: guestsChanged },
  { operation: '整体换房', code: TAKEN, meanwhile: 'next', fill: 'room', told: guestsChanged },
  { operation: '手牌进房', code: TAKEN, meanwhile: 'next', fill: 'tag', told: guestsChanged },
  { operation: '取消订房', code: FREE, meanwhile: 'otherHold', told: holdChanged },
  { operation: '处理呼叫', code: TAKEN, meanwhile: 'call', told: '有新的呼叫，请重新操作' },
  { operation: '处理呼叫', code: TAKEN, meanwhile: 'move', told: '已没有未处理的呼叫' },
] as const)
  test(`${operation}: ${told}`, async ({ desk, room, someone, nextGuests, backend }) => {
    const { id } = room(code)
    const hold = (endTime: string) =>
      someone('both', 'POST /api/staffApplet/reservationRoom/create', {
        update: false,
        roomId: id,
        endTime,
        saleId: backend.world.staff.find((one) => one.storeId === 11)!.id,
        saleCode: '',
      })
    const call = () => someone('both', 'POST /api/staffApplet/call/callAttendant', { roomCode: code })
    if (meanwhile === 'otherHold') await hold('2026-03-05 18:00:00')
    if (meanwhile === 'move') await call()
    const page = await desk()
    await open(page, BOARD)
    await menuOf(page, code, operation)
    await expect(dialog(page)).toContainText(code)
    if (fill === 'room') await dialog(page).getByRole('textbox').fill(FREE)
    if (fill === 'tag') await dialog(page).locator('.form-chips button').first().click()

    if (meanwhile === 'hold') await hold('2026-03-05 18:00:00')
    else if (meanwhile === 'otherHold') {
      await someone('both', 'POST /api/staffApplet/reservationRoom/cancelReservationRoom', { roomId: id })
      await hold('2026-03-05 20:00:00')
    } else if (meanwhile === 'call') await call()
    else if (meanwhile === 'move') {
      const move = { isPre: false, oldRoomId: id, oldRoomCode: code, oldRoomIsCost: false, newRoomCode: FREE }
      await someone('both', `${ROOM}/changeRoom`, move)
    } else await nextGuests(code)

    const before = { ...room(code) }
    const tags = () => backend.world.handTags.filter(({ roomId }) => roomId === id).length
    const tagsBefore = tags()
    await tap(dialog(page).getByRole('button', { name: '确定' }))
    await expect(toast(page)).toHaveText(`房间【${code}】${told}`)
    expect([room(code), tags()]).toEqual([before, tagsBefore])
    expect(backend.world.calls.filter((one) => one.roomId === id && one.handledAt)).toEqual([])
  })

test('the next guests get neither the technician nor the member who were meant for those before', async ({
  desk,
  room,
  someone,
  nextGuests,
  backend,
}) => {
  const home = room(TAKEN)
  const { id, code } = home
  const page = await desk()
  await open(page, BOARD)
  await menuOf(page, code, '调派技师')
  await tap(button(page, '选技师').first())
  await nextGuests(code)
  await page.getByRole('group', { name: '不限' }).getByRole('button').last().tap()
  await tapButton(page, '选好了')
  await expect(toast(page)).toHaveText(`房间【${code}】${guestsChanged}`)
  expect(backend.world.clocks.filter((one) => one.roomId === id && !one.leftAt)).toEqual([])

  await open(page, 'pages/searchHouse/index', { type: 'bdhy' })
  await tapButton(page, new RegExp(`^${code}`))
  await tapButton(page, '确定')
  await shows(page, 'pages/storeOperations/memberQuery')
  const { user: member } = await someone('all', 'POST /api/staffApplet/member/get', { id: regularsId(11, 0) })
  await top(page).locator('.search-bar input').fill(member.phone!)
  await top(page).locator('.search-bar input').press('Enter')
  await nextGuests(code)
  await top(page).getByText(member.name).first().click()
  await expect(toast(page)).toHaveText(`房间【${code}】${guestsChanged}`)
  expect(backend.world.bindings.filter((one) => one.roomId === id)).toEqual([])
})

test('two desks that answer one wish hear of each other', async ({ desk, room, backend }) => {
  const { id, code } = room(TAKEN)
  const desks = await Promise.all([desk(), desk('both')])
  const clocks = () => backend.world.clocks.filter((one) => one.roomId === id)
  for (const page of desks) await wantTechnician(page, room(TAKEN))
  const [one, other] = desks as [Page, Page]
  await tapButton(one, '选好了')
  await expect(toast(one)).toHaveText('调派成功')
  const [sent] = clocks()
  const { cardNo } = backend.world.staff.find((staff) => staff.id === sent!.staffId)!
  await tapButton(other, '选好了')
  await answer(other, `刚刚，房间【${code}】已调派技师【${cardNo}】。\n是否仍要调派？`, '取消')
  await expect(toast(other)).toHaveText('取消调派')
  expect(clocks()).toHaveLength(1)
  await tapButton(other, '选好了')
  await answer(other, '是否仍要调派？', '仍要调派')
  await expect(toast(other)).toHaveText('调派成功')
  expect(clocks()).toHaveLength(2)
})

test('a second tea is a question, and an order follows a guest who has changed rooms', async ({
  desk,
  backend,
  someone,
}) => {
  const tag = backend.world.handTags.find((one) => one.storeId === 11 && one.roomId && !one.lock)!
  const desks = await Promise.all([desk(), desk('both')])
  for (const page of desks) {
    await open(page, 'pages/newConsumer/index', {
      roomId: tag.roomId!,
      roomCode: '',
      storeModel: 0,
      handId: tag.id,
      handCode: tag.code,
    })
    await tap(top(page).getByRole('button', { name: '增加' }).first())
  }
  const [one, other] = desks as [Page, Page]
  const ordered = () => backend.world.orders.filter((order) => order.handId === tag.id)
  const before = ordered().length
  await tapButton(one, '确认下单')
  await expect(toast(one)).toHaveText('新增消费成功')

  await someone('both', 'GET /api/staffApplet/room/handOutRoom', { handCodeString: tag.code })
  await tapButton(other, '确认下单')
  await expect(question(other, `刚刚，手牌【${tag.code}】已新增`)).toBeVisible()
  await tap(question(other, '刚刚').getByRole('button', { name: '仍要下单' }))
  await expect(toast(other)).toHaveText('新增消费成功')
  expect(ordered()).toHaveLength(before + 2)
})

/** In a store without hand tags, a colleague moves a room's guests to 805, and receives the next ones in their place. */
async function moveOn(backend: Backend, { id, code }: Room) {
  const does = <E extends Endpoint>(name: E, params: Api[E]['params']) =>
    act(backend, people.all.phone, name, params, 12)
  const move = { isPre: false, oldRoomId: id, oldRoomCode: code, oldRoomIsCost: false, newRoomCode: FREE }
  await does(`${ROOM}/changeRoom`, move)
  await does(`${ROOM}/updateRoomStatus`, { id, status: 0, maintenanceRemark: '' })
  backend.time.advance(60_000)
  await does(`${ROOM}/openRoom`, { roomId: id, roomCode: code })
}
const MOVED = `客人已换到【${FREE}】，是否为其下单？`

for (const [code, guests, haveFinished] of [
  ['803', 'guests with their technicians', false],
  ['803', 'guests whose technicians have just finished', true],
  ['804', 'guests who wait for a technician', false],
] as const)
  test(`an order follows ${guests} into another room, if it is meant for them`, async ({
    desk,
    room,
    backend,
  }) => {
    const from = room(code, 12)
    const page = await desk('all', 12)
    await open(page, 'pages/newConsumer/index', { roomId: from.id, roomCode: code, storeModel: 1 })
    await tap(top(page).getByRole('button', { name: '增加' }).first())
    for (const clock of backend.world.clocks)
      if (haveFinished && clock.roomId === from.id) clock.serviceStatus = serviceStates.finished
    await moveOn(backend, from)
    await page.route('**/getListByArray', (look) => look.abort(), { times: 1 })
    const before = backend.world.orders.length
    for (const [reply, told] of [
      ['取消', '未下单'],
      ['确定', '新增消费成功'],
    ] as const) {
      await tapButton(page, '确认下单')
      await answer(page, MOVED, reply)
      await expect(toast(page)).toHaveText(told)
    }
    expect(backend.world.orders.slice(before).map(({ roomId }) => roomId)).toEqual([room(FREE, 12).id])
  })

test('whoever calls or sends a technician for guests who have moved hears where they are', async ({
  desk,
  room,
  backend,
}) => {
  const from = room(TAKEN, 12)
  const { id, code } = from
  const page = await desk('all', 12)
  await open(page, 'pages/createCall/index', { roomId: id, roomCode: code })
  await tap(top(page).getByRole('button', { name: '增加' }).first())
  await wantTechnician(page, from)
  await moveOn(backend, from)
  await tapButton(page, '选好了')
  await expect(toast(page)).toHaveText(`房间【${code}】的客人已换到【${FREE}】，请重新操作`)
  await shows(page, 'pages/createCall/index')
  await tapButton(page, '确认呼叫')
  await answer(page, `客人已换到【${FREE}】，是否为其呼叫？`)
  await expect(toast(page)).toHaveText('新增呼叫成功')
  expect(backend.world.calls.at(-1)!.roomId).toBe(room(FREE, 12).id)
})

test('a dispatch for guests who have left is refused before the search for them has ended', async ({
  desk,
  room,
  backend,
}) => {
  const home = room(TAKEN, 12)
  const page = await desk('all', 12)
  await wantTechnician(page, home)
  home.openTime = backend.time.now() + 60_000
  const search = await holdReply(page, '**/getListByArray')
  await tapButton(page, '选好了')
  await search.asked
  await expect(toast(page)).toHaveText(`房间【${TAKEN}】${guestsChanged}`)
})

test('guests who have left aren’t looked for where the technicians of others serve', async ({
  desk,
  room,
  backend,
}) => {
  const { clocks } = backend.world
  const from = room('803', 12)
  const elsewhere = clocks.find((one) => one.storeId === 12 && !one.endedAt && one.roomId !== from.id)!
  const page = await desk('all', 12)
  await open(page, 'pages/newConsumer/index', { roomId: from.id, roomCode: from.code, storeModel: 1 })
  await tap(top(page).getByRole('button', { name: '增加' }).first())
  from.openTime = backend.time.now() + 60_000
  const looks: (string | null)[] = []
  page.on('request', (one) => one.url().includes('/getRoomInfo') && looks.push(one.postData()))
  await tapButton(page, '确认下单')
  await answer(page, `房间【${from.code}】的客人已变化`, '取消')
  expect(looks).toContain(`roomId=${from.id}`)
  expect(looks).not.toContain(`roomId=${elsewhere.roomId}`)
})

test('guests who have moved don’t pay twice for an order whose reply got lost', async ({
  desk,
  room,
  backend,
}) => {
  const from = room(TAKEN, 12)
  const page = await desk('all', 12)
  await open(page, 'pages/newConsumer/index', { roomId: from.id, roomCode: TAKEN, storeModel: 1 })
  await tap(top(page).getByRole('button', { name: '增加' }).first())
  const before = backend.world.orders.length
  // The phone can't look for the order at once.
  const cutLooks = () => page.route('**/getDetailList', (look) => look.abort(), { times: 2 })
  await page.route('**/batchCreate', replyLost(cutLooks), { times: 1 })
  await tapButton(page, '确认下单')
  await expect(toast(page)).toHaveText('网络异常，请检查网络')
  await moveOn(backend, from)
  await tapButton(page, '确认下单')
  await answer(page, MOVED)
  await answer(page, `刚刚，房间【${FREE}】已新增`, '取消')
  await expect(toast(page)).toHaveText('未下单')
  expect(backend.world.orders).toHaveLength(before + 1)
})

test('a technician’s order follows her guests when the desk moves them with her', async ({
  desk,
  room,
  backend,
}) => {
  const { world } = backend
  const clock = world.clocks.find((one) => one.storeId === 12 && one.serviceStatus === 1 && !one.endedAt)!
  world.staff.find(({ id }) => id === clock.staffId)!.phone = people.technician.phone
  const from = world.rooms.find(({ id }) => id === clock.roomId)!
  const page = await desk('technician', 12)
  await tapButton(page, '消费')
  await tap(top(page).getByRole('button', { name: '增加' }).first())
  await tapButton(page, '确认下单')
  await moveOn(backend, from)
  for (const [reply, told] of [
    ['取消', '未下单'],
    ['确定', '下单成功!'],
  ] as const) {
    await tapButton(page, '立即下单')
    await answer(page, MOVED, reply)
    await expect(toast(page)).toHaveText(told)
  }
  expect(world.orders.at(-1)!.roomId).toBe(room(FREE, 12).id)
})

test('what a technician had chosen for her last guest goes to the next one only after a question', async ({
  desk,
  room,
  someone,
  backend,
}) => {
  const { world } = backend
  const staffId = world.staff.find((one) => one.storeId === 11 && one.cardNo === '08')!.id
  const clock = () => world.clocks.find((one) => one.staffId === staffId && !one.endedAt)!
  const page = await desk('technician')
  await tapButton(page, '消费')
  await tap(top(page).getByRole('button', { name: '增加' }).first())
  await tapButton(page, '确认下单')

  await someone('both', `${ROOM}/downClock`, { companeId: clock().id, appletType: 0 })
  await someone('both', `${ROOM}/dispatchTechnician`, wishFor(backend, room('911'), '08'))
  await tapButton(page, '立即下单')
  await expect(toast(page)).toHaveText('请先选择一个手牌')
  const report = { companeRoomId: clock().id, handCode: 'A09' }
  await someone('both', `${ROOM}/upClock`, report as Api[`${typeof ROOM}/upClock`]['params'])
  for (const [reply, told] of [
    ['取消', '未下单'],
    ['仍要下单', '下单成功!'],
  ] as const) {
    await tapButton(page, '立即下单')
    await answer(page, '您的客人已变化。\n是否为手牌【A09】下单？', reply)
    await expect(toast(page)).toHaveText(told)
  }
  expect(world.orders.at(-1)!.handId).toBe(clock().handId)
})

test('a remark and a tag that a colleague has just added stay', async ({ desk, room, someone }) => {
  const { id, code } = room(TAKEN)
  const page = await desk()
  await open(page, 'pages/homeTach/homeDetail', { home: { id, code, name: '' } })
  await tapButton(page, /点击修改备注/)
  await dialog(page).getByRole('textbox').fill('靠窗')
  const [record] = await someone('both', `${ROOM}/getRoomRemark`, { roomCodes: code })
  await someone('both', `${ROOM}/updateRemark`, { ...record!, remark: '花生过敏' })
  await answer(page, '修改备注')
  await answer(page, '备注已被改为“花生过敏”', '取消')
  await expect(toast(page)).toHaveText('您的修改未保存')
  expect(room(code).remark).toBe('花生过敏')

  const memberId = regularsId(11, 0)
  const read = () => someone('both', 'POST /api/staffApplet/member/get', { id: memberId })
  await open(page, 'pages/storeOperations/vipDetail', { memberId })
  await tapButton(page, '+ 添加标签')
  await dialog(page).getByRole('textbox').fill('爱喝茶')
  const { user } = await read()
  await someone('both', 'POST /api/staffApplet/member/update', {
    id: memberId,
    remark: '花生过敏',
    labels: [user.labels, '怕冷'].filter(Boolean).join(','),
  })
  await answer(page, '添加标签')
  await expect(top(page)).toContainText('花生过敏')
  const now = await read()
  expect(now.user).toMatchObject({ remark: '花生过敏', labels: expect.stringMatching(/爱喝茶.*怕冷/) })
})

test('guests don’t move into a room that a colleague has just reserved, unless it is meant', async ({
  desk,
  room,
  someone,
  backend,
}) => {
  const page = await desk()
  await open(page, BOARD)
  await menuOf(page, TAKEN, '整体换房')
  await dialog(page).getByRole('textbox').fill(FREE)
  await someone('both', 'POST /api/staffApplet/reservationRoom/create', {
    update: false,
    roomId: room(FREE).id,
    endTime: '2026-03-05 18:00:00',
    saleId: backend.world.staff.find((one) => one.storeId === 11)!.id,
    saleCode: '',
  })
  await tap(dialog(page).getByRole('button', { name: '确定' }))
  await answer(page, `房间【${FREE}】不是空闲房`, '取消')
  await expect(toast(page)).toHaveText('未换房')
  expect(room(TAKEN).openTime).toBeDefined()
  expect(room(FREE).booking).toBeDefined()

  // A slip of the finger isn't somebody's room.
  await dialog(page).getByRole('textbox').fill('9999')
  await tap(dialog(page).getByRole('button', { name: '确定' }))
  await expect(toast(page)).toContainText('整体换房失败！')
})

test('a menu that was left open isn’t for the next guests', async ({ desk, nextGuests }) => {
  const page = await desk()
  await open(page, BOARD)
  for (const operation of ['新增消费', '新增呼叫']) {
    const look = page.waitForResponse('**/room/getRoomInfo')
    await menuOf(page, TAKEN)
    await look
    await nextGuests(TAKEN)
    await tapButton(page, operation)
    await expect(toast(page)).toHaveText(`房间【${TAKEN}】${guestsChanged}`)
    await shows(page, BOARD)
    await expect(toast(page)).toBeHidden()
  }
})

test('calls that have moved on while a menu lay open aren’t told as handled', async ({
  desk,
  room,
  someone,
  backend,
}) => {
  const { id, code } = room(TAKEN)
  await someone('both', 'POST /api/staffApplet/call/callAttendant', { roomCode: code })
  const page = await desk()
  await open(page, BOARD)
  await menuOf(page, code)
  const move = { isPre: false, oldRoomId: id, oldRoomCode: code, oldRoomIsCost: false, newRoomCode: FREE }
  await someone('both', `${ROOM}/changeRoom`, move)
  await tapButton(page, '处理呼叫')
  await answer(page, '的呼叫全部处理？')
  await expect(toast(page)).toHaveText(`房间【${code}】已没有未处理的呼叫`)
  expect(backend.world.calls.at(-1)!.handledAt).toBeUndefined()
})

test('who cancels a technician’s booking means the one on the page, not the next', async ({
  desk,
  someone,
  backend,
}) => {
  const { world } = backend
  const { id, cardNo, name, storeId } = world.staff.find((one) => one.storeId === 11 && one.cardNo === '05')!
  const bookings = () => world.reservations.filter(({ staffIds }) => staffIds.includes(id))
  const page = await desk()
  await open(page, BOARD, { tabType: 1 })
  const look = page.waitForResponse('**/getReservationByStaffId')
  const number = page.locator('b', { hasText: cardNo })
  await tap(top(page).locator('.tech-tile').filter({ has: number }).first())
  await look

  await someone('both', 'POST /api/staffApplet/room/staffCancelReservation', { staffId: id })
  await someone('both', 'POST /api/staffApplet/reservation/create', {
    itemId: null,
    people: '新客',
    phone: null,
    peopleNum: 1,
    comingTime: '2026-03-05 14:55:00',
    beforeTime: 60,
    keepTime: 20,
    saleId: id,
    staffs: [{ staffId: id, staffCode: cardNo, staffName: name, storeId }],
  })
  await tapButton(page, '取消预约')
  await answer(page, '是否确认取消')
  await expect(toast(page)).toHaveText('预约已变化，请重新选择操作')
  expect(bookings().at(-1)).toMatchObject({ guest: '新客', status: 0 })
  await tapButton(page, '取消预约')
  await answer(page, '是否确认取消')
  await expect(toast(page)).toHaveText('取消预约成功')
})

test('a service goes on the bill of the guest whose tag was chosen', async ({ desk, someone, backend }) => {
  const { world } = backend
  const clock = world.clocks.find((one) => one.storeId === 11 && one.serviceStatus === 0)!
  const { code } = world.rooms.find(({ id }) => id === clock.roomId)!
  const { cardNo } = world.staff.find(({ id }) => id === clock.staffId)!
  const page = await desk()
  await open(page, 'pages/homeTach/roomDetail', { roomId: clock.roomId, roomCode: code })
  await tap(top(page).getByRole('tab', { name: '实时排钟' }))
  await tap(button(page, new RegExp(`^技师${cardNo}`)))
  await tapButton(page, '报钟')
  const look = page.waitForResponse('**/getHandBillDetail*')
  await tap(dialog(page).getByRole('radio', { name: 'B29' }))
  await look
  const staffId = world.staff.find((one) => one.storeId === 11)!.id
  await someone('both', 'POST /api/staffApplet/hand/giveHand', { handCodeString: 'B29', remark: '', staffId })
  await tap(dialog(page).getByRole('button', { name: '确定' }))
  await expect(toast(page)).toHaveText('手牌B29的客人已变化，请重新操作')
  expect(clock.serviceStatus).toBe(0)
})

for (const [what, handCode, late] of [
  ['serve the only guest of a room together, unasked', 'A24', ''],
  ['do so also if the room is slow to arrive', 'A24', 'room'],
  ['don’t both serve the first of two guests unasked', 'A24/A25', ''],
  ['don’t do so either if the tags arrive late', 'A24/A25', 'tags'],
] as const)
  test(`two technicians who report at once ${what}`, async ({ desk, room, someone, backend }) => {
    const { world } = backend
    const { id: roomId } = room(FREE)
    const idOf = (cardNo: string) =>
      world.staff.find((one) => one.storeId === 11 && one.cardNo === cardNo)!.id
    const clockOf = (cardNo: string) =>
      world.clocks.find((one) => one.roomId === roomId && one.staffId === idOf(cardNo))!
    await someone('both', `${ROOM}/guestBackClock`, { staffId: idOf('08'), rollType: 0 })
    await someone('both', `${ROOM}/openRoom`, { roomId, roomCode: FREE, handCode })
    await someone('both', `${ROOM}/dispatchTechnician`, wishFor(backend, room(FREE), '08/13'))

    const page = await desk('technician')
    const look = page.waitForResponse('**/getHandBillDetail*')
    const tags = await holdReply(page, '**/getCurrentAndFreeHand')
    await tapButton(page, '报钟')
    await tags.asked
    if (late !== 'tags') await Promise.all([tags.arrived(), look])
    const report = { companeRoomId: clockOf('13').id, handCode: 'A24' }
    await someone('both', `${ROOM}/upClock`, report as Api[`${typeof ROOM}/upClock`]['params'])
    if (late === 'tags') await Promise.all([tags.arrived(), look])
    const info = late === 'room' && (await holdReply(page, '**/getRoomInfo'))
    const bill = page.waitForResponse('**/getHandBillDetail*')
    await tapButton(page, '确定')
    if (info) {
      await bill
      await page.clock.runFor(1000)
      await info.arrived()
    }
    const own = handCode === 'A24' ? 'A24' : 'A25'
    if (own === 'A25') {
      await answer(page, '刚刚，已有其他技师为手牌【A24】报钟。\n是否仍要报钟？', '取消')
      await tap(top(page).getByRole('radio', { name: 'A25' }))
      await tapButton(page, '确定')
    }
    const tagOfHers = () => world.handTags.find(({ id }) => id === clockOf('08').handId)?.code
    await expect.poll(tagOfHers).toBe(own)
  })

test('a technician’s call isn’t for the next guests of the same room', async ({
  desk,
  room,
  someone,
  backend,
}) => {
  const { world } = backend
  const { id: staffId } = world.staff.find((one) => one.storeId === 11 && one.cardNo === '08')!
  const send = () => someone('all', `${ROOM}/dispatchTechnician`, wishFor(backend, room(FREE), '08'))
  const takeBack = () => someone('all', `${ROOM}/guestBackClock`, { staffId, rollType: 0 })
  await takeBack()
  await send()
  const page = await desk('technician')
  await tapButton(page, '呼叫')
  await tap(top(page).getByRole('button', { name: '增加' }).first())
  await takeBack()
  await send()
  await tapButton(page, '确认呼叫')
  await answer(page, `您的客人已变化。\n是否为房间【${FREE}】呼叫？`, '取消')
  expect(world.calls.filter(({ callerId }) => callerId === staffId)).toEqual([])
})

test('a technician’s call outlasts an added clock that is given back, but isn’t for her next guests', async ({
  desk,
  backend,
}) => {
  const { world } = backend
  const does = <E extends Endpoint>(name: E, params: Api[E]['params']) =>
    act(backend, people.all.phone, name, params, 12)
  const clock = world.clocks.find((one) => one.storeId === 12 && one.serviceStatus === 1 && !one.endedAt)!
  const { id: companeRoomId, staffId, roomId, itemId, groupId } = clock
  const staff = world.staff.find(({ id }) => id === staffId)!
  staff.phone = people.technician.phone
  const takeBack = () => does(`${ROOM}/guestBackClock`, { staffId, rollType: 0 })
  const calls = () => world.calls.filter(({ callerId }) => callerId === staffId).length
  for (const areNext of [false, true]) {
    await does(`${ROOM}/addClock`, { companeRoomId, itemId, addClockNum: 1, handCode: null })
    const page = await desk('technician', 12)
    await tapButton(page, '呼叫')
    await tap(top(page).getByRole('button', { name: '增加' }).first())
    await takeBack()
    if (areNext) {
      await takeBack()
      backend.time.advance(60_000)
      const wish = { roomId, groupId, itemId, cardNo: staff.cardNo, clockType: '1' }
      await does(`${ROOM}/dispatchTechnician`, wish as DispatchWish)
    }
    await tapButton(page, '确认呼叫')
    if (areNext) await expect(question(page, '您的客人已变化。')).toBeVisible()
    await expect.poll(calls).toBe(1)
  }
})

for (const what of ['tags', 'remark'] as const)
  test(`what a colleague adds while a dialog lies open outlasts the sleep of the phone: ${what}`, async ({
    desk,
    someone,
  }) => {
    const page = await desk()
    const id = regularsId(11, 0)
    await open(page, 'pages/storeOperations/vipDetail', { memberId: id })
    await expect(top(page).getByText('力度偏轻').first()).toBeVisible()
    if (what === 'tags') await tap(button(page, '+ 添加标签'))
    else await tap(top(page).locator('.list-row', { hasText: '备注：' }).first())
    await dialog(page).getByRole('textbox').fill('靠窗')

    const theirs = { id, remark: '花生过敏', labels: '怕凉,喜欢安静,孕妇' }
    await someone('all', 'POST /api/staffApplet/member/update', theirs)
    await sleep(page, '2026-03-05T14:32:30+08:00')
    await expect(top(page).locator('.member-summary')).toContainText('花生过敏')
    await tap(dialog(page).getByRole('button', { name: '确定' }))
    if (what === 'remark') return expect(question(page, '花生过敏')).toBeVisible()
    await expect(dialog(page)).toHaveCount(0)
    const { user } = await someone('all', 'POST /api/staffApplet/member/get', { id })
    expect(user.labels).toContain('孕妇')
    expect(user.labels).toContain('靠窗')
  })
