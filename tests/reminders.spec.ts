import type { Page } from '@playwright/test'
import { expect, open, test, toast, top } from './support/fixtures'
import { reloadApp, shows, tap } from './support/screen'

const MINUTE = 60_000
const card = (page: Page, title: string) => top(page).locator('.card', { hasText: title })

test('the on-site card counts what the boards show, and marks as busy what the user calls busy', async ({
  phone,
  backend,
  someone,
}) => {
  const page = await phone({ as: 'all' })
  const onSite = card(page, '场内提醒')
  const figures = (section: string) => onSite.getByLabel(section).locator('dd').allTextContents()

  const conditions = await someone('all', 'GET /api/staffApplet/room/getHomeInfoCondition', { storeId: '' })
  const query = { id: '', staffId: '', roomFloorName: '', roomAreaId: '', bedNumber: '' }
  const tiles = await Promise.all(
    conditions.roomType.map(({ id }) =>
      someone('all', 'POST /api/staffApplet/room/getHomeInfo', { ...query, roomTypeId: id }),
    ),
  )
  const states = tiles.flat().map((tile) => tile.status)
  const count = (...wanted: string[]) => String(states.filter((state) => wanted.includes(state)).length)
  await expect(onSite.getByLabel('房间').locator('dd').first()).toHaveText(count('0'))
  expect(await figures('房间')).toEqual([count('0'), count('1'), count('5'), count('2', '3', '4')])

  const { statusList } = await someone('all', 'POST /api/staffApplet/room/getStaffStateGroupCount', {
    status: '',
    groupId: '',
  })
  const byState = statusList
    .filter(({ status }) => status !== '')
    .map(({ name }) => /\((\d+)\)/.exec(name)![1])
  expect(await figures('技师')).toEqual(byState)

  await expect(onSite.getByText('闲SPA组：0人等')).toBeVisible()
  await onSite.getByRole('button', { name: '设置>' }).click()
  await top(page).getByRole('checkbox', { name: '技师' }).click()
  await expect(top(page).getByRole('checkbox', { name: '全选' })).not.toBeChecked()
  await top(page).getByLabel('足疗组排队超过').fill('5')
  await top(page).getByLabel('SPA组排队超过').fill('')
  await top(page).getByRole('button', { name: '确定' }).click()
  await expect(toast(page)).toHaveText('保存成功!')
  await expect(onSite.getByText('闲足疗组：5人等')).toBeVisible()
  await expect(onSite.getByLabel('排队').getByText(/^SPA组：0人等$/)).toBeVisible()
  await expect(onSite.getByLabel('技师')).toHaveCount(0)

  const room = backend.world.rooms.find((one) => one.storeId === 11 && one.status === 0)!
  room.status = 2
  await page.clock.runFor(2 * MINUTE)
  await expect(onSite.getByLabel('房间').locator('dd').first()).toHaveText(String(Number(count('0')) - 1))
})

test('room reminders grow older by the minute; a tab shows one kind', async ({ phone, backend }) => {
  const room = backend.world.rooms.find((one) => one.status === 5)!
  room.booking!.endTime = backend.time.now() + 3 * MINUTE
  const page = await phone({ as: 'all' })
  const reminders = card(page, '有客房间提醒')
  const row = (code: string) => reminders.getByRole('row', { name: new RegExp(`^${code}`) })
  await expect(row('804')).toContainText('已等19′，预计等36′')
  await expect(row(room.code)).toContainText('2分钟后自动取消')
  await page.clock.runFor(MINUTE)
  await expect(row('804')).toContainText('已等20′，预计等35′')
  await expect(row(room.code)).toContainText('1分钟后自动取消')

  await reminders.getByRole('tab', { name: '呼叫服务员1' }).click()
  await expect(reminders.getByText('有客房间提醒(1)')).toBeVisible()
  await expect(reminders.getByRole('row')).toHaveText(['房间提醒内容', /^803呼叫服务员/])
  await expect(reminders.getByRole('tab', { name: '等待2' })).toBeVisible()
})

test('a kind of reminder that the app doesn’t know is left out', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  const reminders = card(page, '有客房间提醒')
  await expect(reminders.getByRole('row', { name: /^803/ })).toBeVisible()
  await page.route('**/homepageInfo/undoList', async (route) => {
    const json = await (await route.fetch()).json()
    for (const reminder of json.data.undoList) if (reminder.object.roomCode !== '804') reminder.type = 9
    await route.fulfill({ json })
  })
  await page.clock.runFor(2 * MINUTE)
  await expect(reminders.getByRole('row')).toHaveText(['房间提醒内容', /^804已等/])
})

test('unknown rights aren’t none: the on-site card says so, and asks again with the next refresh', async ({
  phone,
}) => {
  const page = await phone({ as: 'all' })
  const onSite = card(page, '场内提醒')
  await expect(onSite.getByLabel('房间')).toBeVisible()
  await page.route('**/getMenuList', (route) => route.abort())
  await reloadApp(page)
  await expect(onSite.getByRole('button')).toHaveText(['重新加载'])
  await page.unrouteAll()
  await page.clock.runFor(2 * MINUTE)
  await expect(onSite.getByLabel('房间').locator('dd').first()).toHaveText(/\d/)
})

