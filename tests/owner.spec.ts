import type { Page } from '@playwright/test'
import { billOf } from '../backend/testing/bill'
import { OWNER } from '../contract'
import {
  enterStore,
  expect,
  holdReply,
  loseReply,
  open,
  people,
  pullDown,
  test as base,
  toast,
  top,
  type Who,
} from './support/fixtures'
import { keyIn, payButton } from './support/paying'
import { answer, button, buttonIn, pressBack, question, shows, tap, tapButton, tile } from './support/screen'

const [RIVERSIDE, LAKESIDE, WEST] = ['云溪足道·滨江店', '云溪足道·湖畔店', '云溪足道·城西店']
const OWN = '赵记汤泉·新城店'
const INCOME = '**/homeTotalIncome'

const test = base.extend<{ owner: (tab: string, who?: Who) => Promise<Page> }>({
  owner: ({ phone, backend }, use) =>
    use(async (tab, who = 'owner') => {
      const { id } = backend.world.owners.find((one) => one.phone === people[who].phone)!
      backend.lastRole.set(people[who].phone, { adminType: OWNER, id })
      const page = await phone({ as: who })
      await turnTo(page, tab)
      return page
    }),
})

const turnTo = (page: Page, tab: string) => buttonIn(page.locator('.z-tabbar'), tab).click()
const cards = (page: Page) => top(page).locator('.store-card')
const card = (page: Page, name: string) => cards(page).filter({ hasText: name })
const income = (page: Page) => top(page).locator('.income-total')
const names = (page: Page) =>
  cards(page).evaluateAll((all) => all.map((one) => one.getAttribute('aria-label')))

test('the home stays sorted when it is pulled down, and its figures follow the till', async ({
  owner,
  phone,
  backend,
  someone,
}) => {
  const page = await owner('首页')
  const { storeTotal, total } = await someone('owner', 'POST /api/reportForm/homeTotalIncome', {})
  await tapButton(page, '现金流')
  await tapButton(page, '现金流')
  const sorted = [...storeTotal].sort((a, b) => Number(b.cashMoney) - Number(a.cashMoney))
  await expect.poll(() => names(page)).toEqual(sorted.map(({ name }) => name))

  enterStore(backend, 'all', 12)
  const till = await phone({ as: 'all', stored: { tips: 1 } })
  await open(till, 'pages/checkOut/index', billOf(backend.world, 12, backend.time.now(), ['经典足疗']))
  await keyIn(till, '现金', '补满')
  await payButton(till).click()
  await expect(question(till, '结账成功！')).toBeVisible()

  await pullDown(page)
  const PRICE = 188
  const before = storeTotal.find(({ id }) => id === 12)!
  await expect(card(page, LAKESIDE)).toContainText(`本月现金流${Number(before.cashMoney) + PRICE}`)
  await expect(income(page)).toContainText(`${Number(total.money) + PRICE}`)
  expect(await names(page)).toEqual(sorted.map(({ name }) => name))

  await tapButton(page, '搜索')
  await top(page).getByPlaceholder('请输入门店名称搜索').fill('湖畔')
  await buttonIn(top(page).locator('.search-bar'), '搜索').click()
  await expect.poll(() => names(page)).toEqual([LAKESIDE])
  await tapButton(page, '取消')
  await expect(cards(page)).toHaveCount(3)
})

test('the home shows nothing before it knows, and opens one store however hurried the thumb', async ({
  phone,
}) => {
  const page = await phone({ as: 'owner' })
  await page.route(INCOME, (route) => route.abort())
  await turnTo(page, '首页')
  await expect(top(page)).toContainText('网络异常')
  await expect(income(page)).toHaveCount(0)
  await page.unroute(INCOME)
  await tapButton(page, '重新加载')

  const guard = await holdReply(page, '**/addPushNum')
  await buttonIn(card(page, LAKESIDE), '房态').click()
  await guard.asked
  await card(page, RIVERSIDE).getByText('更多').click()
  guard.arrived().catch(() => {})
  await shows(page, 'pages/mrwPage/store/home')
  expect(await page.evaluate(() => localStorage.getItem('chooseStoreId'))).toBe('12')
  await expect(page.locator('.page-shell')).toHaveCount(2)
})

test('an owner sees on the board of a store what its staff do', async ({ owner, someone, backend }) => {
  const page = await owner('首页')
  await buttonIn(card(page, RIVERSIDE), '房态').click()
  const room = backend.world.rooms.find(({ storeId, status }) => storeId === 11 && status === 0)!
  await expect(tile(page, room.code)).toContainText('空闲')
  await someone('all', 'POST /api/staffApplet/room/updateRoomStatus', {
    id: room.id,
    status: 2,
    maintenanceRemark: '',
  })
  await expect(tile(page, room.code)).toContainText('待打扫')
  await top(page).getByRole('tab', { name: '技师' }).click()
  await expect(top(page).locator('.tech-tile').first()).toBeVisible()
})

