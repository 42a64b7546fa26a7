import type { Page } from '@playwright/test'
import { act } from '../backend/api'
import type { Backend } from '../backend/backend'
import { billOf } from '../backend/testing/bill'
import type { Api, Endpoint } from '../contract'
import { expect, gate, holdReply, open, people, test, toast, top } from './support/fixtures'
import { keyIn, payButton } from './support/paying'
import {
  answer,
  button,
  buttonIn,
  dialog,
  menuOf,
  pressBack,
  radio,
  shows,
  tap,
  tapButton,
  tile,
} from './support/screen'

/* A look before the sending refuses only where somebody is endangered. The next try works, and no tap waits for it. */

const BOARD = 'pages/quickItem/roomTech/index'
const ROOM = 'POST /api/staffApplet/room'

/** Opens the room board and then lets the frames of its live link get lost, without the phone knowing it. */
async function openDeafBoard(page: Page, { live }: Backend, storeId = 11) {
  const link = { isDeaf: false, opened: 0 }
  await page.routeWebSocket(/staffWs/, (ws) => {
    link.opened++
    const server = ws.connectToServer()
    server.onMessage((message) => void (link.isDeaf || ws.send(message)))
  })
  await open(page, BOARD)
  await expect(tile(page, '805')).toContainText('空闲')
  await expect.poll(() => live.isHeard(storeId)).toBe(true)
  link.isDeaf = true
  return link
}

const addFirst = (page: Page) => tap(top(page).getByRole('button', { name: '增加' }).first())

test('an order for guests who have changed is a question, and 取消 is the main answer', async ({
  desk,
  room,
  backend,
}) => {
  const home = room('805', 12)
  const { id: roomId, code: roomCode } = home
  const does = <E extends Endpoint>(name: E, params: Api[E]['params']) =>
    act(backend, people.all.phone, name, params, 12)
  await does(`${ROOM}/openRoom`, { roomId, roomCode })
  const page = await desk('all', 12)
  await open(page, 'pages/newConsumer/index', { roomId, roomCode, storeModel: 1 })
  await addFirst(page)
  await does(`${ROOM}/checkOutBatchRoom`, { ids: roomId })
  await tapButton(page, '确认下单')
  await expect(toast(page)).toHaveText('房间【805】没有客人')
  await does(`${ROOM}/updateRoomStatus`, { id: roomId, status: 0, maintenanceRemark: '' })
  backend.time.advance(60_000)
  await does(`${ROOM}/openRoom`, { roomId, roomCode })
  const orders = () => backend.world.orders.filter((one) => one.roomId === roomId).length
  await tapButton(page, '确认下单')
  await expect(dialog(page).getByRole('button', { name: '取消' })).toHaveClass(/main/)
  await answer(page, '房间【805】的客人已变化。\n是否仍要下单？', '取消')
  await expect(toast(page)).toHaveText('未下单')
  expect(orders()).toBe(0)
  await tapButton(page, '确认下单')
  await answer(page, '房间【805】的客人已变化。\n是否仍要下单？', '仍要下单')
  await expect(toast(page)).toHaveText('新增消费成功')
  expect(orders()).toBe(1)
})

test('who has gone back before the look has arrived hears why the call wasn’t sent', async ({
  desk,
  room,
  nextGuests,
}) => {
  const { id: roomId, code: roomCode } = room('906')
  const page = await desk()
  await open(page, 'pages/createCall/index', { roomId, roomCode })
  await addFirst(page)
  await nextGuests(roomCode)
  const look = await holdReply(page, '**/getRoomInfo')
  await tapButton(page, '确认呼叫')
  await look.asked
  await pressBack(page)
  await shows(page, 'pages/studio')
  await look.arrived()
  await expect(toast(page)).toHaveText('房间【906】的客人已变化，请重新操作')
})

