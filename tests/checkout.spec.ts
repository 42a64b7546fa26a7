import type { Locator, Page, Route } from '@playwright/test'
import type { Backend } from '../backend/backend'
import { billOf, type Had } from '../backend/testing/bill'
import { booksOf } from '../backend/ledger/books'
import { cardIn } from '../backend/ledger/members'
import { payMethods } from '../backend/ledger/records'
import { billLines } from '../backend/ledger/openBills'
import { accountsOf } from '../backend/rules/cards'
import { demoCardPassword, regularsCardId } from '../backend/seed/regulars'
import { cardStates, type StoreSettings } from '../contract'
import {
  enterStore,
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
import { keyIn, kindTile, payButton, payRestBy, typeCode } from './support/paying'
import { buttonIn, pressBack, question, reloadApp, shows, tap } from './support/screen'

const TILL = 'pages/checkOut/index'
const PRICE = '**/updateDetailListByNumber'
const CHECKOUT = '**/createCheckout'
/** The reply of a backend that can't say anything else for the moment. */
const BUSY = { json: { errCode: 999999, errMsg: '系统繁忙', data: null } }
/** The keys that empty an amount. */
const NOTHING = Array<string>(6).fill('删除')

interface Options {
  storeId?: number
  settings?: Partial<StoreSettings>
  scans?: boolean
  stored?: Record<string, unknown>
  /** Runs on the phone before the till opens. */
  before?: (page: Page) => Promise<unknown>
}
type Payers = ReturnType<typeof billOf>
type Till = { page: Page; payers: Payers; result: Promise<unknown> }

const test = base.extend<{
  till: (had: Had[], options?: Options) => Promise<Till>
  /** A colleague unlocks the bill by hand. */
  breakLock: (payers: Payers) => Promise<unknown>
}>({
  breakLock: ({ someone }, use) =>
    use(({ handCodes }) =>
      someone('both', 'GET /api/staffApplet/room/unlockHandsManMade', { handCodeList: handCodes!.join() }),
    ),
  till: ({ backend, phone }, use) =>
    use(async (had, { storeId = 11, settings, scans, stored, before } = {}) => {
      const { world, time } = backend
      const store = world.storeOf(storeId)
      Object.assign(store.settings, settings)
      if (scans) store.settings.clockSetting!.isScanPayment = 1
      enterStore(backend, 'all', storeId)
      const payers = billOf(world, storeId, time.now(), had)
      const page = await phone({ as: 'all', stored: { tips: 1, ...stored } })
      await before?.(page)
      return { page, payers, ...(await open(page, TILL, payers)) }
    }),
})

/** The till can't read the bill: it tries twice. */
const hideBill = (page: Page) => page.route('**/getDetailList', (route) => route.abort(), { times: 2 })
/** The next checkout arrives, but its reply gets lost, and the till can't look for it at once. */
const loseCheckout = (page: Page) =>
  page.route(
    CHECKOUT,
    replyLost(() => hideBill(page)),
    { times: 1 },
  )

const bar = (page: Page) => top(page).locator('.page-footer')
const region = (page: Page, name: string) => top(page).getByRole('region', { name })
const row = (page: Page, name: string) => top(page).locator('.list-row', { hasText: name })
/** Some of the till's questions outlive its page, so they lie over the whole app. */
const answer = (page: Page, text: string, choice = '确定') => tap(buttonIn(question(page, text), choice))

async function pickCard(page: Page, no: string) {
  await row(page, '会员卡').first().click()
  const search = top(page).getByPlaceholder('请输入卡号或手机号')
  await search.fill(`11${no}`)
  await search.press('Enter')
  await top(page)
    .getByRole('region', { name: `会员卡 11${no}` })
    .click()
}
async function withCard(page: Page, no: string) {
  await pickCard(page, no)
  await expect(region(page, '收款明细')).toContainText(`11${no}`)
}

async function swipe(page: Page, target: Locator, action: string, to: 'left' | 'right' = 'left') {
  const swiped = target.first().locator('xpath=ancestor::*[contains(@class, "swipe-row")]').first()
  await swiped.evaluate((element) => element.scrollIntoView({ block: 'center' }))
  const { y, height } = (await swiped.boundingBox())!
  const touch = await finger(page)
  const way = [280, 250, 190, 120]
  const [from, ...on] = to === 'left' ? way : way.toReversed()
  await touch('touchStart', { x: from!, y: y + height / 2 })
  for (const x of on) await touch('touchMove', { x, y: y + height / 2 })
  await touch('touchEnd')
  await buttonIn(swiped, action).click()
}
const line = (page: Page, name: string) => page.getByRole('article', { name })

/** Lets the polls of a scan run out. */
const untilTimeOut = (page: Page) =>
  expect(async () => {
    await page.clock.runFor(1000)
    await expect(question(page, '支付超时')).toBeVisible({ timeout: 50 })
  }).toPass({ intervals: [0] })

/** What the books hold for the bill: "现金 33.3". */
function booked({ world }: Backend, storeId = 11) {
  const room = world.rooms.find((one) => one.storeId === storeId && one.code === '804')!
  const bills = new Set(
    billLines(world, world.storeOf(storeId), { rooms: [room] }).flatMap(({ bill }) => bill ?? []),
  )
  const nameOf = (methodId: number) => payMethods.find(({ id }) => id === methodId)!.name
  return [...bills].flatMap(({ payments }) =>
    payments.map(({ methodId, money }) => `${nameOf(methodId)} ${money}`),
  )
}
function balanceOf({ world, time }: Backend, no: string) {
  const store = world.storeOf(11)
  return accountsOf({ world, store, time }).purseOf(cardIn(world, store, regularsCardId(11, no))).balance
}
const locked = ({ world }: Backend, { roomIds, handIds = [] }: Payers) =>
  [...world.rooms, ...world.handTags].some(({ id, lock }) => lock && [...roomIds, ...handIds].includes(id))

test('a bill is paid in part in cash and the rest by one kind, once, and its tags are free by then', async ({
  till,
  backend,
}) => {
  backend.world.rooms.find(({ code }) => code === '804')!.remark = '靠窗 & 50% #1'
  const { page, payers, result } = await till(['热石SPA', ['桂花糕', 3], '矿泉水'])
  await expect(bar(page)).toContainText('应收：￥581.30')
  await expect(top(page)).toContainText('804-靠窗 & 50% #1。')
  await expect(line(page, '热石SPA')).toContainText('+服务费￥24.90')
  await expect(line(page, '矿泉水')).toHaveCount(0)
  await buttonIn(region(page, '消费明细'), '查看更多').click()
  await expect(line(page, '矿泉水')).toBeVisible()
  expect(locked(backend, payers)).toBe(true)

  await keyIn(page, '支付宝', '9999')
  await expect(bar(page)).toContainText('已收￥581.30，还应收：￥0.00')
  // A mouse swipes, too, and a key then presses the button.
  await row(page, '支付宝').hover({ position: { x: 250, y: 20 } })
  await page.mouse.down()
  await row(page, '支付宝').hover({ position: { x: 100, y: 20 } })
  await page.mouse.up()
  await buttonIn(top(page), '删除').press('Enter')
  await keyIn(page, '现金', '33.3')
  await expect(bar(page)).toContainText('已收￥33.30，还应收：￥548.00')

  await payButton(page).dblclick()
  await kindTile(page.getByRole('dialog', { name: '选择支付方式' }), '微信').click()
  await buttonIn(question(page, '请确认用户使用微信支付548。'), '确定').dblclick()
  await expect(question(page, '结账成功！')).toBeVisible()
  await expect.poll(() => locked(backend, payers)).toBe(false)
  await answer(page, '结账成功！')
  expect(await result).toBe(true)
  expect(booked(backend)).toEqual(['现金 33.3', '微信 548'])
  expect(booksOf(backend.world, backend.world.storeOf(11)).all('bills').at(-1)!.remark).toBe(
    '804-靠窗 & 50% #1。',
  )

  await open(page, TILL, payers)
  await expect(line(page, '热石SPA')).toContainText('已结')
  await swipe(page, line(page, '热石SPA'), '清除')
  await expect(toast(page)).toHaveText('此消费已结或已退，不能清除！')
  await payButton(page).click()
  await expect(question(page, '手牌无待结消费！')).toBeVisible()
})

test('a bill whose gifts change doesn’t depend on the price without them', async ({ till }) => {
  const loseFirst = (page: Page) => page.route(PRICE, (route) => route.abort(), { times: 1 })
  const { page } = await till([['草本足疗', 2], '西湖龙井'], { storeId: 12, before: loseFirst })
  await expect(bar(page)).toHaveText(/应收：￥\d+.00扫呗付款/)
})

test('a room store puts on its plan and its gifts and drops the change; the cashier’s choice of gifts stands', async ({
  till,
  backend,
}) => {
  const { page, result } = await till([['草本足疗', 2], '西湖龙井', '水果拼盘', '银耳羹'], { storeId: 12 })
  await expect(bar(page)).toHaveText('应收：￥576.00扫呗付款')
  await expect(region(page, '优惠信息')).toContainText('全场九五折消费合计¥670.00优惠¥93.80抹零¥0.20')
  await expect(row(page, '折扣方案')).toBeDisabled()

  const tick = (name: RegExp) => top(page).getByRole('checkbox', { name })
  await row(page, '减免方案').click()
  await expect(top(page)).toContainText('与已选方案互斥')
  await tick(/水果拼盘/).click()
  await expect(tick(/西湖龙井/)).not.toBeChecked()
  await buttonIn(bar(page), '确定').click()
  await expect(bar(page)).toContainText('￥586.00')

  await row(page, '减免方案').click()
  await expect(tick(/水果拼盘/)).toBeChecked()
  await tick(/满足金额：450/).click()
  await buttonIn(bar(page), '确定').click()
  await expect(bar(page)).toContainText('￥644.00')

  await keyIn(page, '现金', '补满')
  await buttonIn(bar(page), '结账').click()
  await answer(page, '结账成功！', '取消')
  expect(await result).toBe(false)
  expect(booked(backend, 12)).toEqual(['现金 644'])
})

test('a short card loses its plan for good, and nothing of it is left under another member’s card', async ({
  till,
  backend,
}) => {
  const { page } = await till(['草本足疗', '经典足疗'])
  const { world } = backend
  const gold = cardIn(world, world.storeOf(11), regularsCardId(11, '8801'))
  world.cardTypes.find(({ id }) => id === gold.typeId)!.balanceNotEnough = 2
  gold.imported = { principal: 100 - balanceOf(backend, '8801'), gift: 0 }

  await withCard(page, '8801')
  const notice = top(page).getByText('请注意！卡内余额不足。不享受对应会员折扣！')
  await expect(notice).toHaveCount(2)
  await expect(bar(page)).toContainText('已收￥100.00，还应收：￥356.00')

  await row(page, '优惠券').click()
  await top(page).getByRole('checkbox', { name: '老客50元券' }).click()
  await expect(top(page).getByRole('checkbox', { name: '老客50元券' })).toBeChecked()
  await buttonIn(bar(page), '确定').click()
  await row(page, '可用抵扣券').click()
  await top(page)
    .getByRole('checkbox', { name: /经典足疗/ })
    .click()
  await buttonIn(bar(page), '确定').click()
  await expect(bar(page)).toContainText('已收￥100.00，还应收：￥108.00')
  await expect(line(page, '草本足疗')).toContainText('惠50')
  await expect(line(page, '经典足疗')).toContainText('×1 ×0轮券')
  await expect(row(page, '折扣方案')).toContainText('不打折')
  await expect(notice).toHaveCount(2)

  await pickCard(page, '8803')
  await page.getByPlaceholder('请输入消费密码').fill(demoCardPassword)
  await buttonIn(page.getByRole('dialog'), '确定').click()
  await expect(bar(page)).toContainText('已收￥410.40，还应收：￥0.00')
  await expect(row(page, '折扣方案')).toContainText('银卡九折')
  await expect(row(page, '优惠券')).toContainText('0种可选')
  await expect(notice).toHaveCount(0)

  await loseReply(page, CHECKOUT)
  await payButton(page).click()
  await expect(question(page, '结账成功！')).toBeVisible()
  expect([balanceOf(backend, '8803'), balanceOf(backend, '8801')]).toEqual([139.6, 100])
})

test('a bill that another phone changes keeps the choices that still fit, and names the others', async ({
  till,
  backend,
}) => {
  const { page } = await till(['草本足疗', '经典足疗'])
  const { world, time } = backend
  await withCard(page, '8801')
  await row(page, '优惠券').click()
  await top(page).getByRole('checkbox', { name: '老客50元券' }).click()
  await buttonIn(bar(page), '确定').click()
  await row(page, '可用抵扣券').click()
  await top(page)
    .getByRole('checkbox', { name: /经典足疗/ })
    .click()
  await buttonIn(bar(page), '确定').click()
  const sum = region(page, '消费明细')
  await expect(sum).toContainText('共计2项 合计￥208.00')

  billOf(world, 11, time.now(), ['矿泉水'])
  await payButton(page).click()
  await expect(toast(page)).toHaveText('账单已变化，请核对后再结账')
  await expect(sum).toContainText('共计3项 合计￥216.00')
  await expect(line(page, '草本足疗')).toContainText('惠50')

  const feet = world.items.find(({ name, storeId }) => name === '经典足疗' && storeId === 11)!
  world.orders.splice(
    world.orders.findLastIndex(({ itemId }) => itemId === feet.id),
    1,
  )
  await payButton(page).click()
  await answer(page, '已取消：抵扣券（经典足疗）。')
  await expect(sum).toContainText('共计2项 合计￥216.00')
  await expect(payButton(page)).toBeEnabled()
  await payButton(page).click()
  await expect(question(page, '结账成功！')).toBeVisible()
  expect(booked(backend)).toEqual(['会员卡 216'])
})

test('what another till has taken of a card, its coupons and vouchers is told before the guest pays', async ({
  till,
  backend,
}) => {
  const { world, time } = backend
  const { page } = await till(['草本足疗', '经典足疗'], {
    before: (at) => at.route('**/getListForPay', (route) => route.abort(), { times: 2 }),
  })
  const store = world.storeOf(11)
  const gold = cardIn(world, store, regularsCardId(11, '8801'))
  await withCard(page, '8801')
  for (const [picker, name] of [
    ['优惠券', '老客50元券'],
    ['可用抵扣券', /经典足疗/],
  ] as const) {
    await row(page, picker).click()
    await top(page).getByRole('checkbox', { name }).click()
    await buttonIn(bar(page), '确定').click()
  }
  // The kinds of payment come only with the first tap, and with them what the card pays.
  await tap(payButton(page))
  await expect(bar(page)).toContainText('已收￥208.00，还应收：￥0.00')
  expect(booked(backend)).toEqual([])

  const books = booksOf(world, store)
  for (const held of [...books.all('coupons'), ...books.all('vouchers')]) held.expiresAt = time.now()
  await tap(payButton(page))
  await answer(page, '账单已变化，请核对后再结账。已取消：优惠券（老客50元券）、抵扣券（经典足疗）。')
  await expect(bar(page)).toContainText('已收￥401.28，还应收：￥0.00')

  gold.imported = { principal: 100 - balanceOf(backend, '8801'), gift: 0 }
  await tap(payButton(page))
  await expect(toast(page)).toHaveText('会员卡余额已变化，请核对后再结账')
  await expect(bar(page)).toContainText('已收￥100.00，还应收：￥301.28')

  gold.status = cardStates.frozen
  await tap(payButton(page))
  await answer(page, '已取消：会员卡（118801）、折扣方案（金卡八八折）。')
  await expect(bar(page)).toHaveText('应收：￥456.00结账')
  expect(booked(backend)).toEqual([])
})

test('a price may change a service fee without the bill counting as changed', async ({ till }) => {
  const before = (page: Page) =>
    page.route(PRICE, async (route) => {
      const response = await route.fetch()
      const reply = await response.json()
      for (const one of reply.data) one.serviceMoney = 5
      await route.fulfill({ response, json: reply })
    })
  const { page } = await till(['经典足疗'], { before })
  await page.route(CHECKOUT, (route) => route.fulfill({ json: { errCode: 0, errMsg: '', data: null } }))
  await expect(bar(page)).toContainText('￥203.00')
  await payRestBy(page, '现金')
  await expect(question(page, '结账成功！')).toBeVisible()
})

test('a card that is chosen again counts as it is now, and stays when its coupons can’t be read', async ({
  till,
  backend,
}) => {
  const { page } = await till(['草本足疗'])
  const { world } = backend
  const gold = cardIn(world, world.storeOf(11), regularsCardId(11, '8801'))
  world.cardTypes.find(({ id }) => id === gold.typeId)!.balanceNotEnough = 2
  const full = gold.imported
  const short = { principal: 100 - balanceOf(backend, '8801'), gift: 0 }
  await page.route('**/getCouponListByItems', (route) => route.fulfill(BUSY), { times: 1 })
  await withCard(page, '8801')
  await expect(toast(page)).toHaveText('获取优惠券失败：系统繁忙')
  await expect(bar(page)).toContainText('已收￥227.04，还应收：￥0.00')
  await row(page, '优惠券').click()
  await expect(row(page, '优惠券')).toContainText('种可选')

  for (const [imported, taken, plan] of [
    [short, '已收￥100.00，还应收：￥158.00', '不打折'],
    [full, '已收￥227.04，还应收：￥0.00', '金卡八八折'],
  ] as const) {
    gold.imported = imported
    await pickCard(page, '8801')
    await expect(bar(page)).toContainText(taken)
    await expect(row(page, '折扣方案')).toContainText(plan)
  }
})

test('the gifts and coupons on offer are those that the bill earns after its last price', async ({
  till,
}) => {
  const { page } = await till([['草本足疗', 2], '西湖龙井', '银耳羹'])
  const tick = (name: string | RegExp) => top(page).getByRole('checkbox', { name })
  await withCard(page, '8801')
  await tap(row(page, '减免方案'))
  await tap(tick(/西湖龙井/))
  await tap(buttonIn(bar(page), '确定'))
  await tap(row(page, '优惠券'))
  await tap(tick('老客50元券'))
  await expect(tick('老客50元券')).toBeChecked()
  await expect(tick('茶饮20元券')).toBeDisabled()
  await tap(buttonIn(bar(page), '确定'))

  await swipe(page, line(page, '草本足疗'), '团购')
  await tap(buttonIn(bar(page), '确定'))
  await expect(toast(page)).toHaveText('减免（西湖龙井）已取消')
  await expect(line(page, '草本足疗')).toContainText('平台208')
  await tap(row(page, '减免方案'))
  await expect(top(page)).not.toContainText('满足金额：450')
  await tap(tick(/银耳羹/))
  await tap(buttonIn(bar(page), '确定'))
  await expect(line(page, '草本足疗')).toContainText('平台208')
  await tap(buttonIn(region(page, '消费明细'), '查看更多'))
  await expect(line(page, '银耳羹')).toContainText('减')
})

test('a card keeps to what it may pay, and goes with all that it brought', async ({ till }) => {
  const { page } = await till(['采耳', '修脚', '精酿啤酒'], { settings: { isMiniReal: 1 } })
  await withCard(page, '8812')
  await expect(top(page)).toContainText('小项163.68元已配置只能从本金中扣除，卡8812本金100，本金不足!')
  await expect(bar(page)).toContainText('已收￥100.00，还应收：￥85.68')
  await keyIn(page, '会员卡', '9')
  await keyIn(page, '现金', '10')
  await expect(bar(page)).toContainText('已收￥110.00')
  await payButton(page).click()
  await expect(page.getByRole('dialog', { name: '选择支付方式' }).getByRole('button').first()).toHaveText(
    '现金',
  )
  await pressBack(page)

  await row(page, '折扣方案').click()
  await page.getByRole('dialog').getByText('金卡生日七五折').click()
  await expect(bar(page)).toContainText('已收￥100.00，还应收：￥61.50')
  await buttonIn(top(page), '清除 ×').click()
  await answer(page, '是否清除选择的会员卡？')
  await expect(bar(page)).toHaveText('应收：￥208.00结账')
  await expect(top(page)).not.toContainText('小项')
})

test('group-buy vouchers are topped up, cleared and verified; too much cash is never taken', async ({
  till,
  backend,
}) => {
  const { page } = await till([['经典足疗', 2], '矿泉水'], { stored: { tips: 0 } })
  await top(page).getByText('知道了~').click()
  await keyIn(page, '现金', '补满')
  // The hint speaks of the right, most people swipe to the left.
  await swipe(page, line(page, '矿泉水'), '团购', 'right')
  await expect(toast(page)).toHaveText('该项目没有团购')

  await swipe(page, line(page, '经典足疗'), '团购')
  await top(page).getByText('使用其他团购补差').click()
  await region(page, '补差').getByText('经典足疗直播专享').click()
  await buttonIn(top(page), '增加').click()
  await expect(top(page)).toContainText('需要补差58.4元')
  await buttonIn(bar(page), '确定').click()
  await expect(line(page, '经典足疗')).toContainText('抖音257.6')
  await expect(bar(page)).toHaveText('已收￥404，还应收：￥-337.60多收了￥337.60')
  await payButton(page).click()

  // Another voucher drops the mark of the top-up, and the top-up with it.
  await swipe(page, line(page, '经典足疗'), '团购')
  await expect(top(page)).toContainText('需要补差58.4元')
  await region(page, '团购').getByText('经典足疗工作日特惠').click()
  await buttonIn(bar(page), '确定').click()
  await expect(line(page, '经典足疗')).toContainText('平台276')
  await swipe(page, line(page, '经典足疗'), '清除')
  await expect(bar(page)).toContainText('还应收：￥0.00')

  await swipe(page, line(page, '经典足疗'), '团购')
  await top(page).getByText('平台团购扫码核销').click()
  await typeCode(page, '880012345678')
  await expect(top(page).getByPlaceholder('请输入券码')).toHaveValue('880012345678')
  await buttonIn(bar(page), '确定').click()
  await expect(payButton(page)).toHaveText('多收了￥198.00')
  await swipe(page, line(page, '经典足疗'), '清除')
  await expect(toast(page)).toHaveText('在线核销的团购不允许清除！')

  await keyIn(page, '现金', '')
  await payButton(page).click()
  await expect(question(page, '结账成功！')).toBeVisible()
  expect(booked(backend)).toEqual(['现金 206', '平台团购 158'])
})

test('a code whose verification had no reply is looked for on the bill, and can be left out', async ({
  till,
}) => {
  const { page } = await till(['经典足疗'])
  const code = '880012345678'
  const apply = async () => {
    await tap(buttonIn(bar(page), '确定'))
    await answer(page, '此券码的核销没有收到答复，可能已经生效')
  }
  const redeems = (route: Route) => route.request().postDataJSON().receiptCode === code
  await swipe(page, line(page, '经典足疗'), '团购')
  await top(page).getByPlaceholder('请输入券码').fill(code)

  await page.route(PRICE, replyLost(), { times: 1 })
  await apply()
  const spent = { json: { errCode: 999999, errMsg: '该券码已核销', data: null } }
  await page.route(PRICE, (route) => (redeems(route) ? route.fulfill(spent) : route.continue()))
  await apply()
  await top(page).getByPlaceholder('请输入券码').fill('')
  await tap(buttonIn(bar(page), '确定'))
  await expect(bar(page)).toHaveText('应收：￥0.00结账')

  // A backend may keep what the platform has verified.
  await swipe(page, line(page, '经典足疗'), '清除')
  await expect(bar(page)).toHaveText('应收：￥198.00结账')
  await swipe(page, line(page, '经典足疗'), '团购')
  const verified = { tuanNumber: 1, tuanDiscountId: 0, dealId: 7, couponCode: code }
  await page.unroute(PRICE)
  await page.route(
    PRICE,
    async (route) => {
      const response = await route.fetch()
      const reply = await response.json()
      verified.tuanDiscountId = reply.data[0].tuanDiscountId
      await route.abort()
    },
    { times: 1 },
  )
  await page.route('**/getDetailList', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    Object.assign(reply.data[0], verified)
    await route.fulfill({ response, json: reply })
  })
  await top(page).getByPlaceholder('请输入券码').fill(code)
  await tap(buttonIn(bar(page), '确定'))
  await expect(line(page, '经典足疗')).toContainText('平台158')
  await expect(bar(page)).toHaveText('应收：￥0.00结账')
})

