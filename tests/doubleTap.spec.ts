import type { Locator } from '@playwright/test'
import { billOf } from '../backend/testing/bill'
import { expect, holdReply, open, top } from './support/fixtures'
import { openTag, test } from './support/handTagFixtures'
import { kindTile, payButton } from './support/paying'
import { button, buttonIn, dialog } from './support/screen'

/** A thumb that keeps tapping where this is, whatever comes to lie there. */
async function thumbOn(target: Locator) {
  const page = target.page()
  const { x, y, width, height } = (await target.boundingBox())!
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
  return async (wait = 0) => {
    await page.clock.runFor(wait)
    await page.touchscreen.tap(x + width / 2, y + height / 2)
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
