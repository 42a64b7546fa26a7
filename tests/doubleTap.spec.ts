import type { Locator } from '@playwright/test'
import { billOf } from '../backend/testing/bill'
import { expect, gate, holdReply, open, top } from './support/fixtures'
import { openTag, test } from './support/handTagFixtures'
import { kindTile, payButton } from './support/paying'
import { button, buttonIn, dialog, sleep, tap, tapButton, tile } from './support/screen'

/** A thumb that keeps tapping where this is, whatever comes to lie there. `across` is the share of its width. */
async function thumbOn(target: Locator, across = 0.5) {
  const page = target.page()
  const { x, y, width, height } = (await target.boundingBox())!
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
  return async (wait = 0) => {
    await page.clock.runFor(wait)
    await page.touchscreen.tap(x + width * across, y + height / 2)
  }
}

test('three quick taps on a keypad’s "确定" don’t settle the bill below it', async ({ phone, backend }) => {
  const page = await phone({ as: 'all', stored: { tips: 1 } })
  const { world, time } = backend
  await open(page, 'pages/checkOut/index', billOf(world, 11, time.now(), ['矿泉水']))
  const settles: string[] = []
  page.on('request', (request) => request.url().includes('createCheckout') && settles.push(request.url()))
  await kindTile(top(page).getByRole('region', { name: '收款明细' }), '现金').click()
  const keypad = page.getByRole('dialog', { name: '现金' })
  await buttonIn(keypad, '补满').click()
  const tapAgain = await thumbOn(buttonIn(keypad, '确定'))
  await tapAgain()
  await expect(payButton(page)).toContainText('结账')
  await tapAgain(190)
  await tapAgain(190)
  await page.clock.runFor(400)
  expect(settles).toEqual([])
  await expect(dialog(page)).toHaveCount(0)
})

test('a tap on what a slow reply has just brought under the thumb does nothing', async ({ board, tag }) => {
  const page = await board()
  await openTag(page, 'A13')
  const seen = await holdReply(page, '**/getBillInfoListByGroupId*')
  const tapAgain = await thumbOn(button(page, '退牌'))
  await tapAgain()
  await seen.asked
  await page.clock.runFor(700)
  await seen.arrived()
  await expect(dialog(page)).toContainText('退牌')
  await tapAgain(50)
  await tapAgain(190)
  await expect(dialog(page)).toContainText('退牌理由')
  expect(tag('A13').status).toBe(1)
})

test('“已洁” isn’t for the room that has just moved under the finger', async ({ desk, someone, backend }) => {
  const roomOf = (code: string) => backend.world.rooms.find((one) => one.storeId === 11 && one.code === code)!
  const set = (code: string, status: number) =>
    someone('both', 'POST /api/staffApplet/room/updateRoomStatus', {
      id: roomOf(code).id,
      status,
      maintenanceRemark: '',
    })
  await set('805', 2)
  await set('909', 2)
  const page = await desk()
  await open(page, 'pages/quickItem/roomTech/index')
  await tapButton(page, '筛选')
  const filter = page.locator('.filter-room')
  await tap(filter.getByRole('button', { name: /^待打扫/ }))
  await tap(filter.getByRole('button', { name: /确\s*定/ }).last())
  await expect(tile(page, '804')).toHaveCount(0)
  const next = await top(page).locator('.room-tile').nth(2).locator('b').textContent()
  const tapThere = await thumbOn(top(page).locator('.room-ready').nth(1))
  await set('805', 0)
  // The reply that moves the tiles comes right after others that change nothing.
  await page.route('**/room/getHomeInfo', async (route) => {
    const isOthers = route.request().postDataJSON().roomTypeId !== roomOf('805').typeId
    if (!isOthers) await page.waitForTimeout(300)
    return route.continue()
  })
  await sleep(page, '2026-03-05T14:33:00+08:00')
  await expect(tile(page, '805')).toHaveCount(0)
  await tapThere(100)
  await page.waitForTimeout(500)
  expect(roomOf(next!).status).toBe(2)
  await tapThere(400)
  await expect.poll(() => roomOf(next!).status).toBe(0)
})

test('“已洁” isn’t for the room that arrives while the board is still filling', async ({ desk, backend }) => {
  const roomOf = (code: string) => backend.world.rooms.find((one) => one.storeId === 12 && one.code === code)!
  for (const code of ['805', '806']) Object.assign(roomOf(code), { status: 2, since: backend.time.now() })
  const page = await desk('all', 12)
  const { release, released } = gate()
  await page.route('**/room/getHomeInfo', async (route) => {
    if (route.request().postDataJSON().roomTypeId === roomOf('805').typeId) await released
    return route.continue()
  })
  await open(page, 'pages/quickItem/roomTech/index')
  await expect(tile(page, '806')).toBeVisible()
  await page.clock.runFor(600)
  const tapThere = await thumbOn(top(page).locator('.room-ready').first())
  release()
  await expect(tile(page, '805')).toBeVisible()
  await tapThere(100)
  await page.waitForTimeout(500)
  expect(roomOf('805').status).toBe(2)
  await tapThere(400)
  await expect.poll(() => roomOf('805').status).toBe(0)
})

test('“绑定会员” doesn’t unbind a member who has just appeared under the finger', async ({ desk, room }) => {
  const page = await desk()
  const members = await holdReply(page, '**/getBindMemberList')
  await open(page, 'pages/homeTach/homeDetail', { home: room('803') })
  await members.asked
  const tapThere = await thumbOn(button(page, '绑定会员'), 0.75)
  await members.arrived()
  const cards = button(page, /^卡号/)
  await expect(cards).toHaveCount(2)
  await tapThere(100)
  await page.waitForTimeout(500)
  await expect(cards).toHaveCount(2)
  await tapThere(400)
  await expect(cards).toHaveCount(1)
})
