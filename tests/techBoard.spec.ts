import type { Page, Route } from '@playwright/test'
import { LIVE_PATH } from '../contract'
import { emptyWish, wishOf } from '../app/pages/dispatch/wish'
import type { Backend } from '../backend/backend'
import { expect, gate, loseReply, open, replyLost, test, toast, top } from './support/fixtures'
import { shows, tap } from './support/screen'

const STORE = 11
const board = (page: Page) => open(page, 'pages/quickItem/roomTech/index', { tabType: 1 })
/** A technician's tile in their first group. */
const tile = (page: Page, number: string) =>
  top(page)
    .locator('.tech-tile')
    .filter({ has: page.locator('b', { hasText: number }) })
    .first()
const numbers = (page: Page) =>
  top(page).locator('.tech-group').first().locator('.tech-tile b').allTextContents()
const confirm = (page: Page) => tap(page.getByRole('button', { name: '确定' }))
const operate = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true }).tap()

/** Somebody of the store whose clock is in this state, with nothing added to it. */
function atWork({ world }: Backend, serviceStatus: number) {
  const running = world.clocks.filter((one) => one.storeId === STORE && one.serviceStatus !== 2)
  const clock = running.find(
    (one) =>
      one.serviceStatus === serviceStatus &&
      running.filter(({ staffId }) => staffId === one.staffId).length === 1,
  )!
  const staff = world.staff.find(({ id }) => id === clock.staffId)!
  return { clock, staff, number: staff.cardNo }
}

test('a clock runs its course on one phone, and the board of another follows', async ({ phone, backend }) => {
  const [page, other] = [await phone({ as: 'all' }), await phone({ as: 'both' })]
  await Promise.all([board(page), board(other)])
  const { number } = atWork(backend, 0)
  await expect(tile(other, number)).toContainText('未报')

  await tile(page, number).tap()
  await operate(page, '技师报钟')
  await confirm(page)
  await expect(toast(page)).toHaveText('请先选择一个手牌!')
  await page.getByRole('radio').first().tap()
  await confirm(page)
  await expect(toast(page)).toHaveText('技师报钟成功!')
  await expect(tile(other, number)).toContainText('剩')

  // Back on the board by itself, which has followed as well.
  await tile(page, number).tap()
  await operate(page, '下钟停牌')
  await confirm(page)
  await expect(tile(other, number)).toContainText('停牌')
  await expect.poll(async () => (await numbers(other)).at(-1)).toBe(number)
  await expect(tile(page, number)).toContainText('停牌')

  await tile(page, number).tap()
  await operate(page, '取消停牌')
  await page.getByRole('radio', { name: '打头牌' }).tap()
  await confirm(page)
  await expect(tile(other, number)).toContainText('空闲')
  await expect.poll(async () => (await numbers(other))[0]).toBe(number)
})

test('minutes age together, whatever else changes, and a search stays', async ({
  phone,
  someone,
  backend,
}) => {
  const { number, clock } = atWork(backend, 1)
  clock.minutes = 200
  const page = await phone({ as: 'all' })
  await board(page)
  const minutes = async () => Number(/剩(\d+)′/.exec((await tile(page, number).textContent())!)![1])
  await expect(tile(page, number)).toContainText('剩')
  const left = await minutes()
  await page.clock.fastForward(180_000)
  await expect.poll(minutes).toBe(left - 3)

  const others = top(page).locator('.tech-tile b').filter({ hasNotText: number })
  await top(page).getByPlaceholder('请输入技师号或姓名').fill(number)
  await expect(others).toHaveCount(0)
  const { staff } = atWork(backend, 0)
  await someone('all', 'POST /api/staffApplet/room/guestBackClock', { staffId: staff.id, rollType: 0 })
  await page.waitForTimeout(300)
  await expect(others).toHaveCount(0)
  await top(page).getByRole('button', { name: '清除' }).tap()
  await expect(tile(page, staff.cardNo)).toContainText('空闲')
  expect(await minutes()).toBe(left - 3)
})

