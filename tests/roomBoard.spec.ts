import type { Locator, Page, WebSocketRoute } from '@playwright/test'
import type { Room } from '../backend/world'
import {
  expect,
  finger,
  gate,
  loseReply,
  open,
  replyLost,
  test as base,
  toast,
  top,
} from './support/fixtures'
import { button, pressBack, reloadApp, shows, sleep, tab, tap, tapButton, tile } from './support/screen'

interface Fixtures {
  /** Opens the room board on a phone. */
  board: (as?: 'all' | 'both') => Promise<Page>
  /** A room of the store that fits, by its code. */
  roomWhere: (fits: (room: Room) => boolean) => string
  /** A colleague gives the room of this code another state. */
  setState: (code: string, status: number) => Promise<unknown>
}
const test = base.extend<Fixtures>({
  board: async ({ phone }, use) =>
    use(async (as = 'all') => {
      const page = await phone({ as })
      await open(page, 'pages/quickItem/roomTech/index')
      await expect(tiles(page).first()).toBeVisible()
      return page
    }),
  roomWhere: async ({ backend }, use) =>
    use((fits) => backend.world.rooms.find((room) => room.storeId === 11 && fits(room))!.code),
  setState: async ({ backend, someone }, use) =>
    use((code, status) =>
      someone('both', 'POST /api/staffApplet/room/updateRoomStatus', {
        id: backend.world.rooms.find((room) => room.storeId === 11 && room.code === code)!.id,
        status,
        maintenanceRemark: '',
      }),
    ),
})

const tiles = (page: Page) => top(page).locator('.room-tile')
/** What lies over the board, without what is just fading away. */
const dialog = (page: Page) => top(page).locator('.layer:not(.layer-leave-active), .filter-room')
/** Answers a question, after the moment that it takes to read it. */
async function confirm(page: Page) {
  await page.clock.runFor(400)
  await dialog(page).getByRole('button', { name: '确定' }).click()
}

/** Puts a finger on something and lifts it after a while; in between it may move up. */
async function hold(page: Page, target: Locator, { ms = 450, up = 0 } = {}) {
  // A swipe before may still be carrying it under the board's tabs: this waits until it lies still and free.
  await target.hover()
  const { x, y, width, height } = (await target.boundingBox())!
  const at = { x: x + width / 2, y: y + height / 2 }
  const touch = await finger(page)
  // Only by the phone's clock: on a busy machine its timer would come before the finger moves, or after it has gone.
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
  await touch('touchStart', at)
  if (up) await touch('touchMove', { ...at, y: at.y - up })
  await page.clock.runFor(ms)
  await touch('touchEnd')
  await page.clock.resume()
}

async function run(page: Page, code: string, operation: string) {
  await hold(page, tile(page, code))
  await dialog(page).getByRole('button', { name: operation }).click()
}

/** Keeps an answer from the phone until the returned function lets it through. */
async function holdBack(page: Page, url: string) {
  const { release, released } = gate()
  const asked = page.waitForRequest(url)
  await page.route(url, (route) => released.then(() => route.continue()))
  return async () => {
    await asked
    const answered = page.waitForResponse(url)
    release()
    await answered
    await page.waitForTimeout(300)
  }
}

