import type { Page } from '@playwright/test'
import { booksOf } from '../backend/ledger/books'
import { finger, expect, holdReply, open, pullDown, test, toast, top } from './support/fixtures'
import { button, radio, shows, tab, tap, tapButton } from './support/screen'

/* The owner's tables: income by day, sales, clocks and guests of a store, and its running day on patrol. */

const [RIVERSIDE, LAKESIDE] = ['云溪足道·滨江店', '云溪足道·湖畔店']
const DAYS = 'pages/mrwPage/report/businessDaySummary'
const SALES = 'pages/mrwPage/report/salesStatisticsTable'
const CLOCKS = 'pages/mrwPage/report/clockStatistics'
const GUESTS = 'pages/mrwPage/report/passengerFlow'

const tables = (page: Page) => top(page).locator('.data-table')
async function chooseStore(page: Page, name: string) {
  await tap(button(page, /^选择门店/))
  await tap(top(page).getByRole('option', { name }))
}
/** All figures of the page, once they are there. */
async function figures(page: Page) {
  await expect(top(page).locator('[aria-busy=true]')).toHaveCount(0)
  await expect(tables(page).first()).toBeVisible()
  return tables(page).allTextContents()
}

for (const { name, address, presets, openIt } of [
  {
    name: 'income by day',
    address: '**/homeAppleBusinessStatistics/getPage',
    presets: ['近十天', '本月'],
    openIt: (page: Page) => open(page, DAYS),
  },
  { name: 'sales', address: '**/salesStatisticsCombine', openIt: (page: Page) => open(page, SALES) },
  {
    name: 'clocks of the staff',
    address: '**/homeAppletStaffStatistics/getPage',
    openIt: (page: Page) => open(page, CLOCKS, { type: 1 }),
  },
  {
    name: 'clocks of the services',
    address: '**/getItemPage',
    openIt: (page: Page) => open(page, CLOCKS, { type: 2 }),
  },
  {
    name: 'guests by the hour',
    address: '**/getIntervalFlow',
    openIt: (page: Page) => open(page, GUESTS, { from: 'boss' }),
  },
])
  test(`${name}: only the last choice’s figures stand on the screen, and none after a failure`, async ({
    phone,
  }) => {
    const [short, long] = presets ?? ['昨日', '上月']
    const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
    await openIt(page)
    await tap(radio(page, short!))
    const wanted = await figures(page)

    const slow = await holdReply(page, address)
    await tap(radio(page, long!))
    await slow.asked
    await expect(tables(page)).toHaveCount(0)
    await chooseStore(page, LAKESIDE)
    expect(await figures(page)).not.toEqual(wanted)
    await tap(radio(page, short!))
    await chooseStore(page, RIVERSIDE)
    expect(await figures(page)).toEqual(wanted)
    await slow.arrived()
    expect(await figures(page)).toEqual(wanted)

    await page.context().setOffline(true)
    await tap(radio(page, long!))
    await expect(top(page)).toContainText('网络异常')
    await expect(tables(page)).toHaveCount(0)
    await page.context().setOffline(false)
    await tapButton(page, '重新加载')
    expect(await figures(page)).not.toEqual(wanted)
    await expect(top(page)).not.toContainText('–')
    await expect(button(page, '重新加载')).toHaveCount(0)
  })

test('three months with amounts of a million can be read on a narrow phone', async ({ phone }) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  await page.setViewportSize({ width: 320, height: 640 })
  const amount = 1234567.89
  const days = Array.from({ length: 92 }, (_, i) => ({
    createTime: new Date(Date.UTC(2025, 11, 4 + i)).toISOString(),
    turnoverBusinessMoney: amount,
    nonBusinessMoney: amount,
    cashMoney: amount,
  }))
  let asked = 0
  await page.route('**/homeAppleBusinessStatistics/getPage', (route) => {
    asked++
    return route.fulfill({ json: { errCode: 0, errMsg: '', data: { list: days, total: days.length } } })
  })
  await open(page, DAYS)
  await expect(tables(page).locator('tbody tr')).toHaveCount(92)
  const row = tables(page).locator('tbody tr').nth(2)
  const [date, last] = [row.locator('td').first(), row.locator('td').last()]
  const before = (await date.boundingBox())!

  await row.scrollIntoViewIfNeeded()
  const { y } = (await row.boundingBox())!
  const touch = await finger(page)
  await touch('touchStart', { x: 280, y: y + 10 })
  for (const x of [240, 160, 60, 10]) await touch('touchMove', { x, y: y + 14 })
  await touch('touchEnd')
  await expect(last).toBeInViewport({ ratio: 0.99 })
  await expect(last).toHaveText(String(amount))
  expect((await date.boundingBox())!.x).toBe(before.x)
  expect(await last.evaluate((cell) => cell.scrollWidth - cell.clientWidth)).toBe(0)
  expect(asked).toBe(1)
})

for (const [what, route, params, address] of [
  ['staff', 'pages/mrwPage/report/techComSummary', {}, '**/commissionSummaryPage'],
  ['services', CLOCKS, { type: 2 }, '**/getItemPage'],
] as const)
  test(`a ranking of ${what} that ends after a hundred says so, and adds up no part for the whole`, async ({
    phone,
  }) => {
    const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
    const list = Array.from({ length: 100 }, (_, i) => ({
      staffId: i,
      cardNo: `${i}`,
      name: `${i}`,
      cost: 1,
    }))
    const answer = (rows: object[]) =>
      page.route(address, (reply) =>
        reply.fulfill({ json: { errCode: 0, errMsg: '', data: { list: rows } } }),
      )
    await answer(list)
    await open(page, route, params)
    await expect(top(page).getByText('仅显示前100')).toBeVisible()
    await expect(tables(page).last().locator('tfoot')).toHaveCount(0)
    await answer(list.slice(1))
    await tap(radio(page, '昨日'))
    await expect(tables(page).last().locator('tfoot')).toContainText('合计')
    await expect(top(page).getByText('仅显示前100')).toHaveCount(0)
  })

