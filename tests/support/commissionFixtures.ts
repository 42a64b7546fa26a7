import type { Page } from '@playwright/test'
import { expect, top } from './fixtures'

export const STATEMENT = 'pages/staffCommission/staffCommissionClassify'
export const DETAILS = 'pages/staffCommission/commissionDetails'
export const SUM = '**/getCommissionDetailSum'

export const radio = (page: Page, name: string) => top(page).getByRole('radio', { name, exact: true })
export const kindCard = (page: Page, name: string) => top(page).getByRole('region', { name })
/** The sums in the tab: the month, yesterday and today. */
export const totals = (page: Page) => top(page).locator('.totals b')
/** The sum at the head of the statement and of the list. */
export const total = (page: Page) => top(page).locator('.total')
export const rows = (page: Page) => top(page).locator('.detail-row')

export const cents = (text: string) => Math.round(Number(text.replace(/[^\d.-]/g, '')) * 100)

export async function figuresOfTab(page: Page) {
  await expect(totals(page)).toHaveText([/\d/, /\d/, /\d/])
  const [month, yesterday, today] = (await totals(page).allTextContents()).map(cents)
  return { month: month!, yesterday: yesterday!, today: today! }
}

export async function shownTotal(page: Page) {
  await expect(total(page)).toHaveText(/\d/)
  return cents((await total(page).textContent())!)
}

/** Scrolls a list to its end, and adds its rows up. */
export async function sumOfRows(page: Page) {
  const end = top(page).locator('.list-end')
  await expect(async () => {
    await end.evaluate((line) => line.scrollIntoView())
    await expect(end).toHaveText('没有更多了', { timeout: 200 })
  }).toPass({ intervals: [0] })
  const amounts = await rows(page).locator('> b').allTextContents()
  return amounts.reduce((sum, text) => sum + cents(text), 0)
}

/** Runs a step, and returns the body of the first request to this address that it sends. */
export async function sentBy(page: Page, address: string, step: () => Promise<unknown>) {
  const request = page.waitForRequest(address)
  await step()
  return (await request).postDataJSON() as Record<string, unknown>
}