test('members whose list got lost are asked for again; a raised number ticks its voucher', async ({
  till,
  backend,
}) => {
  const { page, payers } = await till([['经典足疗', 2]])
  const { memberId } = cardIn(backend.world, backend.world.storeOf(11), regularsCardId(11, '8801'))
  backend.world.bindings.push({ storeId: 11, memberId, handId: Number(payers.handIds![0]) })
  await page.route('**/getBindMemberList', (route) => route.abort(), { times: 2 })
  const chips = top(page).locator('.member-chip')
  await tap(row(page, '会员卡'))
  await expect(toast(page)).toContainText('获取绑定会员失败')
  await expect(top(page).getByPlaceholder('请输入卡号或手机号')).toBeVisible()
  await expect(chips).toHaveCount(0)
  await pressBack(page)
  await tap(row(page, '会员卡'))
  await tap(chips.getByRole('button'))
  await tap(top(page).getByRole('region', { name: '会员卡 118801' }))

  await tap(row(page, '可用抵扣券'))
  await tap(buttonIn(top(page), '增加').first())
  await expect(top(page).getByRole('checkbox', { name: /经典足疗/ })).toBeChecked()
  await tap(buttonIn(bar(page), '确定'))
  await expect(line(page, '经典足疗')).toContainText('券*2')
})

