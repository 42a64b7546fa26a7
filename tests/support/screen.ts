import type { Locator, Page } from '@playwright/test'
import { expect, top } from './fixtures'

/* Helpers that find things on the top page and tap them, as a user would. */

export const buttonIn = (within: Page | Locator, name: string | RegExp) =>
  within.getByRole('button', { name, exact: true })
/**
 * A button on the top page. Those of a question or sheet that is fading out are left out, because the next one may have
 * the same button.
 */
export const button = (page: Page, name: string | RegExp) =>
  buttonIn(top(page), name).and(page.locator(':not(.layer-leave-active *)'))
export const radio = (page: Page, name: string | RegExp) => top(page).getByRole('radio', { name })
export const tab = (page: Page, name: string) => top(page).getByRole('tab', { name })
export const chosenTab = (page: Page) => top(page).getByRole('tab', { selected: true })
/** A tile of the room board. */
export const tile = (page: Page, code: string) => top(page).locator('.room-tile').filter({ hasText: code })
/** Opens a room's menu on the board with a long press, and chooses from it. */
export async function menuOf(page: Page, code: string, operation?: string) {
  const finger = { pointerId: 1, isPrimary: true, clientX: 50, clientY: 50 }
  await tile(page, code).dispatchEvent('pointerdown', finger)
  await page.clock.runFor(500)
  await tile(page, code).dispatchEvent('pointerup', finger)
  if (operation) await tapButton(page, operation)
}
/** The uppermost question or form. */
export const dialog = (page: Page) => top(page).locator('.layer:not(.layer-leave-active)').last()
/** The question with this text, unless it is fading out. */
export const question = (page: Page, text: string) =>
  page.locator('.layer:not(.layer-leave-active)').getByRole('alertdialog').filter({ hasText: text })
export const shows = (page: Page, route: string) => expect(top(page)).toHaveAttribute('data-route', route)

/**
 * Taps after the time it takes to look: an earlier tap would count as the second one of a double tap, or as meant for what
 * stood there before.
 */
export async function tap(target: Locator) {
  await expect(target).toBeEnabled()
  // Sheets slide in real time, while the app's clock runs ahead: so this first waits until the target stands still.
  await target.click({ trial: true })
  await target.page().clock.runFor(400)
  await target.click()
}
export const tapButton = (page: Page, name: string | RegExp) => tap(button(page, name))

/** Answers a question after the time it takes to read it. */
export async function answer(page: Page, text: string, name = '确定') {
  await expect(dialog(page)).toContainText(text)
  await page.clock.runFor(400)
  await dialog(page).getByRole('button', { name }).click()
}

/**
 * Presses the phone's back button. `page.goBack()` goes to the entry before the last one that the browser has reported;
 * right after a sheet has opened, that can be two steps back.
 */
export const pressBack = (page: Page) =>
  page.evaluate(
    () =>
      new Promise<void>((stepped) => {
        addEventListener('popstate', () => stepped(), { once: true })
        history.back()
      }),
  )

/**
 * Reloads the app. When a page or dialog closes, the app itself goes back in the history, which can cancel a reload.
 */
export const reloadApp = (page: Page) =>
  page.reload().catch((error: Error) => {
    if (!error.message.includes('ERR_ABORTED')) throw error
    return page.reload()
  })

/** The phone sleeps from now until that moment. */
export async function sleep(page: Page, until: string) {
  const turnScreen = (state: DocumentVisibilityState) =>
    page.evaluate((now) => {
      Object.defineProperty(document, 'visibilityState', { configurable: true, value: now })
      document.dispatchEvent(new Event('visibilitychange'))
    }, state)
  await turnScreen('hidden')
  await page.clock.setSystemTime(until)
  await turnScreen('visible')
}
