import { expect, open, test, top } from './support/fixtures'
import { pressBack } from './support/screen'

test.use({ viewport: { width: 360, height: 800 } })

test('a phone that draws all texts larger still shows every line of a room and every operation', async ({
  desk,
}) => {
  const page = await desk()
  // What the phone's own setting does: it holds before the app starts.
  await page.addInitScript(() =>
    document.addEventListener('readystatechange', () =>
      document.documentElement.style.setProperty('-webkit-text-size-adjust', '130%'),
    ),
  )
  await page.reload()
  async function readsEveryOperation() {
    const captions = top(page).locator('.operation-tile')
    await expect(captions.first()).toBeVisible()
    const cutOff = await captions.evaluateAll((all) =>
      all.filter((one) => one.scrollWidth > one.clientWidth).map((one) => one.textContent),
    )
    expect(cutOff).toEqual([])
  }
  await readsEveryOperation()
  for (const route of ['pages/setStudio/allMenu', 'pages/setStudio/index'] as const) {
    await open(page, route)
    await readsEveryOperation()
    await pressBack(page)
  }

  await top(page).getByText('房态技师').first().click()
  const tiles = top(page).locator('.room-tile')
  await expect(tiles.first()).toBeVisible()
  const cutOff = await tiles.evaluateAll((all) =>
    all
      .filter((tile) => {
        const { right, bottom } = tile.getBoundingClientRect()
        const lines = [...tile.querySelectorAll('.room-line')].map((line) => {
          const text = document.createRange()
          text.selectNodeContents(line)
          return text.getBoundingClientRect()
        })
        return lines.some((line) => line.right > right || line.bottom > bottom)
      })
      .map((tile) => tile.textContent),
  )
  expect(cutOff).toEqual([])
})
