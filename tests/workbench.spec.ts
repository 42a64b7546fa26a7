import type { Page } from '@playwright/test'
import { expect, finger, gate, open, people, pullDown, test, toast, top } from './support/fixtures'
import { button, pressBack, reloadApp, shows, tab, tapButton } from './support/screen'

const tiles = (page: Page) => top(page).locator('.operation-tile')
const chosen = (page: Page) => top(page).locator('.drag-sort-item')

/** Looks at another tab and comes back. */
async function lookAway(page: Page) {
  for (const [name, route] of [
    ['业绩', 'pages/data/index'],
    ['首页', 'pages/studio'],
  ] as const) {
    await top(page).getByRole('button', { name }).click()
    await shows(page, route)
  }
}

/** A finger that rests on something, then moves by so much, and is lifted after `hold` milliseconds. */
async function drag(page: Page, name: string, by: { x?: number; y?: number }, hold = 600) {
  const box = (await chosen(page).filter({ hasText: name }).boundingBox())!
  const touch = await finger(page)
  const at = (share: number) => ({
    x: box.x + box.width / 2 + (by.x ?? 0) * share,
    y: box.y + 30 + (by.y ?? 0) * share,
  })
  // On a busy machine a short touch would last as long as a press.
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
  await touch('touchStart', at(0))
  await page.clock.runFor(hold)
  for (const share of [0.3, 0.7, 1]) await touch('touchMove', at(share))
  await page.clock.runFor(50)
  await touch('touchEnd')
  await page.clock.resume()
}

test('every operation opens its page, but for those that the store has turned off', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  await expect(tiles(page)).toHaveCount(15)
  await top(page).getByRole('button', { name: '全部' }).click()
  await shows(page, 'pages/setStudio/allMenu')
  await expect(top(page).locator('.operation-rows').nth(1)).toBeVisible()
  const names = (await tiles(page).allTextContents()).map((name) => name.trim())
  expect(names).toEqual(expect.arrayContaining(['手牌消费', '房间消费', '手牌结账', '房间结账']))

  const routes: Record<string, string | null> = {}
  for (const name of names.filter((one) => one !== '房间测试')) {
    await top(page).getByRole('button', { name, exact: true }).click()
    await expect(top(page)).not.toHaveAttribute('data-route', 'pages/setStudio/allMenu')
    routes[name] = await top(page).getAttribute('data-route')
    await pressBack(page)
    await shows(page, 'pages/setStudio/allMenu')
  }
  expect(routes).toMatchObject({
    手牌消费: 'pages/searchHand/index',
    房间消费: 'pages/searchHouse/index',
    手牌结账: 'pages/searchHand/index',
    房间结账: 'pages/searchHouse/index',
  })

  await tapButton(page, '房间测试')
  const sent = page.waitForRequest('**/sendRemind')
  await page.getByRole('button', { name: '确定' }).click()
  expect((await sent).postDataJSON()).toEqual({ ids: '' })
  await expect(toast(page)).toHaveText('提醒成功！')

  backend.world.stores[0]!.settings.isPunchByPhone = 0
  await pressBack(page)
  await expect(tiles(page)).toHaveCount(15)
  await page.waitForLoadState('networkidle')
  await top(page).getByRole('button', { name: '考勤打卡' }).click()
  await expect(toast(page)).toHaveText('门店未开启手机打卡，不能使用打卡功能!')
})

test('cards reload every 120 seconds while the workbench shows, and not while it is covered', async ({
  phone,
}) => {
  const page = await phone({ as: 'all' })
  await expect(top(page).getByText('场内提醒')).toBeVisible()
  await page.waitForLoadState('networkidle')
  let loads = 0
  page.on('request', (request) => request.url().includes('/homepageInfo/roomInfo') && loads++)
  await page.clock.runFor(121_000)
  await expect.poll(() => loads).toBe(1)

  await top(page).getByRole('button', { name: '全部' }).click()
  await shows(page, 'pages/setStudio/allMenu')
  await page.clock.runFor(300_000)
  expect(loads).toBe(1)

  // Two shows in a row leave one timer.
  await pressBack(page)
  await expect.poll(() => loads).toBe(2)
  await lookAway(page)
  await expect.poll(() => loads).toBe(3)
  await page.clock.runFor(121_000)
  await expect.poll(() => loads).toBe(4)

  // Nor does a failure on the way back stop it.
  await page.route('**/getByStore', (route) => route.abort())
  await lookAway(page)
  await expect(toast(page)).toBeVisible()
  await page.clock.runFor(121_000)
  await expect.poll(() => loads).toBe(5)
})