test('a long queue is drawn as far as one scrolls, and keeps its place under another page', async ({
  phone,
  backend,
}) => {
  const { world } = backend
  const { seats } = world.queueGroups.find(({ storeId }) => storeId === STORE)!
  const model = world.staff.find(({ id }) => id === seats[0])!
  for (let number = 100; number < 200; number++) {
    const id = world.newId()
    world.staff.push({ ...model, id, cardNo: String(number), phone: '' })
    seats.push(id)
  }
  const page = await phone({ as: 'all' })
  await board(page)
  await expect(tile(page, '100')).toBeAttached()
  await expect(tile(page, '199')).toHaveCount(0)
  await top(page).locator('.tech-group').nth(1).getByRole('heading').scrollIntoViewIfNeeded()
  await tile(page, '199').tap()
  await expect(top(page).getByRole('heading')).toContainText(['199号技师详情'])
  await page.getByRole('button', { name: '返回' }).last().tap()
  await expect(tile(page, '199')).toBeInViewport()
})

const LIST = '**/api/staffApplet/room/getStaffListByGroupId'
const GROUPS = 3

/** Loads the board anew, and keeps back the lists of its groups as they are now. */
async function loadSlowly(page: Page) {
  const held: Route[] = []
  const { release, released } = gate()
  await page.route(
    LIST,
    async (route) => {
      const response = await route.fetch()
      held.push(route)
      await released
      await route.fulfill({ response })
    },
    { times: GROUPS },
  )
  await tap(page.getByRole('tab', { name: '技师' }))
  await expect.poll(() => held.length).toBe(GROUPS)
  return release
}

test('late replies and frames in between leave the board right', async ({ phone, someone, backend }) => {
  const page = await phone({ as: 'all' })
  await board(page)
  const { staff, number } = atWork(backend, 0)
  await expect(tile(page, number)).toContainText('未报')

  // The clock is given back after the lists were read.
  const letArrive = await loadSlowly(page)
  await someone('all', 'POST /api/staffApplet/room/guestBackClock', { staffId: staff.id, rollType: 0 })
  await expect(tile(page, number)).toContainText('空闲')
  const readAgain = page.waitForRequest(LIST)
  letArrive()
  await readAgain
  await expect(tile(page, number)).toContainText('空闲')

  // Another state is chosen before the lists of all of them arrive.
  const letAllArrive = await loadSlowly(page)
  await top(page).getByRole('button', { name: '技师状态' }).tap()
  await page.getByRole('button', { name: '上钟(' }).tap()
  await expect(top(page).locator('.tech-tile.serving').first()).toBeVisible()
  letAllArrive()
  await page.waitForTimeout(300)
  await expect(top(page).locator('.tech-tile:not(.serving)')).toHaveCount(0)
})

test('under a chosen state the board knows who is next', async ({ phone, someone, backend }) => {
  const page = await phone({ as: 'all' })
  await board(page)
  const filter = top(page).getByRole('button', { name: '技师状态' })
  await expect(filter).toContainText('全部(')
  await filter.tap()
  await page.getByRole('button', { name: '空闲(' }).tap()
  await expect(filter).toHaveClass(/in-force/)
  const groupId = backend.world.queueGroups.find(({ storeId }) => storeId === STORE)!.id
  const query = { id: '0', groupId, roomTypeId: '', storeId: '' }
  const free = () => someone('all', 'POST /api/staffApplet/room/getStaffListByGroupId', query)
  const shows = (queue: { code: string }[]) =>
    expect.poll(() => numbers(page)).toEqual(queue.map(({ code }) => code))
  const queue = await free()
  await shows(queue)
  const count = await filter.textContent()

  const staffId = queue[0]!.id
  await someone('all', 'GET /api/staffApplet/room/circleCard', { staffId })
  await shows(queue.slice(1))
  await expect(filter).not.toHaveText(count!)
  const toTail = { position: 2, rollPass: 0, staffId, companeGroupList: [groupId] }
  await someone('all', 'POST /api/staffApplet/room/cancelCircleCard', toTail)
  await shows([...queue.slice(1), queue[0]!])
})