test('what is done on one phone shows on the others at once', async ({ board, roomWhere, backend }) => {
  const here = await board()
  const there = await board('both')
  const free = roomWhere((room) => room.status === 0)
  const dirty = roomWhere((room) => room.status === 2)
  const [first, second] = backend.world.handTags.filter((tag) => tag.storeId === 11 && !tag.status)

  await tile(here, free).tap()
  await dialog(here).getByRole('button', { name: '接待开房' }).click()
  await dialog(here).getByLabel('手牌号').fill(`${first!.code}/${second!.code}`)
  await confirm(here)
  await expect(toast(here)).toHaveText('接待开房成功！')
  await expect(tile(there, free)).toContainText(`${first!.code},${second!.code}`)
  await expect(tile(there, free)).toContainText('待安排')

  const ready = here.locator('.room-cell').filter({ hasText: dirty }).getByRole('button', { name: '已洁' })
  await ready.scrollIntoViewIfNeeded()
  const { x, y } = (await ready.boundingBox())!
  await here.clock.pauseAt(await here.evaluate(() => Date.now() + 1000))
  await here.touchscreen.tap(x + 5, y + 5)
  await expect(tile(there, dirty)).toContainText('空闲')
  await here.clock.runFor(100)
  await expect(tile(here, dirty)).toContainText('空闲')
  // The second tap of two isn't one on the room.
  await here.touchscreen.tap(x + 5, y + 5)
  await here.clock.resume()
  await expect(dialog(here)).toBeHidden()

  await run(here, free, '呼叫服务员')
  await expect(tile(there, free)).toContainText('呼服务员')

  await run(here, free, '手牌出房')
  await confirm(here)
  await expect(toast(here)).toHaveText('手牌号不能为空！')
  await dialog(here).getByRole('button', { name: second!.code }).click()
  await confirm(here)
  await expect(tile(there, free)).not.toContainText(second!.code)
  await expect(tile(there, free)).toContainText(first!.code)
})

test('a finger that rests opens the menu, one that moves scrolls, and neither is a tap', async ({
  board,
  roomWhere,
}) => {
  const page = await board()
  // The second tap of two would close the menu again, or choose from it.
  await tile(
    page,
    roomWhere((room) => room.status === 0),
  ).dblclick()
  await expect(dialog(page)).toContainText('接待开房')
  await pressBack(page)

  const guests = roomWhere((room) => room.status === 1 && !room.lock)
  await hold(page, tile(page, guests), { up: 40 })
  await hold(page, tile(page, guests), { ms: 100, up: 40 })
  await expect(dialog(page)).toBeHidden()
  await hold(page, tile(page, guests))
  await expect(dialog(page)).toContainText(`${guests}号房间操作`)
  await expect(dialog(page)).toContainText('房间结账')
  await dialog(page).getByRole('button', { name: '整体换房' }).click()
  await expect(dialog(page)).toContainText('更换前房间')
  await pressBack(page)
  await expect(dialog(page)).toBeHidden()
  await tile(page, guests).tap()
  await shows(page, 'pages/homeTach/homeDetail')
})

test('a check-in that was left goes on in the same room only, and not for later guests', async ({
  board,
  backend,
}) => {
  const page = await board()
  const [one, other] = backend.world.rooms.filter((room) => room.storeId === 11 && room.status === 0)
  const remark = dialog(page).getByLabel('备注')
  const receive = async ({ code }: Room) => {
    await tile(page, code).tap()
    await dialog(page).getByRole('button', { name: '接待开房' }).click()
  }
  await receive(one!)
  await remark.fill('靠窗')
  await page.mouse.click(195, 60)
  await receive(one!)
  await expect(remark).toHaveValue('靠窗')
  await page.mouse.click(195, 60)
  await page.clock.fastForward('20:00')
  await receive(one!)
  await expect(remark).toHaveValue('')
  await remark.fill('靠窗')
  await page.mouse.click(195, 60)
  await receive(other!)
  await expect(remark).toHaveValue('')
})

test('guests pay before they leave, and not before their technicians have reported', async ({
  board,
  backend,
  roomWhere,
}) => {
  const page = await board()
  const waiting = backend.world.clocks.find((clock) => clock.storeId === 11 && clock.serviceStatus === 0)!
  const { cardNo } = backend.world.staff.find((staff) => staff.id === waiting.staffId)!
  const unreported = roomWhere((room) => room.id === waiting.roomId)
  await run(page, unreported, '房间结账')
  await expect(top(page)).toContainText(`【${unreported}】房间有【${cardNo}】技师未报钟！`)
  await confirm(page)
  await run(page, unreported, '房间退房')
  await expect(top(page)).toContainText(`【${unreported}】号房间【${cardNo}】技师未报,不可退房!`)
  await confirm(page)

  const unpaid = (await tiles(page).filter({ hasText: '待付款' }).first().locator('b').textContent())!
  await run(page, unpaid, '房间退房')
  await expect(top(page)).toContainText('是否确认退房？')
  await confirm(page)
  await expect(top(page)).toContainText('房间有未结账单，请先结账')
  await confirm(page)
  await shows(page, 'pages/checkOut/index')
})