test('failed settings leave the workbench as it was, and never show another store’s', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await expect(tiles(page)).toHaveCount(15)
  await page.route('**/getByStore', (route) => route.abort())
  await lookAway(page)
  await expect(toast(page)).toHaveText('获取房间配置信息：网络异常，请检查网络')
  await expect(tiles(page)).toHaveCount(15)
  await reloadApp(page)
  await expect(top(page).getByText('需要您盘点！')).toBeVisible()
  await expect(top(page).getByText('重新加载')).toBeVisible()

  await top(page).getByRole('button', { name: '云溪足道·滨江店' }).click()
  await top(page)
    .getByRole('button', { name: /湖畔店/ })
    .click()
  await expect(top(page).getByRole('button', { name: '云溪足道·湖畔店' })).toBeVisible()
  await expect(top(page).getByText('重新加载')).toBeVisible()
  await expect(tiles(page)).toHaveCount(0)
  await page.unroute('**/getByStore')
  await page.clock.runFor(400)
  await top(page).getByText('重新加载').click()
  await expect(tiles(page)).toHaveCount(14)
  await expect(top(page).getByText('手牌管理')).toHaveCount(0)
})

test('says what to do when there is nothing to show', async ({ phone, someone, backend }) => {
  backend.world.stockTakes.length = 0
  const nobody = await phone({ as: 'none' })
  await expect(top(nobody).getByText('您没有权限，请联系门店配置!')).toBeVisible()

  const empty = [
    { id: 1, elementName: '' },
    { id: 2, elementName: '', subList: [] },
  ]
  await someone('technician', 'POST /api/homepage/saveHomepageStaffConfig', empty)
  const page = await phone({ as: 'technician' })
  await top(page).getByRole('button', { name: '你还没有配置任何应用，请配置' }).click()
  await expect(top(page).getByRole('tab', { name: '组件' })).toHaveAttribute('aria-selected', 'true')
  await pressBack(page)

  const staff = backend.world.staff.find(({ phone }) => phone === people.technician.phone)!
  const [warehouse] = backend.world.warehouses
  for (const id of [71, 72])
    backend.world.stockTakes.push({
      id,
      taskId: id,
      warehouseId: warehouse!.id,
      staffId: staff.id,
      lines: [],
    })
  await lookAway(page)
  await expect(top(page).getByText('需要您盘点！')).toContainText('71')
  await top(page).getByText('去查看').click()
  await shows(page, 'pages/inventory/index')
})

test('operations are dragged, removed, added and saved', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await expect(tiles(page)).toHaveCount(15)
  await open(page, 'pages/setStudio/index')
  await expect(chosen(page)).toHaveCount(14)

  await drag(page, '手牌管理', { y: 90 }, 200)
  await expect(chosen(page).nth(2)).toHaveText('手牌管理')
  await drag(page, '手牌管理', { x: -73, y: 90 })
  await expect(chosen(page).nth(6)).toHaveText('手牌管理')
  await expect(chosen(page).nth(2)).toHaveText('房间消费')

  await chosen(page).filter({ hasText: '技师预离' }).getByLabel('移除').tap()
  await expect(chosen(page)).toHaveCount(13)
  const search = page.getByPlaceholder('您可输入菜单名称进行搜索')
  await search.fill('手牌结')
  await expect(chosen(page)).toHaveCount(0)
  await top(page).getByRole('button', { name: '手牌结账' }).click()
  await expect(chosen(page)).toHaveText(['手牌结账'])

  await top(page).getByRole('button', { name: '保存' }).click()
  await expect(toast(page)).toHaveText('保存员工首页配置成功')
  await expect(search).toHaveValue('')
  await pressBack(page)
  await expect(tiles(page)).toHaveText(
    '房态技师 房间消费 房间结账 预约登记 客人等待 手牌管理 办卡 会员查询 存酒 打扫房间 新增呼叫 考勤打卡 实时数据 手牌结账 全部'.split(
      ' ',
    ),
  )
})