test('a reload that fails in the background keeps the tiles, says so, and is tried again', async ({
  phone,
  someone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  await board(page)
  const { staff, number } = atWork(backend, 0)
  await top(page).getByRole('button', { name: '技师状态' }).tap()
  await page.getByRole('button', { name: '未报(' }).tap()
  await expect(top(page).locator('.list-view[aria-busy=false] .tech-tile').first()).toContainText('未报')
  await expect.poll(() => backend.live.isHeard(STORE)).toBe(true)

  await page.route(LIST, (route) => route.abort())
  const failure = page.waitForEvent('requestfailed')
  await someone('all', 'POST /api/staffApplet/room/guestBackClock', { staffId: staff.id, rollType: 0 })
  await failure
  await expect(top(page).locator('.list-view')).toHaveAttribute('aria-busy', 'false')
  await expect(toast(page)).toHaveCount(0)
  await page.clock.fastForward(10_000)
  const notLive = top(page).getByRole('alert')
  await expect(notLive).toBeVisible()
  await expect(tile(page, number)).toBeVisible()

  await page.unroute(LIST)
  await page.clock.fastForward(60_000)
  await expect(tile(page, number)).toHaveCount(0)
  await expect(notLive).toHaveCount(0)
})

test('what happened while the link was down is there when it is back', async ({
  phone,
  someone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  const linked = page.waitForEvent('websocket', (socket) => socket.url().includes(LIVE_PATH))
  await board(page)
  const { staff, number } = atWork(backend, 0)
  await expect(tile(page, number)).toContainText('未报')
  const closed = (await linked).waitForEvent('close')
  await expect.poll(() => backend.live.isHeard(STORE)).toBe(true)
  backend.live.cut(STORE)
  await closed
  await someone('all', 'POST /api/staffApplet/room/guestBackClock', { staffId: staff.id, rollType: 0 })
  await page.clock.runFor(1000)
  await expect(tile(page, number)).toContainText('空闲')
})

test('a replaced technician is offered nothing on the clock of the next one', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await board(page)
  const { clock, number } = atWork(backend, 1)
  await tile(page, number).tap()
  await expect(top(page).getByRole('button', { name: '下钟', exact: true })).toBeVisible()
  await operate(page, '更换技师')
  await page.getByRole('button', { name: '选好了' }).tap()
  await expect(toast(page)).toHaveText('更换技师成功')
  await expect(top(page).getByRole('heading')).toContainText([`${number}号技师详情`])
  await expect(top(page).getByRole('button', { name: '技师停牌' })).toBeVisible()
  await expect(top(page).getByRole('button', { name: '下钟', exact: true })).toHaveCount(0)
  expect(clock.serviceStatus).toBe(0)
})

test('a clock that somebody else has given away isn’t ended from an old page', async ({
  phone,
  backend,
  someone,
}) => {
  const page = await phone({ as: 'all' })
  await board(page)
  const { clock, number } = atWork(backend, 1)
  await tile(page, number).tap()
  await operate(page, '下钟')
  await expect(page.getByRole('alertdialog')).toContainText('确认下钟?')
  await someone('all', 'POST /api/staffApplet/room/replaceStaff', {
    companeRoomId: clock.id,
    rollType: '0',
    dispatchTechnicianRO: wishOf(
      { ...emptyWish(clock.groupId, clock.itemId), either: 1 },
      { id: clock.roomId, code: '' },
      [],
    ),
  })
  await confirm(page)
  await expect(toast(page)).toHaveText('技师的钟已变化，请重新选择操作')
  await expect(top(page).getByRole('button', { name: '下钟', exact: true })).toHaveCount(0)
  expect(clock.serviceStatus).toBe(0)
})

test('nothing is done with a technician who couldn’t be read again', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await board(page)
  await tile(page, atWork(backend, 1).number).tap()
  await operate(page, '更换项目')
  await page.getByRole('radio', { name: '中式推拿' }).tap()
  const DETAIL = '**/api/staffApplet/room/getDetail*'
  await page.route(DETAIL, (route) => route.abort())
  await confirm(page)
  await expect(toast(page)).toHaveText('更换项目成功!')
  const end = top(page).getByRole('button', { name: '下钟', exact: true })
  const again = top(page).getByRole('button', { name: '重新加载' })
  await expect(again).toBeVisible()
  await expect(end).toBeDisabled()
  await page.unroute(DETAIL)
  await again.tap()
  await expect(top(page).getByText('做中式推拿')).toBeVisible()
  await expect(end).toBeEnabled()
})