test.describe('at the turn of the month', () => {
  test.use({ now: '2026-03-01T07:59:00+08:00' })

  test('the only store of an owner counts February until its business day begins', async ({
    owner,
    backend,
  }) => {
    const page = await owner('首页', 'singleStore')
    await expect(income(page)).toContainText('本月目标：850000')
    await expect(income(page).getByRole('img')).not.toHaveAccessibleName('0%')
    const day = page.waitForRequest('**/getPageStaffStatistics*')
    await pullDown(page)
    expect((await day).postDataJSON()).toMatchObject({ startTime: '2026-02-28 08:00:00' })
    await expect(top(page)).toContainText('今日技师钟数排名')

    backend.time.set('2026-03-01T08:00:10+08:00')
    await page.clock.setFixedTime('2026-03-01T08:00:10+08:00')
    const next = page.waitForRequest('**/getPageStaffStatistics*')
    await pullDown(page)
    await expect(income(page).getByRole('img')).toHaveAccessibleName('0%')
    expect((await next).postDataJSON()).toMatchObject({ startTime: '2026-03-01 08:00:00' })
    await expect(top(page)).not.toContainText('今日技师钟数排名')
  })
})

test('a pull-down brings what the home of an only store lacks, and asks for each figure once', async ({
  phone,
  backend,
}) => {
  const settings = '**/getByConfig*'
  const page = await phone({ as: 'singleStore' })
  await page.route(settings, (route) => route.abort())
  await turnTo(page, '首页')
  await expect(top(page)).toContainText('今日技师钟数排名')
  await expect(top(page)).not.toContainText('实时客流')

  await page.unroute(settings)
  // The store's record changes while the figures of its day are asked for.
  backend.world.storeOf(12).targetMoney = 900_000
  let asked = 0
  page.on('request', (request) => (asked += Number(request.url().includes('getPageStaffStatistics'))))
  await pullDown(page)
  await expect(income(page)).toContainText('900000')
  await expect(top(page)).toContainText('实时客流')
  expect(asked).toBe(1)
})

test('a default store can be chosen as soon as the stores can be loaded', async ({ phone }) => {
  const page = await phone({ as: 'owner' })
  await page.route(INCOME, (route) => route.abort())
  await turnTo(page, '首页')
  await turnTo(page, '我的')
  const row = top(page).locator('.form-row', { hasText: '报表默认门店' }).getByRole('button')
  await row.click()
  await expect(toast(page)).toContainText('网络异常')
  await expect(top(page).getByRole('alert')).toContainText('网络异常')
  await expect(top(page)).not.toContainText('成员管理')
  await page.unroute(INCOME)
  await page.clock.runFor(2000)
  await row.click()
  await expect(top(page)).toContainText('Merrowin成员管理')
  await top(page).getByRole('option', { name: WEST }).click()
  await expect(row).toHaveText(WEST)
})

test('targets are saved for all stores or for none, and only once they are known', async ({
  owner,
  backend,
}) => {
  const page = await owner('首页')
  const targets = () =>
    backend.world.stores.filter(({ companyId }) => companyId === 1).map((one) => one.targetMoney)
  const before = targets()
  const field = (name: string) => top(page).getByLabel(name)
  await expect(card(page, RIVERSIDE)).toBeVisible()
  await page.route(INCOME, (route) => route.abort())
  await card(page, RIVERSIDE).getByText('本月目标').click()
  await shows(page, 'pages/mrwPage/settingTarget')
  await expect(top(page)).toContainText('网络异常')
  await expect(button(page, '保存')).toBeDisabled()
  await page.unroute(INCOME)
  await tapButton(page, '重新加载')

  await field(LAKESIDE).fill('-5')
  await tapButton(page, '保存')
  await expect(toast(page)).toContainText('湖畔店的目标金额有误')
  expect(targets()).toEqual(before)

  await field('全部更改为').fill('500000')
  // A finger's tap doesn't take the focus from the field.
  await button(page, '保存').dispatchEvent('click')
  await expect(toast(page)).toHaveText('修改成功')
  await shows(page, 'pages/initPage')
  await expect(card(page, WEST)).toContainText('本月目标：500000')
  expect(targets()).toEqual([500000, 500000, 500000])
})

