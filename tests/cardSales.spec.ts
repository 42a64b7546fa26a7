import type { Locator, Page } from '@playwright/test'
import type { Backend } from '../backend/backend'
import { moneyOf } from '../backend/core/amounts'
import { booksOf } from '../backend/ledger/books'
import { payMethods } from '../backend/ledger/records'
import { billOf } from '../backend/testing/bill'
import { regularsCardId, regularsId, regularsPhone } from '../backend/seed/regulars'
import { act } from '../backend/api'
import {
  expect,
  gate,
  holdReply,
  loseReply,
  open,
  people,
  replyLost,
  test,
  toast,
  top,
} from './support/fixtures'
import { keyIn, payButton, payRestBy, scanCode, typeCode } from './support/paying'
import { button, buttonIn, pressBack, question, shows, tap, tapButton } from './support/screen'

const CATALOGUE = 'pages/storeOperations/createdCardIndex'
const OPENING = 'pages/storeOperations/createdCard'
const RECHARGE = 'pages/storeOperations/rechargeCard'
const PAYMENT = 'pages/storeOperations/rechargeCardOrCardCheckout'
const QUICK = 'pages/speedy/index'
const TILL = 'pages/checkOut/index'
const BIG_RULE = '充3000分期送650'

const region = (page: Page, name: string) => top(page).getByRole('region', { name, exact: true })
const group = (within: Locator, name: string) => within.getByRole('group', { name, exact: true })
const row = (page: Page, label: string) => top(page).locator('.list-row', { hasText: label })
const goBack = (page: Page) => button(page, '返回').click()
/** Leaves the payment though a guest has paid by scan: the cashier hears of it. */
async function leavePaid(page: Page, amount: string) {
  await goBack(page)
  await tap(buttonIn(question(page, `扫呗支付￥${amount}已到账，但尚未确认计入订单`), '确定'))
}
const marked = (within: Locator) => within.locator('[aria-pressed=true]')

/** Taps the bar's button, which has stood in the same place on the page before. */
async function confirm(page: Page) {
  await page.clock.runFor(400)
  await top(page).locator('.page-footer').getByRole('button').click()
}
async function refused(page: Page, reason: string) {
  await confirm(page)
  await expect(toast(page)).toContainText(reason)
}
async function toPayment(page: Page) {
  await confirm(page)
  await shows(page, PAYMENT)
  await page.clock.runFor(400)
}

/** Marks a rule, and waits for its terms. */
async function mark(page: Page, rule: string) {
  const terms = page.waitForResponse('**/getRuleById*')
  await tapButton(page, rule)
  await (await terms).finished()
}

async function search(page: Page, from: string, text: string) {
  await row(page, from).click()
  const field = top(page).locator('.search-bar input')
  await field.fill(text)
  await field.press('Enter')
}

/** 刘芳, who has no card yet. */
async function chooseMember(page: Page, storeId = 11) {
  await search(page, '办卡会员', regularsPhone(storeId, 4))
  await top(page).getByText('刘芳').click()
  await shows(page, OPENING)
}

async function chooseCard(page: Page, no: string) {
  await search(page, '充值会员卡', no)
  await region(page, `会员卡 ${no}`).getByText(no).click()
  await shows(page, RECHARGE)
}

async function openingOf(page: Page, name: string) {
  await open(page, CATALOGUE)
  await button(page, new RegExp(`^${name}`)).click()
  await expect(marked(region(page, '办卡规则'))).toHaveCount(1)
}

const cardsOf = async (backend: Backend, id: number, storeId = 11) =>
  (await act(backend, people.all.phone, 'POST /api/staffApplet/member/get', { id }, storeId)).cardList

/** The recharge form, opened for the first regular's gold card. */
async function rechargeOfGold(page: Page, backend: Backend, storeId = 11) {
  const cards = await cardsOf(backend, regularsId(storeId, 0), storeId)
  await open(page, RECHARGE, { card: cards[0]! })
  return cards[0]!
}

/** The card bills that the test has made; what the seed has written has ids of its own. */
const sales = ({ world }: Backend, storeId = 11) =>
  booksOf(world, world.storeOf(storeId))
    .all('bills')
    .filter(({ id, topUp }) => topUp && id < 1_000_000)
const paymentsOf = (bill: ReturnType<typeof sales>[0]) =>
  bill.payments.map(({ methodId, money }) => `${payMethods.find(({ id }) => id === methodId)!.name} ${money}`)

