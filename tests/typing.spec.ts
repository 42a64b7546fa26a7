import type { Locator } from '@playwright/test'
import { pendingIn } from './support/approvalFixtures'
import { expect, finger, open, test, toast, top } from './support/fixtures'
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
  // On a busy machine the count would move on further until the button is let go.
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
  await page.mouse.down()
  await page.clock.runFor(1000)
  await page.mouse.up()
  await expect(count).toHaveValue('13')

  await tapField(count)
  await page.keyboard.type('4')
  await expect(count).toHaveValue('4')
  await page.keyboard.press('Backspace')
  await expect(count).toHaveValue('')
  await count.blur()
  await expect(count).toHaveValue('0')
})

test('typing replaces a count that can’t be 0, and emptying it brings it back', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/departure/technician/index')
  const guests = top(page).getByRole('spinbutton', { name: '数量' })
  await expect(guests).toHaveValue('1')
  await guests.tap()
  await page.keyboard.type('24')
  await guests.blur()
  await expect(guests).toHaveValue('24')

  // A second tap sets the caret.
  await guests.tap()
  await guests.tap()
  await page.keyboard.press('End')
  await page.keyboard.press('Backspace')
  await expect(guests).toHaveValue('2')
  await page.keyboard.press('Backspace')
  await guests.blur()
  await expect(guests).toHaveValue('24')
})

test('a second finger on a button doesn’t make the count run on', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/storeOperations/localSettings')
  const floors = top(page).getByRole('spinbutton', { name: '数量' })
  const { x, y } = (await buttonIn(top(page), '增加').boundingBox())!
  const touch = await finger(page)
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 1000))
  const [first, second] = [
    { x: x + 12, y: y + 22, id: 1 },
    { x: x + 32, y: y + 22, id: 2 },
  ]
  await touch('touchStart', first)
  await touch('touchStart', first, second)
  await page.clock.runFor(700)
  await expect(floors).toHaveValue('1')
  await touch('touchEnd', first)
  await touch('touchEnd')
  await page.clock.runFor(3000)
  await expect(floors).toHaveValue('1')
})

test('Enter sends an emptied count as the 0 that it stands for', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  const { id, code } = backend.world.rooms.find((one) => one.storeId === 11 && one.code === '804')!
  await open(page, 'pages/dispatch/index', { room: { id, code, status: '1' } })
  await tap(top(page).getByRole('button', { name: '选技师' }).first())
  const wanted = top(page).getByRole('group', { name: '不限' })
  await tap(buttonIn(wanted, '增加'))
  await wanted.getByRole('spinbutton').tap()
  await page.keyboard.press('Backspace')
  await page.keyboard.press('Enter')
  await expect(toast(page)).toHaveText('请选择调派至少一位技师')
})

test('a pasted phone number or code keeps its last digits', async ({ phone }) => {
  const page = await phone()
  const field = page.getByPlaceholder('请输入手机号码')
  for (const pasted of ['138 0013 8000', '+86 138-0013-8000']) {
    await field.clear()
    await page.keyboard.insertText(pasted)
    await expect(field).toHaveValue('13800138000')
  }
  const code = page.getByPlaceholder('请输入验证码')
  await code.focus()
  await page.keyboard.insertText(' 1234')
  await expect(code).toHaveValue('1234')
})

test('the keyboard leaves no field behind the bar of buttons', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/setStudio/setRoomReminder', { id: 1 })
  const fields = top(page).getByRole('textbox')
  await expect(fields).toHaveCount(8)
  const { width, height } = page.viewportSize()!
  for (const field of await fields.all()) {
    await field.focus()
    // A phone's browser does the same when its keyboard opens: it makes the page lower and scrolls to the field.
    await page.setViewportSize({ width, height: 440 })
    await field.scrollIntoViewIfNeeded()
    const isCovered = await field.evaluate((element) => {
      const { x, bottom } = element.getBoundingClientRect()
      return document.elementFromPoint(x + 10, bottom - 3) !== element
    })
    expect(isCovered).toBe(false)
    await page.setViewportSize({ width, height })
  }
})