test('two administrators each keep what the other has set meanwhile', async ({ phone, backend }) => {
  const [page, other] = [await phone({ as: 'owner' }), await phone({ as: 'owner' })]
  const both = [page, other]
  const { world } = backend
  const field = (one: Page, name: string) => top(one).getByLabel(name)
  for (const one of both) await open(one, 'pages/mrwPage/settingTarget', { companyId: 1, incomeType: 0 })
  await field(other, LAKESIDE).fill('700000')
  await tapButton(other, '保存')
  await expect(toast(other)).toHaveText('修改成功')
  await field(page, WEST).fill('100')
  await tapButton(page, '保存')
  await expect(toast(page)).toHaveText('修改成功')
  const targets = () => world.stores.flatMap((one) => (one.companyId === 1 ? one.targetMoney : []))
  expect(targets()).toEqual([900000, 700000, 100])

  for (const one of both) await open(one, 'pages/mrwPage/settingTarget', { companyId: 1, incomeType: 0 })
  for (const [one, money] of [
    [other, '1'],
    [page, '2'],
  ] as const) {
    await field(one, RIVERSIDE).fill(money)
    await tapButton(one, '保存')
  }
  await answer(page, '滨江店的目标已被改为1。', '取消')
  await expect(toast(page)).toHaveText('您的修改未保存')
  expect(targets()).toEqual([1, 700000, 100])

  const tick = (one: Page, name: string) => tap(top(one).getByRole('checkbox', { name }))
  for (const one of both) {
    await open(one, 'pages/mrwPage/toMRWAccount/toMRWAccount')
    await tapButton(one, people.both.name)
  }
  for (const name of [LAKESIDE, WEST, '会员排名']) await tick(other, name)
  await tapButton(other, '确认')
  await expect(toast(other)).toHaveText('编辑成功')
  // The only store that is left there is the one that is taken away here.
  await tick(page, RIVERSIDE)
  await tapButton(page, '确认')
  await expect(toast(page)).toHaveText('请至少选择一个门店!')
  await tick(page, RIVERSIDE)
  await tick(page, '会员卡净值趋势')
  await tapButton(page, '确认')
  await expect(toast(page)).toHaveText('编辑成功')
  const member = world.owners.find((one) => one.phone === people.both.phone)!
  const { storeIds, codes } = member.memberships.find(({ companyId }) => companyId === 1)!
  expect(storeIds).toEqual([11])
  expect([13, 17].filter((code) => codes.includes(code))).toEqual([])
})

test('the menu of reports belongs to the store above it', async ({ phone, backend }) => {
  // They come from their staff role.
  enterStore(backend, 'both', 11)
  const page = await phone({ as: 'both' })
  await buttonIn(page.locator('.z-tabbar'), '我的').click()
  await tapButton(page, '切换为老板')
  await shows(page, 'pages/initPage')
  const slow = await holdReply(page, INCOME)
  await turnTo(page, '报表')
  await slow.asked
  await expect(top(page).locator('.operation-tile')).toHaveCount(0)
  await slow.arrived()
  await expect(top(page)).toContainText(`报表默认门店${RIVERSIDE}`)
  await expect(button(page, '房态技师')).toBeVisible()
  await expect(button(page, '关闭门店')).toHaveCount(0)

  async function pick(from: string, to: string) {
    await tapButton(page, from)
    await top(page).getByRole('option', { name: to }).click()
    await page.clock.runFor(300)
  }
  const late = await holdReply(page, '**/homeAppletUser/get?storeId=21')
  await pick(RIVERSIDE, OWN)
  await late.asked
  await expect(top(page).locator('.operation-tile')).toHaveCount(0)
  await pick(OWN, LAKESIDE)
  await expect(button(page, '营业统计')).toBeVisible()
  await late.arrived()
  await expect(button(page, '关闭门店')).toHaveCount(0)

  await tapButton(page, '会员查询')
  await shows(page, 'pages/memberQuery/index')
  expect(await page.evaluate(() => localStorage.getItem('chooseStoreId'))).toBe('12')

  await pressBack(page)
  for (const membership of backend.world.owners.flatMap(({ memberships }) => memberships))
    membership.codes = []
  await pullDown(page)
  await expect(top(page)).toContainText('没有可以查看的报表')
})