test('vouchers for one item count together, and one with another code joins them', async ({ till }) => {
  const { page } = await till(['经典足疗', '经典足疗'], { storeId: 13 })
  const number = top(page).getByRole('spinbutton')
  const apply = async () => {
    await buttonIn(bar(page), '确定').click()
    await expect(top(page)).toHaveAttribute('data-route', TILL)
  }
  await swipe(page, line(page, '经典足疗').first(), '团购')
  await buttonIn(top(page), '增加').click()
  await apply()
  await expect(bar(page)).toHaveText('应收：￥0.00结账')
  await swipe(page, line(page, '经典足疗').first(), '团购')
  await expect(number).toHaveValue('2')
  await apply()
  await expect(bar(page)).toHaveText('应收：￥0.00结账')

  for (const at of [0, 1]) await swipe(page, line(page, '经典足疗').nth(at), '清除')
  for (const at of [0, 1]) {
    await swipe(page, line(page, '经典足疗').nth(at), '团购')
    await top(page).getByPlaceholder('请输入券码').fill(`TG-${at}`)
    await expect(number).toHaveValue('1')
    await apply()
  }
  await expect(bar(page)).toHaveText('应收：￥0.00结账')
})

test('nothing is settled before the bill is there or while a price is under way; choices take turns', async ({
  till,
  backend,
}) => {
  backend.world.rooms.find(({ code }) => code === '804')!.remark = '靠窗'
  const missed = /\/(lockHands|getDetailList|getRoomRemark|getListForPay)(\?|$)/
  const before = (page: Page) => page.route(missed, (route) => route.abort())
  const { page, payers } = await till(['经典足疗'], { before })
  await expect(top(page)).toContainText('获取房间账单失败')
  await expect(payButton(page)).toBeDisabled()
  await page.unroute(missed)
  await buttonIn(top(page), '重新加载').click()
  await expect(top(page)).toContainText('804-靠窗。')
  await expect(kindTile(region(page, '收款明细'), '现金')).toBeVisible()
  await expect(top(page).getByRole('alert')).toHaveCount(0)
  expect(locked(backend, payers)).toBe(true)

  const choose = async (plan: string) => {
    await tap(row(page, '折扣方案'))
    await page.getByRole('dialog').getByText(plan).click()
    await expect(page.getByRole('dialog')).toHaveCount(0)
  }
  const slow = gate()
  await expect(bar(page)).toContainText('￥198.00')
  await page.route(PRICE, (route) => slow.released.then(() => route.continue()), { times: 1 })
  await choose('全场九五折')
  await expect(payButton(page)).toBeDisabled()
  await choose('老客八八折')
  await expect(row(page, '折扣方案')).toContainText('不打折')
  slow.release()
  await expect(bar(page)).toContainText('￥174.24')

  await page.route(PRICE, (route) => route.abort(), { times: 1 })
  await choose('全场九五折')
  await expect(toast(page)).toContainText('网络异常')
  await expect(row(page, '折扣方案')).toContainText('老客八八折')
  await expect(payButton(page)).toBeEnabled()
})