test('a refusal reads the technician again', async ({ phone, someone }) => {
  const page = await phone({ as: 'all' })
  await board(page)
  const free = top(page).locator('.tech-tile', { hasText: '空闲' }).first()
  const detail = page.waitForResponse('**/room/getDetail*')
  await free.tap()
  const staffId = new URL((await detail).url()).searchParams.get('staffId')!
  await operate(page, '技师停牌')
  await someone('all', 'GET /api/staffApplet/room/circleCard', { staffId })
  await confirm(page)
  await expect(toast(page)).toHaveText('技师停牌失败技师已停牌')
  await expect(top(page).getByRole('button', { name: '取消停牌' })).toBeEnabled()
})

test('a clock whose reply gets lost is added once and given back once', async ({ phone, backend }) => {
  const { world } = backend
  world.reservations.length = 0
  const page = await phone({ as: 'all' })
  await board(page)
  const { staff, number } = atWork(backend, 1)
  const running = () => world.clocks.filter((one) => one.staffId === staff.id && one.serviceStatus === 1)
  await tile(page, number).tap()
  await operate(page, '客人加钟')
  await page.getByRole('radio').first().tap()
  await loseReply(page, '**/room/addClock')
  await confirm(page)
  await expect(toast(page)).toHaveText(`技师【${number}】已加钟`)
  await expect(tile(page, number)).toContainText('加：')
  expect(running()).toHaveLength(2)

  // This time the phone can't look at once, and the page goes on to show the clock beneath the added one.
  await tile(page, number).tap()
  await operate(page, '客人退钟')
  await page.route(
    '**/room/guestBackClock',
    replyLost(() => page.route('**/room/getRoomInfo', (look) => look.abort(), { times: 2 })),
    { times: 1 },
  )
  await confirm(page)
  await expect(toast(page)).toHaveText('客人退钟失败网络异常，请检查网络')
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  await operate(page, '客人退钟')
  await confirm(page)
  await expect(page.getByRole('alertdialog').last()).toContainText(`房间已没有技师【${number}】的`)
  await page.getByRole('button', { name: '知道了' }).tap()
  await expect(toast(page)).toHaveText('本次内容未提交')
  expect(running()).toHaveLength(1)
})

test('a form whose data comes late doesn’t open over another page', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await board(page)
  await tile(page, atWork(backend, 0).number).tap()
  const { release, released } = gate()
  const TAGS = '**/api/staffApplet/room/getCurrentAndFreeHand'
  await page.route(TAGS, (route) => released.then(() => route.continue()))
  await operate(page, '技师报钟')
  await page.getByRole('button', { name: '返回' }).last().tap()
  await shows(page, 'pages/quickItem/roomTech/index')
  const answered = page.waitForResponse(TAGS)
  release()
  await answered
  await page.waitForTimeout(300)
  await expect(page.getByRole('dialog')).toHaveCount(0)
})

test('a refused clock says why', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await board(page)
  const { staff, number } = atWork(backend, 1)
  const now = backend.time.now()
  backend.world.reservations.push({
    ...backend.world.reservations[0]!,
    staffIds: [staff.id],
    status: 0,
    comingAt: now + 120 * 60_000,
  })
  await tile(page, number).tap()
  await operate(page, '客人加钟')
  await confirm(page)
  await expect(toast(page)).toHaveText('请选择加钟项目!')
  await page.getByRole('radio').first().tap()
  await page.getByRole('spinbutton').fill('9')
  await confirm(page)
  await expect(page.getByRole('alertdialog', { name: '加钟失败' })).toContainText('有预约，16:00起')
  await page.getByRole('alertdialog').getByRole('button').tap()
  await shows(page, 'pages/quickItem/roomTech/index')
})

test('a technician who was sent for a guest’s tag changes rooms with it, also before reporting', async ({
  phone,
  backend,
}) => {
  const { clock, number } = atWork(backend, 0)
  const tag = backend.world.handTags.find(({ roomId }) => roomId === clock.roomId)!
  const next = backend.world.rooms.find(({ storeId, code }) => storeId === STORE && code === '805')!
  clock.handId = tag.id
  const page = await phone({ as: 'all' })
  await board(page)
  await tile(page, number).tap()
  await operate(page, '手牌换房')
  await page.getByPlaceholder('请输入更换后房间号').fill(next.code)
  await confirm(page)
  await expect(toast(page)).toHaveText('手牌换房成功!')
  expect([clock.roomId, tag.roomId]).toEqual([next.id, next.id])
})
