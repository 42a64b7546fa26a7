import type { Page } from '@playwright/test'
import { regularsCardId, regularsId, regularsPhone } from '../backend/seed/regulars'
import { expect, gate, open, test, toast, top } from './support/fixtures'
import { button, chosenTab, pressBack, shows, tab, tapButton } from './support/screen'

const DETAIL = 'pages/storeOperations/vipDetail'
const MEMBER_LOAD = '**/member/get?*'
const memberId = regularsId(11, 0)

const panel = (page: Page) => top(page).getByRole('tabpanel')
const rows = (page: Page) => panel(page).getByRole('listitem')
const tags = (page: Page) => top(page).locator('.member-summary .tone-warn')

test('an owner changes tags and remark in a store that isn’t the default one; what is cancelled stays', async ({
  phone,
  backend,
}) => {
  backend.world.owners[0]!.defaultStore = 13
  const owner = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  await open(owner, 'pages/memberQuery/index')
  await top(owner).getByRole('textbox').fill(regularsPhone(11, 0))
  await button(owner, '搜索').click()
  await button(owner, '详情').first().click()
  await shows(owner, 'pages/memberQuery/vipDetail')
  await expect(top(owner).getByText('疼痛2分')).toBeVisible()

  await button(owner, '+ 添加标签').click()
  await button(owner, '删除 怕凉').click()
  await button(owner, '取消').click()
  await expect(top(owner).getByRole('dialog')).toBeHidden()
  await expect(tags(owner)).toHaveText(['怕凉', '喜欢安静'])
  await button(owner, '+ 添加标签').click()
  await top(owner).getByLabel('新标签').fill('爱喝茶')
  await owner.route('**/member/update', (route) => route.abort(), { times: 1 })
  await button(owner, '确定').click()
  await expect(toast(owner)).toContainText('网络异常')
  await expect(tags(owner)).toHaveCount(2)
  await button(owner, '确定').click()
  await expect(tags(owner)).toHaveText(['爱喝茶', '怕凉', '喜欢安静'])

  await button(owner, /^备注：/).click()
  const remark = top(owner).getByRole('dialog', { name: '编辑备注' }).getByRole('textbox')
  await expect(remark).toHaveValue('力度偏轻')
  await remark.fill('')
  await button(owner, '确定').click()
  await expect(button(owner, /^备注：/)).toContainText('+ 添加')
  await tab(owner, '剩余酒水').click()
  await expect(rows(owner)).toHaveCount(2)
  await expect(panel(owner).getByRole('button')).toHaveCount(0)
  await tapButton(owner, '返回')
  await expect(top(owner).getByRole('region', { name: '王丽华' })).toContainText(/爱喝茶.*备注：无/)

  const staff = await phone({ as: 'all' })
  await open(staff, DETAIL, { memberId })
  await expect(tags(staff)).toHaveText(['爱喝茶', '怕凉', '喜欢安静'])
  await expect(top(staff).getByRole('region', { name: '王丽华' })).toContainText('备注：无')
})

test('nothing of one card stays under the name of another', async ({ phone }) => {
  const page = await phone({ as: 'all', stored: { lastActiveTab: 5 } })
  await open(page, DETAIL, { memberId })
  const figures = panel(page).getByRole('definition')
  await button(page, '全部').click()
  await button(page, '金卡118801').click()
  await expect(rows(page)).toHaveCount(6)
  await expect(rows(page).first()).toContainText(/消费\s*-174.24.*余额：1517.52/)
  await expect(figures).toHaveText(['￥1517.52', '￥2000', '￥250', '￥732.48'])

  await page.context().setOffline(true)
  await panel(page).getByRole('button', { name: '金卡118801' }).click()
  await button(page, '足疗十次卡118802').click()
  await expect(panel(page).getByText('网络异常，请检查网络')).toBeVisible()
  await expect(rows(page)).toHaveCount(0)
  await expect(figures).toHaveText(['–', '–', '–', '–'])
  await page.context().setOffline(false)
  await tapButton(page, '重新加载')
  await expect(figures).toHaveText(['￥0', '￥0', '￥0', '￥0'])

  await top(page).getByRole('radio', { name: '计次记录' }).click()
  await expect(button(page, '全部')).toBeVisible()
  await expect(rows(page).filter({ hasText: '失效' })).toContainText(/-1.*修脚/)
  await button(page, '全部分类').click()
  await button(page, '积分记录').click()
  await expect(rows(page).first()).toContainText(/积分兑换\s*-120.*艾草足浴包/)
})

