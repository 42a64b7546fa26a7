import type { Locator, Page } from '@playwright/test'
import { expect, top } from './fixtures'

/* How a cashier takes money, on whichever page. */

const button = (within: Locator, name: string) => within.getByRole('button', { name, exact: true })
const payButton = (page: Page) => top(page).locator('.page-footer').getByRole('button')
export const kindTile = (within: Locator, name: string) => button(within.locator('.operation-rows'), name)

export async function keyIn(page: Page, kind: string, typed: string) {
  await kindTile(top(page).getByRole('region', { name: '收款明细' }), kind).click()
  const keypad = page.getByRole('dialog', { name: kind })
  if (typed === '补满') await button(keypad, typed).click()
  else for (const digit of typed) await button(keypad, digit).click()
  await button(keypad, '确定').click()
  await expect(keypad).toHaveCount(0)
}

export async function payRestBy(page: Page, kind: string) {
  await payButton(page).click()
  await kindTile(page.getByRole('dialog', { name: '选择支付方式' }), kind).click()
  await button(page.getByRole('alertdialog').filter({ hasText: `请确认用户使用${kind}支付` }), '确定').click()
}

/** There is no camera: the guest's code is typed. */
export async function scanCode(page: Page, code: string) {
  await payButton(page).click()
  await page.getByPlaceholder('请输入号码').fill(code)
  await button(page.getByRole('dialog', { name: '扫码' }), '确定').click()
}
