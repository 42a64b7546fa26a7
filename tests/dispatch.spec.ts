import type { Page } from '@playwright/test'
import type { Backend } from '../backend/backend'
import type { ServiceClock } from '../backend/world'
import type { Api } from '../contract'
import { expect, holdReply, loseReply, open, replyLost, test, toast, top } from './support/fixtures'
import { answer, reloadApp, shows, tile } from './support/screen'

const STORE = 11
const technician = (page: Page, code: string) =>
  top(page)
    .locator('.tech-tile')
    .filter({ has: page.locator('b', { hasText: code }) })
    .first()
const wanted = (page: Page, who: string) => page.getByRole('group', { name: who })
const add = (page: Page, who: string) => wanted(page, who).getByRole('button').last().tap()

test('dispatching to a free room opens it on every phone', async ({ phone }) => {
  const [page, other] = [await phone({ as: 'all' }), await phone({ as: 'both' })]
  for (const one of [page, other]) await open(one, 'pages/quickItem/roomTech/index')
  await expect(tile(other, '805')).toContainText('空闲')

  await tile(page, '805').tap()
  await page.getByRole('button', { name: '调派技师' }).tap()
  await expect(top(page).getByRole('heading', { name: '调派开房' })).toBeVisible()
  await top(page).getByRole('button', { name: '选技师' }).first().tap()
  const submit = page.getByRole('button', { name: '选好了' })
  await submit.tap()
  await expect(toast(page)).toHaveText('请选择调派至少一位技师')
  await add(page, '不限')
  await add(page, '女技师')
  await submit.tap()
  await expect(toast(page)).toHaveText('调派成功')
  await expect(tile(other, '805')).toContainText(/未.*\d+,\d+,/)
  await shows(page, 'pages/quickItem/roomTech/index')
  await expect(tile(page, '805')).toContainText(/未.*\d+,\d+,/)
})

test('a refused dispatch shows its reason and stays', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  const { world } = backend
  const busy = world.clocks.find((clock) => clock.storeId === STORE && clock.serviceStatus === 1)!
  const { cardNo } = world.staff.find((staff) => staff.id === busy.staffId)!
  const room = world.rooms.find((one) => one.storeId === STORE && one.status === 0)!
  await open(page, 'pages/dispatch/index', { room: { id: room.id, code: room.code, status: '0' } })
  await top(page).getByRole('button', { name: '选技师' }).first().tap()
  const numbers = page.getByPlaceholder('请输入技师工号，多个请用/分割')
  await page.getByRole('radio', { name: '点', exact: true }).tap()
  await numbers.fill('99')
  await page.getByRole('button', { name: '选好了' }).tap()
  await expect(toast(page)).toHaveText('没有工号为99的技师')
  await expect(numbers).toHaveValue('99')

  // Nobody can come at once; while the user thinks about it, the service is taken off the menu.
  await numbers.fill(cardNo)
  await page.getByRole('button', { name: '选好了' }).tap()
  const question = page.getByRole('alertdialog')
  await expect(question).toContainText(`技师【${cardNo}】正在上钟，预计等`)
  const group = world.queueGroups.find(({ storeId }) => storeId === STORE)!
  group.itemIds = []
  await question.getByRole('button', { name: '确定' }).tap()
  await expect(toast(page)).toHaveText(new RegExp(`^${group.name}没有`))
  await shows(page, 'pages/dispatch/index')
  expect(world.waiting.some((wait) => wait.roomId === room.id)).toBe(false)
  // The sheet is back, as it was filled in.
  await expect(numbers).toBeVisible()
  await expect(numbers).toHaveValue(cardNo)
  await expect(page.getByRole('radio', { name: '点', exact: true })).toBeChecked()
})

const DISPATCH = '**/room/dispatchTechnician'
const ROOM = '**/room/getRoomInfo'
const choose = (page: Page) => page.getByRole('button', { name: '选好了' }).tap()

/** The dispatch page of a room with a running clock, its sheet open. */
async function toServedRoom(page: Page, { world }: Backend) {
  const clock = world.clocks.find((one) => one.storeId === STORE && one.serviceStatus === 1)!
  const { id, code } = world.rooms.find((room) => room.id === clock.roomId)!
  await open(page, 'pages/dispatch/index', { room: { id, code, status: '1' } })
  await top(page).getByRole('button', { name: '选技师' }).first().tap()
  return {
    code,
    sent: () => world.clocks.filter((one) => one.roomId === id && one.serviceStatus === 0).length,
  }
}