test('a new member buys a card with extra gifts, paid in three ways, once', async ({
  desk,
  backend,
  someone,
}) => {
  const name = '王&#%"'
  const day = { storeId: 11, setTime: '06:00', startTime: '2026-03-05', endTime: '2026-03-05' }
  const income = async () =>
    (await someone('all', 'POST /api/reportForm/getBusinessStatement', day)).card.money
  const before = await income()
  const page = await desk()
  await button(page, '办卡').click()
  await button(page, /^金卡/).click()
  await expect(marked(region(page, '办卡规则'))).toHaveText('充1000送150')
  await expect(top(page).getByText('实体卡面码')).toHaveCount(0)
  await refused(page, '请选择办卡会员')

  await search(page, '办卡会员', '15900000001')
  await button(page, '立即创建会员').click()
  await top(page).getByPlaceholder('请输入姓名').fill(name)
  await button(page, '确定').click()
  await page.getByRole('button', { name: '我知道了' }).click()
  await top(page).getByText(name).click()
  await button(page, '+ 新增').click()
  await expect(button(page, '采耳 ￥88')).toBeVisible()
  await expect(button(page, /热石SPA/)).toHaveCount(0)
  await button(page, '采耳 ￥88').click()
  await confirm(page)
  await group(group(top(page), '采耳'), '数量：')
    .getByRole('spinbutton')
    .fill('3')
  await toPayment(page)

  await expect(top(page).locator('.facts')).toContainText(`${name} 15900000001`)
  await expect(row(page, '赠送金额：')).toContainText('150')
  await expect(group(top(page), '额外赠送内容：')).toContainText('采耳￥88x3')
  await expect(region(page, '收款明细').locator('.operation-rows button')).toHaveText([
    '现金',
    '微信',
    '支付宝',
    '银行卡',
  ])
  await button(page, '点击修改备注').click()
  await page.getByRole('dialog').getByRole('textbox').fill('开发票')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await keyIn(page, '现金', '333.33')
  await keyIn(page, '微信', '333.33')
  await page.clock.runFor(400)
  await button(page, '结账').dblclick()
  await page.getByRole('dialog').getByRole('button', { name: '支付宝' }).dblclick()
  await expect(page.getByRole('alertdialog')).toContainText('请确认用户使用支付宝支付333.34。')
  await page.clock.runFor(400)
  await page.getByRole('alertdialog').getByRole('button', { name: '确定' }).dblclick()
  await expect(toast(page)).toContainText('办卡成功')
  await shows(page, CATALOGUE)

  expect(sales(backend).map(paymentsOf)).toEqual([['现金 333.33', '微信 333.33', '支付宝 333.34']])
  expect(sales(backend)[0]!.remark).toBe('开发票')
  expect(await income()).toBe(before + 1000)
  const [member] = await someone('both', 'POST /api/staffApplet/member/getUserByParam', {
    param: '15900000001',
  })
  expect(await cardsOf(backend, Number(member!.id))).toMatchObject([
    {
      cardNo: '11600001',
      balance: 1150,
      itemList: [{ itemName: '采耳', number: 3, expiryTime: '2026-04-04' }],
    },
  ])
})

test('the catalogue is filtered by chips, and a count card needs no rule', async ({ desk, backend }) => {
  const page = await desk()
  await open(page, CATALOGUE)
  const names = top(page).locator('.card-tile .name')
  const chip = (name: string) => top(page).getByRole('radio', { name, exact: true })
  await expect(button(page, /^养生年卡/)).toContainText(
    '充1888送388发卡日期起365天赠送:1种产品共2次 4种项目选2种',
  )
  await chip('连锁').click()
  await chip('连锁').click()
  await expect(top(page).getByRole('radio', { checked: true })).toHaveCount(0)
  await expect(names).toHaveText(['钻石卡连锁'])
  await top(page).getByRole('tab', { name: '次卡' }).click()
  await expect(chip('全部')).toBeChecked()
  await expect(names).toHaveText(['足疗十次卡', '采耳五次卡'])

  await button(page, /^足疗十次卡/).click()
  await expect(region(page, '包含项目')).toHaveText('包含项目经典足疗￥198/60分钟x10')
  await expect(region(page, '办卡规则')).toHaveCount(0)
  await chooseMember(page)
  await toPayment(page)
  await expect(row(page, '赠送金额：')).toHaveCount(0)
  // A way back before the page has left by itself doesn't show the filled form again.
  await payRestBy(page, '现金')
  await expect(toast(page)).toContainText('办卡成功')
  await pressBack(page)
  await shows(page, CATALOGUE)
  expect(await cardsOf(backend, regularsId(11, 4))).toMatchObject([
    { balance: 0, itemList: [{ number: 10 }] },
  ])
})

