import type { Locator } from '@playwright/test'
import { pendingIn } from './support/approvalFixtures'
import { expect, open, test, top } from './support/fixtures'
import { buttonIn, tap } from './support/screen'

/* Fields for numbers, used as people do: with taps and single keys. */

/** Near its left edge, where the caret comes to stand before a number. */
const tapField = (field: Locator) => field.tap({ position: { x: 3, y: 20 } })

test('an amount replaces the 0, takes the point of a Chinese keyboard, and keeps the caret', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  const { id } = pendingIn(backend, 11, 'bill')[0]!
  await open(page, 'pages/mrwPage/todoBillDetails', { detail: { id, type: 3 } })
  const payments = top(page).getByRole('region', { name: '支付流水' })
  await tap(buttonIn(payments, '+新增'))
  const amount = payments.getByRole('textbox').last()
  await expect(amount).toHaveValue('0')
  await tapField(amount)
  await page.keyboard.type('465。5')
  await expect(amount).toHaveValue('465.5')

  await page.keyboard.press('Home')
  await page.keyboard.press('ArrowRight')
  await page.keyboard.type('e-9')
  await expect(amount).toHaveValue('4965.5')
  await page.keyboard.press('Backspace')
  await page.keyboard.press('End')
  await page.keyboard.type('05')
  await amount.blur()
  await expect(amount).toHaveValue('465.50')

  await tapField(amount)
  await amount.blur()
  await expect(amount).toHaveValue('465.50')
})

test('a count is whole however it is typed, and moves on while a finger rests on its button', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  const { id: roomId } = backend.world.rooms.find(({ storeId, code }) => storeId === 11 && code === '804')!
  await open(page, 'pages/createCall/index', { roomId, roomCode: '804' })
  const towels = top(page).locator('.section-column').getByRole('group', { name: '毛毯' })
  const count = towels.getByRole('spinbutton', { name: '数量' })
  await expect(count).toHaveValue('0')
  await tapField(count)
  await page.keyboard.type('12.5')
  await count.blur()
  await expect(count).toHaveValue('12')

  await buttonIn(towels, '减少').dblclick()
  await expect(count).toHaveValue('10')
  const more = (await buttonIn(towels, '增加').boundingBox())!
  await page.mouse.move(more.x + 10, more.y + 10)
  await page.mouse.down()
  await page.clock.runFor(1000)
  await page.mouse.up()
  await expect(count).toHaveValue('13')

  await tapField(count)
  await page.keyboard.press('End')
  await page.keyboard.press('Backspace')
  await page.keyboard.press('Backspace')
  await expect(count).toHaveValue('')
  await count.blur()
  await expect(count).toHaveValue('0')
})
