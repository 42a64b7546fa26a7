import type { Locator, Page } from '@playwright/test'
import type { Backend } from '../backend/backend'
import type { Approval } from '../backend/world'
import { expect, people, top, type Who } from './fixtures'
import { answer, button } from './roomFixtures'

export { answer, button }
export const cards = (page: Page) => top(page).getByRole('article')
export const subTab = (page: Page, name: string) => top(page).getByRole('tab', { name })

/** Taps after the moment that it takes to look: sooner it would count as the second of a double tap. */
export async function tap(target: Locator) {
  await expect(target).toBeEnabled()
  await target.page().clock.runFor(400)
  await target.click()
}

export async function messageTab(opening: Promise<Page>) {
  const page = await opening
  await top(page).getByRole('navigation').getByRole('button', { name: '消息' }).click()
  await expect(cards(page).first()).toBeVisible({ timeout: 15_000 })
  return page
}

export async function todoTab(opening: Promise<Page>) {
  const page = await messageTab(opening)
  await subTab(page, '待办').click()
  await expect(button(page, /^全部同意/)).toBeVisible()
  return page
}

/** Waits until a push would reach this person's phone. */
export async function listening(page: Page, { world, clientIds, phones }: Backend, who: Who) {
  await page.clock.runFor(2000)
  const accounts = [...world.staff, ...world.owners].filter(({ phone }) => phone === people[who].phone)
  await expect
    .poll(() => accounts.some(({ id }) => phones.isHeard(clientIds.get(String(id)) ?? '')))
    .toBe(true)
}

/** A notice comes up three seconds after its push. */
export const notice = (page: Page, text: string) => page.locator('.notice-area').getByText(text)

export const pendingIn = ({ world }: Backend, storeId: number, kind?: Approval['kind']) =>
  world.approvals.filter((one) => one.storeId === storeId && !one.decision && (!kind || one.kind === kind))