test('a rule’s gifts are all given or chosen, and terms go with their mark', async ({ desk, backend }) => {
  const page = await desk()
  await openingOf(page, '金卡')
  await button(page, `${BIG_RULE}详情`).click()
  await expect(page.getByRole('dialog')).toContainText('（第1个月送100，第2个月送200，第3个月送300）')
  await page.getByRole('button', { name: '取消' }).click()
  await button(page, '充1000送150').click()
  await refused(page, '请选择办卡规则')

  // The reply for a rule that was marked before changes nothing.
  const late = await holdReply(page, '**/getRuleById*')
  await button(page, '充500送60').click()
  await late.asked
  await button(page, BIG_RULE).click()
  const [items, goods] = [region(page, '赠送项目'), region(page, '赠送商品')]
  await expect(goods).toContainText('(以下商品4选2)')
  await late.arrived()
  await items.getByText('采耳').click()
  await expect(marked(items)).toHaveCount(2)
  await goods.getByText('水果拼盘').click()
  await refused(page, '请选择2个商品')
  await goods.getByText('西湖龙井').click()
  await goods.getByText('陈皮普洱').click()
  await expect(toast(page)).toContainText('最多选择2个商品')
  await chooseMember(page)
  await toPayment(page)
  await expect(row(page, '赠送金额：')).toContainText('650')
  await expect(group(top(page), '套餐包含内容：').locator('b')).toHaveText([
    '西湖龙井',
    '水果拼盘',
    '采耳',
    '修脚',
  ])
  await payRestBy(page, '现金')
  await shows(page, CATALOGUE)
  expect(sales(backend)[0]!.topUp!.gifts.map(({ money }) => money)).toEqual([50, 100, 200, 300])
})

test('the only entry of an opening is sold even when tapped off, but never without a card number', async ({
  desk,
}) => {
  const page = await desk()
  await page.route('**/getAutoCardNo', (route) =>
    route.fulfill({ json: { errCode: 1, errMsg: '号段已用完' } }),
  )
  await openingOf(page, '养生年卡')
  for (const name of ['采耳', '修脚']) await region(page, '赠送项目').getByText(name).click()
  await button(page, '充1888送388').click()
  await expect(marked(region(page, '办卡规则'))).toHaveCount(0)
  await chooseMember(page)
  await refused(page, '号段已用完')
  await page.unroute('**/getAutoCardNo')
  await toPayment(page)
  await expect(top(page).locator('.facts')).toContainText('11600001')
  await expect(row(page, '办卡金额：')).toContainText('1888')
})

test('a card number that another till has taken is replaced, and one that the member has is no new card', async ({
  desk,
  backend,
}) => {
  const page = await desk()
  await page.route('**/getAutoCardNo', (route) => route.fulfill({ json: { errCode: 0, data: '118801' } }), {
    times: 1,
  })
  await openingOf(page, '银卡')
  await search(page, '办卡会员', regularsPhone(11, 0))
  await top(page).getByText('王丽华').click()
  await shows(page, OPENING)
  await toPayment(page)
  await expect(top(page).locator('.facts')).toContainText('卡号：118801')
  await loseReply(page, '**/createCard')
  await payRestBy(page, '现金')
  await expect(toast(page)).toContainText('网络异常')
  await tap(payButton(page))
  await expect(toast(page)).toHaveText('卡号118801已存在')
  await expect(top(page).locator('.facts')).toContainText('卡号：11600001')
  await tap(payButton(page))
  await expect(toast(page)).toHaveText('办卡成功')
  expect(sales(backend)).toHaveLength(1)
})

