import type { Page } from '@playwright/test'
import { STAFF } from '../contract'
import type { Room } from '../backend/world'
import { expect, people, test as base, top, type Who } from './fixtures'

interface Fixtures {
  /** A phone on the workbench of a store; by default of the one with hand tags. */
  desk: (as?: Who, storeId?: number) => Promise<Page>
  room: (code: string, storeId?: number) => Room
}

export const test = base.extend<Fixtures>({
  desk: async ({ phone, backend }, use) =>
    use(async (as = 'all', storeId = 11) => {
      const { phone: number } = people[as]
      const { id } = backend.world.staff.find((one) => one.phone === number && one.storeId === storeId)!
      backend.lastRole.set(number, { adminType: STAFF, id })
      const page = await phone({ as })
      await expect
        .poll(() => page.evaluate(() => localStorage.getItem('storeSettings')))
        .toContain('storeModel')
      return page
    }),
  room: async ({ backend }, use) =>
    use((code, storeId = 11) =>
      backend.world.rooms.find((one) => one.storeId === storeId && one.code === code)!,
    ),
})

/** Not that of a question or sheet that is fading away: the next one may have the same. */
export const button = (page: Page, name: string | RegExp) =>
  top(page).getByRole('button', { name, exact: true }).and(page.locator(':not(.layer-leave-active *)'))
export const tile = (page: Page, code: string) => top(page).locator('.room-tile').filter({ hasText: code })
/** The uppermost question or form. */
export const dialog = (page: Page) => top(page).locator('.layer:not(.layer-leave-active)').last()
export const shows = (page: Page, route: string) => expect(top(page)).toHaveAttribute('data-route', route)

/** Answers a question, after the moment that it takes to read it. */
export async function answer(page: Page, question: string, name = '确定') {
  await expect(dialog(page)).toContainText(question)
  await page.clock.runFor(400)
  await dialog(page).getByRole('button', { name }).click()
}

/** Pays all that the till asks for, and answers its "结账成功！". */
export async function payCash(page: Page, name: '确定' | '取消') {
  await shows(page, 'pages/checkOut/index')
  await page.clock.runFor(400)
  await button(page, '结账').click()
  await page.clock.runFor(400)
  await dialog(page).getByRole('button', { name: '现金' }).click()
  await answer(page, '请确认用户使用现金支付')
  await answer(page, '结账成功！', name)
}