test('somebody joins by an invitation: applies once, is let in once, and sees what was ticked', async ({
  owner,
  phone,
  backend,
}) => {
  const page = await owner('我的')
  await page.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await expect(button(page, /2条待审核/)).toBeVisible()
  await top(page).getByText('Merrowin成员管理').click()
  await tapButton(page, '邀请')
  await tapButton(page, '请将链接分享至微信')
  await expect(toast(page)).toContainText('邀请链接已复制')
  const link = await page.evaluate(() => navigator.clipboard.readText())

  const guest = await phone()
  await guest.goto(link)
  await expect(top(guest)).toContainText('吴老板，邀请您加入企业【云溪足道】')
  await tapButton(guest, '申请加入')
  await expect(top(guest).getByRole('alert')).toHaveText(['请输入姓名', '请输入手机'])
  await top(guest).getByLabel('姓名').fill('茶&水 #1%')
  await top(guest).getByLabel('手机').fill('13900000199')
  await loseReply(guest, '**/wxCreate')
  await tapButton(guest, '申请加入')
  await expect(toast(guest)).toContainText('网络异常')
  await tapButton(guest, '申请加入')
  await expect(toast(guest)).toContainText('已提交申请')
  expect(backend.world.applicants.filter(({ phone }) => phone === '13900000199')).toHaveLength(1)

  // The administrator has it open on two phones.
  const second = await owner('我的')
  await top(second).getByText('Merrowin成员管理').click()
  await pressBack(page)
  await pressBack(page)
  await expect(button(page, /3条待审核/)).toBeVisible()
  await top(page).getByText('Merrowin成员管理').click()
  for (const one of [page, second]) {
    await top(one).getByRole('listitem').filter({ hasText: '茶&水 #1%' }).getByRole('button').click()
    await expect(top(one)).toContainText('请设置茶&水 #1% 13900000199的权限：')
  }
  await tapButton(page, '确认')
  await expect(toast(page)).toHaveText('请至少选择一个门店!')
  for (const name of [LAKESIDE, '营业日汇总表', '员工提成排名'])
    await top(page).getByRole('checkbox', { name }).click()
  await tapButton(page, '确认')
  await expect(toast(page)).toHaveText('审核成功')
  await tapButton(second, '申请不通过')
  await expect(toast(second)).toHaveText('该申请已通过审核')
  await page.clock.runFor(1000)
  await expect(top(page)).toContainText('云溪足道（共4人）')

  const { phone: number } = backend.world.owners.at(-1)!
  expect(number).toBe('13900000199')
  // The link leaves a login alone; any other address leads to the start page.
  await second.goto(link)
  await shows(second, 'pages/mrwPage/toMRWAccount/joiningEnterprise')
  await second.goto(link.replace('toMRWAccount%2FjoiningEnterprise', 'settingTarget'))
  await shows(second, 'pages/initPage')

  const weekLater = new Date(backend.time.now() + 8 * 24 * 3600_000)
  await guest.clock.setFixedTime(weekLater)
  for (const old of [link, link.slice(0, link.length / 2)]) {
    await guest.goto(old)
    await expect(top(guest)).toHaveText('邀请已过期')
  }
})

test('a store that was taken away by a request without a reply can be given back', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'owner' })
  const storesOfBoth = () =>
    backend.world.owners.find((one) => one.phone === people.both.phone)!.memberships[0]!.storeIds
  const before = storesOfBoth()
  await top(page).getByText('Merrowin成员管理').click()
  await tapButton(page, people.both.name)
  await loseReply(page, '**/homeAppletUser/update')
  for (const [told, left] of [
    ['网络异常，请检查网络', before.filter((id) => id !== 11)],
    ['编辑成功', before],
  ] as const) {
    await top(page).getByRole('checkbox', { name: RIVERSIDE }).click()
    await tapButton(page, '确认')
    await expect(toast(page)).toHaveText(told)
    expect([...storesOfBoth()].sort()).toEqual(left)
  }
})

test('who loses a store sees no more of it, and is told of another one', async ({
  owner,
  phone,
  someone,
  backend,
}) => {
  const page = await owner('首页', 'both')
  await buttonIn(card(page, RIVERSIDE), '房态').click()
  const room = backend.world.rooms.find(({ storeId, status }) => storeId === 11 && status === 0)!
  await expect(tile(page, room.code)).toContainText('空闲')

  const chief = await phone({ as: 'owner' })
  await top(chief).getByText('Merrowin成员管理').click()
  await tapButton(chief, people.both.name)
  await top(chief).getByRole('checkbox', { name: RIVERSIDE }).click()
  await tapButton(chief, '确认')
  await expect(toast(chief)).toHaveText('编辑成功')

  await someone('all', 'POST /api/staffApplet/room/updateRoomStatus', {
    id: room.id,
    status: 2,
    maintenanceRemark: '',
  })
  await page.clock.runFor(2000)
  await expect(tile(page, room.code)).toContainText('空闲')
  await pressBack(page)
  await turnTo(page, '我的')
  await expect(top(page)).toContainText(`报表默认门店${LAKESIDE}`)
  await turnTo(page, '报表')
  await expect(button(page, '房态技师')).toBeVisible()

  await chief.clock.runFor(1000)
  await tapButton(chief, '移除')
  await tapButton(chief, `移除${people.both.name}`)
  await expect(toast(chief)).toHaveText('删除成功')
  await expect(button(chief, people.both.name)).toHaveCount(0)
  await turnTo(page, '我的')
  await expect(top(page)).toContainText(`报表默认门店${OWN}`)
  await expect(top(page)).not.toContainText('云溪足道')
  await expect(button(page, '切换为员工')).toBeVisible()
})
