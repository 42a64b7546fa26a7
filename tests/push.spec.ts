import type { Page } from '@playwright/test'
import type { Device } from '../app/device'
import type { Backend } from '../backend/backend'
import { billOf } from '../backend/testing/bill'
import type { PushPayload } from '../contract'
import { expect, listening, open, people, signIn, test, top, type Who } from './support/fixtures'
import { buttonIn, pressBack, shows } from './support/screen'

const event = { dataCode: 600, type: '600', storeId: 11, storeName: '云溪足道·滨江店' }
const task = { dataCode: 806 }
const notices = (page: Page) => page.locator('.notice-area')
const tabBar = (page: Page) => top(page).getByRole('navigation')

/**
 * Answers with a way to push a message, which returns once the phone has dealt with it. Notices and cards go by
 * themselves: from the first message on, the phone's time passes only when the test says so.
 */
async function pushing(page: Page, backend: Backend, who: Who = 'all') {
  await listening(page, backend, who)
  async function deliver(title: string, content: string, payload: PushPayload, form?: 'text') {
    const awaited = await page.evaluateHandle(() => {
      const { device } = window as unknown as { device: () => Device }
      return { message: new Promise((arrive) => device().push.onReceive(arrive)) }
    })
    backend.push(people[who].phone, title, content, payload, form)
    await awaited.evaluate(({ message }) => message)
  }
  // One without a payload shows nothing: it only proves that the link stands at the phone's end, too.
  await deliver('', '', undefined as never)
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 10_000)
  return async (...message: Parameters<typeof deliver>) => {
    await deliver(...message)
    await page.clock.runFor(3000)
  }
}

test('a store event brings a notice, a mark, a voice prompt and a card that closes by itself', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  const push = await pushing(page, backend)
  const clip = page.waitForRequest('**/mp3/audio12.mp3')
  await push('新的预约', '18:30 两位客人', event, 'text')
  await clip
  await expect(notices(page)).toContainText('18:30 两位客人')
  await expect(page.getByLabel('有新消息')).toBeVisible()

  await page.clock.runFor(500)
  const card = page.getByRole('dialog', { name: '新的预约' })
  await expect(card.getByRole('button')).toHaveText('我知道了（5s）')
  // Another message while the card is open isn't shown, and doesn't come up later.
  await push('第二条', '', event)
  await page.clock.runFor(4000)
  await expect(page.getByRole('dialog')).toHaveCount(0)

  await tabBar(page).getByRole('button', { name: '消息' }).click()
  await expect(page.getByLabel('有新消息')).toBeHidden()
  await page.clock.runFor(1000)
  await expect(page.getByRole('dialog')).toHaveCount(0)
  await push('第三条', '', event)
  await expect(notices(page)).toContainText('第三条')
  await expect(page.getByLabel('有新消息')).toBeHidden()
})

test('a message of another store offers to switch there, which frees the tags of an open till', async ({
  phone,
  backend,
}) => {
  const { world, time } = backend
  const page = await phone({ as: 'all' })
  const push = await pushing(page, backend)
  await page.clock.resume()
  const payers = billOf(world, 11, time.now(), ['经典足疗'])
  await open(page, 'pages/checkOut/index', payers)
  const isLocked = () => world.handTags.some(({ id, lock }) => lock && payers.handIds!.includes(id))
  await expect.poll(isLocked).toBe(true)
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 1000)
  await push('新的预约', '明天', { ...event, storeId: '12', storeName: '云溪足道·湖畔店' })
  await page.clock.runFor(500)
  const card = page.getByRole('dialog')
  await expect(card).toContainText('【云溪足道·湖畔店】明天')
  await page.clock.runFor(10_000)
  await page.clock.resume()
  await card.getByRole('button', { name: '切换到该店' }).click()
  await expect(card).toBeHidden()
  await expect(top(page).getByRole('button', { name: '云溪足道·湖畔店' })).toBeVisible()
  expect(isLocked()).toBe(false)
})

test('a message card lies above an open dialog, and the way back closes it first', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/setStudio/allMenu')
  await top(page).getByRole('button', { name: '房间测试' }).click()
  const question = page.getByRole('alertdialog')
  await expect(question).toBeVisible()

  // That of another store doesn't close by itself.
  const push = await pushing(page, backend)
  await push('新的预约', '明天', { ...event, storeId: '12' })
  await page.clock.resume()
  const card = page.getByRole('dialog', { name: '新的预约' })
  // A click is refused where something else covers its button.
  await card.getByRole('button', { name: '我知道了' }).click({ trial: true })
  await pressBack(page)
  await expect(card).toBeHidden()
  await expect(question).toBeVisible()
  await pressBack(page)
  await expect(question).toBeHidden()
  await shows(page, 'pages/setStudio/allMenu')
})

