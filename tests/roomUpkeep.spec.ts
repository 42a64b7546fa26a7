import type { Page } from '@playwright/test'
import { expect, gate, loseReply, open, pullDown, test, toast, top } from './support/fixtures'
import { button, radio, tile } from './support/screen'

const BOARD = 'pages/quickItem/roomTech/index'
const CLEANING = 'pages/storeOperations/cleanRoom'
const COMMISSION = 'pages/storeOperations/roomCommission'
const listed = (page: Page, name: string) => top(page).getByRole('group', { name }).getByRole('button')
const loaded = (page: Page) => expect(top(page).locator('.list-view')).toHaveAttribute('aria-busy', 'false')

test.describe('after midnight', () => {
  test.use({ now: '2026-03-06T02:00:00+08:00' })

  test('a cleaning whose beginning got no reply isn’t ended by the next tap, and earns today', async ({
    desk,
  }) => {
    const [page, other] = [await desk('technician'), await desk()]
    await open(other, BOARD)
    const cleanings = top(page).getByRole('article')
    async function cleanedToday() {
      await open(page, COMMISSION)
      await radio(page, '今日').click()
      await expect(top(page)).toContainText('2026-03-05 06:00~2026-03-06 05:59内完成打扫的数据')
      await loaded(page)
      return cleanings.count()
    }
    const before = await cleanedToday()

    await open(page, CLEANING)
    await button(page, '806').click()
    await loseReply(page, '**/room/clearRoom')
    await button(page, '确认打扫').click()
    await expect(toast(page)).toHaveText('网络异常，请检查网络')
    await button(page, '确认打扫').click()
    await expect(toast(page)).toHaveText('房间806已是打扫中，本次未提交')
    await expect(listed(page, '打扫中')).toHaveText(['806', '902'])
    await expect(tile(other, '806')).toContainText('打扫中')

    await button(page, '806').click()
    await button(page, '确认打扫').dblclick()
    await expect(tile(other, '806')).toContainText('空闲')
    expect(await cleanedToday()).toBe(before + 1)
    await expect(cleanings.first()).toContainText('房间：806')
  })
})

test('a room to clean is found by its code', async ({ desk }) => {
  const page = await desk()
  await open(page, CLEANING)
  await button(page, '确认打扫').click()
  await expect(toast(page)).toHaveText('请选择房间！')
  const search = top(page).getByPlaceholder('请输入房间号搜索')
  await search.fill('9')
  await expect(listed(page, '待打扫')).toHaveText(['910'])
  await search.fill('910')
  await search.press('Enter')
  await expect(search).toHaveValue('')
  await expect(listed(page, '待打扫')).toHaveText(['806', '910'])
  await expect(listed(page, '打扫中')).toHaveCount(0)
  await button(page, '确认打扫').click()
  await expect(toast(page)).toHaveText('房间910开始打扫')
  await expect(listed(page, '打扫中')).toHaveText(['902', '910'])
})

test('the commission belongs to the period that is shown', async ({ desk }) => {
  const page = await desk('technician')
  await open(page, COMMISSION)
  await expect(radio(page, '本月')).toBeChecked()
  await loaded(page)
  const late = gate()
  const lastMonth = page.waitForResponse(
    (reply) => !!reply.request().postData()?.includes('02-01') && /InfoList/.test(reply.url()),
  )
  await page.route('**/getRoomCleanInfoList', (route) => late.released.then(() => route.continue()), {
    times: 1,
  })
  await radio(page, '上月').click()
  await expect(top(page).locator('.figure-grid dd')).toHaveText(['–', '–', '–'])
  await radio(page, '昨日').click()
  await loaded(page)
  late.release()
  await lastMonth

  await radio(page, '自定义').click()
  await expect(button(page, /结束时间/)).toContainText('2026-03-04')
  await button(page, '确定').click()
  await expect(radio(page, '自定义')).toBeChecked()
  await expect(top(page)).toContainText('2026-03-04 06:00~2026-03-05 05:59')
  await loaded(page)
  await expect(top(page)).not.toContainText('2026-02')
})

test('the marks of joined rooms follow on every board as their guests leave', async ({
  desk,
  room,
  someone,
}) => {
  const [page, other] = [await desk(), await desk('both')]
  await open(other, BOARD)
  await open(page, 'pages/storeOperations/unitedRoom')
  await button(page, '804').click()
  await button(page, '确定').click()
  await expect(toast(page)).toHaveText('合并的房间必须多个！')
  await button(page, '812').click()
  await button(page, '906').click()
  await button(page, '确定').click()
  await expect(button(page, '804,812,906')).toHaveAttribute('aria-pressed', 'false')
  const marked = top(other).locator('.room-tile').filter({ hasText: '联2' })
  await expect(marked).toHaveCount(3)

  const vacate = (code: string) =>
    someone('all', 'POST /api/staffApplet/room/checkOutBatchRoom', { ids: room(code).id })
  await vacate('804')
  await expect(marked).toHaveCount(2)
  await vacate('906')
  await expect(marked).toHaveCount(0)

  await top(page).getByRole('tab', { name: '拆分房间' }).click()
  await button(page, '804,812,906').click()
  await button(page, '确定').click()
  await expect(toast(page)).toHaveText('合并拆分房间失败房间804没有联房')
  await button(page, '907,908').click()
  await button(page, '确定').click()
  await expect(toast(page)).toHaveText('拆分联房成功')
  await expect(tile(other, '907')).not.toContainText('联1')
})

test('departures are narrowed by type, beds and code', async ({ desk }) => {
  const page = await desk()
  await open(page, 'pages/departure/room/index')
  const rooms = top(page).getByRole('article')
  await expect(rooms.first()).toHaveText(/单人间901 .*-\d+ 分钟床位 1 \| 在店 7\d 分钟/)
  await button(page, '筛选').click()
  await radio(page, '三人间').click()
  await radio(page, '3位').click()
  await button(page, '确定').click()
  await expect(rooms).toHaveText([/811/, /803/, /911/, /907/])

  await top(page).getByPlaceholder('请输入房间号查询').fill('90')
  await expect(top(page).locator('.van-overlay')).toBeHidden()
  await pullDown(page)
  await expect(rooms).toHaveText([/907/])
  await button(page, '筛选').click()
  await button(page, '重置').click()
  await expect(rooms).toHaveText([/901/, /904/, /905/, /906/, /907/])
})
