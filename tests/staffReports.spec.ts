import type { Locator, Page } from '@playwright/test'
import { booksOf } from '../backend/ledger/books'
import { methodOf } from '../backend/ledger/records'
import { billLines, sumsOf } from '../backend/ledger/openBills'
import { act } from '../backend/api'
import { expect, holdReply, open, people, pullDown, test, top } from './support/fixtures'
import { button, pressBack, radio, shows, tab, tap, tapButton } from './support/screen'
import { cents, shownTotal, STATEMENT, total } from './support/commissionFixtures'

/* An owner ranks the staff of a store, and opens what somebody has earned: both tell the same money. */

const RANKING = 'pages/mrwPage/report/techComSummary'
const DETAILS = 'pages/mrwPage/report/commissionDetails'
const LAKESIDE = '云溪足道·湖畔店'
const ENTRY = { chooseStoreId: 11 }

const rows = (page: Page) => top(page).locator('tbody tr')
const rowOf = (page: Page, name: string) => rows(page).filter({ hasText: name })
const amountIn = async (row: Locator) => cents((await row.locator('td').last().textContent())!)
const sum = (page: Page) => top(page).locator('tfoot tr')
const podium = (page: Page) => top(page).locator('.podium')
const leavers = (page: Page) => top(page).getByRole('checkbox', { name: '展示离职员工' })
async function chooseStore(page: Page, name: string) {
  await tapButton(page, /^选择门店/)
  await tap(top(page).getByRole('option', { name }))
}

test('row, statement and the employee’s own phone tell the same money', async ({ phone }) => {
  const page = await phone({ as: 'owner', stored: ENTRY })
  await open(page, RANKING)
  await tap(radio(page, '昨日'))
  const row = rowOf(page, '08 林小雨')
  const earned = await amountIn(row)
  expect(earned).toBeGreaterThan(0)
  await tap(row)
  await shows(page, DETAILS)
  await expect(top(page).locator('.page-header')).toContainText('【林小雨】提成详情')
  await expect(radio(page, '昨日')).toBeChecked()
  expect(await shownTotal(page)).toBe(earned)

  const own = await phone({ as: 'technician' })
  await open(own, STATEMENT, { typeIndex: 0 })
  expect(await shownTotal(own)).toBe(earned)
})

test('another store’s statement counts by that store’s own time, like the row', async ({
  phone,
  backend,
}) => {
  const { world } = backend
  const lakeside = world.storeOf(12)
  const morning = Date.parse('2026-03-05T08:00:00+08:00')
  const late = booksOf(world, lakeside).lines.find(
    ({ staffId, createdAt, bill }) => staffId && bill && createdAt < morning && bill.paidAt > morning,
  )!
  const { cardNo, name } = world.staff.find(({ id }) => id === late.staffId)!
  const page = await phone({ as: 'owner', stored: ENTRY })
  await open(page, RANKING)
  await tap(radio(page, '昨日'))
  await chooseStore(page, LAKESIDE)
  const row = rowOf(page, `${cardNo} ${name}`)
  const earned = await amountIn(row)
  await tap(row)
  await shows(page, DETAILS)
  expect(await shownTotal(page)).toBe(earned)

  // A preset is the statement's own; dates that are chosen here are for the ranking, too.
  await tap(radio(page, '本月'))
  await expect(total(page)).not.toHaveText((earned / 100).toFixed(2))
  await pressBack(page)
  await expect(radio(page, '昨日')).toBeChecked()
  await expect(button(page, /^选择门店/)).toHaveText(LAKESIDE)
  await tap(row)
  await shows(page, DETAILS)
  await tap(radio(page, '自定义'))
  await tapButton(page, '确定')
  await expect(radio(page, '自定义')).toBeChecked()
  expect(await shownTotal(page)).toBe(earned)
  await pressBack(page)
  await expect(radio(page, '自定义')).toBeChecked()
  expect(await amountIn(row)).toBe(earned)
})

test('who has left stands in every ranking once the owner wants to see them', async ({ phone }) => {
  const page = await phone({ as: 'owner', stored: ENTRY })
  await open(page, RANKING)
  await tap(radio(page, '昨日'))
  await expect(rows(page)).not.toHaveCount(0)
  await expect(leavers(page)).not.toBeChecked()
  await expect(top(page)).not.toContainText('已离职')
  await tap(leavers(page))
  await expect(podium(page)).toContainText('欧阳晓彤')
  const place = 1 + (await rows(page).allTextContents()).findIndex((text) => text.includes('已离职'))
  await tap(rowOf(page, '已离职').first())
  await shows(page, DETAILS)
  await expect(top(page).locator('.ranks')).toContainText(`提成排名 ${place}`)

  await open(page, 'pages/mrwPage/report/staffClockCommission')
  await expect(leavers(page)).toBeChecked()
  await tap(radio(page, '昨日'))
  await expect(rowOf(page, '已离职')).not.toHaveCount(0)
})