test('of two phones only the one with the lock collects, and none for a bill that was paid meanwhile', async ({
  till,
  phone,
  breakLock,
  backend,
}) => {
  const { page: first, payers, result } = await till(['经典足疗'])
  await expect(payButton(first)).toBeEnabled()
  const second = await phone({ as: 'both', stored: { tips: 1 } })
  await open(second, TILL, payers)
  await expect(top(second).getByRole('alert')).toContainText('正在由他人结账')
  await payButton(second).click()
  await expect(toast(second)).toContainText('锁定手牌失败')

  await breakLock(payers)
  await buttonIn(top(second), '重试').click()
  await expect(top(second).getByRole('alert')).toHaveCount(0)
  await payRestBy(second, '现金')
  await expect(question(second, '结账成功！')).toBeVisible()

  await payButton(first).click()
  await expect(toast(first)).toHaveText('账单已变化，请核对后再结账')
  await expect(line(first, '经典足疗')).toContainText('已结')
  await buttonIn(top(first), '返回').click()
  expect(await result).toBeUndefined()
  await expect.poll(() => locked(backend, payers)).toBe(false)
  expect(booked(backend)).toEqual(['现金 198'])
})

test('a checkout without an answer is looked for before the next try, and nothing leads away from it', async ({
  till,
  backend,
}) => {
  const { page } = await till(['经典足疗'])
  await keyIn(page, '现金', '补满')
  await page.route(CHECKOUT, (route) => route.abort(), { times: 1 })
  await payButton(page).click()
  await expect(toast(page)).toContainText('请勿重复收款，再点“结账”核对')

  const [arrived, cut] = [gate(), gate()]
  let sent = 0
  await page.route(CHECKOUT, async (route) => {
    sent++
    await route.fetch()
    arrived.release()
    await cut.released
    await route.abort()
  })
  await payButton(page).click()
  await arrived.released
  await hideBill(page)
  await pressBack(page)
  await page.keyboard.press('Escape')
  const looked = page.waitForEvent('requestfailed', (request) => request.url().endsWith('getDetailList'))
  cut.release()
  await looked
  await payButton(page).click()
  await expect(question(page, '消费已结清！')).toBeVisible()
  expect([sent, booked(backend)]).toEqual([1, ['现金 198']])
})

