import type { Page } from '@playwright/test'
import { booksOf } from '../backend/ledger/books'
import { expect, open, test, toast, top } from './support/fixtures'
import { pressBack, reloadApp, shows } from './support/screen'

const storeDay = { startTime: '2026-03-05 06:00:00', endTime: '2026-03-06 05:59:59', setTime: '06:00' }
const tiles = (page: Page) => top(page).locator('.business-card dl')
const flowCard = (page: Page) => top(page).locator('.card', { hasText: '实时客流' })
const section = (page: Page, title: string) => top(page).locator('.card', { hasText: title })

test('the workbench tells the figures of the day and leads to all of them', async ({ phone, someone }) => {
  const page = await phone({ as: 'all' })
  const errors: string[] = []
  page.on('console', (message) => message.type() === 'error' && errors.push(message.text()))
  const day = await someone('all', 'POST /api/reportForm/getBusinessStatement', { storeId: 11, ...storeDay })
  const detail = await someone('all', 'POST /api/businessStatistics/getDetailCombine', {
    storeId: 11,
    timeStart: storeDay.startTime,
    timeEnd: storeDay.endTime,
  })
  await expect(tiles(page)).toHaveText(
    [
      `现金流${detail.cashMoney}`,
      `营业收入${detail.turnoverBusinessMoney}`,
      `非营业收入${detail.nonBusinessMoney}`,
      `今日发牌${day.sendCardCount}`,
      `今日结牌${day.endCardCount}`,
      `今日退牌${day.refundCardCount}`,
      `已结主项${detail.totalClock}`,
      `已结小项${detail.smallTotalClock}`,
      `客流${day.sendCardCount - day.refundCardCount}`,
    ].join(''),
  )

  await tiles(page).click()
  await shows(page, 'pages/storeOperations/realData')
  await expect(section(page, '账单总额')).toContainText(`${day.totalIncome} 账单总额`)
  // Guests are counted by their tags here.
  await expect(flowCard(page)).toHaveCount(0)

  const ranking = section(page, '技师钟数排名')
  await expect(ranking.locator('tbody tr')).toHaveCount(5)
  await ranking.getByRole('button', { name: '查看更多' }).click()
  expect(await ranking.locator('tbody tr').count()).toBeGreaterThan(5)
  await ranking.getByRole('button', { name: '收起' }).click()
  await expect(ranking.locator('tbody tr')).toHaveCount(5)
  expect(errors).toEqual([])
})

test('the passenger flow follows the company’s way of counting', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await expect(flowCard(page)).toContainText('(按手牌数量)')
  await expect(flowCard(page).locator('dt')).toHaveText(['今日发牌', '今日结账', '今日退牌', '客流'])
  await flowCard(page).getByRole('button', { name: '统计说明' }).click()
  await expect(top(page)).toContainText('门店已设置按手牌数量统计客流！')
  await pressBack(page)

  Object.assign(backend.world.companies[0]!, { handFlow: 0, roomFlow: 0 })
  await reloadApp(page)
  await expect(flowCard(page)).toContainText('(按项目钟数-除加钟)')
  await expect(flowCard(page)).toContainText(/今日已结主项 \d+ \(轮\d+,点\d+,约\d+\)/)
  await flowCard(page).getByRole('figure').click()
  await shows(page, 'pages/studio')
  await flowCard(page).getByRole('button', { name: '统计说明' }).click()
  await expect(top(page)).toContainText('门店已设置按主项（除加钟）统计客流，即以下数据汇总：')
  await pressBack(page)
  await flowCard(page).locator('header span').click()
  await shows(page, 'pages/mrwPage/report/passengerFlow')
})

