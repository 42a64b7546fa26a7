import { expect, holdReply, open, toast, top } from './support/fixtures'
import { BOARD, handTile, openTag, operations, pick, test, TILL } from './support/handTagFixtures'
import { payCash } from './support/paying'
import { answer, dialog, pressBack, shows, tapButton } from './support/screen'

test('of a party, exactly the tag that was paid comes back', async ({ board, join, tag, room }) => {
  await join('A03', 'A06', 'B30')
  const page = await board()
  await openTag(page, 'A06')
  // One lost reply costs no second tap.
  for (const look of ['pageByGroup', 'checkHandLock*'])
    await page.route(`**/${look}`, (route) => route.abort(), { times: 1 })
  await tapButton(page, '单手牌结账')
  await payCash(page, '确定')
  await shows(page, BOARD)
  await expect(handTile(page, 'A06')).toHaveText('A06')
  await expect(handTile(page, 'A03')).toHaveText('A03￥198')
  expect(room('905').status).toBe(2)

  await openTag(page, 'A03')
  await tapButton(page, '单手牌结账')
  await payCash(page, '取消')
  await expect(toast(page)).toHaveText('退牌成功！')
  await page.clock.runFor(2000)
  await expect(handTile(page, 'A03')).toHaveText('A03')
  expect(tag('B30')).toMatchObject({ status: 1, party: undefined })
})

test('a party that pays on its bill page comes back whole', async ({ board, join, tag }) => {
  await join('A03', 'A06', 'B30')
  const page = await board()
  await openTag(page, 'B30')
  await tapButton(page, '组详情')
  await tapButton(page, '¥ 396.00 立即支付')
  await payCash(page, '确定')
  await expect(toast(page)).toHaveText('退牌成功！')
  await page.clock.runFor(2000)
  await shows(page, BOARD)
  expect(['A03', 'A06', 'B30'].map((code) => tag(code).status)).toEqual([0, 0, 0])
})

test('a return that is refused leads to the till, which frees only its own lock', async ({
  board,
  someone,
  tag,
}) => {
  const page = await board()
  await openTag(page, 'A13')
  await tapButton(page, '退牌')
  await pick(page, '有事不消费了')
  await tapButton(page, '多手牌退牌')
  await expect(toast(page)).toHaveText('手牌A11,A12有未结账单，请先结账')
  await shows(page, TILL)
  await expect.poll(() => tag('A11').status).toBe(3)
  await pressBack(page)
  await expect(operations(page)).toHaveText(['手牌出房', '新增消费', '单手牌结账', '手牌组结账', '退牌'])
  await expect.poll(() => tag('A11').status).toBe(1)

  await tapButton(page, '手牌组结账')
  await expect(toast(page)).toHaveText('手牌未消费')
  await pressBack(page)
  await openTag(page, 'A11')
  await someone('both', 'GET /api/staffApplet/room/lockHands', { handCodeList: 'A11,A12' })
  await tapButton(page, '手牌组结账')
  await answer(page, '【A11】【A12】手牌被锁定，请先解锁！')
  await expect(dialog(page)).toHaveCount(0)
  await pressBack(page)
  await expect(handTile(page, 'A11')).toHaveClass(/locked/)
  expect(['A01', 'A11'].map((code) => tag(code).status)).toEqual([3, 3])
})

test('rights that got lost are asked for again where a refused return needs them', async ({ desk }) => {
  const page = await desk()
  await page.route('**/getMenuList', (route) => route.abort(), { times: 2 })
  await open(page, 'pages/searchHand/index', { type: 'sptp' })
  await expect(toast(page)).toContainText('获取所有权限菜单按钮失败')
  await tapButton(page, 'A06')
  await pick(page, '发错牌')
  await expect(toast(page)).toHaveText('手牌A06有未结账单，请先结账')
  await shows(page, TILL)
})

