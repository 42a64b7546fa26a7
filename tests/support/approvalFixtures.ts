import type { Page } from '@playwright/test'
import type { Backend } from '../../backend/backend'
import type { Approval } from '../../backend/world'
import { expect, top } from './fixtures'
import { button, tab } from './screen'

export const cards = (page: Page) => top(page).getByRole('article')
export const mainTab = (page: Page, name: string) =>
  top(page).getByRole('navigation').getByRole('button', { name })

export async function messageTab(opening: Promise<Page>) {
  const page = await opening
  await mainTab(page, '消息').click()
  await expect(cards(page).first()).toBeVisible({ timeout: 15_000 })
  return page
}

export async function todoTab(opening: Promise<Page>) {
  const page = await messageTab(opening)
  await tab(page, '待办').click()
  await expect(button(page, /^全部同意/)).toBeVisible()
  return page
}

/** The notice that a push shows; it appears three seconds after the push. */
export const notice = (page: Page, text: string) => page.locator('.notice-area').getByText(text)

export const pendingIn = ({ world }: Backend, storeId: number, kind?: Approval['kind']) =>
  world.approvals.filter((one) => one.storeId === storeId && !one.decision && (!kind || one.kind === kind))