test('only the last choice stands, and after a failure no figures at all', async ({ phone }) => {
  const page = await phone({ as: 'owner', stored: ENTRY })
  await open(page, RANKING)
  await expect(rows(page)).not.toHaveCount(0)
  const first = await holdReply(page, '**/commissionSummaryPage')
  await tap(tab(page, '总钟数排名'))
  await first.asked
  await tap(tab(page, '主项点约加'))
  await tap(tab(page, '办卡充值实收'))
  await tap(radio(page, '上月'))
  const figures = async () => (await rows(page).locator('td:nth-child(3)').allTextContents()).map(Number)
  await expect.poll(async () => (await figures())[0]).toBeGreaterThan(1000)
  const shown = await figures()
  expect(shown).toEqual([...shown].sort((a, b) => b - a))
  await expect(sum(page)).toContainText((shown.reduce((all, one) => all + one * 100, 0) / 100).toFixed(2))
  await first.arrived()
  await page.clock.runFor(500)
  expect(await figures()).toEqual(shown)

  await page.context().setOffline(true)
  await tap(tab(page, '办卡充值实收'))
  await expect(top(page)).toContainText('网络异常')
  await expect(rows(page)).toHaveCount(0)
  await tap(radio(page, '今日'))
  await expect(top(page)).toContainText('网络异常')
  await expect(podium(page)).toHaveCount(0)
  await expect(rows(page)).toHaveCount(0)
  await expect(top(page)).not.toContainText('暂无数据')
  await page.context().setOffline(false)
  await tapButton(page, '重新加载')
  await expect(rows(page)).not.toHaveCount(0)
  await expect(tab(page, '办卡充值实收')).toHaveAttribute('aria-selected', 'true')

  const again = page.waitForRequest('**/commissionSummaryPage')
  await tap(tab(page, '办卡充值实收'))
  expect((await again).postDataJSON()).toMatchObject({ sortColumn: 13, wordState: 0, timeType: 1 })
})

test('a pull-down shows what a bill has just brought', async ({ phone, backend, room }) => {
  const { world } = backend
  const page = await phone({ as: 'owner', stored: ENTRY })
  await open(page, RANKING)
  await expect(sum(page)).toBeVisible()
  const before = await amountIn(sum(page))
  const store = world.storeOf(11)
  const due = billLines(world, store, { rooms: [room('803')] }).filter(({ bill }) => !bill)
  booksOf(world, store).settle(
    due.map((line) => ({ line })),
    {
      id: world.newId(),
      paidAt: backend.time.now(),
      cashierId: world.staff[0]!.id,
      payments: [{ methodId: methodOf('现金'), money: sumsOf(due).due }],
      reductions: [],
    },
  )
  await pullDown(page)
  await expect.poll(() => amountIn(sum(page))).toBeGreaterThan(before)
  const asked = { storeId: 11, startTime: '2026-03-05', endTime: '2026-03-05', timeType: 1 }
  const reply = await act(
    backend,
    people.owner.phone,
    'POST /api/homeAppletCommission/commissionSummaryPage',
    {
      ...asked,
      billState: 1,
      sortColumn: 1,
      sortType: 0,
      wordState: 0,
      offset: 1,
      size: 100,
    },
  )
  const all = reply.list!.reduce((whole, row) => whole + Math.round(Number(row.totalCommission) * 100), 0)
  expect(await amountIn(sum(page))).toBe(all)
})

test.describe('a minute before the business day ends', () => {
  test.use({ now: '2026-03-05T05:59:00+08:00' })

  test('the statement shows the day whose ranking led to it, and then goes on with the present one', async ({
    phone,
    backend,
  }) => {
    const page = await phone({ as: 'owner', stored: ENTRY })
    await open(page, RANKING)
    const row = rows(page).first()
    const earned = await amountIn(row)
    backend.time.set('2026-03-05T06:01:00+08:00')
    await page.clock.setFixedTime(backend.time.now())
    await row.click()
    await shows(page, DETAILS)
    await expect(radio(page, '今日')).toBeChecked()
    expect(await shownTotal(page)).toBe(earned)
    await page.clock.runFor(60_000)
    await expect.poll(() => shownTotal(page)).toBe(0)
  })
})