test('what the store changes about a marked rule is what is sold, and another load keeps the mark', async ({
  desk,
  backend,
}) => {
  const page = await desk()
  const rule = backend.world.cardRules.find(({ name }) => name === '充500送60')!
  await rechargeOfGold(page, backend)
  await mark(page, rule.name)
  Object.assign(rule, { name: '充600送80', price: 600, gift: 80 })
  const terms = page.waitForResponse('**/getRuleById*')
  await row(page, '销售员工').click()
  await button(page, /^02/).click()
  await (await terms).finished()
  await expect(marked(region(page, '充值规则'))).toHaveText('充600送80')
  await toPayment(page)
  await expect(row(page, '充值金额：')).toContainText('600')
  rule.price = 700
  await page.route('**/getRuleById*', (route) => route.abort(), { times: 1 })
  await tap(payButton(page))
  await expect(toast(page)).toHaveText('规则已变更，请返回重新选择')
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await goBack(page)
  await toPayment(page)
  await expect(row(page, '充值金额：')).toContainText('700')

  await page.route('**/getTypeById*', (route) => route.abort(), { times: 2 })
  await open(page, CATALOGUE)
  await button(page, /^金卡/).click()
  await mark(page, rule.name)
  await tapButton(page, '重新加载')
  await expect(button(page, '充1000送150')).toBeVisible()
  await expect(marked(region(page, '办卡规则'))).toHaveText('充600送80')
})

test('extra gifts keep days and dates in step, and outlast a catalogue that fails', async ({
  desk,
  backend,
}) => {
  const page = await desk()
  await rechargeOfGold(page, backend)
  await button(page, '+ 新增').click()
  for (const name of ['采耳 ￥88', '修脚 ￥98']) await button(page, name).click()
  await top(page).getByRole('tab', { name: '赠送商品' }).click()
  await button(page, '银耳羹 ￥28').click()
  await confirm(page)

  const items = region(page, '额外赠送项目')
  const dates = items.locator('.chip')
  const [ears, soup] = [group(items, '采耳'), group(top(page), '银耳羹')]
  const days = (line: Locator) => group(line, '有效天数：').getByRole('spinbutton')
  await expect(dates).toHaveText(['2026-04-04', '2026-04-04', '2026-04-04'])
  await expect(soup.locator('.gift-row')).toHaveText('银耳羹￥28')
  await group(items, '全部有效天数：').getByRole('spinbutton').fill('365')
  await days(ears).fill('1')
  await expect(dates).toHaveText(['2027-03-05', '2026-03-06', '2027-03-05'])
  for (const [day, number] of [
    ['5日', '0'],
    ['4日', '-1'],
  ] as const) {
    await page.clock.runFor(400)
    await ears.locator('.chip').click()
    await ears.getByRole('button', { name: day, exact: true }).click()
    await ears.getByRole('button', { name: '确认' }).click()
    await expect(days(ears)).toHaveValue(number)
    await expect(ears.getByRole('dialog')).toBeHidden()
  }
  await expect(dates.nth(1)).toHaveText('2026-03-04')
  await days(soup).fill('7')

  await page.route('**/goods/getTree', (route) => route.abort())
  await button(page, '+ 新增').click()
  await button(page, '修脚 ￥98').click()
  await confirm(page)
  await expect(dates).toHaveText(['2027-03-05', '2026-03-04'])
  await expect(days(soup)).toHaveValue('7')
  await soup.getByRole('button', { name: '删除' }).click()
  await items.getByRole('button', { name: '全部删除' }).click()
  await expect(top(page).getByText('全部有效天数：')).toHaveCount(0)
})

test('another card isn’t recharged by the terms of the one before', async ({ desk }) => {
  const page = await desk()
  await open(page, RECHARGE)
  await refused(page, '请选择会员卡')
  await chooseCard(page, '118801')
  await refused(page, '请选择充值规则')
  await button(page, BIG_RULE).click()
  await region(page, '赠送商品').getByText('水果拼盘').click()
  const reloaded = page.waitForResponse('**/getListByQuery')
  await row(page, '销售员工').click()
  await button(page, /^02/).click()
  await reloaded
  await expect(row(page, '销售员工')).toContainText('02 ')
  await expect(marked(region(page, '赠送商品'))).toHaveCount(1)

  await page.route('**/getListByQuery', () => {})
  await chooseCard(page, '118803')
  await expect(row(page, '卡类型')).toContainText('银卡')
  await expect(button(page, BIG_RULE)).toHaveCount(0)
  await expect(region(page, '赠送商品')).toHaveCount(0)
  await refused(page, '请选择充值规则')
})