test('a card that comes up under a finger takes no tap, and the page below loses none', async ({
  phone,
  backend,
  room,
}) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/createCall/index', { roomId: room('804').id, roomCode: '804' })
  const towels = top(page).locator('.section-column').getByRole('group', { name: '毛毯' })
  const more = (await buttonIn(towels, '增加').boundingBox())!
  const push = await pushing(page, backend)
  const tapMore = () => page.touchscreen.tap(more.x + 20, more.y + 20)
  // Its first half second lasts until the test lets it pass.
  const session = await page.context().newCDPSession(page)
  await session.send('Animation.enable')
  await session.send('Animation.setPlaybackRate', { playbackRate: 0 })
  await tapMore()
  await push('新的预约', '明天', { ...event, storeId: '12' })
  await page.clock.runFor(500)
  await tapMore()
  await expect(towels.getByRole('spinbutton')).toHaveValue('2')
  await page.clock.resume()
  const change = page.getByRole('button', { name: '切换到该店' })
  const { x, y, width, height } = (await change.boundingBox())!
  const switches: string[] = []
  page.on('request', (request) => request.url().includes('switchStore') && switches.push(request.url()))
  await page.touchscreen.tap(x + width / 2, y + height / 2)
  await page.touchscreen.tap(x, 20)
  await expect(change).toHaveCount(1)
  expect(switches).toEqual([])
  await session.send('Animation.setPlaybackRate', { playbackRate: 1 })
  await change.click()
  await shows(page, 'pages/studio')
})

test('a notice doesn’t lead past an update that must be installed', async ({ phone, backend }) => {
  backend.world.release = { ...backend.world.release, ver: '99.0', updateType: 2 }
  const page = await phone({ as: 'all' })
  const push = await pushing(page, backend)
  const update = page.getByRole('alertdialog', { name: '更新内容' })
  await expect(update.getByRole('button')).toHaveText('立即升级')
  await push('任务', '请盘点', task)
  await notices(page).getByText('请盘点').click()
  await expect(notices(page)).toBeHidden()
  await page.clock.runFor(1000)
  await expect(update).toBeVisible()
  await shows(page, 'pages/studio')
})

test('a notice leaves the buttons of the header free', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/setStudio/index')
  const push = await pushing(page, backend)
  await push('任务', '请盘点', task)
  await expect(notices(page)).toContainText('请盘点')
  const header = (await top(page).locator('.page-header').boundingBox())!
  expect((await notices(page).boundingBox())!.y).toBeGreaterThanOrEqual(header.y + header.height)
})

test('an owner is told too, and a tapped notice leads to the messages of the owner’s shell', async ({
  phone,
  backend,
}) => {
  const page = await phone()
  await signIn(page, backend, 'owner')
  const push = await pushing(page, backend, 'owner')
  await push('任务', '请盘点', task)
  await notices(page).getByText('任务').click()
  await expect(tabBar(page).getByRole('button', { name: '消息' })).toHaveAttribute('aria-current', 'page')
})

test('a tapped notice opens what it is about', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  const push = await pushing(page, backend)
  await push('营业日报', '昨日', { dataCode: 804, storeId: 11, businessDate: '2026-03-04' })
  await notices(page).getByText('营业日报').click()
  await shows(page, 'pages/mrwPage/report/businessStatistics')
  await pressBack(page)
  await shows(page, 'pages/studio')

  await push('新的预约', '明天', event)
  await notices(page).getByText('新的预约').click()
  await shows(page, 'pages/needWork/index')
  await page.clock.runFor(1000)
  await expect(page.getByRole('dialog', { name: '新的预约' })).toContainText('明天')
  await page.clock.runFor(7000)
  await expect(page.getByRole('dialog')).toBeHidden()

  // It may still lie there when the login has ended.
  await push('新的预约', '后天', event)
  const notice = notices(page).getByText('后天')
  await expect(notice).toBeVisible()
  // The list has been read again for this message: else that request would find the login ended.
  await expect(top(page).locator('[aria-busy=true]')).toHaveCount(0)
  backend.logins.end(await page.evaluate(() => JSON.parse(localStorage.getItem('token')!) as string))
  await tabBar(page).getByRole('button', { name: '首页' }).click()
  await shows(page, 'pages/login/login')
  await notice.click()
  await expect(notice).toBeHidden()
  await page.clock.runFor(1000)
  await shows(page, 'pages/login/login')
})