test('a dispatch without an answer is told, and repeated only on the user’s word', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  const { code, sent } = await toServedRoom(page, backend)
  const former = sent()
  await add(page, '不限')
  // The network goes away with the reply, so that the phone can't look at once.
  await page.route(
    DISPATCH,
    replyLost(() => page.route(ROOM, (look) => look.abort())),
    { times: 1 },
  )
  await choose(page)
  await expect(toast(page)).toHaveText('网络异常，请检查网络')
  let lostLooks = 0
  const looked = page.waitForEvent('requestfailed', () => ++lostLooks === 2)
  await choose(page)
  await looked
  await page.unroute(ROOM)
  await choose(page)
  const question = page.getByRole('alertdialog')
  await expect(question).toContainText(new RegExp(`房间【${code}】已调派技师【\\d+】`))
  expect(sent()).toBe(former + 1)
  await question.getByRole('button', { name: '再次提交' }).tap()
  await expect(toast(page)).toHaveText('调派成功')
  expect(sent()).toBe(former + 2)
})

test('who asks for one technician more after a lost reply hears that one is there already', async ({
  desk,
  backend,
}) => {
  const page = await desk()
  const { code, sent } = await toServedRoom(page, backend)
  const former = sent()
  await add(page, '不限')
  const cutLooks = () => page.route(ROOM, (look) => look.abort(), { times: 2 })
  await page.route(DISPATCH, replyLost(cutLooks), { times: 1 })
  await choose(page)
  await expect(toast(page)).toHaveText('网络异常，请检查网络')
  await add(page, '不限')
  await choose(page)
  await answer(page, '本次的内容与上次不同', '知道了')
  await choose(page)
  await answer(page, `刚刚，房间【${code}】已调派技师`, '取消')
  await expect(toast(page)).toHaveText('取消调派')
  expect(sent()).toBe(former + 1)
})

test('after a restart the same wish is known again, whoever is free by then', async ({ desk, backend }) => {
  const page = await desk()
  const { sent } = await toServedRoom(page, backend)
  const former = sent()
  await add(page, '不限')
  await page.route(
    DISPATCH,
    replyLost(() => page.route(ROOM, (look) => look.abort())),
    { times: 1 },
  )
  await choose(page)
  await expect(toast(page)).toHaveText('网络异常，请检查网络')
  await page.unroute(ROOM)
  await reloadApp(page)
  await shows(page, 'pages/studio')

  await toServedRoom(page, backend)
  await add(page, '不限')
  await choose(page)
  await answer(page, '是否仍要再提交一次？', '不用了')
  await expect(toast(page)).toContainText('已调派技师')
  expect(sent()).toBe(former + 1)
})

test('guests who joined the waiting without an answer don’t join it twice', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await toServedRoom(page, backend)
  const { world } = backend
  const busy = world.clocks.find((clock) => clock.storeId === STORE && clock.serviceStatus === 1)!
  const waits = world.waiting.length
  await page.getByRole('radio', { name: '点', exact: true }).tap()
  await page.getByLabel('工号').fill(world.staff.find(({ id }) => id === busy.staffId)!.cardNo)
  await loseReply(page, DISPATCH)
  await choose(page)
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(page.getByRole('alertdialog', { name: '提示' }).last()).toContainText('1位客人已加入等待')
  await page.getByRole('button', { name: '不用了' }).tap()
  await shows(page, 'pages/studio')
  expect(world.waiting).toHaveLength(waits + 1)
})

test('who agrees to wait isn’t asked again because a minute has passed', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await toServedRoom(page, backend)
  const { world, time } = backend
  const busy = world.clocks.find((clock) => clock.storeId === STORE && clock.serviceStatus === 1)!
  const waits = world.waiting.length
  await page.getByRole('radio', { name: '点', exact: true }).tap()
  await page.getByLabel('工号').fill(world.staff.find(({ id }) => id === busy.staffId)!.cardNo)
  await choose(page)
  await expect(page.getByRole('alertdialog')).toContainText(/预计等\d+分钟/)
  time.advance(60_000)
  await answer(page, '是否加入等待?')
  await shows(page, 'pages/studio')
  expect(world.waiting).toHaveLength(waits + 1)
})