test('a card that is off sale is held back where the store says so', async ({ desk, backend }) => {
  const page = await desk('all', 13)
  await open(page, RECHARGE, { card: (await cardsOf(backend, regularsId(13, 6), 13))[0]! })
  await mark(page, '充300送50')
  await refused(page, '该卡已经下架，不支持充值')
})

test('a recharge whose reply gets lost is found, and one that never arrived can be sent again', async ({
  desk,
  backend,
}) => {
  const page = await desk()
  const card = await rechargeOfGold(page, backend)
  // The card was recharged by this very rule before.
  await mark(page, '充1000分期送150')
  await toPayment(page)
  await page.route('**/createRecharge', (route) => route.abort(), { times: 1 })
  await payRestBy(page, '微信')
  await expect(toast(page)).toContainText('网络异常')

  await loseReply(page, '**/createRecharge')
  await confirm(page)
  await expect(toast(page)).toContainText('充值成功')
  await shows(page, 'pages/studio')
  expect((await cardsOf(backend, regularsId(11, 0)))[0]!.balance).toBeCloseTo(card.balance + 1050)
})

test('one lost look at a card’s history costs the cashier no second tap', async ({ desk, backend }) => {
  const page = await desk()
  await rechargeOfGold(page, backend)
  await mark(page, '充1000分期送150')
  await toPayment(page)
  await page.route('**/getMemberCardFlowPage*', (route) => route.abort(), { times: 1 })
  await payRestBy(page, '微信')
  await expect(toast(page)).toContainText('充值成功')
})

test('a sale that can’t be traced is looked for before the guest pays again', async ({ desk, backend }) => {
  const page = await desk('all', 13)
  await openingOf(page, '银卡')
  await chooseMember(page, 13)
  await toPayment(page)
  await page.route(
    '**/createCard',
    replyLost(() => page.route('**/member/get?*', (lookup) => lookup.abort())),
  )
  await scanCode(page, '13000001')
  await expect(toast(page)).toContainText('网络异常')

  await leavePaid(page, '500.00')
  await toPayment(page)
  await expect(row(page, '扫呗支付')).toContainText('已支付￥500.00')
  // The first failure’s toast would pass for that of the next.
  await expect(toast(page)).toBeHidden()
  await refused(page, '网络异常')
  await page.unroute('**/member/get?*')
  await confirm(page)
  await expect(page.getByRole('alertdialog')).toContainText('银卡13600001已办理')
  await tap(buttonIn(question(page, '银卡13600001已办理'), '不用了'))
  await shows(page, CATALOGUE)
  expect([sales(backend, 13).length, backend.world.scans.length]).toEqual([1, 1])
})

test('a paid scan isn’t forgotten when another till has recharged the card meanwhile', async ({
  desk,
  backend,
}) => {
  const [stuck, other] = [await desk('all', 13), await desk('noTill', 13)]
  for (const page of [stuck, other]) {
    await rechargeOfGold(page, backend, 13)
    await mark(page, '充500送60')
    await toPayment(page)
  }
  const link = gate()
  await stuck.route('**/createRecharge', (route) => link.released.then(() => route.abort()))
  const sent = stuck.waitForRequest('**/createRecharge')
  await scanCode(stuck, '13000001')
  await sent
  await keyIn(other, '现金', '补满')
  await confirm(other)
  await expect(toast(other)).toContainText('充值成功')
  link.release()
  await expect(stuck.getByRole('alertdialog')).toContainText(/扫呗支付￥500.00.*退款/)
})

test('a scan that went with a recharge doesn’t pay for the next one', async ({ desk, backend }) => {
  const page = await desk('all', 13)
  await rechargeOfGold(page, backend, 13)
  await mark(page, '充500送60')
  await toPayment(page)
  const history = '**/getMemberCardFlowPage'
  await page.route(
    '**/createRecharge',
    replyLost(() => page.route(history, (lookup) => lookup.abort())),
    { times: 1 },
  )
  await scanCode(page, '13000001')
  await expect(toast(page)).toContainText('网络异常')
  await leavePaid(page, '500.00')
  await page.unroute(history)

  await toPayment(page)
  await confirm(page)
  await tap(buttonIn(question(page, '已充值500元'), '再次提交'))
  await tap(buttonIn(question(page, '扫呗支付￥500.00已到账，但可能未计入账单'), '确定'))
  await typeCode(page, '13000002')
  await expect(toast(page)).toContainText('充值成功')
  expect(sales(backend, 13).map(paymentsOf)).toEqual([['扫呗支付 500'], ['扫呗支付 500']])
})