test('an answer that comes late opens nothing over what the user has turned to', async ({
  board,
  backend,
}) => {
  let page = await board()
  const [one, other] = backend.world.rooms.filter(
    (room) => room.storeId === 11 && room.status === 1 && !room.lock,
  )
  let arrive = await holdBack(page, '**/room/getFreeHand')
  await run(page, one!.code, '手牌进房')
  await hold(page, tile(page, other!.code))
  await arrive()
  await expect(dialog(page)).toHaveCount(1)
  await expect(dialog(page)).toContainText(`${other!.code}号房间操作`)
  await pressBack(page)

  arrive = await holdBack(page, '**/room/getRoomInfo')
  await run(page, '905', '房间结账')
  await pressBack(page)
  await arrive()
  await shows(page, 'pages/studio')

  page = await board()
  const unpaid = (await tiles(page).filter({ hasText: '待付款' }).first().locator('b').textContent())!
  await run(page, unpaid, '房间退房')
  arrive = await holdBack(page, '**/room/checkOutBatchRoom')
  await confirm(page)
  await pressBack(page)
  await arrive()
  await expect(toast(page)).toHaveText('房间有未结账单，请先结账')
  await expect(dialog(page)).toBeHidden()
})

test('a checkout that was left behind can be unlocked', async ({ board, someone, backend }) => {
  const page = await board()
  const room = backend.world.rooms.find((one) => one.storeId === 11 && one.status === 1 && !one.lock)!
  const tags = backend.world.handTags.filter((tag) => tag.roomId === room.id)
  const handCodeList = tags.map((tag) => tag.code).join(',')
  await someone('both', 'GET /api/staffApplet/room/lockHands', { handCodeList })
  await expect(tile(page, room.code)).toContainText('结账中')
  await run(page, room.code, '房间解锁')
  await expect(toast(page)).toHaveText(`手牌${handCodeList}解锁成功！`)
  await expect(tile(page, room.code)).not.toContainText('结账中')
})

test('tabs and filter choose the rooms', async ({ board, backend }) => {
  const page = await board()
  const rooms = backend.world.rooms.filter((room) => room.storeId === 11)
  await expect(tiles(page)).toHaveCount(rooms.length)
  await page.getByRole('tab', { name: '空闲' }).click()
  await expect(tiles(page)).toHaveCount(rooms.filter((room) => room.status === 0).length)

  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByPlaceholder('请输入房间名或房间号').fill(rooms[0]!.code.slice(0, 2))
  await confirm(page)
  await expect(top(page).getByText('暂无数据')).toBeVisible()
  await page.getByRole('button', { name: '筛选' }).click()
  await page.getByPlaceholder('请输入房间名或房间号').fill(rooms[0]!.name)
  await confirm(page)
  await expect(tiles(page)).toHaveCount(1)
  await expect(page.getByRole('button', { name: '筛选' })).toHaveAttribute('aria-pressed', 'true')
  await expect(page.getByRole('tab', { name: '全部' })).toHaveAttribute('aria-selected', 'true')

  // The own rooms are shown whole, whatever the filter was.
  await page.getByRole('tab', { name: '我的' }).click()
  await expect(tiles(page).nth(2)).toBeVisible()
  await expect(page.getByRole('button', { name: '筛选' })).toHaveAttribute('aria-pressed', 'false')
})

test('what happens while the link is down or a reply is under way isn’t lost', async ({
  board,
  backend,
  setState,
  roomWhere,
}) => {
  const page = await board()
  const [dirty, free] = [roomWhere((room) => room.status === 2), roomWhere((room) => room.status === 0)]
  backend.live.cut(11)
  await setState(dirty, 4)
  await expect(tile(page, dirty)).toContainText('待维修')

  // A reply from before the change arrives after the frame that tells of it.
  const { release, released } = gate()
  let asked = 0
  await page.route('**/room/getHomeInfo', async (route) => {
    const response = await route.fetch()
    asked++
    await released
    await route.fulfill({ response })
  })
  await page.getByRole('tab', { name: '房态' }).click()
  await expect.poll(() => asked).toBe(4)
  await setState(free, 4)
  await expect(tile(page, free)).toContainText('待维修')
  const done = page.waitForResponse('**/room/getHomeInfo')
  release()
  await done
  await expect(top(page).locator('[aria-busy=false]')).toBeVisible()
  await expect(tile(page, free)).toContainText('待维修')
})