for (const [when, isLost] of [
  ['at the first try', false],
  ['after a request that never arrived', true],
] as const)
  test(`who sends a technician isn’t asked because a colleague has extended another one, ${when}`, async ({
    desk,
    backend,
    someone,
  }) => {
    const page = await desk()
    const { sent } = await toServedRoom(page, backend)
    const former = sent()
    await add(page, '不限')
    if (isLost) {
      await page.route(DISPATCH, (call) => call.abort(), { times: 1 })
      await choose(page)
      await expect(toast(page)).toHaveText('网络异常，请检查网络')
    }
    const { id, itemId } = backend.world.clocks.find(
      (one) => one.storeId === STORE && one.serviceStatus === 1,
    )!
    const added = { companeRoomId: id, itemId, addClockNum: 1, handCode: null }
    await someone('both', 'POST /api/staffApplet/room/addClock', added)
    await choose(page)
    await expect(toast(page)).toHaveText('调派成功')
    expect(sent()).toBe(former + 1)
  })

/** A clock as a room's page gives it to the one that replaces its technician. */
function seenOn({ world }: Backend, { id, staffId, roomId, itemId, handId, serviceStatus }: ServiceClock) {
  const handCode = world.handTags.find((tag) => tag.id === handId)?.code
  return { id, staffId, roomId, roomCode: '', itemId, handCode, serviceStatus }
}

/** The page that replaces the technician of a running clock. */
async function toReplace(page: Page, backend: Backend) {
  const clock = backend.world.clocks.find((one) => one.storeId === STORE && one.serviceStatus === 1)!
  await open(page, 'pages/dispatch/index', { clock: { ...seenOn(backend, clock), groupId: clock.groupId } })
  await expect(wanted(page, '不限').getByRole('spinbutton')).toHaveValue('1')
  return clock
}

test('a named replacement wins over the rotation, and is found when its reply gets lost', async ({
  phone,
  backend,
  someone,
}) => {
  const page = await phone({ as: 'all' })
  const clock = await toReplace(page, backend)
  const { groupId, itemId } = clock
  const free = await someone('all', 'POST /api/staffApplet/room/getItemStaffList', {
    groupId,
    itemId,
    status: 0,
  })
  const { cardNo, staffId } = free[1]!
  await page.getByRole('radio', { name: '点', exact: true }).tap()
  await page.getByLabel('工号').fill(cardNo)
  await expect(wanted(page, '不限').getByRole('spinbutton')).toHaveValue('0')
  await loseReply(page, '**/room/replaceStaff')
  await choose(page)
  await expect(toast(page)).toContainText(`已换为技师【${cardNo}】`)
  await shows(page, 'pages/studio')
  expect(clock.staffId).toBe(staffId)
})

test('a technician whom a colleague has just put on the clock isn’t replaced', async ({ phone, backend }) => {
  const [page, other] = [await phone({ as: 'all' }), await phone({ as: 'all' })]
  const [clock] = await Promise.all([toReplace(page, backend), toReplace(other, backend)])
  await choose(other)
  await expect(toast(other)).toHaveText('更换技师成功')
  const { staffId } = clock
  await choose(page)
  await expect(toast(page)).toHaveText('技师的钟已变化，请重新选择操作')
  await shows(page, 'pages/studio')
  expect(clock.staffId).toBe(staffId)
})

test('a replacement doesn’t undo that a colleague has just changed the item', async ({
  phone,
  backend,
  someone,
}) => {
  const page = await phone({ as: 'all' })
  const clock = await toReplace(page, backend)
  const { id, itemId, groupId, staffId } = clock
  const group = backend.world.queueGroups.find((one) => one.id === groupId)!
  const changeItemId = group.itemIds.find((one) => one !== itemId)!
  await someone('both', 'POST /api/staffApplet/room/staffChangeItem', {
    companeRoomId: id,
    itemId,
    changeItemId,
  } as Api['POST /api/staffApplet/room/staffChangeItem']['params'])
  await choose(page)
  await expect(toast(page)).toHaveText('技师的钟已变化，请重新选择操作')
  expect(clock).toMatchObject({ staffId, itemId: changeItemId })
})