test('cards are put into another order, and stay what they were when saving fails', async ({
  phone,
  backend,
}) => {
  const staffId = backend.world.staff.find(({ phone }) => phone === people.technician.phone)!.id
  backend.world.workbenches.push({ staffId, cards: [8, 10, 13], settings: {} })
  const page = await phone({ as: 'technician' })
  await expect(top(page).getByText('最近上钟')).toBeVisible()
  await open(page, 'pages/setStudio/index', { type: 1 })
  await expect(chosen(page)).toHaveText(['我的预约', '我的等待', '最近上钟'])

  // With a mouse as well, and from the mark that a tap would remove the card by.
  const from = (await chosen(page).nth(2).getByLabel('移除').boundingBox())!
  await page.mouse.move(from.x + 20, from.y + 20)
  await page.mouse.down()
  await page.clock.runFor(600)
  await page.mouse.move(from.x + 10, from.y - 60, { steps: 3 })
  await page.mouse.up()
  await expect(chosen(page)).toHaveText(['最近上钟', '我的预约', '我的等待'])

  await page.route('**/saveHomepageStaffConfig', (route) => route.abort())
  await top(page).getByRole('button', { name: '保存' }).click()
  await expect(toast(page)).toHaveText('保存员工首页配置：网络异常，请检查网络')
  await expect(chosen(page).first()).toHaveText('最近上钟')
  await page.unroute('**/saveHomepageStaffConfig')

  // Whoever leaves before the answer finds them in their new order all the same.
  const { release, released } = gate()
  await page.route('**/saveHomepageStaffConfig', (route) => released.then(() => route.continue()))
  await top(page).getByRole('button', { name: '保存' }).click()
  const shown = page.waitForResponse('**/getHomepageStaffConfig')
  await pressBack(page)
  await shown
  release()
  await expect(toast(page)).toHaveText('保存员工首页配置成功')
  await expect(top(page).locator('.card > header').first()).toContainText('最近上钟')
})

test('a layout that never arrived can’t be saved', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await expect(tiles(page)).toHaveCount(15)
  await page.route('**/getHomepageStaffConfig', (route) => route.abort())
  await open(page, 'pages/setStudio/index')
  await expect(toast(page)).toHaveText('获取首页配置信息：网络异常，请检查网络')
  await expect(top(page).getByRole('button', { name: '保存' })).toBeDisabled()
  await page.unroute('**/getHomepageStaffConfig')

  // One that arrives empty begins with search and grid, as every layout does.
  await page.route('**/getHomepageStaffConfig', (route) => route.fulfill({ json: { errCode: 0, data: [] } }))
  await top(page).getByText('重新加载').click()
  await top(page).getByRole('button', { name: '开房' }).click()
  const saved = page.waitForRequest('**/saveHomepageStaffConfig')
  await top(page).getByRole('button', { name: '保存' }).click()
  expect((await saved).postDataJSON()).toMatchObject([
    { id: 1 },
    { id: 2, subList: [{ elementName: '开房' }] },
  ])
})

test('an update can be put off once for the run, a forced one not at all', async ({ phone, backend }) => {
  backend.world.release = {
    ver: '1.0.1',
    downloadLink: 'http://example.com/app.apk',
    updateContentList: ['更快的房态'],
    updateType: 1,
  }
  const page = await phone({ as: 'all' })
  const dialog = page.getByRole('alertdialog', { name: '更新内容' })
  await expect(dialog).toContainText('更快的房态')
  await dialog.getByRole('button', { name: '立即升级' }).click()
  await expect(toast(page)).toHaveText('更新失败')
  await dialog.getByRole('button', { name: '稍后再说' }).click()
  await expect(dialog).toBeHidden()
  await lookAway(page)
  await expect(tiles(page)).toHaveCount(15)
  await expect(dialog).toBeHidden()

  Object.assign(backend.world.release, { updateType: 2, downloadLink: 'https://example.com/app.apk' })
  await page.context().route('https://example.com/**', (route) => route.fulfill({ body: 'package' }))
  await reloadApp(page)
  await expect(dialog.getByRole('button')).toHaveText(['立即升级'])
  const opened = page.context().waitForEvent('page')
  await dialog.getByRole('button').click()
  expect((await opened).url()).toBe('https://example.com/app.apk')
  await expect(dialog).toBeVisible()
})

test('rights that got lost are asked for again where they are needed', async ({ desk }) => {
  const page = await desk()
  await page.waitForLoadState('networkidle')
  const loseRights = () => page.route('**/getMenuList', (route) => route.abort(), { times: 2 })
  await loseRights()
  await open(page, 'pages/storeOperations/appointmentInfo')
  await tapButton(page, '重新加载')
  await expect(button(page, '预约登记')).toBeVisible()

  await loseRights()
  await open(page, 'pages/quickItem/roomTech/index')
  await expect(button(page, '重新加载')).toBeVisible()
  await pullDown(page)
  await expect(tab(page, '技师')).toBeVisible()
})

test('quick operations follow the rights of the moment', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/speedy/index')
  await expect(top(page).locator('.card > header')).toHaveText(['房间操作', '手牌操作', '会员操作'])
  await expect(tiles(page)).toHaveCount(15)
  await tiles(page).filter({ hasText: '开房' }).click()
  await shows(page, 'pages/searchHouse/index')

  backend.world.staff.find(({ phone }) => phone === people.all.phone)!.rights = 'technician'
  await pressBack(page)
  await expect(top(page).getByText('没有操作权限')).toBeVisible()
  await top(page).getByRole('button', { name: '关闭' }).click()
  await shows(page, 'pages/studio')
})