test('an order for a hand tag is for its next guest only after a yes', async ({ desk, backend }) => {
  const { id: handId, code, receptionId } = backend.world.handTags.find((one) => one.code === 'B30')!
  const page = await desk()
  await open(page, 'pages/newConsumer/index', { storeModel: 0, handId, handCode: code, ishandAdd: true })
  await addFirst(page)
  const does = <E extends Endpoint>(name: E, params: Api[E]['params']) =>
    act(backend, people.all.phone, name, params, 11)
  const back = { handCode: code, handCodeList: [code], returnReason: '发错牌' }
  await does('POST /api/staffApplet/hand/returnHands', back)
  await tapButton(page, '确认下单')
  await expect(toast(page)).toHaveText('手牌【B30】没有客人')
  backend.time.advance(60_000)
  const next = { handCodeString: code, remark: '', staffId: receptionId! }
  await does('POST /api/staffApplet/hand/giveHand', next)
  for (const [reply, told] of [
    ['取消', '未下单'],
    ['仍要下单', '新增消费成功'],
  ] as const) {
    await tapButton(page, '确认下单')
    await answer(page, '手牌【B30】的客人已变化。\n是否仍要下单？', reply)
    await expect(toast(page)).toHaveText(told)
  }
})

test('a call that was begun while the room was free is for the guests who have come', async ({
  desk,
  room,
  someone,
}) => {
  const { id: roomId, code: roomCode } = room('805')
  const page = await desk()
  await open(page, 'pages/createCall/index', { roomId, roomCode })
  await addFirst(page)
  await someone('both', `${ROOM}/openRoom`, { roomId, roomCode })
  await tapButton(page, '确认呼叫')
  await expect(toast(page)).toHaveText('新增呼叫成功')
})

test('the picker reads its rooms anew after a refusal', async ({ desk, room, someone }) => {
  const { id } = room('906')
  const page = await desk()
  await open(page, 'pages/searchHouse/index', { type: 'xzhj' })
  const entry = button(page, /^906 /).last()
  await entry.waitFor()
  await someone('both', `${ROOM}/checkOutBatchRoom`, { ids: id })
  await tap(entry)
  await expect(toast(page)).toContainText('已变化，请重新操作')
  await expect(entry).toHaveCount(0)
})

test('guests with a booking get the room that a colleague has held for them', async ({
  desk,
  room,
  someone,
  backend,
}) => {
  const page = await desk()
  await open(page, 'pages/storeOperations/appointmentInfo')
  await tap(top(page).locator('.list-view > .card').filter({ hasText: '王女士' }))
  await tap(buttonIn(page, '预约入客'))
  await tap(top(page).getByRole('radio', { name: /足疗/ }).first())
  await tap(radio(page, /^805/))
  await someone('both', 'POST /api/staffApplet/reservationRoom/create', {
    update: false,
    roomId: room('805').id,
    endTime: '2026-03-05 18:00:00',
    saleId: backend.world.staff.find((one) => one.storeId === 11)!.id,
    saleCode: '',
  })
  await tap(buttonIn(top(page), '预约入客'))
  await expect(toast(page)).toHaveText('房间【805】的预定已变化，请重新操作')
  await expect(radio(page, /^805/)).toContainText('（已预定）')
  await tap(buttonIn(top(page), '预约入客'))
  await expect(toast(page)).toHaveText('操作成功')
  expect(room('805').status).toBe(1)
})

test('a technician whose clock the desk has ended hears why she can’t call for her guests', async ({
  desk,
  backend,
  someone,
}) => {
  const { world } = backend
  const page = await desk('technician')
  await tapButton(page, '呼叫')
  await addFirst(page)
  const her = world.staff.find(({ cardNo, storeId }) => cardNo === '08' && storeId === 11)!
  const clock = world.clocks.find((one) => one.staffId === her.id && one.serviceStatus === 1)!
  await someone('all', `${ROOM}/downClock`, { companeId: clock.id, appletType: 0 })
  await tapButton(page, '确认呼叫')
  await expect(toast(page)).toHaveText('您已下钟，请由前台操作')
})