test('categories of one name open together, and the headline alone follows the discounts', async ({
  phone,
}) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  const line = { number: 1, foldingSale: 100, afterFoldingSale: 80, saleRate: 50 }
  const itemList = ['经典足疗', '草本足疗'].map((itemName) => ({
    typeName: '足疗',
    children: [{ ...line, itemName }],
  }))
  const data = { statisticalTime: '', itemList, goodsList: [] }
  await page.route('**/salesStatisticsCombine', (route) =>
    route.fulfill({ json: { errCode: 0, errMsg: '', data } }),
  )
  await open(page, SALES)
  await expect(top(page).locator('.head-figure')).toHaveText('折前销售额200.00')
  await tap(button(page, '足疗小计').first())
  await expect(tables(page).first()).toContainText('经典足疗')
  await expect(tables(page).first()).toContainText('草本足疗')
  const all = await figures(page)
  await tap(radio(page, '折后'))
  await expect(top(page).locator('.head-figure')).toHaveText('折后销售额160.00')
  expect(await figures(page)).toEqual(all)
})

test('the note below the total of all services stays open for another period, that of one service doesn’t', async ({
  phone,
}) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  await open(page, CLOCKS, { type: 2 })
  await figures(page)
  const costs = tables(page).last()
  await tap(costs.locator('tbody').first().getByRole('button'))
  await tap(costs.getByRole('button', { name: '合计' }))
  await expect(costs.getByText('提成：')).toHaveCount(2)
  await tap(radio(page, '上月'))
  await figures(page)
  await expect(costs.getByText('提成：')).toHaveText(/利率：--/)
})

test('staff see the guests of their own store alone', async ({ desk, someone }) => {
  const page = await desk('all', 12)
  // Somebody who is an owner, too, has chosen another store there.
  await page.evaluate(() => localStorage.setItem('chooseStoreId', '11'))
  let stores = 0
  page.on('request', (request) => (stores += Number(request.url().includes('homeTotalIncome'))))
  await tap(top(page).locator('.card', { hasText: '实时客流' }).locator('header > span'))
  await shows(page, GUESTS)
  await tap(radio(page, '昨日'))
  const period = { storeId: 12, startTime: '2026-03-04', endTime: '2026-03-04' }
  const hours = await someone('owner', 'POST /api/homeAppleBusinessStatistics/getIntervalFlow', period)
  expect(hours.length).toBeGreaterThan(5)
  await expect(tables(page).locator('tbody tr')).toHaveText(
    hours.map((hour) =>
      [hour.interval, hour.firstClockCounts, hour.sanCounts, hour.tuanCounts, hour.huiCounts].join(''),
    ),
  )
  await expect(button(page, /^选择门店/)).toHaveCount(0)

  await tap(tab(page, '团购客流'))
  await expect(tables(page).locator('tbody tr td:last-child')).toHaveText(
    hours.map(({ tuanCounts }) => String(tuanCounts)),
  )
  await tapButton(page, '统计说明')
  await expect(top(page).getByRole('dialog')).toContainText('散客：结账时，未使用团购或会员的首钟数量')
  await tapButton(page, '确定')
  await page.clock.runFor(400)
  await shows(page, GUESTS)
  await pullDown(page)
  await expect(radio(page, '今日')).toBeChecked()
  expect(stores).toBe(0)
})

test('an owner without the right to a report learns so', async ({ phone }) => {
  const page = await phone({ as: 'singleStore', stored: { chooseStoreId: 12 } })
  await open(page, SALES)
  await expect(top(page)).toContainText('没有权限')
  await expect(tables(page)).toHaveCount(0)
})

test('on patrol an owner sees the running day of the store, and what changes in it', async ({
  phone,
  backend: { world, time },
  someone,
}) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  await open(page, 'pages/mrwPage/store/home', { setTime: '06:00' })
  const sum = top(page).locator('.card').first()
  const detail = () =>
    someone('owner', 'POST /api/homeAppleBusinessStatistics/getDetail', {
      storeId: 11,
      timeStart: '2026-03-05',
      timeEnd: '2026-03-05',
    })
  const before = await detail()
  await expect(sum).toContainText(`现金流${before.cashMoney}营业收入${before.turnoverBusinessMoney}`)
  const guests = (await sum.textContent())!.split('客流').at(-1)
  await expect(top(page)).toContainText(`客流(${guests})`)
  await expect(top(page).locator('.card', { hasText: '技师钟数排名' }).locator('tbody tr')).toHaveCount(5)

  const books = booksOf(world, world.storeOf(11))
  const sale = books.all('bills').findLast(({ kind }) => kind === 'card')!
  books.enter('bills', { ...sale, id: world.newId(), paidAt: time.now() })
  await pullDown(page)
  const after = await detail()
  expect(after.cashMoney).toBeGreaterThan(before.cashMoney)
  await expect(sum).toContainText(`现金流${after.cashMoney}`)

  await tap(tab(page, '房态'))
  await page.context().setOffline(true)
  await tap(tab(page, '营业'))
  await expect(toast(page)).toBeVisible()
  await expect(sum).toContainText('现金流–')
  await expect(button(page, '重新加载')).toHaveCount(1)
  await page.context().setOffline(false)
  await tap(sum.getByRole('button', { name: '重新加载' }))
  await expect(sum).toContainText(`现金流${after.cashMoney}`)
  await expect(button(page, '重新加载')).toHaveCount(0)
})
