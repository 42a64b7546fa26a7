import type { Page } from '@playwright/test'
import { booksOf } from '../backend/ledger/books'
import type { Backend } from '../backend/backend'
import { sumCardChanges } from '../app/pages/mrwPage/report/businessStatistics/cardChanges'
import { expect, holdReply, open, pullDown, test as base, toast, top } from './support/fixtures'
import { button, pressBack, radio, shows, tab, tap, tapButton } from './support/screen'

/* An owner reads what a store has earned: always the figures of the store and the period that stand above them. */

const LAKESIDE = '云溪足道·湖畔店'
const statistics = 'pages/mrwPage/report/businessStatistics'

const test = base.extend<{ report: Page }>({
  report: async ({ phone }, use) => {
    const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
    await open(page, statistics)
    await use(page)
  },
})

const headFigure = (page: Page) => top(page).locator('.head-figure b')
const store = (page: Page) => button(page, /^选择门店/)
async function chooseStore(page: Page, name: string) {
  await tap(store(page))
  await tap(top(page).getByRole('option', { name }))
}
/** What the figures cover, as the report tells it. */
async function expectPeriod(page: Page, text: string) {
  await tapButton(page, '数据按营业时间统计')
  await expect(top(page).getByRole('dialog')).toContainText(text)
  await tapButton(page, '确定')
  await page.clock.runFor(400)
  await expect(top(page).getByRole('dialog')).toHaveCount(0)
}

/** Somebody buys now what somebody else has bought before. */
function sellAgain({ world, time }: Backend, kind: 'card' | 'recharge') {
  const books = booksOf(world, world.storeOf(11))
  const bill = books.all('bills').findLast((one) => one.kind === kind)!
  books.enter('bills', { ...bill, id: world.newId(), paidAt: time.now() })
}

test('only the last choice’s figures stand on the screen, and none after a failure', async ({
  report: page,
  backend,
  someone,
}) => {
  const cashOf = async (storeId: number, timeStart: string, timeEnd = timeStart) =>
    (
      await someone('owner', 'POST /api/homeAppleBusinessStatistics/getDetail', {
        storeId,
        timeStart,
        timeEnd,
      })
    ).cashMoney
  const before = await cashOf(11, '2026-03-05')
  await expect(headFigure(page)).toHaveText(`￥${before}`)
  sellAgain(backend, 'card')
  await pullDown(page)
  const today = await cashOf(11, '2026-03-05')
  expect(today).toBeGreaterThan(before)
  await expect(headFigure(page)).toHaveText(`￥${today}`)

  const lastMonth = await holdReply(page, '**/getDetail')
  await tap(radio(page, '上月'))
  await lastMonth.asked
  await expect(headFigure(page)).toHaveText('–')
  await tap(radio(page, '昨日'))
  await chooseStore(page, LAKESIDE)
  const yesterday = `￥${await cashOf(12, '2026-03-04')}`
  await expect(headFigure(page)).toHaveText(yesterday)
  await lastMonth.arrived()
  await expect(store(page)).toHaveText(LAKESIDE)
  await expect(headFigure(page)).toHaveText(yesterday)

  await page.context().setOffline(true)
  await tap(radio(page, '本月'))
  await expect(top(page).getByRole('alert')).toContainText('网络异常')
  await expect(headFigure(page)).toHaveText('–')
  await expect(top(page).locator('.amount-bars')).toHaveCount(0)
  await pullDown(page)
  await expect(toast(page)).toContainText('网络异常')
  await expect(button(page, '重新加载')).toHaveCount(1)
  await page.context().setOffline(false)
  await tapButton(page, '重新加载')
  await expect(headFigure(page)).toHaveText(`￥${await cashOf(12, '2026-03-01', '2026-03-31')}`)
})

