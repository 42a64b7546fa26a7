import type { Page } from '@playwright/test'
import { act } from '../backend/api'
import { expect, loseReply, open, people, test, toast, top } from './support/fixtures'
import { payCash } from './support/paying'
import { answer, button, pressBack, shows, tap } from './support/screen'

const PICKER = 'pages/searchHouse/index'
const entry = (page: Page, code: string) => button(page, new RegExp(`^${code} `))
const chosen = (page: Page) => top(page).getByRole('button', { pressed: true })
async function pick(page: Page, code: string) {
  await tap(entry(page, code).last())
  await top(page).locator('.page-footer').getByRole('button', { name: '确定' }).click()
}

test('opens a room once though the reply gets lost, and goes back to the quick operations', async ({
  desk,
  room,
}) => {
  const page = await desk()
  await open(page, 'pages/speedy/index')
  await button(page, '开房').click()
  await expect(entry(page, '808')).toContainText('(已预约)')
  await expect(entry(page, '803')).toBeHidden()
  await top(page).getByPlaceholder('请输入房间搜索').fill('805')
  await page.keyboard.press('Enter')
  await expect(entry(page, '\\d+')).toHaveCount(1)
  await loseReply(page, '**/room/openRoom')
  await pick(page, '805')
  await shows(page, 'pages/speedy/index')
  expect(room('805').status).toBe(1)
})

test('holds one room at a time, wherever it stands', async ({ desk }) => {
  const page = await desk()
  await open(page, PICKER, { type: 'hjfw' })
  await entry(page, '801').first().click()
  await entry(page, '803').first().click()
  await expect(chosen(page)).toHaveText([/^803/, /^803/])
  await entry(page, '803').last().click()
  await expect(chosen(page)).toHaveCount(0)
  await pick(page, '804')
  await answer(page, '房间【804】呼叫服务员成功！')
  await shows(page, PICKER)
})

test('leads on by its mode, or hands the room back', async ({ desk, room }) => {
  const page = await desk('all', 12)
  for (const [type, route] of [
    ['dp', 'pages/dispatch/index'],
    ['xzxf', 'pages/newConsumer/index'],
    ['xzhj', 'pages/createCall/index'],
  ] as const) {
    await open(page, PICKER, { type })
    await tap(entry(page, '804').last())
    await shows(page, route)
  }
  await open(page, PICKER, { type: 'bdhy' })
  await pick(page, '804')
  await shows(page, 'pages/storeOperations/memberQuery')

  const { result } = await open(page, PICKER, { type: 'dpbz' })
  await expect(entry(page, '803')).toHaveCount(1)
  await expect(button(page, '确定')).toBeHidden()
  await tap(entry(page, '803'))
  const { id, code, name } = room('803', 12)
  expect(await result).toEqual({ id, code, name, status: '1' })
})

test('says what keeps a room from the till', async ({ desk, room }) => {
  const page = await desk()
  await open(page, PICKER, { type: 'jz' })
  for (const [code, obstacle] of [
    ['801', `【${room('801').name}】房间有【`],
    ['911', '【911】房间计费未结束！'],
    ['904', '】手牌被锁定，请先解锁！'],
  ] as const) {
    await pick(page, code)
    await answer(page, obstacle)
    await shows(page, PICKER)
  }
})

test('vacates a room that owes nothing; for one that does, the till needs its right', async ({ desk }) => {
  const page = await desk('noTill')
  await open(page, PICKER, { type: 'tf' })
  await pick(page, '906')
  await answer(page, '是否确认退房？')
  await expect(toast(page)).toHaveText('退房成功')
  await expect(entry(page, '906')).toBeHidden()

  await pick(page, '901')
  await answer(page, '有未下钟的技师,是否确认退房？')
  await answer(page, '房间有未结账单，请先结账', '取消')
  await expect(toast(page)).toHaveText('取消退房')
  await pick(page, '905')
  await answer(page, '是否确认退房？')
  await answer(page, '房间有未结账单，请先结账')
  await expect(toast(page)).toHaveText('您没有结账权限！')
  await shows(page, PICKER)
})

test('the next guests aren’t sent away in place of those who were chosen', async ({
  desk,
  room,
  nextGuests,
}) => {
  const page = await desk()
  await open(page, PICKER, { type: 'tf' })
  const look = page.waitForResponse('**/room/getRoomInfo')
  await tap(entry(page, '906').last())
  await look
  await nextGuests('906')
  await tap(button(page, '确定'))
  await expect(toast(page)).toHaveText('房间【906】的客人已变化，请重新操作')
  await expect(chosen(page)).toHaveCount(0)
  expect(room('906').openTime).toBeDefined()
})

test('on a slow line, what a refusal has told counts before the list is there anew', async ({
  desk,
  room,
  someone,
  backend,
}) => {
  const page = await desk()
  await open(page, PICKER, { type: 'kf' })
  await entry(page, '805').waitFor()
  await someone('both', 'POST /api/staffApplet/reservationRoom/create', {
    update: false,
    roomId: room('805').id,
    endTime: '2026-03-05 18:00:00',
    saleId: backend.world.staff.find((one) => one.storeId === 11)!.id,
    saleCode: '',
  })
  await page.route('**/getListByArray', () => {})
  await pick(page, '805')
  await expect(toast(page)).toHaveText('房间【805】的预定已变化，请重新操作')
  await pick(page, '805')
  await expect(toast(page)).toHaveText('接待开房成功！')
  expect(room('805').status).toBe(1)
})

test('a room that is paid for is vacated when the cashier confirms, and only then', async ({
  desk,
  room,
}) => {
  const page = await desk()
  await open(page, PICKER, { type: 'jz' })
  await pick(page, '809')
  await payCash(page, '取消')
  await shows(page, PICKER)
  await button(page, '返回').click()
  await shows(page, 'pages/studio')

  await open(page, PICKER, { type: 'tf' })
  await pick(page, '905')
  await answer(page, '是否确认退房？')
  await answer(page, '房间有未结账单，请先结账')
  await payCash(page, '确定')
  await expect(toast(page)).toHaveText('退房成功')
  await expect(entry(page, '905')).toBeHidden()
  expect([room('809').status, room('905').status]).toEqual([6, 2])
})

test('a room whose lock isn’t freed at once after its payment is vacated when it is', async ({
  desk,
  room,
}) => {
  const page = await desk()
  await open(page, PICKER, { type: 'jz' })
  await pick(page, '905')
  await shows(page, 'pages/checkOut/index')
  await page.route('**/unlockHands?*', (route) => route.abort(), { times: 1 })
  await payCash(page, '确定')
  await shows(page, PICKER)
  expect(room('905').status).toBe(6)
  await page.clock.runFor(5000)
  await expect(toast(page)).toHaveText('退房成功')
  expect(room('905').status).toBe(2)
})

test('the picker settles a joined room alone, its page together with the others', async ({
  desk,
  room,
  backend,
}) => {
  const page = await desk('all', 12)
  const roomId = ['905', '809'].map((code) => room(code, 12).id).join()
  await act(backend, people.all.phone, 'POST /api/staffApplet/room/settingLinkRoom', { type: 0, roomId }, 12)
  const payers = top(page).locator('.payers')
  await open(page, PICKER, { type: 'jz' })
  await pick(page, '905')
  await expect(payers).toContainText('905')
  await expect(payers).not.toContainText('809')
  await pressBack(page)
  await open(page, 'pages/homeTach/roomDetail', { roomId: room('905', 12).id, roomCode: '905' })
  await button(page, '¥ 198.00 立即支付').click()
  await expect(payers).toHaveText('809、905')
})
