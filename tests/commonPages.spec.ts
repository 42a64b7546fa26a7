import { expect, finger, gate, open, test, toast, top } from './support/fixtures'
import { pressBack, reloadApp, shows, sleep, tap } from './support/screen'

test('switches the store from the workbench, and the browser’s back button leaves the list', async ({
  phone,
}) => {
  const page = await phone({ as: 'all' })
  await top(page).getByRole('button', { name: '云溪足道·滨江店' }).click()
  await expect(top(page).getByLabel('当前门店')).toHaveCount(1)
  await pressBack(page)
  await shows(page, 'pages/studio')

  await top(page).getByRole('button', { name: '云溪足道·滨江店' }).click()
  await top(page)
    .getByRole('button', { name: /城西店/ })
    .click()
  await expect(top(page).getByRole('button', { name: '云溪足道·城西店' })).toBeVisible()
  await reloadApp(page)
  await expect(top(page).getByRole('button', { name: '云溪足道·城西店' })).toBeVisible()
})

test('a store switch that takes longer than its list still reloads the workbench', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await top(page).getByRole('button', { name: '云溪足道·滨江店' }).click()
  const { release, released } = gate()
  await page.route('**/switchStore*', (route) => released.then(() => route.continue()))
  await top(page)
    .getByRole('button', { name: /城西店/ })
    .click()
  await pressBack(page)
  await expect(top(page).getByText('房态技师')).toBeVisible()
  release()
  await expect(top(page).getByRole('button', { name: '云溪足道·城西店' })).toBeVisible()
  await expect(top(page).getByText('房态技师')).toBeVisible()
})

test('a refused store switch shows why and stays', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await top(page).getByRole('button', { name: '云溪足道·滨江店' }).click()
  const there = top(page).getByRole('button', { name: /城西店/ })
  await expect(there).toBeVisible()
  backend.world.staff = backend.world.staff.filter((staff) => staff.storeId !== 13)
  await there.click()
  await expect(toast(page)).toHaveText('您不在该门店')
  await shows(page, 'pages/mine/changeStore')
})

test('chooses a period of whole days', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  const given = {
    typeIndex: '2',
    customStartTime: '2025-12-05',
    customEndTime: '2026-03-05',
    fromType: 'flow',
  }
  const { result } = await open(page, 'pages/common/chooseTime', given)
  await page.getByRole('button', { name: '确定' }).click()
  await expect(toast(page)).toHaveText('只能查询最近3个月的客流！')

  await page.getByRole('button', { name: '开始时间' }).click()
  // One row further, confirmed while the wheel is still settling.
  const day = page.getByText('5日', { exact: true })
  await day.click()
  const { x, y } = (await day.boundingBox())!
  const touch = await finger(page)
  await touch('touchStart', { x, y })
  await touch('touchMove', { x, y: y - 60 })
  await page.waitForTimeout(350)
  await touch('touchEnd')
  await page.getByRole('button', { name: '确认' }).tap()
  await page.getByRole('button', { name: '确定' }).click()
  expect(await result).toMatchObject({
    type: '2',
    startTime: '2025-12-06 00:00:00',
    endTime: '2026-03-05 23:59:59',
  })
  await shows(page, 'pages/studio')
})

test('a day that the new month lacks starts over', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  const { result } = await open(page, 'pages/common/chooseTime', {
    typeIndex: 0,
    customStartTime: '2026-01-31',
    customEndTime: '2026-03-05',
  })
  await expect(page.getByText('统计时间为开始和结束日期对应的整个营业日')).toBeVisible()
  await page.getByRole('button', { name: '开始时间' }).click()
  await page.getByText('2月', { exact: true }).click()
  await page.getByRole('button', { name: '确认' }).click()
  await page.getByRole('button', { name: '确定' }).click()
  expect(await result).toMatchObject({ startTime: '2026-02-01 00:00:00' })
})

test('filter and staff picker hand over the choice; a tap beside the filter does not', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  const filter = { title: '账单状态', type: 3, list: [{ name: '全部', select: true }, { name: '已结' }] }
  const chosen = await open(page, 'pages/common/screenDefault', filter)
  await page.getByRole('button', { name: '已结' }).click()
  expect(await chosen.result).toEqual({ type: 3, index: 1 })
  const left = await open(page, 'pages/common/screenDefault', filter)
  await page.mouse.click(10, 10)
  expect(await left.result).toBeUndefined()

  const staff = await open(page, 'pages/storeOperations/searchStaff', { staffType: 2 })
  const rows = top(page).locator('.pick-row')
  await expect(rows).toHaveCount(22)
  const search = page.getByPlaceholder('请输入工号搜索')
  await search.fill('8')
  await expect(rows).toHaveCount(22)
  await search.press('Enter')
  await expect(page.getByText('暂无数据')).toBeVisible()
  await search.fill('08')
  await search.press('Enter')
  await rows.click()
  expect(await staff.result).toMatchObject({ cardNo: '08', name: '林小雨' })
})

test('after a night "今日" is the new day, whatever the phone shows as it wakes', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  const day = top(page).getByText('营业日')
  await expect(day).toHaveText('营业日 03-05')
  await sleep(page, '2026-03-06T09:00:00+08:00')
  await expect(day).toHaveText('营业日 03-06')

  backend.time.set('2026-03-06T09:00:00+08:00')
  await open(page, 'pages/quickItem/deduct/index')
  await tap(top(page).getByRole('radio', { name: '今日' }))
  await expect(top(page)).toContainText('2026-03-06到2026-03-06')
  await sleep(page, '2026-03-07T09:00:00+08:00')
  await expect(top(page)).toContainText('2026-03-07到2026-03-07')

  await open(page, 'pages/quickItem/mySchedule/schedule')
  const chosen = top(page).locator('.van-calendar__selected-day')
  await expect(chosen).toContainText('7')
  await sleep(page, '2026-03-08T09:00:00+08:00')
  await expect(chosen).toContainText('8')
})

test('an owner’s report and today’s income follow the new day, too', async ({ phone }) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  await open(page, 'pages/store')
  await expect(top(page)).toContainText('滨江店')
  const income = page.waitForRequest('**/homeTotalIncomeForToday*')
  await sleep(page, '2026-03-06T09:00:00+08:00')
  expect((await income).postData()).toContain('2026-3-6')

  await open(page, 'pages/mrwPage/report/saleStatistics')
  await expect(top(page).getByRole('radio', { name: '今日' })).toBeChecked()
  await expect(top(page).locator('[aria-busy=true]')).toHaveCount(0)
  const sales = page.waitForRequest((request) => !!request.postData()?.includes('2026-03-07'))
  await sleep(page, '2026-03-07T09:00:00+08:00')
  await sales
})

test('a trend opens at its latest days', async ({ phone }) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  await open(page, 'pages/mrwPage/report/memberCardtrend')
  const chart = top(page).locator('.data-chart-scroller')
  const hiddenBehind = () =>
    chart.evaluate(({ scrollWidth, scrollLeft, clientWidth }) => scrollWidth - scrollLeft - clientWidth)
  await expect.poll(hiddenBehind).toBeLessThan(1)
  expect(await chart.evaluate(({ scrollLeft }) => scrollLeft)).toBeGreaterThan(0)
})
