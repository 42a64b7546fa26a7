import type { Page } from '@playwright/test'
import { expect, open, test, toast, top } from './fixtures'

const STORE = 11
const tile = (page: Page, code: string) => top(page).locator('.room-tile').filter({ hasText: code })
const technician = (page: Page, code: string) =>
  top(page)
    .locator('.tech-tile')
    .filter({ has: page.locator('b', { hasText: code }) })
    .first()
const wanted = (page: Page, who: string) => page.getByRole('group', { name: who })
const add = (page: Page, who: string) => wanted(page, who).getByRole('button').last().tap()

test('dispatching to a free room opens it on every phone', async ({ phone }) => {
  const [page, other] = [await phone({ as: 'all' }), await phone({ as: 'both' })]
  for (const one of [page, other]) await open(one, 'pages/quickItem/roomTech/index')
  await expect(tile(other, '805')).toContainText('空闲')

  await tile(page, '805').tap()
  await page.getByRole('button', { name: '调派技师' }).tap()
  await expect(top(page).getByRole('heading', { name: '调派开房' })).toBeVisible()
  await top(page).getByRole('button', { name: '选技师' }).first().tap()
  const submit = page.getByRole('button', { name: '选好了' })
  await submit.tap()
  await expect(toast(page)).toHaveText('请选择调派至少一位技师')
  await add(page, '不限')
  await add(page, '女技师')
  await submit.tap()
  await expect(toast(page)).toHaveText('调派成功')
  await expect(tile(other, '805')).toContainText(/未.*\d+,\d+,/)
  await expect(top(page)).toHaveAttribute('data-route', 'pages/quickItem/roomTech/index')
  await expect(tile(page, '805')).toContainText(/未.*\d+,\d+,/)
})

test('a refused dispatch shows its reason and stays', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  const { world } = backend
  const busy = world.clocks.find((clock) => clock.storeId === STORE && clock.serviceStatus === 1)!
  const { cardNo } = world.staff.find((staff) => staff.id === busy.staffId)!
  const room = world.rooms.find((one) => one.storeId === STORE && one.status === 0)!
  await open(page, 'pages/dispatch/index', { room: { id: room.id, code: room.code, status: '0' } })
  await top(page).getByRole('button', { name: '选技师' }).first().tap()
  const numbers = page.getByPlaceholder('请输入技师工号，多个请用/分割')
  await page.getByRole('radio', { name: '点', exact: true }).tap()
  await numbers.fill('99')
  await page.getByRole('button', { name: '选好了' }).tap()
  await expect(toast(page)).toHaveText('没有工号为99的技师')
  await expect(numbers).toHaveValue('99')

  // Nobody can come at once; while the user thinks about it, the room breaks down.
  await numbers.fill(cardNo)
  await page.getByRole('button', { name: '选好了' }).tap()
  const question = page.getByRole('alertdialog')
  await expect(question).toContainText(`技师【${cardNo}】正在上钟，预计等`)
  room.status = 4
  await question.getByRole('button', { name: '确定' }).tap()
  await expect(toast(page)).toHaveText(`房间${room.code}不是空闲房`)
  await expect(top(page)).toHaveAttribute('data-route', 'pages/dispatch/index')
  expect(world.waiting.some((wait) => wait.roomId === room.id)).toBe(false)
})

test('another technician takes over a clock', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  const { world } = backend
  const clock = world.clocks.find((one) => one.storeId === STORE && one.serviceStatus === 1)!
  const former = world.staff.find((staff) => staff.id === clock.staffId)!.cardNo
  const { code } = world.rooms.find((room) => room.id === clock.roomId)!
  const { id, roomId, itemId } = clock
  // A room's clock doesn't name its group; the item stands in one only.
  await open(page, 'pages/dispatch/index', { clock: { id, roomId, roomCode: code, itemId } })
  await expect(wanted(page, '不限').getByRole('spinbutton')).toHaveValue('1')
  await page.getByRole('button', { name: '选好了' }).tap()
  await expect(toast(page)).toHaveText('更换技师成功')
  await expect(top(page)).toHaveAttribute('data-route', 'pages/studio')

  const next = world.staff.find((staff) => staff.id === clock.staffId)!.cardNo
  expect(next).not.toBe(former)
  await open(page, 'pages/quickItem/roomTech/index', { tabType: 1 })
  await expect(technician(page, former)).toContainText('空闲')
  await expect(technician(page, next)).toContainText(`未报`)
  await expect(technician(page, next)).toContainText(`房：${code}`)
})

test('a clock whose item stands in two groups is offered to choose from', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  const { world } = backend
  const { id, roomId, itemId } = world.clocks.find((one) => one.storeId === STORE)!
  const groups = world.queueGroups.filter((group) => group.storeId === STORE)
  groups.find((group) => !group.itemIds.includes(itemId))!.itemIds.push(itemId)
  await open(page, 'pages/dispatch/index', { clock: { id, roomId, roomCode: '801', itemId } })
  await top(page).getByRole('button', { name: '选技师' }).first().tap()
  await expect(wanted(page, '不限').getByRole('spinbutton')).toHaveValue('0')
})

test('the forecast agrees with the board', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/quickItem/roomTech/index', { tabType: 1 })
  const group = top(page).locator('.tech-group').first()
  const [all, free] = [group.locator('.tech-tile'), group.locator('.tech-tile', { hasText: '空闲' })]
  await expect(all.first()).toBeVisible()
  const name = await group.getByRole('heading').textContent()
  const freeCount = await free.count()
  const tag = `空闲${freeCount}/${await all.count()}`
  const serving = group.locator('.tech-tile', { hasText: '房：' })
  const busy = await serving.count()

  await open(page, 'pages/departure/technician/index')
  const card = top(page).locator('.forecast', { hasText: name! })
  await expect(card).toContainText(tag)
  await expect(card).toContainText('-新客预计等待')
  await wanted(page, '来客人数')
    .getByRole('spinbutton')
    .fill(String(freeCount + 2))
  await expect(card).toContainText(/\d+分钟新客预计等待/)

  await card.tap()
  await expect(top(page).getByText(tag)).toBeVisible()
  const rows = top(page).locator('.forecast-staff')
  await expect(rows).toHaveCount(busy)
  await expect(page.getByPlaceholder('请输入技师号查询')).toBeFocused()
  await page.keyboard.type('99')
  await page.keyboard.press('Enter')
  await expect(rows).toHaveCount(0)
  await expect(top(page).getByText(tag)).toBeVisible()
})

test('a colour chosen for one kind of tile shows on the board, and leaves the others', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/quickItem/roomTech/techSetting')
  await page.getByRole('button', { name: /状态预览/ }).tap()
  await page.getByRole('button', { name: '上钟' }).tap()
  await expect(page.getByRole('radio', { name: '#FFB980' })).toBeChecked()
  await page.getByRole('radio', { name: '#E77769' }).tap()
  await page.getByRole('button', { name: '保存' }).tap()
  await expect(top(page)).toHaveAttribute('data-route', 'pages/studio')

  await open(page, 'pages/quickItem/roomTech/index', { tabType: 1 })
  const painted = (text: RegExp) => top(page).locator('.tech-tile', { hasText: text }).first()
  await expect(painted(/剩/)).toHaveCSS('background-color', 'rgb(231, 119, 105)')
  await expect(painted(/空闲/)).toHaveCSS('background-color', 'rgb(197, 224, 255)')
})
