import type { Page } from '@playwright/test'
import { act } from '../backend/api'
import type { Backend } from '../backend/backend'
import { booksOf } from '../backend/ledger/books'
import { regularsId, regularsPhone } from '../backend/seed/regulars'
import { expect, gate, open, people, replyLost, test, toast, top } from './support/fixtures'
import { brokenGateway } from './support/brokenGateway'
import { keyIn, payButton, payRestBy, scanCode } from './support/paying'
import {
  answer,
  button,
  buttonIn,
  pressBack,
  question,
  reloadApp,
  shows,
  tap,
  tapButton,
} from './support/screen'

/* What moves money is sent once, whatever becomes of its reply, of the form and of the app. */

const SEND = '**/createRecharge'
const HISTORY = '**/getMemberCardFlowPage'
const FORM = 'pages/storeOperations/rechargeCard'
const PAYMENT = 'pages/storeOperations/rechargeCardOrCardCheckout'

const topUps = ({ world }: Backend, storeId: number) =>
  booksOf(world, world.storeOf(storeId))
    .all('bills')
    .filter(({ id, topUp }) => topUp && id < 1_000_000)
    .map(({ payments }) => payments.reduce((sum, { money }) => sum + Number(money), 0))

/** The payment of a recharge of the first regular's gold card. */
async function recharge(page: Page, backend: Backend, rule: string, storeId = 11) {
  const id = regularsId(storeId, 0)
  const member = await act(backend, people.all.phone, 'POST /api/staffApplet/member/get', { id }, storeId)
  await open(page, FORM, { card: member.cardList[0]! })
  await choose(page, rule)
}
async function choose(page: Page, rule: string) {
  const terms = page.waitForResponse('**/getRuleById*')
  await tapButton(page, rule)
  await (await terms).finished()
  await tap(payButton(page))
  await shows(page, PAYMENT)
  await page.clock.runFor(400)
}

test('a recharge that has arrived stands for no other amount', async ({ desk, backend }) => {
  const page = await desk()
  await recharge(page, backend, '充500送60')
  await page.route(
    SEND,
    replyLost(() => page.route(HISTORY, (look) => look.abort(), { times: 2 })),
    { times: 1 },
  )
  await payRestBy(page, '现金')
  await expect(toast(page)).toContainText('网络异常')

  await pressBack(page)
  await shows(page, FORM)
  await choose(page, '充1000分期送150')
  await tap(payButton(page))
  await expect(question(page, '已充值500元（')).toContainText('本次的内容与上次不同，尚未提交')
  await tap(buttonIn(question(page, '已充值500元'), '知道了'))
  await expect(toast(page)).toHaveText('本次内容未提交')
  await shows(page, PAYMENT)
  await page.clock.runFor(400)
  await payRestBy(page, '现金')
  await expect(toast(page)).toHaveText('充值成功')
  expect(topUps(backend, 11).sort()).toEqual([1000, 500])
})

test('a tea whose reply got lost isn’t booked again with what is ordered besides', async ({
  desk,
  room,
  backend,
}) => {
  const { id, code } = room('803', 12)
  const page = await desk('all', 12)
  const toOrder = () => open(page, 'pages/newConsumer/index', { roomId: id, roomCode: code, storeModel: 1 })
  const add = (at: number) => tap(top(page).getByRole('button', { name: '增加' }).nth(at))
  const before = backend.world.orders.length
  await toOrder()
  await add(0)
  // The phone can't look for the order at once.
  const cutLooks = () => page.route('**/getDetailList', (look) => look.abort(), { times: 2 })
  await page.route('**/batchCreate', replyLost(cutLooks), { times: 1 })
  await tapButton(page, '确认下单')
  await expect(toast(page)).toContainText('网络异常')

  await pressBack(page)
  await toOrder()
  await add(0)
  await add(1)
  await tapButton(page, '确认下单')
  await answer(page, '本次的内容与上次不同', '知道了')
  await tapButton(page, '确认下单')
  await answer(page, '刚刚，房间【803】已新增西湖龙井×1。\n是否仍要下单？', '取消')
  await expect(toast(page)).toHaveText('未下单')
  expect(backend.world.orders).toHaveLength(before + 1)
})

