import type { Locator, Page } from '@playwright/test'
import { expect, top } from './fixtures'

/* How a user finds things on the page that lies on top, and taps them. */

export const buttonIn = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true })
/** Not that of a question or sheet that is fading away: the next one may have the same. */
export const button = (page: Page, name: string | RegExp) =>
  buttonIn(top(page), name).and(page.locator(':not(.layer-leave-active *)'))
export const radio = (page: Page, name: string | RegExp) => top(page).getByRole('radio', { name })
export const tab = (page: Page, name: string) => top(page).getByRole('tab', { name })
export const chosenTab = (page: Page) => top(page).getByRole('tab', { selected: true })
/** Of the room board. */
export const tile = (page: Page, code: string) => top(page).locator('.room-tile').filter({ hasText: code })
/** The uppermost question or form. */
export const dialog = (page: Page) => top(page).locator('.layer:not(.layer-leave-active)').last()
/** The question with this text, but not one that is fading away. */
export const question = (page: Page, text: string) =>
  page.locator('.layer:not(.layer-leave-active)').getByRole('alertdialog').filter({ hasText: text })
export const shows = (page: Page, route: string) => expect(top(page)).toHaveAttribute('data-route', route)

/** Taps after the moment that it takes to look: sooner it would count as the second of a double tap. */
export async function tap(target: Locator) {
  await target.waitFor()
  await expect(target).toBeEnabled()
  await target.page().clock.runFor(400)
  await target.click()
}
export const tapButton = (page: Page, name: string | RegExp) => tap(button(page, name))

/** Answers a question, after the moment that it takes to read it. */
export async function answer(page: Page, text: string, name = '确定') {
  await expect(dialog(page)).toContainText(text)
  await page.clock.runFor(400)
  await dialog(page).getByRole('button', { name }).click()
}

/**
 * The phone's back button. `page.goBack()` aims at the entry before the one that the browser knew when it was asked: right
 * after a sheet has opened, that can be two steps.
 */
export const pressBack = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<void>((stepped) => {
        addEventListener('popstate', () => stepped(), { once: true })
        history.back()
      }),
  )

/** Starts the app anew. Its own step back in the history, after a page or dialog has closed, can call a reload off. */
export const reloadApp = (page: Page) =>
  page.reload().catch((error: Error) => {
    if (!error.message.includes('ERR_ABORTED')) throw error
    return page.reload()
  })