test('a cashier who takes other money after a lost reply is told that it may not be booked', async ({
  till,
  backend,
}) => {
  const { page } = await till(['经典足疗'])
  await keyIn(page, '现金', '补满')
  await loseCheckout(page)
  await payButton(page).click()
  await expect(toast(page)).toContainText('网络异常')
  await keyIn(page, '现金', NOTHING)
  await keyIn(page, '微信', '补满')
  await payButton(page).click()
  await expect(question(page, '消费已结清！本次的微信￥198.00可能未入账，请核对收款。')).toBeVisible()
  expect(booked(backend)).toEqual(['现金 198'])
})

test('what guests order after a checkout whose reply got lost isn’t called settled', async ({
  till,
  backend,
}) => {
  const { page } = await till(['经典足疗'])
  await loseCheckout(page)
  await payRestBy(page, '现金')
  await expect(toast(page)).toContainText('网络异常')
  billOf(backend.world, 11, backend.time.now(), ['矿泉水'])
  await payButton(page).click()
  await expect(question(page, '上次结账已成功，此后新增的消费还未结！')).toBeVisible()
  expect(booked(backend)).toEqual(['现金 198'])
})

test('a bill that a late checkout has settled after all isn’t said to have new lines', async ({
  till,
  backend,
}) => {
  const { page } = await till(['经典足疗'])
  await page.route(CHECKOUT, (route) => route.abort(), { times: 1 })
  await payRestBy(page, '现金')
  await expect(toast(page)).toContainText('网络异常')
  await page.route(CHECKOUT, async (route) => {
    await route.fetch()
    await route.fulfill({ json: { errCode: 999999, errMsg: '消费已结账，请刷新后再试', data: null } })
  })
  await tap(payButton(page))
  await expect(question(page, '消费已结清！')).toBeVisible()
  expect(booked(backend)).toEqual(['现金 198'])
})

test('who leaves the till and opens it again at once isn’t held up by their own lock', async ({
  till,
  backend,
}) => {
  const { page, payers } = await till(['经典足疗'])
  const { released, release } = gate()
  await page.route('**/unlockHands*', (route) => released.then(() => route.continue()), { times: 1 })
  await tap(buttonIn(top(page), '返回'))
  const room = { roomId: payers.roomIds[0]!, roomCode: payers.roomCodes[0]! }
  await open(page, 'pages/homeTach/roomDetail', room)
  await tap(buttonIn(bar(page), /立即支付/))
  expect(locked(backend, payers)).toBe(true)
  release()
  await shows(page, TILL)
  await expect(payButton(page)).toBeEnabled()
})

test('a lock that is released while the cashier reads isn’t reported as left', async ({ till, backend }) => {
  const { page, payers, result } = await till(['经典足疗'])
  await page.route('**/unlockHands*', (route) => route.abort(), { times: 1 })
  await payRestBy(page, '现金')
  await expect(question(page, '结账成功！')).toBeVisible()
  expect(locked(backend, payers)).toBe(true)
  await page.clock.runFor(6000)
  await expect.poll(() => locked(backend, payers)).toBe(false)
  await answer(page, '结账成功！')
  expect(await result).toBe(true)
  expect(await toast(page).allTextContents()).toEqual([])
})

test('a checkout that is refused because the browser has sent it twice is found on the bill', async ({
  till,
  backend,
}) => {
  const { page, result } = await till(['经典足疗'])
  await page.route(CHECKOUT, async (route) => {
    await route.fetch()
    await route.fulfill({ json: { errCode: 999999, errMsg: '消费已结账，请刷新后再试', data: null } })
  })
  await payRestBy(page, '现金')
  await answer(page, '消费已结清！本次的现金￥198.00可能未入账，请核对收款。')
  expect(await result).toBe(true)
  expect(booked(backend)).toEqual(['现金 198'])
})