test('the member figures follow the last filter, which a store without chain cards doesn’t have', async ({
  report: page,
  someone,
}) => {
  const period = { timeStart: '2026-02-01', timeEnd: '2026-02-28' }
  const netOf = async (storeId: number, queryType: number) => {
    const asked = { storeId, queryType, ...period }
    const changes = await someone('owner', 'POST /api/homeAppleMemberCard/getUserSumByType', asked)
    return `￥${sumCardChanges(changes).net}`
  }
  await tap(radio(page, '上月'))
  await tap(tab(page, '会员'))
  await expect(headFigure(page)).toHaveText(await netOf(11, 0))

  const allCards = await holdReply(page, '**/getUserSumByType')
  await tap(radio(page, '在本店交易的所有卡变动'))
  await allCards.asked
  await expect(headFigure(page)).toHaveText('–')
  await tap(radio(page, '外店在本店'))
  const fromElsewhere = await netOf(11, 3)
  await expect(headFigure(page)).toHaveText(fromElsewhere)
  await allCards.arrived()
  await expect(headFigure(page)).toHaveText(fromElsewhere)

  const noChain = { errCode: 0, errMsg: '', data: 0 }
  await page.route('**/getChain?storeId=12', (route) => route.fulfill({ json: noChain }))
  await chooseStore(page, LAKESIDE)
  await expect(headFigure(page)).toHaveText(await netOf(12, 0))
  await expect(radio(page, '外店在本店')).toHaveCount(0)
  await expect(top(page).getByText('跨店消费')).toHaveCount(0)
})

test('a company whose stores don’t settle recharges still reads how they settle the rest', async ({
  report: page,
  backend,
}) => {
  const company = backend.world.companies[0]!
  company.settlement = { ...company.settlement, topUpProportion: 0 }
  await tap(tab(page, '会员'))
  await expect(top(page).getByText('充值结算比例0%，消费结算比例80%')).toBeVisible()
})

test('a report that opens without a link says so, and begins once the stores are known', async ({
  phone,
}) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  await page.route('**/homeTotalIncome', (route) => route.abort())
  await open(page, statistics)
  await expect(top(page)).toContainText('网络异常')
  await tap(radio(page, '昨日'))
  await expect(top(page)).toContainText('网络异常')
  await page.unroute('**/homeTotalIncome')
  await tapButton(page, '重新加载')
  await expect(headFigure(page)).toContainText('￥')
  await expect(radio(page, '昨日')).toBeChecked()
  await expectPeriod(page, '2026-03-04 06:00至2026-03-05 05:59')
})

test('a daily report shows its own day again after every pull-down, and takes dates that were chosen above it', async ({
  phone,
}) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  const day = '2026-03-02'
  await open(page, statistics, { storeId: 12, period: { type: 2, startTime: day, endTime: day } })
  await expect(store(page)).toHaveText(LAKESIDE)
  await expect(radio(page, '自定义')).toBeChecked()
  await expectPeriod(page, '2026-03-02 08:00至2026-03-03 07:59')

  await tap(radio(page, '本月'))
  await expectPeriod(page, '2026-03-01 08:00至2026-04-01 07:59')
  await pullDown(page)
  await expect(radio(page, '自定义')).toBeChecked()
  await expectPeriod(page, '2026-03-02 08:00至2026-03-03 07:59')

  await tap(radio(page, '上月'))
  await tap(tab(page, '非营业收入'))
  await tap(button(page, '查看明细').first())
  await shows(page, 'pages/mrwPage/report/saleStatistics')
  await expect(radio(page, '上月')).toBeChecked()
  await tap(radio(page, '昨日'))
  await tap(radio(page, '自定义'))
  await tapButton(page, '确定')
  await expect(radio(page, '自定义')).toBeChecked()
  await pressBack(page)
  await shows(page, statistics)
  await expect(radio(page, '自定义')).toBeChecked()
  await expect(top(page)).toContainText('2026-03-04至2026-03-04')
  await expectPeriod(page, '2026-03-04 08:00至2026-03-05 07:59')
})

test('the cash flow tells the paid bookings, too, although the home couldn’t ask whether it should', async ({
  phone,
}) => {
  const settings = '**/getMerchantConfigInfo*'
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  await page.route(settings, (route) => route.abort())
  await open(page, statistics)
  await expect(headFigure(page)).toContainText('￥')
  await expect(top(page).getByRole('alert')).toContainText('网络异常')
  await expect(top(page)).not.toContainText('预约订单')
  await page.unroute(settings)
  await tapButton(page, '重新加载')
  await expect(top(page)).toContainText('预约订单')
})

