import type { Page } from '@playwright/test'
import { fileSample } from '../backend/api/approvals/command'
import { auditStates } from '../contract'
import {
  cents,
  DETAILS,
  figuresOfTab,
  kindCard,
  radio,
  rows,
  sentBy,
  shownTotal,
  STATEMENT,
  SUM,
  sumOfRows,
  total,
  totals,
} from './support/commissionFixtures'
import { expect, holdReply, open, pullDown, signIn, test, toast, top } from './support/fixtures'
import { payCash } from './support/paying'
import { button, shows, tab, tapButton } from './support/screen'

const retry = (page: Page) => tapButton(page, '重新加载')
const cutLink = (page: Page) => page.route('**/api/**', (route) => route.abort())

async function switchTo(page: Page, store: string) {
  const { result } = await open(page, 'pages/mine/changeStore')
  await tapButton(page, new RegExp(store))
  await result
}

for (const storeId of [11, 12])
  test(`in store ${storeId} the tab, the statement and the rows tell the same amounts`, async ({ desk }) => {
    const page = await desk('all', storeId)
    await tapButton(page, '业绩')
    const { month, yesterday, today } = await figuresOfTab(page)
    await expect(top(page)).toContainText(storeId === 11 ? '（按结账时间统计）' : '（按录单时间统计）')
    await expect(top(page).getByText('门店已设置工资单')).toHaveCount(storeId === 11 ? 0 : 1)
    const beside = await top(page).locator('.ladder-line b, .list-row b').allTextContents()
    expect(beside).toHaveLength(3)

    await tapButton(page, /^今日预估.*营业日/)
    await shows(page, DETAILS)
    expect([await shownTotal(page), await sumOfRows(page)]).toEqual([today, today])
    await tapButton(page, '返回')

    await tapButton(page, /^昨日.*营业日/)
    await shows(page, STATEMENT)
    expect(await shownTotal(page)).toBe(yesterday)
    await radio(page, '本月').click()
    expect(await shownTotal(page)).toBe(month)
    await total(page).click()
    await shows(page, DETAILS)
    const ofRows = beside.reduce((rest, text) => rest - cents(text), month)
    await expect(rows(page)).toHaveCount(40)
    expect([await shownTotal(page), await sumOfRows(page)]).toEqual([ofRows, ofRows])
  })

test('a settled bill moves a clock from the estimate into the month', async ({ desk, room }) => {
  const [page, cashier] = [await desk('technician'), await desk()]
  await tapButton(page, '业绩')
  const before = await figuresOfTab(page)
  await kindCard(page, '上钟提成').getByRole('button', { name: '今日预估' }).click()
  const unsettled = rows(page).filter({ hasText: '未结' })
  await expect(unsettled).toContainText(['房间811'])
  const pay = cents((await unsettled.locator('> b').textContent())!)
  await tapButton(page, '返回')
  await figuresOfTab(page)

  await open(cashier, 'pages/homeTach/roomDetail', { roomId: room('811').id, roomCode: '811' })
  await tapButton(cashier, /^¥ [1-9].* 立即支付$/)
  await payCash(cashier, '取消')
  await pullDown(page)
  await expect.poll(() => figuresOfTab(page)).toEqual({ ...before, month: before.month + pay })
  await kindCard(page, '上钟提成').getByRole('button', { name: '今日预估' }).click()
  await expect(rows(page).filter({ hasText: '房间811' }).first()).toContainText('账单号')
  await radio(page, '未结').click()
  await expect(top(page)).toContainText('无数据')
})

test.describe('early on the 1st', () => {
  test.use({ now: '2026-03-01T05:50:00+08:00' })

  test('days and months turn with the business day', async ({ desk, backend }) => {
    const page = await desk()
    async function expectPeriods(today: string, month: string) {
      await expect(top(page)).toContainText(`统计${month}-01 06:00至`)
      await tapButton(page, /^今日预估.*营业日/)
      await expect(button(page, today)).toBeVisible()
      await tapButton(page, '返回')
      await shows(page, 'pages/data/index')
      expect(await sentBy(page, '**/getDetailRealAll', () => tapButton(page, /^本月提成/))).toMatchObject({
        timeStart: `${month}-01`,
      })
      await shownTotal(page)
      await total(page).click()
      await expect(button(page, month)).toBeVisible()
      await tapButton(page, '返回')
      await shows(page, STATEMENT)
      await tapButton(page, '返回')
    }
    await tapButton(page, '业绩')
    await expectPeriods('2026-02-28', '2026-02')
    backend.time.set('2026-03-01T06:00:00+08:00')
    await page.clock.setSystemTime(backend.time.now())
    await page.clock.runFor(60_000)
    await expect(top(page)).toContainText('统计2026-03-01 06:00至')
    await pullDown(page)
    await expectPeriods('2026-03-01', '2026-03')
  })
})