test('who opens the page for a clock that is no longer so hears of it at once', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  const clock = backend.world.clocks.find((one) => one.storeId === STORE && one.serviceStatus === 1)!
  // Otherwise the page may have closed before the test sees it.
  const { arrived } = await holdReply(page, '**/getRoomInfo')
  await open(page, 'pages/dispatch/index', { clock: { ...seenOn(backend, clock), serviceStatus: 0 } })
  await arrived()
  await expect(toast(page)).toHaveText('技师的钟已变化，请重新选择操作')
  await shows(page, 'pages/studio')
})

test('another technician takes over a clock', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  const { world } = backend
  const clock = world.clocks.find((one) => one.storeId === STORE && one.serviceStatus === 1)!
  const former = world.staff.find((staff) => staff.id === clock.staffId)!.cardNo
  const { code } = world.rooms.find((room) => room.id === clock.roomId)!
  // A room's clock doesn't name its group; the item stands in one only.
  await open(page, 'pages/dispatch/index', { clock: seenOn(backend, clock) })
  await expect(wanted(page, '不限').getByRole('spinbutton')).toHaveValue('1')
  await page.getByRole('button', { name: '选好了' }).tap()
  await expect(toast(page)).toHaveText('更换技师成功')
  await shows(page, 'pages/studio')

  const next = world.staff.find((staff) => staff.id === clock.staffId)!.cardNo
  expect(next).not.toBe(former)
  await open(page, 'pages/quickItem/roomTech/index', { tabType: 1 })
  await expect(technician(page, former)).toContainText('空闲')
  await expect(technician(page, next)).toContainText(`未报`)
  await expect(technician(page, next)).toContainText(`房：${code}`)
})

test('a clock whose item stands in two groups is offered to choose from', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  const { world } = backend
  const clock = world.clocks.find((one) => one.storeId === STORE)!
  const { itemId } = clock
  const groups = world.queueGroups.filter((group) => group.storeId === STORE)
  groups.find((group) => !group.itemIds.includes(itemId))!.itemIds.push(itemId)
  await open(page, 'pages/dispatch/index', { clock: seenOn(backend, clock) })
  await top(page).getByRole('button', { name: '选技师' }).first().tap()
  await expect(wanted(page, '不限').getByRole('spinbutton')).toHaveValue('0')
})

test('the forecast agrees with the board', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/quickItem/roomTech/index', { tabType: 1 })
  const group = top(page).locator('.tech-group').first()
  const [all, free] = [group.locator('.tech-tile'), group.locator('.tech-tile', { hasText: '空闲' })]
  await expect(all.first()).toBeVisible()
  const name = await group.getByRole('heading').textContent()
  const freeCount = await free.count()
  const tag = `空闲${freeCount}/${await all.count()}`
  const serving = group.locator('.tech-tile', { hasText: '房：' })
  const busy = await serving.count()

  await open(page, 'pages/departure/technician/index')
  const card = top(page).locator('.forecast', { hasText: name! })
  await expect(card).toContainText(tag)
  await expect(card).toContainText('-新客预计等待')
  await wanted(page, '来客人数')
    .getByRole('spinbutton')
    .fill(String(freeCount + 2))
  await expect(card).toContainText(/\d+分钟新客预计等待/)

  await card.tap()
  await expect(top(page).getByText(tag)).toBeVisible()
  const rows = top(page).locator('.forecast-staff')
  await expect(rows).toHaveCount(busy)
  await expect(page.getByPlaceholder('请输入技师号查询')).toBeFocused()
  await page.keyboard.type('99')
  await page.keyboard.press('Enter')
  await expect(rows).toHaveCount(0)
  await expect(top(page).getByText(tag)).toBeVisible()
})

test('a colour chosen for one kind of tile shows on the board, and leaves the others', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/quickItem/roomTech/techSetting')
  await page.getByRole('button', { name: /状态预览/ }).tap()
  await page.getByRole('button', { name: '上钟' }).tap()
  await expect(page.getByRole('radio', { name: '#FFB980' })).toBeChecked()
  await page.getByRole('radio', { name: '#E77769' }).tap()
  await page.getByRole('button', { name: '保存' }).tap()
  await shows(page, 'pages/studio')

  await open(page, 'pages/quickItem/roomTech/index', { tabType: 1 })
  const painted = (text: RegExp) => top(page).locator('.tech-tile', { hasText: text }).first()
  await expect(painted(/剩/)).toHaveCSS('background-color', 'rgb(231, 119, 105)')
  await expect(painted(/空闲/)).toHaveCSS('background-color', 'rgb(197, 224, 255)')
})