test('a tab that runs empty leaves the way to the others', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  const reminders = card(page, '有客房间提醒')
  await reminders.getByRole('tab', { name: '预约2' }).click()
  await expect(reminders.getByText('有客房间提醒(2)')).toBeVisible()
  for (const room of backend.world.rooms)
    if (room.booking) Object.assign(room, { status: 0, booking: undefined })
  await page.clock.runFor(2 * MINUTE)
  await expect(reminders.getByText('暂无数据')).toBeVisible()
  await expect(reminders.getByRole('tab', { selected: true })).toHaveText('预约0')
  await tap(reminders.getByRole('tab', { name: '全部' }))
  await expect(reminders.getByRole('row', { name: /^804/ })).toBeVisible()
  await expect(reminders.getByRole('tab', { name: '预约' })).toHaveCount(0)
})

test('cards whose figures are no longer fresh say so, and try again where they stand', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  const cards = ['现金流', '场内提醒', '有客房间提醒', '实时客流'].map((title) => card(page, title))
  for (const one of cards) await expect(one).toContainText(/\d/)
  const figures = /api.*(staffInfo|undoList|getDetailCombine|getTodayHandSum)/
  await page.route(figures, (route) => route.abort())
  await page.clock.runFor(2 * MINUTE)
  for (const one of cards) await expect(one.getByRole('alert')).toContainText('网络异常')
  await page.unrouteAll()
  for (const one of cards) {
    const answered = page.waitForResponse(figures)
    await tap(one.getByRole('button', { name: '重新加载' }))
    await answered
    await expect(one.getByRole('alert')).toHaveCount(0)
  }
  await shows(page, 'pages/studio')
})

test('a booking that is up is asked for again, but only once a minute', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  const reminders = card(page, '有客房间提醒')
  const bookings = reminders.getByRole('tab', { name: '预约2' })
  await expect(bookings).toBeVisible()
  let asked = 0
  await page.route('**/homepageInfo/undoList', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    for (const { object } of reply.data.undoList) object.minutesSinceEnd = 0
    await route.fulfill({ response, json: reply })
    asked++
  })
  await bookings.click()
  await expect(reminders.getByText('0分钟后自动取消')).toHaveCount(2)
  await page.clock.runFor(MINUTE - 5000)
  expect(asked).toBe(1)
  await page.clock.runFor(6000)
  await expect.poll(() => asked).toBe(2)
})

test('the waiting card never shows the guests of one tab under the other', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  const waiting = card(page, '我的客人等待')
  const guests = waiting.locator('p')
  await expect(guests).toHaveCount(2)
  await expect(guests.first()).toContainText("已等18'，预计等37'")

  await page.route('**/customerWait/getStaffWait', (route) => route.abort())
  await waiting.getByRole('tab', { name: '所有等待(5)' }).click()
  await expect(waiting.getByRole('button', { name: '重新加载' })).toBeVisible()
  await expect(guests.first()).not.toContainText('804')
  await page.unrouteAll()
  await waiting.getByRole('button', { name: '重新加载' }).click()
  await expect(guests).toHaveCount(3)
  await expect(guests.nth(1)).toContainText('预排技师')
  await guests.first().click()
  await shows(page, 'pages/storeOperations/wait')
})

test('a technician’s own cards: bookings, waiting guests and services', async ({ phone, backend }) => {
  const [, booking] = backend.world.reservations
  Object.assign(booking!, {
    comingAt: new Date('2026-03-05T23:50:00+08:00').getTime(),
    beforeMinutes: 30,
    keepMinutes: 20,
  })
  const page = await phone({ as: 'technician' })
  await expect(card(page, '我的预约(2)')).toContainText(/23:20\s*00:10\s*经典足疗\s*李先生\s*139\*\*\*\*5678/)
  await expect(card(page, '我的等待(1)')).toContainText('【等待】房间804，项目经典足疗，点钟')
  await expect(card(page, '最近上钟').locator('p').first()).toHaveText(
    '【服务中】房间811，项目经典足疗，轮钟',
  )

  for (const one of backend.world.reservations) one.comingAt += 24 * 60 * MINUTE
  await page.clock.runFor(2 * MINUTE)
  await expect(card(page, '我的预约(2)')).toContainText(/03-0[67] \d\d:\d\d/)

  // An empty card stands still while it loads again.
  backend.world.reservations = []
  await page.clock.runFor(2 * MINUTE)
  const bookings = top(page).locator('.list-card').first()
  await expect(bookings).toContainText('暂无数据')
  await page.route('**/reservation/page', () => {})
  const asked = page.waitForRequest('**/reservation/page')
  await page.clock.runFor(2 * MINUTE)
  await asked
  await expect(bookings).toContainText('暂无数据', { timeout: 1 })
})

test('the queue log loads the group that is chosen', async ({ phone, backend }) => {
  const page = await phone({ as: 'technician' })
  const groupList = backend.world.queueGroups
    .filter((group) => group.storeId === 11)
    .map(({ id, name }) => ({ id, groupName: name }))
  await open(page, 'pages/setStudio/clockLog', { groupList, index: 2 })
  await expect(top(page).getByRole('tab', { name: '采耳组' })).toHaveAttribute('aria-selected', 'true')
  await expect(top(page).getByText('暂无数据')).toBeVisible()
  await top(page).getByRole('tab', { name: '足疗组' }).click()
  const entries = top(page).getByRole('article')
  await expect(entries.first()).toContainText('上钟14:07 房间811，项目经典足疗，轮钟')

  await page.route('**/getMyTodayCompaneLog', (route) => route.abort())
  await top(page).getByRole('tab', { name: '足疗组' }).click()
  await expect(toast(page)).toHaveText('网络异常，请检查网络')
  await expect(entries.first()).toContainText('上钟14:07')
})