test('a withheld month is told nowhere, and no figure outlives its store', async ({ desk }) => {
  const LIMIT = '本月提成只能按日查看'
  const page = await desk('all', 13)
  await tapButton(page, '业绩')
  await expect(totals(page)).toHaveText(['*****', /\d/, /\d/])
  await expect(top(page)).toContainText(`门店限制${LIMIT}`)
  await expect(toast(page)).toHaveText(LIMIT)
  await expect(kindCard(page, '上钟提成').getByRole('button', { name: /^本月/ })).toHaveText(
    /业绩 \*{3}\s*提成 \*{3}\s*主项 \*\s*小项 \*/,
  )
  await expect(kindCard(page, '推卡提成')).toContainText(/本月阶梯提成\s*\d/)
  for (const way of [
    kindCard(page, '销售提成').getByRole('button', { name: '查看详情' }),
    button(page, /^本月提成/),
  ]) {
    await way.click()
    await expect(top(page).locator('.list-view')).toContainText(LIMIT)
    await expect(total(page)).toContainText('–')
    await tapButton(page, '返回')
    await shows(page, 'pages/data/index')
  }

  await tapButton(page, '我的')
  await shows(page, 'pages/mineIndex/userIndex')
  await switchTo(page, '滨江店')
  const menu = await holdReply(page, '**/getMenuList')
  await tapButton(page, '业绩')
  await shows(page, 'pages/data/index')
  await menu.asked
  await expect(top(page)).not.toContainText(/\d|\*|暂无权限|工资单/)
  await cutLink(page)
  await menu.arrived()
  await expect(top(page).locator('.list-view')).toContainText('网络异常')
  await page.unrouteAll()
  await retry(page)
  await figuresOfTab(page)
})

test('a period that fails has no figures, and leaves the others theirs', async ({ desk }) => {
  const page = await desk()
  await tapButton(page, '业绩')
  const before = await figuresOfTab(page)
  await page.route('**/getStepDetailSum', (route) => route.abort(), { times: 2 })
  await pullDown(page)
  await expect(totals(page)).toHaveText(['–', /\d/, /\d/])
  await expect(kindCard(page, '推卡提成')).toContainText(/本月阶梯提成\s*–/)
  await retry(page)
  expect(await figuresOfTab(page)).toEqual(before)

  const stranger = await desk('none')
  await tapButton(stranger, '业绩')
  await expect(top(stranger)).toContainText('暂无权限')
})

test('the statement belongs to the period that is marked', async ({ desk }) => {
  const page = await desk()
  await open(page, STATEMENT, { typeIndex: 0 })
  const yesterday = await shownTotal(page)
  await expect(top(page)).not.toContainText('基本工资')
  const late = await holdReply(page, SUM)
  await radio(page, '上月').click()
  await late.asked
  await expect(top(page).locator('.head')).toHaveText(/总提成\(元\)\s*–\s*提成排名 -\s*钟数排名 -/)
  await radio(page, '昨日').click()
  await shownTotal(page)
  await late.arrived()
  expect(await shownTotal(page)).toBe(yesterday)

  await radio(page, '上月').click()
  const lastMonth = await shownTotal(page)
  const sales = kindCard(page, '销售提成')
  await sales.getByRole('button', { name: '足疗' }).click()
  await expect(sales).toContainText('经典足疗')
  await radio(page, '自定义').click()
  await tapButton(page, '取消')
  await expect(radio(page, '自定义')).toBeChecked()
  await expect(top(page)).toContainText(/基本工资[\s\S]*本月办卡阶梯提成/)
  expect(await shownTotal(page)).toBe(lastMonth)

  await cutLink(page)
  await page.clock.runFor(400)
  await radio(page, '今日').click()
  await expect(top(page).locator('.list-view')).toHaveText(/^网络异常，请检查网络\s*重新加载\s*$/)
  await expect(total(page)).toHaveText('–')
  await page.unrouteAll()
  await pullDown(page)
  await expect(radio(page, '本月')).toBeChecked()
  await expect(sales).toContainText('合计')
  await expect(sales).not.toContainText('经典足疗')
})