test('a board says when it may be behind, keeps its tiles, and catches up by itself', async ({
  phone,
  roomWhere,
  setState,
}) => {
  const page = await phone({ as: 'all' })
  let down = false
  let link: WebSocketRoute | undefined
  await page.routeWebSocket(/staffWs/, (socket) => {
    // While it is down, a new connection is turned away.
    if (down) return socket.close()
    link = socket
    socket.connectToServer()
  })
  await reloadApp(page)
  await shows(page, 'pages/studio')
  await open(page, 'pages/quickItem/roomTech/index')
  const loaded = top(page).locator('[aria-busy=false] .room-list')
  await expect(loaded).toBeVisible()
  const count = await tiles(page).count()
  const notLive = top(page).getByRole('alert')
  const free = roomWhere((room) => room.status === 0)
  const timeGoesByUntil = (check: () => Promise<unknown>) =>
    expect(() => page.clock.runFor(5000).then(check)).toPass({ intervals: [0] })

  down = true
  await link!.close()
  await setState(free, 4)
  await timeGoesByUntil(() => expect(notLive).toContainText('不是最新状态', { timeout: 100 }))

  // The link comes back, but the rooms can't be loaded.
  await page.route('**/room/getHomeInfo', (route) => route.abort())
  down = false
  const refused = page.waitForEvent('requestfailed')
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await refused
  await expect(loaded).toBeVisible()
  await expect(tiles(page)).toHaveCount(count)
  await expect(notLive).toBeVisible()
  await expect(toast(page)).toBeHidden()

  await page.unroute('**/room/getHomeInfo')
  await timeGoesByUntil(() => expect(tile(page, free)).toContainText('待维修', { timeout: 100 }))
  await expect(notLive).toBeHidden()
})

test('rooms whose reply got lost are asked for again, and missed until they are there', async ({
  desk,
  backend,
}) => {
  const { length } = backend.world.rooms.filter((room) => room.storeId === 11)
  const page = await desk()
  await page.route('**/room/getHomeInfo', (route) => route.abort(), { times: 2 })
  await open(page, 'pages/quickItem/roomTech/index')
  await expect(top(page).locator('[aria-busy=false] .room-tile').first()).toBeVisible()
  expect(await tiles(page).count()).toBe(length)

  const { id } = backend.world.roomTypes.find((type) => type.storeId === 11)!
  await page.route('**/room/getHomeInfo', (route) =>
    route.request().postDataJSON().roomTypeId === id ? route.abort() : route.fallback(),
  )
  await tap(tab(page, '房态'))
  await expect(toast(page)).toHaveText('获取房态信息失败')
  const notice = top(page).getByRole('alert')
  await expect(notice).toHaveText('部分房间未显示')
  expect(await tiles(page).count()).toBeLessThan(length)
  await page.unroute('**/room/getHomeInfo')
  await page.clock.runFor(5000)
  await expect(tiles(page)).toHaveCount(length)
  await expect(notice).toBeHidden()
})

test('a login that has ended elsewhere leads from the board to the login page', async ({
  board,
  backend,
}) => {
  const page = await board()
  backend.logins.end(await page.evaluate(() => JSON.parse(localStorage.getItem('token')!) as string))
  backend.live.cut(11)
  await shows(page, 'pages/login/login')
})

