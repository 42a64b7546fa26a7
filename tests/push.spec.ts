import type { Page } from '@playwright/test'
import { expect, open, people, signIn, test, top } from './fixtures'

const event = { dataCode: 600, type: '600', storeId: 11, storeName: '云溪足道·滨江店' }

/** The phone listens from two seconds after the start on. */
async function listening(page: Page) {
  const socket = page.waitForEvent('websocket', (one) => one.url().includes('/push/'))
  await expect(top(page)).toHaveAttribute('data-route', 'pages/studio')
  await page.clock.runFor(2000)
  return socket
}

test('a store event brings a notice, a mark, a voice prompt and a card that closes by itself', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  const socket = await listening(page)
  const clip = page.waitForRequest('**/mp3/audio12.mp3')
  await expect
    .poll(() => backend.push(people.all.phone, '新的预约', '18:30 两位客人', event, 'text'))
    .toBe(true)
  await page.clock.runFor(3000)
  await clip
  await expect(page.locator('.notice-area')).toContainText('18:30 两位客人')
  await expect(page.getByLabel('有新消息')).toBeVisible()

  await page.clock.runFor(500)
  const card = page.getByRole('dialog', { name: '新的预约' })
  await expect(card.getByRole('button')).toHaveText(/我知道了（[45]s）/)
  // Another message while the card is open isn't shown, and doesn't come up later.
  const second = socket.waitForEvent('framereceived')
  backend.push(people.all.phone, '第二条', '', event)
  await second
  await page.clock.runFor(7000)
  await expect(card).toBeHidden()
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await page.getByRole('button', { name: '消息' }).click()
  await expect(page.getByLabel('有新消息')).toBeHidden()
  const third = socket.waitForEvent('framereceived')
  backend.push(people.all.phone, '第三条', '', event)
  await third
  await page.clock.runFor(3000)
  await expect(page.locator('.notice-area')).toContainText('第三条')
  await expect(page.getByLabel('有新消息')).toBeHidden()
})

test('a message of another store offers to switch there', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await listening(page)
  const other = { ...event, storeId: '12', storeName: '云溪足道·湖畔店' }
  await expect.poll(() => backend.push(people.all.phone, '新的预约', '明天', other)).toBe(true)
  await page.clock.runFor(3600)
  const card = page.getByRole('dialog')
  await expect(card).toContainText('【云溪足道·湖畔店】明天')
  await page.clock.runFor(10_000)
  await card.getByRole('button', { name: '切换到该店' }).click()
  await expect(card).toBeHidden()
  await expect(top(page).getByRole('button', { name: '云溪足道·湖畔店' })).toBeVisible()
})

test('a message card lies above an open dialog, and the way back closes it first', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  const socket = await listening(page)
  await open(page, 'pages/setStudio/allMenu')
  await top(page).getByRole('button', { name: '房间测试' }).click()
  const question = page.getByRole('alertdialog')
  await expect(question).toBeVisible()

  // That of another store doesn't close by itself.
  const other = { ...event, storeId: '12' }
  const received = socket.waitForEvent('framereceived')
  await expect.poll(() => backend.push(people.all.phone, '新的预约', '明天', other)).toBe(true)
  await received
  await page.clock.runFor(3600)
  const card = page.getByRole('dialog', { name: '新的预约' })
  // A click is refused where something else covers its button.
  await card.getByRole('button', { name: '我知道了' }).click({ trial: true })
  await page.goBack()
  await expect(card).toBeHidden()
  await expect(question).toBeVisible()
  await page.goBack()
  await expect(question).toBeHidden()
  await expect(top(page)).toHaveAttribute('data-route', 'pages/setStudio/allMenu')
})

test('a notice leaves the buttons of the header free', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await listening(page)
  await open(page, 'pages/setStudio/index')
  await expect.poll(() => backend.push(people.all.phone, '任务', '请盘点', { dataCode: 806 })).toBe(true)
  await page.clock.runFor(3000)
  const notice = page.locator('.notice-area')
  await expect(notice).toContainText('请盘点')
  const header = (await top(page).locator('.page-header').boundingBox())!
  expect((await notice.boundingBox())!.y).toBeGreaterThanOrEqual(header.y + header.height)
})

test('an owner is told too, and a tapped notice leads to the messages of the owner’s shell', async ({
  phone,
  backend,
}) => {
  const page = await phone()
  await signIn(page, backend, 'owner')
  await page.clock.runFor(2000)
  await expect.poll(() => backend.push(people.owner.phone, '任务', '请盘点', { dataCode: 806 })).toBe(true)
  await page.clock.runFor(3000)
  await page.locator('.notice-area').getByText('任务').click()
  await expect(top(page).getByRole('button', { name: '消息' })).toHaveAttribute('aria-current', 'page')
})

test('a tapped notice opens what it is about', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await listening(page)
  await expect
    .poll(() =>
      backend.push(people.all.phone, '营业日报', '昨日', {
        dataCode: 804,
        storeId: 11,
        businessDate: '2026-03-04',
      }),
    )
    .toBe(true)
  await page.clock.runFor(3000)
  await page.locator('.notice-area').getByText('营业日报').click()
  await expect(top(page)).toHaveAttribute('data-route', 'pages/mrwPage/report/businessStatistics')
  await page.goBack()

  backend.push(people.all.phone, '新的预约', '明天', event)
  await page.clock.runFor(3000)
  await page.locator('.notice-area').getByText('新的预约').click()
  await expect(top(page)).toHaveAttribute('data-route', 'pages/needWork/index')
  await page.clock.runFor(1000)
  await expect(page.getByRole('dialog', { name: '新的预约' })).toContainText('明天')
  await page.clock.runFor(6000)
  await expect(page.getByRole('dialog')).toBeHidden()

  // It may still lie there when the login has ended.
  backend.push(people.all.phone, '新的预约', '后天', event)
  await page.clock.runFor(3000)
  const notice = page.locator('.notice-area').getByText('后天')
  await expect(notice).toBeVisible()
  backend.logins.end(await page.evaluate(() => JSON.parse(localStorage.getItem('token')!) as string))
  await page.getByRole('button', { name: '首页' }).click()
  await expect(top(page)).toHaveAttribute('data-route', 'pages/login/login')
  await notice.click()
  await expect(notice).toBeHidden()
  await page.clock.runFor(1000)
  await expect(top(page)).toHaveAttribute('data-route', 'pages/login/login')
})