test('after a restart in the middle of a recharge the guest isn’t asked for money again', async ({
  desk,
  backend,
}) => {
  const page = await desk('all', 13)
  await recharge(page, backend, '充500送60', 13)
  const arrived = gate()
  await page.route(SEND, async (route) => {
    await route.fetch()
    arrived.release()
  })
  await scanCode(page, '13000001')
  await arrived.released
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('13000001')
  await reloadApp(page)
  await shows(page, 'pages/studio')
  await page.unroute(SEND)

  await recharge(page, backend, '充500送60', 13)
  await tap(payButton(page))
  await tap(buttonIn(question(page, '已充值500元'), '不用了'))
  await expect(page.getByRole('dialog', { name: '扫码' })).toHaveCount(0)
  await expect.poll(() => topUps(backend, 13)).toEqual([500])
  expect(backend.world.scans).toHaveLength(1)
})

/** The payment of a new card for the member who has none. */
async function buyCard(page: Page, name: string, storeId = 11) {
  await open(page, 'pages/storeOperations/createdCardIndex')
  await tapButton(page, new RegExp(`^${name}`))
  await tapButton(page, /^办卡会员/)
  await shows(page, 'pages/searchVip/index')
  await top(page).getByRole('textbox').fill(regularsPhone(storeId, 4))
  await top(page).getByRole('textbox').press('Enter')
  await tap(top(page).getByText('刘芳'))
  await expect(top(page).locator('.rules [aria-pressed=true]')).toHaveCount(1)
  await tap(payButton(page))
  await shows(page, PAYMENT)
}

test('a card whose sale was cut off is sold no second time, nor unseen beside another one', async ({
  desk,
  backend,
}) => {
  const page = await desk()
  for (const [cutOff, next] of [
    ['银卡', '银卡'],
    ['银卡', '金卡'],
  ] as const) {
    await buyCard(page, cutOff)
    const arrived = gate()
    await page.route('**/createCard', async (route) => {
      await route.fetch()
      arrived.release()
    })
    await payRestBy(page, '现金')
    await arrived.released
    await reloadApp(page)
    await shows(page, 'pages/studio')
    await page.unroute('**/createCard')

    await buyCard(page, next)
    await tap(payButton(page))
    if (next === cutOff) {
      await tap(buttonIn(question(page, '银卡11600001已办理'), '不用了'))
      await expect(toast(page)).toHaveText('办卡成功')
    } else {
      await tap(buttonIn(question(page, '银卡11600003已办理\n本次的内容与上次不同'), '知道了'))
      await expect(toast(page)).toHaveText('本次内容未提交')
    }
  }
  expect(topUps(backend, 11)).toEqual([500, 500])
})

test('a scan that may have been spent is put on no other sale unasked', async ({ desk, backend }) => {
  const page = await desk('all', 13)
  await recharge(page, backend, '充500送60', 13)
  await page.route(
    SEND,
    replyLost(() => page.route(HISTORY, (look) => look.abort(), { times: 2 })),
    { times: 1 },
  )
  await scanCode(page, '13000001')
  await expect(toast(page)).toContainText('网络异常')
  await reloadApp(page)
  await shows(page, 'pages/studio')
  // The next day nobody can look up any more what became of it.
  await page.clock.setSystemTime(backend.time.now() + 25 * 60 * 60_000)

  const spent = page.getByRole('dialog', { name: /扫呗支付￥500.00可能已计入此前的订单/ })
  await recharge(page, backend, '充500送60', 13)
  await tap(buttonIn(spent, '取消'))
  await tap(buttonIn(question(page, '扫呗支付￥500.00已到账，但尚未确认'), '确定'))
  await shows(page, FORM)
  await tap(payButton(page))
  await tap(buttonIn(spent, '已计入，不再使用'))
  await expect(top(page).getByText('已支付')).toHaveCount(0)
  await scanCode(page, '13000002')
  await expect(toast(page)).toHaveText('充值成功')
  expect(backend.world.scans).toHaveLength(2)
})

test('a code that got no reply is not charged again once the price is another', async ({ desk, backend }) => {
  const page = await desk('all', 13)
  await recharge(page, backend, '充500送60', 13)
  const asked: string[] = []
  await page.route('**/checkoutPrePay', (route) => {
    asked.push(new URLSearchParams(route.request().postData()!).get('totalFee')!)
    return route.abort()
  })
  await scanCode(page, '13000001')
  await tap(buttonIn(question(page, '支付超时'), '重新支付'))
  await expect(toast(page)).toContainText('网络异常')
  await pressBack(page)
  await tap(buttonIn(question(page, '扫呗支付￥500.00尚未确认'), '确定'))
  await shows(page, FORM)
  await choose(page, '充1000分期送150')
  await tap(payButton(page))
  await tap(buttonIn(question(page, '此前的扫呗支付￥500.00没有收到答复'), '确定'))
  expect(asked).toEqual(['500.00', '500.00'])
})

