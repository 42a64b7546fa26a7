import type { Locator, Page } from '@playwright/test'
import { expect, top } from './fixtures'
import { answer, buttonIn, dialog, shows, tap, tapButton } from './screen'

/* Helpers for taking money as a cashier, on any page. */

export const payButton = (page: Page) => top(page).locator('.page-footer').getByRole('button')
export const kindTile = (within: Locator, name: string) => buttonIn(within.locator('.operation-rows'), name)

/** `typed` holds the names of the keys, or is "补满". */
export async function keyIn(page: Page, kind: string, typed: string | string[]) {
  await kindTile(top(page).getByRole('region', { name: '收款明细' }), kind).click()
  const keypad = page.getByRole('dialog', { name: kind })
  if (typed === '补满') await buttonIn(keypad, typed).click()
  else for (const digit of typed) await buttonIn(keypad, digit).click()
  await buttonIn(keypad, '确定').click()
  await expect(keypad).toHaveCount(0)
}

export async function payRestBy(page: Page, kind: string) {
  await payButton(page).click()
  await tap(kindTile(page.getByRole('dialog', { name: '选择支付方式' }), kind))
  await answer(page, `请确认用户使用${kind}支付`)
}

/** Types the guest's code, because there is no camera. The scanner of the previous code may still be fading out. */
export async function typeCode(page: Page, code: string) {
  const scanner = page.locator('.layer:not(.layer-leave-active)').getByRole('dialog', { name: '扫码' })
  await scanner.getByPlaceholder('请输入号码').fill(code)
  await buttonIn(scanner, '确定').click()
}

export async function scanCode(page: Page, code: string) {
  await payButton(page).click()
  await typeCode(page, code)
}

/** Pays all that is due in cash, then closes the dialog "结账成功！" with this button. */
export async function payCash(page: Page, name: '确定' | '取消') {
  await shows(page, 'pages/checkOut/index')
  await tapButton(page, '结账')
  await tap(dialog(page).getByRole('button', { name: '现金' }))
  await answer(page, '请确认用户使用现金支付')
  await answer(page, '结账成功！', name)
}