test('an owner sees the day of the store that they have chosen', async ({ phone, someone, backend }) => {
  const page = await phone({ as: 'owner' })
  const chosen = { from: 'boss', storeId: 12, setTime: '08:00:00', companyId: 1, storeModel: '1' } as const
  const day = { timeStart: '2026-03-05', timeEnd: '2026-03-05' }
  const { totalClock } = await someone('owner', 'POST /api/businessStatistics/getDetailCombine', {
    storeId: 12,
    ...day,
  })
  const { world } = backend
  for (const staff of world.staff.filter(({ storeId }) => storeId === 12))
    booksOf(world, world.storeOf(12)).enter('formerStaff', staff)
  world.staff = world.staff.filter(({ storeId }) => storeId !== 12)
  await open(page, 'pages/storeOperations/realData', chosen)
  await expect(tiles(page)).toContainText(`已结主项${totalClock}`)
  await expect(flowCard(page)).toContainText(`今日已结主项 ${totalClock}`)
  await expect(flowCard(page).getByRole('button', { name: '统计说明' })).toHaveCount(0)
  await expect(section(page, '技师钟数排名').locator('tbody tr').first()).toContainText('已离职')
})

test('figures that come as texts add up, and one that doesn’t come blanks nothing', async ({ phone }) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  const data = {
    consumptionItemNumber: '2',
    waitCount: '3',
    unConsumption: { zunTotalClock: '10' },
    consumption: { money: '150.5', buyMoney: null },
  }
  await page.route('**/getBusinessStatement', (route) =>
    route.fulfill({ json: { errCode: 0, errMsg: '', data } }),
  )
  const clocks = { list: [{ cardNo: '08', wordState: 1, count: '4', countSmall: null }] }
  await page.route('**/getPageStaffStatistics', (route) =>
    route.fulfill({ json: { errCode: 0, errMsg: '', data: clocks } }),
  )
  await open(page, 'pages/mrwPage/store/home', { setTime: '06:00' })
  await expect(section(page, '实时客流')).toContainText('客流(15)')
  await expect(section(page, '账单总额')).toContainText(/消费实收 ?150.5/)
  // On patrol, former staff keep their job number.
  await expect(section(page, '技师钟数排名').locator('tbody tr')).toContainText(/08.*4\.00/)
})

test('a day without figures and a failed request look different', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  const reply = (errCode: number, errMsg: string, data: unknown) => ({ json: { errCode, errMsg, data } })
  const nothing = { cardNo: '01', wordState: 0, cardNumber: 0, cardMoney: 0, saleNumber: 0, saleMoney: 0 }
  await page.route('**/api/staffCommission/getPage', (route) =>
    route.fulfill(reply(0, '', { list: Array(6).fill(nothing), total: 6 })),
  )
  await page.route('**/api/homeAppletCommission/getPageStaffStatistics', (route) =>
    route.fulfill(reply(500, '系统维护中', null)),
  )
  await page.route('**/api/businessStatistics/getDetailCombine', (route) => route.fulfill(reply(1, '', null)))
  await open(page, 'pages/storeOperations/realData')
  await expect(toast(page)).toHaveText('获取技师排名：系统维护中')
  await expect(section(page, '销售业绩排名')).toContainText('暂无数据')
  await expect(section(page, '销售业绩排名').getByRole('button')).toHaveCount(0)
  await expect(section(page, '技师钟数排名')).toContainText('系统维护中')
  await expect(tiles(page)).toContainText('现金流–营业收入–')

  await page.unrouteAll()
  await section(page, '技师钟数排名').getByRole('button', { name: '重新加载' }).click()
  await expect(section(page, '技师钟数排名').locator('tbody tr')).toHaveCount(5)
  await section(page, '现金流').getByRole('button', { name: '重新加载' }).click()
  await expect(tiles(page)).toContainText(/现金流\d/)
})

test('long amounts fit into the ring and into their columns on a narrow phone', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await page.setViewportSize({ width: 320, height: 568 })
  await expect(tiles(page)).toContainText(/现金流\d/)
  await page.route(/api.*(getBusinessStatement|getDetailCombine)/, async (route) => {
    const json = await (await route.fetch()).json()
    Object.assign(json.data, { totalIncome: 1234567.89, cashMoney: 1234567.89 })
    await route.fulfill({ json })
  })
  await open(page, 'pages/storeOperations/realData')
  const total = await section(page, '账单总额').getByText('1234567.89').boundingBox()
  const HOLE = 92
  expect(total!.width).toBeLessThan(HOLE)
  const cash = tiles(page).getByText('1234567.89')
  expect(await cash.evaluate((figure) => figure.scrollWidth - figure.clientWidth)).toBe(0)
})