test.describe('after a checkout that never arrived', () => {
  async function cutOff(page: Page) {
    await page.route(CHECKOUT, (route) => route.abort(), { times: 1 })
    await payButton(page).click()
    await expect(toast(page)).toContainText('网络异常')
  }

  test('a bill that a colleague has settled in cash is only said to be settled', async ({
    till,
    phone,
    breakLock,
    backend,
  }) => {
    const { page, payers } = await till(['经典足疗'])
    await withCard(page, '8801')
    await cutOff(page)
    await breakLock(payers)
    const second = await phone({ as: 'both', stored: { tips: 1 } })
    await open(second, TILL, payers)
    await payRestBy(second, '现金')
    await answer(second, '结账成功！')

    await payButton(page).click()
    await expect(question(page, '消费已结清！')).not.toContainText('会员卡')
    expect(booked(backend)).toEqual(['现金 198'])
  })

  test('lines that a colleague has moved away aren’t taken for paid, nor the next guests for the same', async ({
    till,
    breakLock,
    backend,
  }) => {
    const { page, payers } = await till(['经典足疗', '矿泉水'])
    const { world, time } = backend
    await withCard(page, '8801')
    await keyIn(page, '会员卡', NOTHING)
    await keyIn(page, '现金', '补满')
    await cutOff(page)
    await breakLock(payers)
    const elsewhere = world.handTags.find(({ code }) => code === 'A03')!
    for (const one of world.orders.slice(-2)) Object.assign(one, { handId: elsewhere.id, roomId: undefined })
    billOf(world, 11, time.now(), ['草本足疗'])

    await payButton(page).click()
    await answer(page, '账单已变化，请核对后再结账。已取消：会员卡（118801）、折扣方案（金卡八八折）。')
    await expect(row(page, '会员卡')).toContainText('请选择会员卡')
    await expect(bar(page)).toHaveText('应收：￥258.00结账')
    expect(booked(backend)).toEqual([])
  })
})

test('a price that has changed is shown before the guest pays, and after a refusal with all choices', async ({
  till,
  backend,
}) => {
  const { page } = await till(['经典足疗', ['西湖龙井', 2]], { scans: true })
  const plan = backend.world.plans.find(({ name, storeId }) => name === '全场九五折' && storeId === 11)!
  await tap(row(page, '折扣方案'))
  await page.getByRole('dialog').getByText(plan.name).click()
  await expect(bar(page)).toContainText('￥324.10')
  plan.percent = 90
  await payButton(page).click()
  await expect(toast(page)).toHaveText('账单已变化，请核对后再结账')
  await expect(bar(page)).toContainText('￥314.20')

  const waive = async (route: Route) => {
    const response = await route.fetch()
    const reply = await response.json()
    Object.assign(reply.data[1], { freeMoney: 136, totalMoney: 0, isGive: true })
    await route.fulfill({ response, json: reply })
  }
  await page.route('**/getDetailList', waive)
  await page.route(PRICE, waive)
  await payButton(page).click()
  await expect(bar(page)).toContainText('￥178.20')
  expect(backend.world.scans).toEqual([])

  await page.unroute('**/getDetailList')
  await page.unroute(PRICE)
  await payButton(page).click()
  await expect(bar(page)).toContainText('￥314.20')
  await page.route(CHECKOUT, (route) => ((plan.percent = 80), route.continue()), { times: 1 })
  await payButton(page).click()
  await typeCode(page, '130000000001')
  await expect(toast(page)).toHaveText('收款金额与应收金额不符')
  await expect(payButton(page)).toHaveText('多收了￥19.80')
  await expect(row(page, '折扣方案')).toContainText(plan.name)
})

test('a backend that is too busy to price the bill again takes nothing off it', async ({ till, backend }) => {
  const { page } = await till(['草本足疗'])
  await withCard(page, '8801')
  await tap(row(page, '优惠券'))
  await tap(top(page).getByRole('checkbox', { name: '老客50元券' }))
  await tap(buttonIn(bar(page), '确定'))
  await expect(line(page, '草本足疗')).toContainText('惠50')

  await page.route(PRICE, (route) => route.fulfill(BUSY), { times: 2 })
  await tap(payButton(page))
  await expect(toast(page)).toHaveText('系统繁忙')
  await expect(line(page, '草本足疗')).toContainText('惠50')
  await tap(payButton(page))
  await expect(question(page, '结账成功！')).toBeVisible()
  expect(booked(backend)).toEqual(['会员卡 208'])
})

test('a reply that gets lost before the guest pays costs the cashier no second tap', async ({ till }) => {
  const { page } = await till(['矿泉水'])
  await keyIn(page, '现金', '补满')
  for (const address of ['**/getDetailList', PRICE])
    await page.route(address, (route) => route.abort(), { times: 1 })
  await page.clock.runFor(400)
  await payButton(page).click()
  await answer(page, '结账成功！')
})

test('a payment of 0 stays 0 on the card, whatever the price and the balance, and goes from any other kind', async ({
  till,
  backend,
}) => {
  const { page } = await till(['草本足疗'])
  await withCard(page, '8801')
  await tap(region(page, '收款明细').getByRole('button', { name: /^会员卡 ?￥/ }))
  for (const key of NOTHING) await buttonIn(page.getByRole('dialog', { name: '会员卡' }), key).click()
  await buttonIn(page.getByRole('dialog', { name: '会员卡' }), '确定').click()
  await expect(bar(page)).toContainText('应收：￥227.04')
  await keyIn(page, '现金', '20')
  await expect(bar(page)).toContainText('已收￥20.00')
  await keyIn(page, '现金', NOTHING)
  await expect(row(page, '现金')).toHaveCount(0)

  await tap(row(page, '折扣方案'))
  await page.getByRole('dialog').getByText('金卡生日七五折').click()
  await expect(bar(page)).toContainText('应收：￥193.50')
  const { world, time } = backend
  cardIn(world, world.storeOf(11), regularsCardId(11, '8801')).imported = { principal: -10, gift: 0 }
  billOf(world, 11, time.now(), ['矿泉水'])
  await tap(payButton(page))
  await expect(toast(page)).toHaveText('账单已变化，请核对后再结账')
  await expect(bar(page)).toHaveText('应收：￥201.50结账')
  await payRestBy(page, '现金')
  await expect(question(page, '结账成功！')).toBeVisible()
  expect(booked(backend)).toEqual(['现金 201.5'])
})

test('the usual plan comes back when a card is cleared again, a chosen one also after a voucher', async ({
  till,
}) => {
  const { page } = await till(['经典足疗', '草本足疗'], { settings: { isUseDiscount: 1 } })
  const plan = row(page, '折扣方案')
  const cardComesAndGoes = async () => {
    await withCard(page, '8801')
    await expect(plan).toContainText('金卡八八折')
    await tap(buttonIn(top(page), '清除 ×'))
    await answer(page, '是否清除选择的会员卡？')
  }
  await cardComesAndGoes()
  await expect(plan).toContainText('全场九五折')
  await tap(plan)
  await page.getByRole('dialog').getByText('老客八八折').click()
  await expect(plan).toContainText('老客八八折')
  await swipe(page, line(page, '经典足疗'), '团购')
  await tap(buttonIn(bar(page), '确定'))
  await expect(line(page, '经典足疗')).toContainText('平台158')
  await expect(plan).toContainText('老客八八折')
  await cardComesAndGoes()
  await expect(plan).toContainText('老客八八折')
})