test('with a dead link, a technician still gets to the guests whom the user has received', async ({
  desk,
  room,
  backend,
}) => {
  const page = await desk()
  await openDeafBoard(page, backend)
  // The board can't be loaded anew either.
  await page.route('**/room/getHomeInfo*', (route) => route.abort())
  await menuOf(page, '805', '接待开房')
  await answer(page, '接待开房')
  await expect(toast(page)).toHaveText('接待开房成功！')
  await expect(tile(page, '805')).toContainText('空闲')
  await menuOf(page, '805', '调派技师')
  await tap(button(page, '选技师').first())
  await page.getByRole('group', { name: '不限' }).getByRole('button').last().tap()
  await tapButton(page, '选好了')
  await expect(toast(page)).toHaveText('调派成功')
  expect(backend.world.clocks.filter((one) => one.roomId === room('805').id)).toHaveLength(1)
})

test('an own change that the board doesn’t hear of replaces its dead link, and costs no more than that', async ({
  desk,
  backend,
}) => {
  const page = await desk('all', 12)
  const link = await openDeafBoard(page, backend, 12)
  await menuOf(page, '805', '接待开房')
  await answer(page, '接待开房')
  await expect(toast(page)).toHaveText('接待开房成功！')
  await page.clock.runFor(1500)
  await expect(tile(page, '805')).toContainText('待安排')
  await page.clock.runFor(10_000)
  expect(link.opened).toBe(2)
})

test('a bill that is paid over a board with a dead link is settled on the board, too', async ({
  desk,
  backend,
}) => {
  billOf(backend.world, 12, backend.time.now(), ['矿泉水'])
  const page = await desk('all', 12)
  await openDeafBoard(page, backend, 12)
  await menuOf(page, '804', '房间结账')
  await keyIn(page, '现金', '补满')
  await tap(payButton(page))
  await answer(page, '结账成功！', '取消')
  await page.clock.runFor(2000)
  await expect(tile(page, '804').getByLabel('已预结')).toBeVisible({ timeout: 5000 })
})

test('a board that has missed a frame is right after the first refusal', async ({
  desk,
  room,
  someone,
  backend,
}) => {
  const page = await desk()
  const link = await openDeafBoard(page, backend)
  await someone('both', `${ROOM}/openRoom`, { roomId: room('805').id, roomCode: '805' })
  await page.waitForTimeout(300)
  link.isDeaf = false
  await menuOf(page, '805', '接待开房')
  await answer(page, '接待开房')
  await expect(toast(page)).toHaveText('房间【805】的客人已变化，请重新操作')
  await expect(tile(page, '805')).not.toContainText('空闲')
})

test('no tap waits for a look that hangs, and one that got lost is repeated', async ({ desk, room }) => {
  const page = await desk('all', 12)
  const rest = room('804', 12)
  await open(page, BOARD)
  await page.route('**/room/getRoomInfo', (route) => route.abort(), { times: 1 })
  await menuOf(page, '804', '客人休息')
  await expect(toast(page)).toHaveText('操作成功！')

  await page.route('**/room/getDetailList', () => {}, { times: 1 })
  await open(page, 'pages/newConsumer/index', { roomId: rest.id, roomCode: '804', storeModel: 1 })
  await addFirst(page)
  await page.route('**/getDetailList', (route) => route.abort(), { times: 1 })
  await tapButton(page, '确认下单')
  await page.clock.runFor(1000)
  await expect(toast(page)).toHaveText('新增消费成功')
})

test('who lets guests leave at once needs one tap, though every reply takes five seconds', async ({
  desk,
}) => {
  const page = await desk('all', 12)
  await open(page, BOARD)
  const looks: (() => void)[] = []
  await page.route('**/room/getRoomInfo', async (route) => {
    const { release, released } = gate()
    looks.push(release)
    await released
    await route.continue()
  })
  await menuOf(page, '804', '房间退房')
  await page.clock.runFor(5000)
  // The look at the tap on the room hangs. The one at the tap on 房间退房 is there first, then the repeated one.
  await expect.poll(() => looks.length).toBe(3)
  const reply = page.waitForResponse('**/room/getRoomInfo')
  looks[1]!()
  await reply
  await page.clock.runFor(1000)
  looks[2]!()
  await expect(dialog(page)).toContainText('是否确认退房？')
})