test('the remembered tab opens unless another was tapped, and a failed load shows no counts', async ({
  phone,
}) => {
  const page = await phone({ as: 'all', stored: { lastActiveTab: 8 } })
  const slow = gate()
  await page.route(MEMBER_LOAD, (route) => slow.released.then(() => route.continue()), { times: 1 })
  await open(page, DETAIL, { memberId })
  await tab(page, '优惠券(0)').click()
  slow.release()
  await expect(chosenTab(page)).toHaveText('优惠券(6)')
  const coupon = panel(page).getByRole('region', { name: 'SPA八五折券' })
  await coupon.getByRole('button').click()
  await expect(coupon).toContainText(
    /85%.*有限期：2026-05-04.*可用商品：精油SPA、热石SPA.*生效时间：次日生效/,
  )
  await button(page, '返回').click()

  await page.route(MEMBER_LOAD, (route) => route.abort(), { times: 2 })
  await open(page, DETAIL, { memberId })
  await expect(top(page).getByText('网络异常，请检查网络')).toBeVisible()
  await expect(tab(page, '会员卡')).toHaveText('会员卡')
  await button(page, '重新加载').click()
  await expect(chosenTab(page)).toHaveText('优惠券(6)')
})

test('a card’s own page shows its history, its care files and its wine alone', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, DETAIL, { memberId, cardId: regularsCardId(11, '8801') })
  await expect(top(page).getByRole('heading', { level: 1 })).toHaveText('会员卡详情')
  await tab(page, '会员卡(1)').click()
  await expect(panel(page).getByRole('region')).toHaveText([/118801.*王丽华 13711000001/])
  await tab(page, '交易记录').click()
  await button(page, '金卡 118801').click()
  await expect(top(page).getByRole('dialog').getByRole('button')).toHaveText(['金卡118801', '取消'])
  await button(page, '取消').click()

  await tab(page, '调理档案').click()
  await expect(panel(page).locator('.care-file')).toHaveText([/调理前：肩颈僵硬中度，疼痛5分/])
  await button(page, '调理前 3').click()
  const preview = top(page).getByRole('dialog', { name: '预览' })
  await expect(preview).toContainText('3 / 3')
  await expect(preview.locator('video')).toHaveJSProperty('videoWidth', 240)
  await pressBack(page)
  await expect(preview).toBeHidden()
  await button(page, '收起').click()
  await expect(button(page, '调理前 3')).toBeHidden()

  await tab(page, '剩余酒水').click()
  await expect(rows(page)).toHaveText([/干红葡萄酒数量：3/])
  await button(page, '取酒').click()
  await shows(page, 'pages/wine/delWine')
})

test('a member without a phone number is named without it, and leads to nobody else’s bottles', async ({
  phone,
}) => {
  const page = await phone({ as: 'all', stored: { lastActiveTab: 9 } })
  await page.route(/getUserByParam|member\/get\?/, async (route) => {
    const reply = await (await route.fetch()).json()
    const user = reply.data.user ?? reply.data[0]
    user.phone = null
    await route.fulfill({ json: reply })
  })
  await open(page, DETAIL, { memberId })
  await expect(rows(page)).toHaveCount(2)
  await expect(panel(page).getByText('存取记录')).toHaveCount(0)

  await open(page, 'pages/storeOperations/createdCard', { id: 1, type: 1 })
  await button(page, /^办卡会员/).click()
  await shows(page, 'pages/searchVip/index')
  await top(page).getByRole('textbox').fill(regularsPhone(11, 0))
  await top(page).getByRole('textbox').press('Enter')
  await top(page).getByText('王丽华').click()
  await expect(button(page, /^办卡会员/)).toHaveText('办卡会员王丽华')
})

test('the owner’s report is only read, lists the normal cards, and has each history as a tab', async ({
  phone,
}) => {
  const page = await phone({ as: 'owner', stored: { lastActiveTab: 4 } })
  await open(page, 'pages/mrwPage/report/vipDetail', { memberId: regularsId(12, 5) })
  await expect(panel(page)).toContainText(`电话：${regularsPhone(12, 5)}`)
  await expect(panel(page).getByRole('button')).toHaveCount(0)
  await tab(page, '会员卡(4)').click()
  await expect(panel(page)).toHaveText('')
  await button(page, '返回').click()

  await open(page, 'pages/mrwPage/report/vipDetail', { memberId: regularsId(12, 0) })
  await tab(page, '储值交易记录').click()
  await expect(rows(page).filter({ hasText: '积分兑换' })).toHaveCount(1)
  await button(page, '全部').click()
  await button(page, '金卡128801').click()
  await tab(page, '计次交易记录').click()
  await expect(button(page, '全部')).toBeVisible()
  await expect(rows(page).filter({ hasText: '办卡' })).toContainText(/\+10.*经典足疗/)
  await button(page, '返回').click()
  expect(await page.evaluate(() => localStorage.getItem('lastActiveTab'))).toBe('4')
})