test('a slow call shows that it is under way, and rings once whatever becomes of its reply', async ({
  board,
  backend,
}) => {
  const page = await board()
  const callsOf = ({ id }: Room) =>
    backend.world.calls.filter((call) => call.roomId === id && !call.handledAt)
  const [slow, lost] = backend.world.rooms.filter(
    (room) => room.storeId === 11 && room.status === 1 && !room.lock && !callsOf(room).length,
  )
  const arrive = await holdBack(page, '**/call/callAttendant')
  await run(page, slow!.code, '呼叫服务员')
  await expect(page.getByLabel('加载中')).toBeVisible()
  await run(page, slow!.code, '呼叫服务员')
  await arrive()
  await expect(toast(page)).toHaveText(`房间【${slow!.code}】呼叫服务员成功！`)
  expect(callsOf(slow!)).toHaveLength(1)

  // The network is gone from the moment that the call has arrived.
  await loseReply(page, '**/call/callAttendant')
  await page.route('**/room/getHomeInfo', (route) => route.abort())
  await run(page, lost!.code, '呼叫服务员')
  await expect(toast(page)).toHaveText('呼叫服务员失败！网络异常，请检查网络')
  await page.unroute('**/room/getHomeInfo')
  await run(page, lost!.code, '呼叫服务员')
  await expect(dialog(page)).toContainText(`房间【${lost!.code}】已在呼叫服务员`)
  await page.clock.runFor(400)
  await dialog(page).getByRole('button', { name: '不用了' }).click()
  await expect(toast(page)).toHaveText(`房间【${lost!.code}】呼叫服务员成功！`)
  expect(callsOf(lost!)).toHaveLength(1)
})

test('guests who arrive, move and leave are known to have, though no reply comes', async ({
  board,
  backend,
}) => {
  const page = await board()
  const [one, other] = backend.world.rooms.filter((room) => room.storeId === 11 && room.status === 0)
  await loseReply(page, '**/room/openRoom')
  await run(page, one!.code, '接待开房')
  await confirm(page)
  await expect(toast(page)).toHaveText('接待开房成功！')
  await expect(tile(page, one!.code)).toContainText('待安排')

  await run(page, one!.code, '整体换房')
  await dialog(page).getByLabel('更换后的房间').fill(other!.code)
  // One that never arrived is no success.
  await page.route('**/room/changeRoom', (route) => route.abort(), { times: 1 })
  await confirm(page)
  await expect(toast(page)).toHaveText('整体换房失败！网络异常，请检查网络')
  await loseReply(page, '**/room/changeRoom')
  await confirm(page)
  await expect(toast(page)).toHaveText('整体换房成功！')
  await expect(tile(page, other!.code)).toContainText('待安排')

  await loseReply(page, '**/room/checkOutBatchRoom')
  await run(page, other!.code, '房间退房')
  await expect(dialog(page)).toContainText('是否确认退房？')
  await confirm(page)
  await expect(toast(page)).toHaveText('退房成功！')
})

test('what got lost doesn’t stand in the way of its opposite', async ({ board, roomWhere }) => {
  const page = await board()
  for (const [code, address, done, undone] of [
    [roomWhere((room) => room.status === 1 && !room.lock), 'updateGuestRest', '客人休息', '取消休息'],
    [roomWhere((room) => room.status === 0), 'updateRoomStatus', '改为脏房', '改空闲房'],
  ] as const) {
    // The room can't be read either, so the app doesn't learn at once that it is done.
    const cutOff = () => page.route('**/room/getRoomInfo', (route) => route.abort(), { times: 2 })
    await page.route(`**/room/${address}`, replyLost(cutOff), { times: 1 })
    await run(page, code, done)
    await expect(toast(page)).toContainText('失败！')
    await expect(toast(page)).toBeHidden()
    await run(page, code, undone)
    await expect(toast(page)).toContainText('成功！')
  }
})

test('owners look on', async ({ phone, roomWhere }) => {
  const page = await phone({ as: 'owner' })
  const settings = { storeModel: 0, isShowPeopleNum: true }
  await open(page, 'pages/quickItem/roomTech/room', { ownersStore: 11, settings })
  await expect(page.getByRole('tab')).toHaveText(['全部', '空闲', '有客'])
  await page.getByRole('tab', { name: '全部' }).click()
  await tile(
    page,
    roomWhere((room) => room.status === 0),
  ).tap()
  await hold(
    page,
    tile(
      page,
      roomWhere((room) => room.status === 1),
    ),
  )
  await expect(dialog(page)).toBeHidden()
  await expect(page.getByRole('button', { name: '已洁' })).toBeHidden()
  await tile(
    page,
    roomWhere((room) => room.status === 2),
  ).tap()
  await shows(page, 'pages/homeTach/roomDetail')
})