test('a scan above the price tells how to get on', async ({ desk, backend }) => {
  const page = await desk('all', 13)
  await rechargeOfGold(page, backend, 13)
  await mark(page, '充1000分期送150')
  await toPayment(page)
  await page.route('**/createRecharge', (route) => route.abort(), { times: 1 })
  await scanCode(page, '13000001')
  await expect(toast(page)).toContainText('网络异常')
  await leavePaid(page, '1000.00')
  await mark(page, '充500送60')
  await toPayment(page)
  await expect(region(page, '收款明细')).toContainText(
    '请返回选择扫码时的充值金额，或在扫呗为顾客退款后重新查询',
  )
})

test('a sale that began at the quick operations ends there', async ({ desk, backend }) => {
  const page = await desk()
  await open(page, QUICK)
  await button(page, '办卡').click()
  await button(page, /^银卡/).click()
  await chooseMember(page)
  await toPayment(page)
  await payRestBy(page, '现金')
  await shows(page, QUICK)

  // The recharge of a count card moves no balance, and is found all the same.
  await button(page, '充值').click()
  await chooseCard(page, '118802')
  await mark(page, '续十次')
  await toPayment(page)
  await loseReply(page, '**/createRecharge')
  await payRestBy(page, '现金')
  await shows(page, QUICK)
  expect(sales(backend)).toHaveLength(2)
})

test('a card that is recharged at the till pays there with its new balance', async ({ phone, backend }) => {
  const page = await phone({ as: 'all', stored: { rechargeCard: 1, tips: 1 } })
  await open(page, QUICK)
  await open(page, TILL, billOf(backend.world, 11, backend.time.now(), [['草本足疗', 9]]))
  await row(page, '会员卡').first().click()
  await top(page).locator('.search-bar input').fill('118801')
  await top(page).locator('.search-bar input').press('Enter')
  const card = region(page, '会员卡 118801')
  await expect(card).toContainText('1517.52元')
  await tap(buttonIn(card, '充值'))
  await mark(page, '充1000分期送150')
  await toPayment(page)
  await payRestBy(page, '现金')
  await expect(toast(page)).toHaveText('充值成功')
  await shows(page, 'pages/storeOperations/memberQuery')
  await expect(card).toContainText('2567.52元')
  await tap(card.getByText('118801'))
  await shows(page, TILL)
  await expect(top(page).locator('.page-footer')).toContainText('已收￥2043.36，还应收：￥0.00')
})

test('a scan that is paid waits for the corrected card number', async ({ desk, backend }) => {
  const page = await desk('all', 12)
  await openingOf(page, '银卡')
  await chooseMember(page, 12)
  await refused(page, '请输入实体卡面码')
  await top(page).getByLabel('实体卡面码').fill('128801')
  await toPayment(page)
  await keyIn(page, '现金', '70')
  await scanCode(page, '13000001')
  await expect(toast(page)).toContainText('卡号128801已存在')

  await leavePaid(page, '430.00')
  await top(page).getByLabel('实体卡面码').fill('V001')
  await toPayment(page)
  await expect(row(page, '扫呗支付')).toContainText('已支付￥430.00')
  await keyIn(page, '现金', '70')
  await confirm(page)
  await shows(page, CATALOGUE)
  expect(sales(backend, 12).map(paymentsOf)).toEqual([['现金 70', '扫呗支付 430']])
  expect(backend.world.scans).toHaveLength(1)
})

test('an owner recharges a card in the store where it is at home', async ({ phone, backend }) => {
  const page = await phone({ as: 'owner' })
  await rechargeOfGold(page, backend, 13)
  await row(page, '销售员工').click()
  await button(page, /^901/).click()
  await button(page, '+ 新增').click()
  await button(page, '采耳 ￥88').click()
  await confirm(page)
  await mark(page, '充500送60')
  await toPayment(page)
  await scanCode(page, '13000001')
  await shows(page, 'pages/initPage')
  const [bill] = sales(backend, 13)
  expect(moneyOf(bill!.payments)).toBe(500)
  expect(bill!.topUp).toMatchObject({ cardId: regularsCardId(13, '8801'), sellers: [{ staffId: 13001 }] })
})
