import type { Page } from '@playwright/test'
import { expect, open, test, toast, top } from './support/fixtures'

const WAIT = 'pages/storeOperations/wait'
const cards = (page: Page) => top(page).locator('.list-view > .card')
const onlyMine = (page: Page) => top(page).getByRole('switch', { name: '仅展示我的客人' })

test('the waiting guests show for whom they wait, and for how much longer', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, WAIT)
  await expect(cards(page)).toHaveText([
    /点钟08房间【804】.*项目：经典足疗预排技师：-已等：18分钟销售工号：901预计等待\s*37分钟/,
    /轮钟\/不限房间【812】.*预排技师：04/,
    /轮钟\/男房间【908】/,
    /点钟06.*待下钟\s*技师已超时7分钟/,
    /点钟11.*预计等待\s*1小时20分钟/,
  ])
  await expect(cards(page).first()).toBeDisabled()
  await top(page).getByPlaceholder('请输入房间号查询').fill('812')
  await page.keyboard.press('Enter')
  await expect(cards(page)).toHaveCount(2)
  await top(page).getByRole('button', { name: '清除' }).tap()
  await expect(cards(page)).toHaveCount(5)

  // A visit for one's own guests doesn't set the switch for the next one.
  await open(page, WAIT, { type: 0 })
  await expect(cards(page)).toHaveText([/804/, /908/])
  await open(page, WAIT, { type: 1 })
  await expect(cards(page)).toHaveCount(5)
})

test('a cancelled wait leaves the room’s tile, and the board counts the guests that the switch shows', async ({
  phone,
}) => {
  const [page, other] = [await phone({ as: 'all' }), await phone({ as: 'both' })]
  await open(other, 'pages/quickItem/roomTech/index')
  const tile = top(other).locator('.room-tile').filter({ hasText: '804' })
  await expect(tile).toContainText('等 08号')

  await open(page, WAIT)
  await onlyMine(page).tap()
  await cards(page).first().tap()
  await expect(page.getByRole('dialog')).toContainText('房间【804】，点钟08')
  await page.getByRole('button', { name: '取消等待' }).tap()
  await expect(page.getByRole('alertdialog')).toContainText('房间【804】，点钟08')
  await page.getByRole('button', { name: '确定' }).tap()
  await expect(toast(page)).toHaveText('取消成功')
  await expect(cards(page)).toHaveText([/908/])
  await expect(tile).not.toContainText('08号')

  await open(page, 'pages/quickItem/roomTech/index')
  await expect(top(page).locator('.van-badge').filter({ hasText: /\d/ })).toHaveText('1')
  await open(page, WAIT, { type: 1 })
  await expect(onlyMine(page)).toBeChecked()
})

test('a technician sees who waits for her, in rooms named as the store names them', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'technician' })
  await expect(top(page).getByText('【等待】房间804')).toBeVisible()
  backend.world.storeOf(11).settings.showRoomType = '1'
  await open(page, 'pages/quickItem/myWaiting/waiting')
  await expect(cards(page)).toHaveText([/房间【\D+804】.*类型：点钟项目：经典足疗¥198\/60分钟已等：18分钟/])

  const field = top(page).getByPlaceholder('请输入房间号查询')
  await field.fill('9')
  await page.keyboard.press('Enter')
  await expect(top(page).getByText('暂无数据')).toBeVisible()
  await page.keyboard.press('Backspace')
  await expect(cards(page)).toHaveCount(1)
})