test('a board keeps to its store’s kind and finds its waiting guests, though a reply got lost', async ({
  desk,
}) => {
  const page = await desk()
  await page.route('**/room/getByStore*', (route) => route.abort(), { times: 2 })
  await page.route('**/customerWait/pageWait', (route) => route.abort(), { times: 2 })
  await open(page, 'pages/quickItem/roomTech/index')
  await expect(toast(page)).toHaveText('获取房间配置信息失败：网络异常，请检查网络')
  await hold(page, tile(page, '804'))
  await expect(dialog(page)).toContainText('手牌进房')
  await pressBack(page)
  await expect(tile(page, '804')).not.toContainText('还要等')
  await page.clock.runFor(60_000)
  await expect(tile(page, '804')).toContainText('还要等')
})

test('after a change of store the former one’s settings are nobody’s', async ({ desk }) => {
  const page = await desk('all', 12)
  await page.route('**/room/getByStore*', (route) => route.abort())
  await page.evaluate(() => {
    const settings = { storeModel: 0, showRoomType: '2' }
    localStorage.setItem('storeSettings', JSON.stringify({ storeId: 11, settings }))
  })
  await reloadApp(page)
  await shows(page, 'pages/studio')
  await open(page, 'pages/quickItem/roomTech/index')
  await hold(page, tile(page, '804'))
  await expect(dialog(page)).toContainText('整体换房')
  await expect(dialog(page)).not.toContainText('手牌')
  await pressBack(page)
  // Nobody knows yet that this store calls its technicians by their job numbers.
  await tap(tab(page, '技师'))
  await expect(top(page).locator('.tech-tile b').first()).toHaveText(/^\D+$/)
})

test('an owner’s patrol waits for what kind of store it looks into', async ({ phone }) => {
  const page = await phone({ as: 'owner' })
  await page.evaluate(() => localStorage.setItem('chooseStoreId', '11'))
  await page.route('**/room/getByStore*', (route) => route.abort(), { times: 2 })
  await open(page, 'pages/mrwPage/store/home', { clickType: 'home' })
  await expect(toast(page)).toHaveText('获取房间配置信息失败：网络异常，请检查网络')
  await expect(tiles(page)).toHaveCount(0)
  await tapButton(page, '重新加载')
  await expect(tile(page, '803')).toContainText('2/3位')
})

test('an owner’s patrol gets over a lost reply at once, and over a dead line when they come back', async ({
  phone,
}) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 13 } })
  const patrolAfter = async (lostReplies: number) => {
    await page.route('**/room/getByStore*', (route) => route.abort(), { times: lostReplies })
    await open(page, 'pages/mrwPage/store/home', { clickType: 'home' })
  }
  await patrolAfter(1)
  await expect(tile(page, '804')).toBeVisible()
  await patrolAfter(2)
  await expect(button(page, '重新加载')).toBeVisible()
  await sleep(page, '2026-03-05T14:45:00+08:00')
  await expect(tile(page, '804')).toBeVisible()
})

test('a small phone shows each tile’s whole name and amount', async ({ desk, backend }) => {
  backend.world.storeOf(11).settings.showRoomType = '1'
  const page = await desk()
  await page.setViewportSize({ width: 320, height: 640 })
  await page.route('**/room/getHomeInfo', async (route) => {
    const json = await (await route.fetch()).json()
    for (const room of json.data) Object.assign(room, { isPre: '1', paidMoney: 12_345.5 })
    return route.fulfill({ json })
  })
  await open(page, 'pages/quickItem/roomTech/index')
  await expect(tile(page, '803')).toContainText('￥12345.5')
  const cutOff = await tiles(page).evaluateAll((all) =>
    all
      .filter((one) => {
        const { right, bottom } = one.getBoundingClientRect()
        const name = one.querySelector('.room-name > b')!
        return (
          name.scrollWidth > name.clientWidth ||
          [...one.querySelectorAll('.room-name > *, .room-line')]
            .map((part) => part.getBoundingClientRect())
            .some((part) => part.right > right || part.bottom > bottom)
        )
      })
      .map((one) => one.textContent),
  )
  expect(cutOff).toEqual([])
})
