import type { Page } from '@playwright/test'
import type { HandTag } from '../../backend/world'
import { expect, open, test as base, top, type Who } from './fixtures'
import { dialog, tap, tapButton } from './screen'

export const BOARD = 'pages/storeOperations/handManagement'
export const TAG_PAGE = 'pages/storeOperations/handOperations'
export const TILL = 'pages/checkOut/index'

interface Fixtures {
  /** Opens a phone on the hand-tag board. */
  board: (as?: Who) => Promise<Page>
  tag: (code: string) => HandTag
  /** A colleague joins these tags. */
  join: (...codes: string[]) => Promise<unknown>
}

/*
 * The tags of this afternoon: A01 is being settled, A02 has paid, A03 and A06 owe and their services are over, A07 owes
 * and is being served, and B30 isn't in a room. A11 and A12 owe and are being served; A13, of the same party, has had
 * nothing.
 */
export const test = base.extend<Fixtures>({
  board: async ({ desk }, use) =>
    use(async (as) => {
      const page = await desk(as)
      await open(page, BOARD, { from: 'staff' })
      await expect(handTile(page, 'A01')).toBeVisible()
      return page
    }),
  tag: async ({ backend }, use) => use((code) => backend.world.handTags.find((one) => one.code === code)!),
  join: async ({ someone, tag }, use) =>
    use((...codes) =>
      someone('both', 'GET /api/staffApplet/room/handleGroup', {
        isSplit: 0,
        handIds: codes.map((code) => tag(code).id).join(','),
      }),
    ),
})

export const handTile = (page: Page, code: string) =>
  top(page).locator('.hand-tile').filter({ hasText: code })
export const operations = (page: Page) => top(page).locator('.operation-rows > button')

/** Taps one of a dialog's choices. */
export const pick = (page: Page, name: string) => tap(dialog(page).getByRole('radio', { name }))

export async function openTag(page: Page, code: string) {
  await tapButton(page, new RegExp(`^${code}.*￥`))
  await expect(operations(page).first()).toBeVisible()
}