test('the settings save only what they have loaded, and the tab follows them', async ({ desk }) => {
  const page = await desk('technician')
  await tapButton(page, '业绩')
  const before = await figuresOfTab(page)
  const titles = top(page).getByRole('region').locator('header > span')
  await expect(titles).toHaveText(['上钟提成', '销售提成', '推卡提成', '接待提成'])

  await page.route('**/getCommissionSet', (route) => route.abort(), { times: 2 })
  await tapButton(page, '设置')
  await expect(top(page)).toContainText('网络异常')
  await expect(button(page, '确定')).toBeDisabled()
  await retry(page)
  for (const name of ['销售提成', '基础工资', '门店奖励'])
    await top(page).getByRole('switch', { name }).click()
  await page.route(
    '**/staffCommissionSet',
    (route) => route.fulfill({ json: { errCode: 1, errMsg: '系统繁忙' } }),
    { times: 1 },
  )
  await tapButton(page, '确定')
  await expect(toast(page)).toHaveText('系统繁忙')
  await tapButton(page, '确定')
  await expect(toast(page)).toHaveText('提成业绩设置成功！')

  await shows(page, 'pages/data/index')
  await expect(titles).toHaveText(['上钟提成', '推卡提成', '接待提成', '奖励'])
  const salary = cents((await top(page).locator('.list-row b').textContent())!)
  expect(await figuresOfTab(page)).toEqual({ ...before, month: before.month + salary })
})

test('approved rewards and penalties are listed as they were typed, and count', async ({
  desk,
  backend,
  someone,
}) => {
  const REMARK = '准时 & 100% #1 <b>'
  const page = await desk('technician')
  await tapButton(page, '业绩')
  const before = await figuresOfTab(page)
  for (const [kind, money] of [
    ['reward', 30],
    ['punishment', 12.5],
  ] as const) {
    const { id } = fileSample(backend, kind, 11, { money, remark: REMARK })
    await someone('owner', 'POST /api/homeAppletStoreManage/updateUntreatedDetail', {
      type: 2,
      id,
      auditFlag: auditStates.approved,
    })
  }
  await tapButton(page, /^今日预估.*营业日/)
  await expect(rows(page).filter({ hasText: REMARK }).locator('> b')).toHaveText(['30', '-12.5'])
  const today = before.today + 1750
  expect([await shownTotal(page), await sumOfRows(page)]).toEqual([today, today])
  await tapButton(page, '返回')
  await expect.poll(() => figuresOfTab(page)).toEqual({ ...before, today, month: before.month + 1750 })
})

test('the other item counts for who typed it, in all their stores, and for nobody else', async ({
  desk,
  backend,
}) => {
  const page = await desk()
  await tapButton(page, '业绩')
  const { month } = await figuresOfTab(page)
  await tapButton(page, /^0\s*修改/)
  const field = top(page).getByPlaceholder('请输入本月其他项')
  await expect(field).toBeFocused()
  await expect(field).toHaveValue('')
  await field.fill('120.5')
  await field.blur()
  await expect.poll(async () => (await figuresOfTab(page)).month).toBe(month + 12050)
  await switchTo(page, '城西店')
  await expect(totals(page).first()).toHaveText('*****')
  await expect(button(page, /^120.5/)).toBeVisible()

  await tapButton(page, '我的')
  await tapButton(page, '退出登录')
  await signIn(page, backend, 'technician')
  await tapButton(page, '业绩')
  await expect(button(page, /^0\s*修改/)).toBeVisible()
  const own = await figuresOfTab(page)
  await tapButton(page, /^本月提成/)
  expect(await shownTotal(page)).toBe(own.month)
})