test.describe('a scanned payment', () => {
  const amounts = ({ world }: Backend) => world.scans.map(({ money }) => money)

  async function restart(page: Page, payers: Payers) {
    await reloadApp(page)
    await page.locator('#splash').waitFor({ state: 'detached' })
    await open(page, TILL, payers)
  }

  /** The guest has paid, and the checkout never gets out. */
  async function paidInVain(page: Page) {
    await page.route(CHECKOUT, (route) => route.abort(), { times: 1 })
    await payButton(page).click()
    await typeCode(page, '130000000001')
    await expect(toast(page)).toContainText('网络异常')
  }

  test('that is paid outlasts a dead network and a restart, and is taken once', async ({ till, backend }) => {
    const { page, payers } = await till(['经典足疗'], { scans: true })
    await keyIn(page, '现金', '98')
    let tries = 0
    await page.route(CHECKOUT, (route) => route.abort().then(() => tries++))
    await buttonIn(bar(page), '扫呗付款').click()
    await typeCode(page, '130000000044')
    await expect(toast(page)).toHaveText('顾客账户余额不足')
    await payButton(page).click()
    await typeCode(page, '130000000001')
    await expect(row(page, '扫呗支付')).toHaveText('扫呗支付 已支付￥100.00')
    await buttonIn(bar(page), '结账').click()
    await expect.poll(() => tries).toBe(2)

    await page.unroute(CHECKOUT)
    // The step of the history that held the app is taken back first: it would call a reload off.
    await page.waitForFunction(() => history.state.depth === 1)
    await restart(page, payers)
    await expect(bar(page)).toContainText('已收￥100.00，还应收：￥98.00')
    await payButton(page).click()
    await typeCode(page, '130000000002')
    await expect(question(page, '结账成功！')).toBeVisible()
    await expect(bar(page)).toContainText('已收￥198.00，还应收：￥0.00')
    expect(booked(backend)).toEqual(['扫呗支付 100', '扫呗支付 98'])
    expect(await page.evaluate(() => localStorage.getItem('scanPayments'))).toBeNull()
  })

  test('that stays open is asked for fifteen times, and once more before another is scanned', async ({
    till,
    backend,
  }) => {
    const { page } = await till(['经典足疗'], { scans: true })
    let polls = 0
    await page.route('**/getResult', (route) => (++polls === 2 ? route.abort() : route.continue()))
    await payButton(page).click()
    await typeCode(page, '130000000000')
    await expect(question(page, '支付中，请勿退出页面！')).toBeVisible()
    await pressBack(page)
    await untilTimeOut(page)
    expect(polls).toBe(15)

    backend.world.scans[0]!.paidAt = backend.time.now()
    await answer(page, '支付超时', '重新支付')
    await expect(question(page, '结账成功！')).toBeVisible()
    expect([amounts(backend), booked(backend)]).toEqual([[198], ['扫呗支付 198']])
  })

  test('that comes in after another has paid the bill is pointed out', async ({ till, backend }) => {
    const { page } = await till(['经典足疗'], { scans: true })
    await payButton(page).click()
    await typeCode(page, '130000000000')
    await untilTimeOut(page)
    await answer(page, '支付超时', '重新支付')
    await expect(page.getByPlaceholder('请输入号码')).toBeVisible()
    backend.world.scans[0]!.paidAt = backend.time.now()
    await typeCode(page, '130000000001')
    await answer(page, '此前超时的扫呗支付￥198.00也已到账')
    await expect(question(page, '结账成功！')).toBeVisible()
    expect(booked(backend)).toEqual(['扫呗支付 198'])
  })

  test('whose result is refused with any code gives way to another, and counts if it comes in', async ({
    till,
    backend,
  }) => {
    const { page } = await till(['经典足疗'], { scans: true })
    const unknown = { json: { errCode: 71234, errMsg: '交易状态异常', data: null } }
    await payButton(page).click()
    await typeCode(page, '130000000000')
    await untilTimeOut(page)
    await page.route('**/getResult', (route) => route.fulfill(unknown), { times: 1 })
    await answer(page, '支付超时', '重新支付')
    await typeCode(page, '130000000100')
    await untilTimeOut(page)
    await answer(page, '支付超时', '重新支付')
    await expect(page.getByPlaceholder('请输入号码')).toBeVisible()
    await pressBack(page)

    backend.world.scans[0]!.paidAt = backend.time.now()
    await payButton(page).click()
    await answer(page, '此前的扫呗支付￥198.00结果未知')
    await expect(question(page, '结账成功！')).toBeVisible()
    expect(booked(backend)).toEqual(['扫呗支付 198'])
  })

  test('that can still be confirmed is pointed out to a cashier who leaves, and when the bill is paid in cash', async ({
    till,
  }) => {
    const { page, payers } = await till(['经典足疗'], { scans: true })
    await payButton(page).click()
    await typeCode(page, '130000000000')
    await untilTimeOut(page)
    await answer(page, '支付超时', '重新支付')
    await expect(page.getByPlaceholder('请输入号码')).toBeVisible()
    await pressBack(page)
    await tap(buttonIn(top(page), '返回'))
    await answer(page, '扫呗支付￥198.00尚未确认。请查看顾客的手机')
    await open(page, TILL, payers)
    await keyIn(page, '现金', '补满')
    await payButton(page).click()
    await answer(page, '此前的扫呗支付￥198.00结果未知')
    await expect(question(page, '结账成功！')).toBeVisible()
  })

  test('that is more than a lowered due is counted until it is given back', async ({ till, backend }) => {
    const { page } = await till(['经典足疗'], { scans: true })
    await paidInVain(page)
    await row(page, '折扣方案').click()
    await page.getByRole('dialog').getByText('全场九五折').click()
    await expect(payButton(page)).toHaveText('多收了￥9.90')
    await buttonIn(top(page), '重新查询').click()
    await answer(page, '已到账，可能已计入一笔没有收到答复的订单', '保留')

    await page.route('**/getResult', (route) => route.fulfill(BUSY), { times: 1 })
    await buttonIn(top(page), '重新查询').click()
    await answer(page, '的查询结果：系统繁忙', '保留')
    await expect(payButton(page)).toHaveText('多收了￥9.90')
    backend.world.scans[0]!.failure = '已退款'
    await buttonIn(top(page), '重新查询').click()
    await answer(page, '的查询结果：已退款', '移除')
    await expect(bar(page)).toHaveText('应收：￥188.10扫呗付款')
  })

  test('that was refunded after the cashier had left doesn’t pay for the bill', async ({ till, backend }) => {
    const { page, payers } = await till(['经典足疗'], { scans: true })
    await paidInVain(page)
    await tap(buttonIn(top(page), '返回'))
    await answer(page, '扫呗支付￥198.00已到账，但尚未确认计入订单。请返回继续完成，或核对后为顾客退款。')
    backend.world.scans[0]!.failure = '已退款'
    await open(page, TILL, payers)
    await answer(page, '扫呗支付￥198.00的查询结果：已退款', '移除')
    await expect(bar(page)).toHaveText('应收：￥198.00扫呗付款')
    await keyIn(page, '现金', '补满')
    await payButton(page).click()
    await expect(question(page, '结账成功！')).toBeVisible()
    expect(booked(backend)).toEqual(['现金 198'])
  })

  test('that was refunded is still asked for before the guest pays if the till couldn’t ask when it opened', async ({
    till,
    backend,
  }) => {
    const { page, payers } = await till(['经典足疗'], { scans: true })
    await paidInVain(page)
    await tap(buttonIn(top(page), '返回'))
    await answer(page, '扫呗支付￥198.00已到账，但尚未确认计入订单')
    backend.world.scans[0]!.failure = '已退款'
    await page.route('**/getResult', (route) => route.abort(), { times: 1 })
    await open(page, TILL, payers)
    await tap(payButton(page))
    await answer(page, '扫呗支付￥198.00的查询结果：已退款', '移除')
    await expect(bar(page)).toHaveText('应收：￥198.00扫呗付款')
  })

  test('that the guest has just made isn’t questioned because the backend is busy for a moment', async ({
    till,
    backend,
  }) => {
    const { page, payers } = await till(['经典足疗'], { scans: true })
    const busyWithResults = () => page.route('**/getResult', (route) => route.fulfill(BUSY), { times: 1 })
    await page.route(CHECKOUT, (route) => busyWithResults().then(() => route.fulfill(BUSY)), { times: 1 })
    await payButton(page).click()
    await typeCode(page, '130000000001')
    await expect(toast(page)).toHaveText('系统繁忙')
    await expect(bar(page)).toHaveText('已收￥198.00，还应收：￥0.00结账')
    await tap(buttonIn(top(page), '返回'))
    await answer(page, '扫呗支付￥198.00已到账，但尚未确认计入订单')

    await open(page, TILL, payers)
    await expect(payButton(page)).toBeEnabled()
    await payButton(page).click()
    await expect(question(page, '结账成功！')).toBeVisible()
    expect([amounts(backend), booked(backend)]).toEqual([[198], ['扫呗支付 198']])
  })

  for (const way of ['stays', 'restarts'])
    test(`for a bill that another till has settled is pointed out to a cashier who ${way}`, async ({
      till,
      phone,
      breakLock,
    }) => {
      const { page, payers } = await till(['经典足疗'], { scans: true })
      await paidInVain(page)
      await breakLock(payers)
      const second = await phone({ as: 'both', stored: { tips: 1 } })
      await open(second, TILL, payers)
      await keyIn(second, '现金', '补满')
      await payButton(second).click()
      await expect(question(second, '结账成功！')).toBeVisible()

      await (way === 'stays' ? payButton(page).click() : restart(page, payers))
      await answer(page, '扫呗支付￥198.00已到账，但可能未计入账单')
      await expect.poll(() => page.evaluate(() => localStorage.getItem('scanPayments'))).toBeNull()
    })

  for (const name of ['结账', '重试'])
    test(`that was booked by a checkout without a reply isn’t called in doubt after a tap on ${name}`, async ({
      till,
      backend,
    }) => {
      const { page, result } = await till(['经典足疗'], { scans: true })
      await loseCheckout(page)
      await payButton(page).click()
      await typeCode(page, '130000000001')
      await expect(toast(page)).toContainText('再点“结账”核对')

      if (name === '重试') {
        await page.route('**/lockHands*', (route) => route.abort(), { times: 1 })
        await hideBill(page)
        await tap(payButton(page))
      }
      await tap(buttonIn(top(page), name))
      await answer(page, '消费已结清！')
      expect(await result).toBe(true)
      expect(booked(backend)).toEqual(['扫呗支付 198'])
      await expect(question(page, '可能')).toHaveCount(0)
    })

  test('without any reply is remembered past a restart, but its code is not', async ({ till, backend }) => {
    const { page, payers } = await till(['经典足疗'], { scans: true })
    await payButton(page).click()
    await loseReply(page, '**/checkoutPrePay')
    await typeCode(page, '130000000001')
    await expect(question(page, '支付超时')).toBeVisible()
    expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('130000000001')

    await restart(page, payers)
    await answer(page, '此前的扫呗支付￥198.00没有收到答复')
    await buttonIn(region(page, '收款明细'), '查看更多').click()
    await keyIn(page, '扫呗支付', '补满')
    await payButton(page).click()
    await expect(question(page, '结账成功！')).toBeVisible()
    expect([amounts(backend), booked(backend)]).toEqual([[198], ['扫呗支付 198']])
  })

  test('without any reply is pointed out when the bill is paid in another way', async ({ till }) => {
    const { page } = await till(['经典足疗'], { scans: true })
    await page.route('**/checkoutPrePay', replyLost())
    await payButton(page).click()
    await typeCode(page, '130000000001')
    await answer(page, '支付超时', '重新支付')
    await expect(toast(page)).toContainText('网络异常')
    await expect(row(page, '扫呗支付')).toHaveText('扫呗支付 待确认￥198.00')
    await keyIn(page, '现金', '补满')
    await payButton(page).click()
    await answer(page, '此前的扫呗支付￥198.00结果未知')
    await expect(question(page, '结账成功！')).toBeVisible()
  })

  test('is read by the camera, with a decoder that comes from the app itself', async ({ till, backend }) => {
    const { page } = await till(['经典足疗'], { scans: true })
    await page.route(
      ({ hostname }) => hostname !== new URL(page.url()).hostname,
      (route) => route.abort(),
    )
    await page.evaluate(() => {
      const bars = '101 0001011 0101111 0111101 0110111 01010 1001110 1110010 1000100 1011100 101'
      const canvas = Object.assign(document.createElement('canvas'), { width: 400, height: 200 })
      const pen = canvas.getContext('2d')!
      setInterval(() => {
        pen.fillStyle = '#fff'
        pen.fillRect(0, 0, 400, 200)
        pen.fillStyle = '#000'
        for (const [i, bar] of [...bars.replaceAll(' ', '')].entries())
          if (bar === '1') pen.fillRect(66 + i * 4, 40, 4, 120)
      }, 100)
      navigator.mediaDevices.getUserMedia = async () => canvas.captureStream()
    })
    await payButton(page).click()
    await expect(question(page, '结账成功！')).toBeVisible({ timeout: 15_000 })
    expect(backend.world.scans.map(({ code }) => code)).toEqual(['96385074'])
  })

  test('whose first reply got lost is sent again, not scanned again', async ({ till, backend }) => {
    const { page } = await till(['经典足疗'], { scans: true })
    await payButton(page).click()
    await loseReply(page, '**/checkoutPrePay')
    await typeCode(page, '130000000001')
    await expect(question(page, '支付超时')).toBeVisible()
    await page.route('**/checkoutPrePay', (route) => route.abort(), { times: 1 })
    await answer(page, '支付超时', '重新支付')
    await expect(toast(page)).toContainText('网络异常')
    await payButton(page).click()
    await answer(page, '支付超时', '重新支付')
    await expect(question(page, '结账成功！')).toBeVisible()
    expect([amounts(backend), booked(backend)]).toEqual([[198], ['扫呗支付 198']])
  })
})