test('no recharge is missing or stands twice, though a page got lost and somebody paid meanwhile', async ({
  phone,
  backend,
  someone,
}) => {
  const page = await phone({ as: 'owner' })
  const [first, last] = ['2026-02-20', '2026-03-05']
  const asked = { storeId: 11, checkOutType: 2, startTime: first, endTime: last, setTime: '06:00' }
  const { list } = await someone('owner', 'POST /api/reportForm/getCardCheckoutList', {
    ...asked,
    offset: 1,
    size: 999,
  })
  expect(list.length).toBeGreaterThan(20)
  await open(page, 'pages/mrwPage/report/saleStatistics', {
    type: 2,
    storeId: 11,
    period: { preset: 4, first, last },
  })
  const bills = top(page).getByRole('article')
  await expect(bills).toHaveCount(10)

  await page.route('**/getCardCheckoutList', (route) => route.abort(), { times: 2 })
  await bills.last().scrollIntoViewIfNeeded()
  await expect(toast(page)).toContainText('获取办卡充值明细失败：网络异常')
  sellAgain(backend, 'recharge')
  await tapButton(page, '重新加载')
  await expect(async () => {
    await bills.last().scrollIntoViewIfNeeded()
    expect(await bills.count()).toBe(list.length)
  }).toPass({ intervals: [200], timeout: 30_000 })
  expect(await bills.locator('header > span').allTextContents()).toEqual(
    list.map(({ checkoutCode }) => checkoutCode),
  )
  await expect(top(page)).toContainText('没有更多了')
})

test('after a cut link one tap brings back the bills of a period and what they come to', async ({
  phone,
}) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  await open(page, 'pages/mrwPage/report/saleStatistics', { type: 2, storeId: 11 })
  await expect(headFigure(page)).not.toHaveText('–')
  await page.context().setOffline(true)
  await tap(radio(page, '上月'))
  await expect(top(page)).toContainText('网络异常')
  await expect(headFigure(page)).toHaveText('–')
  await page.context().setOffline(false)
  await tapButton(page, '重新加载')
  await expect(top(page).getByRole('article')).toHaveCount(10)
  await expect(headFigure(page)).not.toHaveText('–')
  await expect(button(page, '重新加载')).toHaveCount(0)
})

test.describe('early on New Year’s Day', () => {
  test.use({ now: '2027-01-01T07:00:00+08:00' })

  test('each store has its own day and month, and the bills behind a figure are those that it counts', async ({
    report: page,
  }) => {
    await expectPeriod(page, '2027-01-01 06:00至2027-01-02 05:59')
    await tap(radio(page, '本月'))
    await expectPeriod(page, '2027-01-01 06:00至2027-02-01 05:59')
    await chooseStore(page, LAKESIDE)
    await expectPeriod(page, '2026-12-01 08:00至2027-01-01 07:59')
    await tap(radio(page, '上月'))
    await expectPeriod(page, '2026-11-01 08:00至2026-12-01 07:59')

    await tap(radio(page, '本月'))
    await tap(tab(page, '非营业收入'))
    const cards = top(page).locator('.card').filter({ hasText: '查看明细' }).first()
    const [, amount] = (await cards.locator('.sum b').textContent())!.split('¥')
    await tap(cards.getByRole('button', { name: '查看明细' }))
    await shows(page, 'pages/mrwPage/report/saleStatistics')
    await expect(headFigure(page)).toHaveText(amount!)
    await expect(store(page)).toHaveText(LAKESIDE)
  })

  test('the bills are those of the report’s “上月”, until the owner taps it there', async ({
    report: page,
  }) => {
    await chooseStore(page, LAKESIDE)
    await tap(radio(page, '上月'))
    await tap(tab(page, '非营业收入'))
    await tap(button(page, '查看明细').first())
    await shows(page, 'pages/mrwPage/report/saleStatistics')
    await expect(radio(page, '上月')).toBeChecked()
    await expectPeriod(page, '2026-11-01至2026-11-30')
    await tap(radio(page, '上月'))
    await expectPeriod(page, '2026-12-01至2026-12-31')

    // The dates stay for another store, though its “今日” is a day later, and also after the page was covered.
    await tap(radio(page, '今日'))
    await chooseStore(page, '滨江店')
    for (let look = 0; look < 2; look++) await expectPeriod(page, '2026-12-31至2026-12-31')
  })

  test('a report that stays in front goes on with the business day', async ({ report: page, backend }) => {
    await chooseStore(page, LAKESIDE)
    await expectPeriod(page, '2026-12-31 08:00至2027-01-01 07:59')
    await expect(headFigure(page)).not.toHaveText(/^(–|￥0)$/)
    backend.time.set('2027-01-01T08:00:00+08:00')
    await page.clock.setSystemTime(backend.time.now())
    await page.clock.runFor(60_000)
    await expectPeriod(page, '2027-01-01 08:00至2027-01-02 07:59')
    await expect(headFigure(page)).toHaveText('￥0')
  })
})