test('the list is narrowed by tabs, search and drawer, and a pull-down undoes them', async ({
  desk,
  backend,
}) => {
  const page = await desk()
  const asks = (step: () => Promise<unknown>) => sentBy(page, '**/getCommissionDetailList', step)
  const february = { timeStart: '2026-02-01', timeEnd: '2026-02-28' }
  await open(page, DETAILS, { type: 'sale', activeStatus: 1, activeDate: 2, ...february })
  const all = await shownTotal(page)
  const filter = button(page, '筛选')

  await tapButton(page, '结账时间')
  await filter.click()
  await expect(top(page).getByRole('radiogroup', { name: '钟类型' }).getByRole('radio').first()).toBeChecked()
  await radio(page, '点钟').click()
  await tapButton(page, /^商品/)
  await tapButton(page, /^矿泉水/)
  await expect(button(page, /^商品/)).toContainText('矿泉水 ￥')
  await tapButton(page, /^项目/)
  expect(await asks(() => tapButton(page, '经典足疗 ￥198'))).toMatchObject({
    timeType: 1,
    itemId: '',
    clockType: '',
  })
  await expect(button(page, /^商品/)).toContainText('请选择')
  const itemId = backend.world.items[0]!.id
  expect(await asks(() => tapButton(page, '确定'))).toMatchObject({
    type: 3,
    timeType: 2,
    itemId,
    clockType: '1',
    payStatus: [1],
  })
  const narrowed = await shownTotal(page)
  expect(await sumOfRows(page)).toBe(narrowed)
  expect(new Set(await rows(page).locator('.title').allTextContents())).toEqual(new Set(['经典足疗*1【点】']))

  // Those filters stay in force behind another tab; a slow reply doesn't land under it.
  const late = await holdReply(page, SUM)
  await tab(page, '接待').click()
  await late.asked
  await expect(total(page)).toContainText('–')
  await tab(page, '房扫').click()
  await expect(rows(page).first()).toContainText('打扫房间')
  await expect(filter).toHaveAttribute('aria-pressed', 'true')
  const search = top(page).getByPlaceholder('请输入房间号进行搜索')
  await search.fill('80')
  expect(await asks(() => search.press('Enter'))).toMatchObject({ type: 6, searchName: '80', itemId })
  await late.arrived()
  expect(await shownTotal(page)).toBe(await sumOfRows(page))

  await top(page)
    .locator('.page-scroller')
    .evaluate((scroller) => scroller.scrollTo(0, 0))
  await tapButton(page, '2026-02')
  await tapButton(page, '确定')
  await expect(button(page, '2026-02-01至2026-02-28')).toBeVisible()
  await pullDown(page)
  await expect(button(page, '2026-02')).toBeVisible()
  await expect(filter).toHaveAttribute('aria-pressed', 'false')
  expect(await shownTotal(page)).toBe(all)
  await filter.click()
  await expect(button(page, /^项目/)).toContainText('经典足疗')
  await radio(page, '充卡提成').click()
  await tapButton(page, /^卡类型/)
  await tapButton(page, '金卡')
  await shows(page, DETAILS)
  await tapButton(page, '确定')
  await expect(tab(page, '推卡')).toHaveAttribute('aria-selected', 'true')
  await expect(rows(page).first()).toContainText('金卡')
  await expect(rows(page).filter({ hasNotText: '金卡' })).toHaveCount(0)
})

test('the summary by category leads to its paged lists, and those to a record', async ({ desk }) => {
  const page = await desk('technician')
  const asks = (step: () => Promise<unknown>) => sentBy(page, '**/getDetailListPage', step)
  const records = top(page).locator('.record')
  await open(page, 'pages/quickItem/deduct/index')
  await radio(page, '上月').click()
  await expect(top(page)).toContainText('结账时间：2026-02-01到2026-02-28')
  const clocks = kindCard(page, '上钟提成')
  const pay = cents((await clocks.locator('tfoot td').last().textContent())!)
  expect(await asks(() => clocks.getByRole('button', { name: '查看明细' }).click())).toEqual({
    timeStart: '2026-02-01',
    timeEnd: '2026-02-28',
    offset: 1,
    size: 10,
    searchName: '',
    timeType: 1,
    payStatus: [0, 1, 3],
    itemId: '',
    clockType: '',
    type: '1',
  })
  await expect(records).toHaveCount(10)
  await records.last().scrollIntoViewIfNeeded()
  await expect(records).toHaveCount(20)

  await tapButton(page, '账单状态')
  expect(await asks(() => top(page).getByText('已结').click())).toMatchObject({ offset: 1, payStatus: [1] })
  const figures = top(page).locator('.figure-grid dd')
  await expect(figures.last()).toHaveText(/\d/)
  const [royalty, overtime] = (await figures.allTextContents()).slice(-2).map(cents)
  expect(royalty! + overtime!).toBe(pay)

  await tapButton(page, '类目')
  await tapButton(page, '草本足疗')
  await expect(records.first()).toContainText('草本足疗*1')
  await expect(records.filter({ hasNotText: '草本足疗' })).toHaveCount(0)
  await tapButton(page, '草本足疗')
  await shows(page, 'pages/quickItem/deduct/chooseCate')
  expect(await asks(() => tapButton(page, '草本足疗'))).toMatchObject({ itemId: '' })
  await page.clock.runFor(400)
  await records.first().click()
  await expect(top(page)).toContainText(/上钟提成\s*\+[\d.]+\s*已结[\s\S]*技师\s*08/)

  const manager = await desk()
  await open(manager, 'pages/quickItem/deduct/card')
  await radio(manager, '上月').click()
  await expect(top(manager).locator('.record').first()).toContainText(/卡\*{3}\d{4} \| 2026-02/)
})
