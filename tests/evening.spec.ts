import type { Locator, Page } from '@playwright/test'
import { MINUTE } from '../backend/core/time'
import { regularsId, regularsPhone } from '../backend/seed/regulars'
import { cents, figuresOfTab, totals } from './support/commissionFixtures'
import { expect, open, people, pullDown, toast, top } from './support/fixtures'
import { openTag, pick, test } from './support/handTagFixtures'
import { kindTile, payRestBy } from './support/paying'
import {
  answer,
  button,
  buttonIn,
  pressBack,
  question,
  radio,
  shows,
  tap,
  tapButton,
  tile,
} from './support/screen'

/* One guest's evening, from the hand tag to the owner's reports: all phones tell the same money. */

const STORE = '云溪足道·滨江店'
const TECHNICIAN = '08 林小雨'
const REPORTS = 'pages/mrwPage/report'

const headFigure = (page: Page) => top(page).locator('.head-figure b')
async function amountIn(place: Locator) {
  await expect(place).toHaveText(/\d/)
  return cents((await place.textContent())!)
}

/** What the owner reads in the reports of today, in cents. */
async function toldMoney(owner: Page) {
  await open(owner, `${REPORTS}/businessStatistics`)
  const today: Record<string, number> = {}
  for (const name of ['现金流', '营业收入', '非营业收入', '会员']) {
    const tab = top(owner).getByRole('tab', { name, exact: true })
    if ((await tab.getAttribute('aria-selected')) !== 'true') await tap(tab)
    today[name] = await amountIn(headFigure(owner))
  }
  await pressBack(owner)

  await open(owner, `${REPORTS}/salesStatisticsTable`)
  const sold = await amountIn(headFigure(owner))
  await pressBack(owner)
  await open(owner, `${REPORTS}/techComSummary`)
  const row = top(owner).locator('tbody tr', { hasText: TECHNICIAN })
  const ranking = await amountIn(row.locator('td').last())
  await pressBack(owner)
  return { today, sold, ranking }
}

test('a guest’s evening: tag, room, technician, order, till, and the same money on every phone', async ({
  board,
  desk,
  phone,
  backend,
  someone,
  tag,
}) => {
  const { world, time } = backend
  const staffId = world.staff.find((one) => one.phone === people.technician.phone && one.storeId === 11)!.id
  const { id: companeId } = world.clocks.find((one) => one.staffId === staffId && !one.endedAt)!
  await someone('all', 'POST /api/staffApplet/room/downClock', { companeId, appletType: 0 })
  const [page, second, technician] = [await board(), await desk('both'), await desk('technician')]
  const owner = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  await buttonIn(owner.locator('.z-tabbar'), '首页').click()
  const ofMonth = top(owner).locator('.store-card', { hasText: STORE }).locator('dd')
  const [cash, business] = [await amountIn(ofMonth.nth(0)), await amountIn(ofMonth.nth(1))]
  const before = await toldMoney(owner)
  await tapButton(technician, '业绩')
  const { month: earned } = await figuresOfTab(technician)
  await buttonIn(technician.locator('.z-tabbar'), '首页').click()

  await tapButton(page, 'A24')
  await answer(page, 'A24')
  await openTag(page, 'A24')
  await tapButton(page, '手牌进房')
  await pick(page, '805')
  await answer(page, '选择进房房间')

  await open(second, 'pages/quickItem/roomTech/index')
  await tile(second, '805').tap()
  await tapButton(second, '调派技师')
  await top(second).getByRole('button', { name: '选技师' }).first().tap()
  await second.getByRole('radio', { name: '点', exact: true }).tap()
  await second.getByPlaceholder('请输入技师工号，多个请用/分割').fill('08')
  await tapButton(second, '选好了')
  await expect(toast(second)).toHaveText('调派成功')

  await tapButton(technician, '报钟')
  await expect(radio(technician, 'A24')).toBeChecked()
  await tapButton(technician, '确定')
  await expect(button(technician, '下钟')).toBeVisible()

  await openTag(page, 'A24')
  await tapButton(page, '新增消费')
  await top(page).getByRole('group', { name: '桂花糕' }).getByRole('spinbutton').fill('2')
  await tapButton(page, '确认下单')
  await expect(top(page)).toContainText('￥231.60')

  time.advance(61 * MINUTE)
  for (const one of [page, second, technician, owner]) await one.clock.setSystemTime(time.now())
  await tapButton(technician, '下钟')
  await tapButton(technician, '确定')
  await expect(button(technician, '下钟')).toHaveCount(0)

  await tapButton(page, '结账')
  await shows(page, 'pages/checkOut/index')
  await top(page).locator('.list-row', { hasText: '会员卡' }).first().click()
  const search = top(page).getByPlaceholder('请输入卡号或手机号')
  await search.fill('118801')
  await search.press('Enter')
  await top(page).getByRole('region', { name: '会员卡 118801' }).click()
  const payments = top(page).getByRole('region', { name: '收款明细' })
  await expect(payments).toContainText('￥207.84')

  // Meanwhile the guest’s card is recharged at the other desk.
  const { cardList } = await someone('all', 'POST /api/staffApplet/member/get', { id: regularsId(11, 0) })
  await open(second, 'pages/storeOperations/rechargeCard', { card: cardList[0]! })
  const terms = second.waitForResponse('**/getRuleById*')
  await tapButton(second, '充1000分期送150')
  await (await terms).finished()
  await tapButton(second, '确定')
  await shows(second, 'pages/storeOperations/rechargeCardOrCardCheckout')
  await second.clock.runFor(400)
  await payRestBy(second, '微信')

  await kindTile(payments, '会员卡').click()
  const keypad = page.getByRole('dialog', { name: '会员卡' })
  for (const key of [...Array<string>(6).fill('删除'), '1', '0', '0', '确定'])
    await buttonIn(keypad, key).click()
  await payRestBy(page, '现金')
  await tap(buttonIn(question(page, '结账成功！'), '确定'))
  await expect.poll(() => tag('A24').status).toBe(0)

  const [CASH, BILL, RECHARGE, GIFT_NOW, BY_CARD, PAY] = [107_84, 207_84, 1000_00, 50_00, 100_00, 69_30]
  const after = await toldMoney(owner)
  expect(after).toEqual({
    today: {
      现金流: before.today.现金流! + CASH + RECHARGE,
      营业收入: before.today.营业收入! + BILL,
      非营业收入: before.today.非营业收入! + RECHARGE,
      会员: before.today.会员! + RECHARGE + GIFT_NOW - BY_CARD,
    },
    sold: before.sold + 231_60,
    ranking: before.ranking + PAY,
  })
  await tapButton(technician, '业绩')
  await expect(totals(technician).first()).toHaveText(((earned + PAY) / 100).toFixed(2))

  await pullDown(owner)
  await expect(ofMonth.nth(0)).toHaveText(String((cash + CASH + RECHARGE) / 100))
  await expect(ofMonth.nth(1)).toHaveText(String((business + BILL) / 100))

  await open(owner, `${REPORTS}/memberRanking`)
  await tap(radio(owner, '今日'))
  const member = top(owner).locator('tbody tr', { hasText: regularsPhone(11, 0) })
  await expect(member).toContainText('207.84')
  await tap(top(owner).getByRole('tab', { name: '办卡充值' }))
  await expect(member).toContainText('1000')
})
