import type { Locator, Page } from '@playwright/test'
import { expect, finger, holdReply, open, test, top } from './support/fixtures'
import { buttonIn, pressBack, tap, tapButton } from './support/screen'

/** Drags downward from the middle of something, and answers by how much the page followed the finger. */
async function swipeDown(page: Page, from: Locator) {
  // Whatever slides in has come to rest after this.
  await from.click({ trial: true })
  const { x, y, width, height } = (await from.boundingBox())!
  const at = (down: number) => ({ x: x + width / 2, y: y + height / 2 + down })
  const touch = await finger(page)
  await touch('touchStart', at(0))
  for (const down of [30, 60, 100, 150]) await touch('touchMove', at(down))
  const pulled = await top(page)
    .locator('.van-pull-refresh__track')
    .evaluate(async (track) => {
      // The browser hands on a finger's moves with its next picture.
      await new Promise(requestAnimationFrame)
      return new DOMMatrix(track.style.transform).m42
    })
  await touch('touchEnd')
  return pulled
}

test('a swipe down inside a sheet doesn’t pull the page below', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/quickItem/roomTech/index')
  const tile = top(page).locator('.room-tile').first()
  await expect(tile).toBeVisible()
  await top(page).getByRole('button', { name: '筛选' }).click()
  const inSheet = top(page).getByText('房间状态')
  expect(await swipeDown(page, inSheet)).toBe(0)
  await expect(inSheet).toBeVisible()

  await pressBack(page)
  await expect(inSheet).toBeHidden()
  expect(await swipeDown(page, tile)).toBeGreaterThan(50)
})

test('a form keeps its field and its buttons in sight above the keyboard of a small phone', async ({
  phone,
}) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/quickItem/roomTech/index')
  await top(page).locator('.room-tile', { hasText: '空闲' }).first().click()
  await page.getByRole('button', { name: '接待开房' }).click()
  const form = page.getByRole('dialog', { name: '接待开房' })
  await expect(form).toBeVisible()
  await page.setViewportSize({ width: 320, height: 220 })
  await form.getByPlaceholder('请输入备注').focus()
  await expect(form.getByPlaceholder('请输入备注')).toBeInViewport({ ratio: 0.9 })
  await expect(form.getByRole('button', { name: '确定' })).toBeInViewport({ ratio: 1 })
})

test('the keyboard goes on at the button that has opened a sheet or a dialog', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/quickItem/roomTech/index')
  const filter = top(page).getByRole('button', { name: '筛选' })
  await filter.press('Enter')
  const inSheet = top(page).getByText('房间状态')
  await expect(inSheet).toBeVisible()
  await buttonIn(page.getByRole('dialog'), '确定').press('Enter')
  await expect(inSheet).toBeHidden()
  await expect(filter).toBeFocused()

  const tile = top(page).locator('.room-tile', { hasText: '空闲' }).first()
  await tile.press('Enter')
  await expect(page.getByRole('dialog')).toBeVisible()
  await page.keyboard.press('Escape')
  await expect(tile).toBeFocused()
})

test('a page that can’t be drawn says so, and lets its user go back', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  const below = await top(page).getAttribute('data-route')
  await open(page, 'pages/inventory/update', {} as never)
  await expect(top(page).getByRole('alert')).toHaveText('加载失败')
  await tapButton(page, '返回')
  await expect(top(page)).toHaveAttribute('data-route', below!)
})

test('a tap beside a sheet doesn’t close it while its request is under way', async ({ phone, room }) => {
  const page = await phone({ as: 'all' })
  const { id, code } = room('804')
  await open(page, 'pages/dispatch/index', { room: { id, code, status: '1' } })
  await tap(top(page).getByRole('button', { name: '选技师' }).first())
  const sheet = page.getByRole('dialog')
  await tap(buttonIn(sheet.getByRole('group', { name: '不限' }).first(), '增加'))
  const { asked, arrived } = await holdReply(page, '**/checkDispatchTechnician*')
  await tap(buttonIn(sheet, '选好了'))
  await asked
  const beside = async () => {
    await page.clock.runFor(400)
    await page.touchscreen.tap(195, 20)
    await page.clock.runFor(400)
  }
  await beside()
  await expect(sheet).toBeVisible()
  await arrived()
  await expect(sheet).toBeHidden()
})