test('a paid guest who is still being served keeps the tag, and its next guest is left alone', async ({
  board,
  desk,
  backend,
  tag,
}) => {
  const running = backend.world.clocks.find(({ handId }) => handId === tag('A07').id)!
  const { cardNo } = backend.world.staff.find(({ id }) => id === running.staffId)!
  const [page, other] = [await board(), await desk('both')]
  await open(other, 'pages/quickItem/roomTech/index', { tabType: 1 })
  const technician = other.locator('.tech-tile', { has: other.locator('b', { hasText: cardNo }) })
  await expect(technician.first()).toContainText('901')
  await openTag(page, 'A07')
  await tapButton(page, '结账')
  await payCash(page, '确定')
  await shows(page, BOARD)
  await expect(toast(page)).toContainText('还在上钟')
  await expect(handTile(page, 'A07')).toHaveText('A07￥0')

  await openTag(page, 'A07')
  await tapButton(page, '退牌')
  await pick(page, '已结账退牌')
  const reply = await holdReply(page, '**/returnHandsAndDownClock')
  await answer(page, '退牌将同时下钟')
  await reply.asked
  expect(tag('A07').status).toBe(0)
  await expect(technician.filter({ hasText: '901' })).toHaveCount(0)
  await expect(technician.first()).toBeVisible()

  // Before the board has asked again, somebody else is given the same number.
  Object.assign(tag('A07'), { status: 1, issuedAt: backend.time.now() })
  await reply.arrived()
  await page.clock.runFor(2000)
  await shows(page, BOARD)
  await openTag(page, 'A07')
  await expect(top(page)).toContainText('账单金额：￥0.00')
  expect(tag('A07').status).toBe(1)
})

test('a later show returns the paid tag once its service is over, and no other', async ({
  board,
  backend,
  someone,
  tag,
}) => {
  const page = await board()
  await openTag(page, 'A07')
  await tapButton(page, '结账')
  await payCash(page, '确定')
  await expect(toast(page)).toContainText('还在上钟')
  await openTag(page, 'B30')
  const running = backend.world.clocks.find(({ handId }) => handId === tag('A07').id)!
  await someone('both', 'POST /api/staffApplet/room/downClock', { companeId: running.id, appletType: 0 })
  await pressBack(page)
  await expect(handTile(page, 'A07')).toHaveText('A07')
  expect(tag('B30').status).toBe(1)
})

test('a paid tag that the till couldn’t free comes back once it is free', async ({ board }) => {
  const page = await board()
  await openTag(page, 'A06')
  await page.route('**/unlockHands*', (route) => route.abort())
  await tapButton(page, '结账')
  await payCash(page, '确定')
  await expect(toast(page)).toHaveText('手牌A06正在结账，不能退牌')
  await page.unroute('**/unlockHands*')
  await page.clock.runFor(5000)
  await expect(handTile(page, 'A06')).toHaveText('A06')
})

test('a payment from the search page returns nothing', async ({ desk, tag }) => {
  const page = await desk()
  await open(page, 'pages/speedy/index')
  await open(page, 'pages/searchHand/index', { type: 'spjz' })
  await tapButton(page, 'A03')
  await payCash(page, '取消')
  await shows(page, 'pages/searchHand/index')
  await tapButton(page, 'A03')
  await expect(toast(page)).toHaveText('手牌未消费')
  await tapButton(page, 'A06')
  await payCash(page, '确定')
  await shows(page, 'pages/speedy/index')
  expect(['A03', 'A06'].map((code) => tag(code).status)).toEqual([1, 1])
})

test('a backend that leaves out empty lists opens the till all the same', async ({ board }) => {
  const page = await board()
  await page.route(/checkHandLock|getLockedHandCode|getRuleList|getListForPay/, async (route) => {
    const response = await route.fetch()
    const { data, ...reply } = await response.json()
    await route.fulfill({ response, json: data?.length ? { data, ...reply } : reply })
  })
  await openTag(page, 'A06')
  await tapButton(page, '结账')
  await payCash(page, '确定')
  await shows(page, BOARD)
  await expect(handTile(page, 'A06')).toHaveText('A06')
})