test('another till’s recharge of the same amount is no proof', async ({ desk, backend }) => {
  const [page, other] = [await desk(), await desk('both')]
  await recharge(page, backend, '充500送60')
  await page.route(SEND, (route) => route.abort(), { times: 1 })
  await payRestBy(page, '现金')
  await expect(toast(page)).toContainText('网络异常')

  await recharge(other, backend, '充500送60')
  await payRestBy(other, '现金')
  await expect(toast(other)).toHaveText('充值成功')

  await tap(payButton(page))
  await expect(question(page, '已充值500元（2026-03-05 14:3')).toContainText('是否仍要再提交一次？')
  await tap(buttonIn(question(page, '已充值500元'), '再次提交'))
  await expect(toast(page)).toHaveText('充值成功')
  expect(topUps(backend, 11)).toEqual([500, 500])
})

test('a guest who paid by scan in vain, and then at another till, buys once and gets the scan back', async ({
  desk,
  backend,
}) => {
  const [page, other] = [await desk('all', 13), await desk('noTill', 13)]
  for (const [code, toPayment] of [
    ['13000001', (at: Page) => recharge(at, backend, '充500送60', 13)],
    ['13000002', (at: Page) => buyCard(at, '银卡', 13)],
  ] as const) {
    await toPayment(page)
    await page.route(/createCard|createRecharge/, (route) => route.abort(), { times: 1 })
    await scanCode(page, code)
    await expect(toast(page)).toContainText('网络异常')
    await toPayment(other)
    await keyIn(other, '现金', '补满')
    await tap(payButton(other))
    await expect(toast(other)).toHaveText(/成功/)

    await tap(payButton(page))
    await tap(buttonIn(question(page, '是否仍要再提交一次？'), '不用了'))
    await tap(buttonIn(question(page, '扫呗支付￥500.00已到账，但可能未计入账单'), '确定'))
    await expect(toast(page)).toHaveText(/成功/)
  }
  expect(topUps(backend, 13)).toEqual([500, 500])
})

test('what lay open while the guests changed reaches nobody else’s bill', async ({ desk, room }) => {
  const page = await desk('all', 12)
  const { id, code } = room('906', 12)
  const changed = () => expect(toast(page)).toHaveText('房间【906】的客人已变化，请重新操作')
  const nextGuestsCome = () => (room('906', 12).openTime! += 60_000)
  const lines = () => page.waitForResponse('**/getDetailList')

  const loaded = lines()
  await open(page, 'pages/homeTach/roomDetail', { roomId: id, roomCode: code })
  await (await loaded).finished()
  for (const name of ['新增消费', /立即支付/]) {
    await expect(button(page, name)).toBeEnabled()
    nextGuestsCome()
    const readAnew = lines()
    await tapButton(page, name)
    await changed()
    await (await readAnew).finished()
  }

  const noted = page.waitForResponse('**/getRoomInfo')
  await open(page, 'pages/newConsumer/index', { roomId: id, roomCode: code, storeModel: 1 })
  await (await noted).finished()
  nextGuestsCome()
  const cake = top(page).locator('.section-column').getByRole('group', { name: '桂花糕' })
  await cake.getByRole('spinbutton').fill('1')
  await tapButton(page, '确认下单')
  await changed()
})

test('a connection that breaks after the recharge was booked doesn’t book it twice', async ({
  desk,
  backend,
  address,
}) => {
  const gateway = await brokenGateway(address, '/api/staffApplet/member/createRecharge')
  const page = await desk()
  await page.goto(gateway.address)
  await expect(button(page, '房态技师')).toBeVisible()
  await recharge(page, backend, '充500送60')
  await payRestBy(page, '现金')
  await expect(toast(page)).toHaveText('充值成功')
  // The browser itself has sent it again; without that the test would show nothing.
  expect(gateway.arrived.count).toBe(2)
  expect(topUps(backend, 11)).toEqual([500])
  gateway.close()
})
