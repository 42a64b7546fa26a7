import type { Page } from '@playwright/test'
import { OWNER } from '../contract'
import {
  expect,
  gate,
  holdReply,
  loseReply,
  open,
  people,
  signIn,
  test,
  toast,
  top,
} from './support/fixtures'
import {
  answer,
  button,
  dialog,
  pressBack,
  radio,
  reloadApp,
  shows,
  tap,
  tapButton,
  tile,
} from './support/screen'

const [RIVERSIDE, LAKESIDE, WEST] = ['滨江店', '湖畔店', '城西店']
const CLEAR = '**/clearStoreData'
const LOG = '**/getClearLog/*'
const SHARE = '**/getDataRatio*'
const JOB = 5000

const option = (page: Page, name: string) => page.getByRole('option', { name })
async function chooseStore(page: Page, name: string) {
  await tapButton(page, /^选择门店/)
  await tap(option(page, name))
}
/** How often an address is asked. */
function countOf(page: Page, path: string) {
  const sent: string[] = []
  page.on('request', (request) => request.url().includes(path) && sent.push(request.url()))
  return sent
}
/** Every text that the app has told for a moment. */
async function toasts(page: Page) {
  await page.evaluate(() => {
    const told: string[] = ((window as unknown as { told: string[] }).told = [])
    new MutationObserver(() => {
      const text = document.querySelector('[role=status]')?.textContent?.trim()
      if (text && told.at(-1) !== text) told.push(text)
    }).observe(document.body, { childList: true, subtree: true, characterData: true })
  })
  return () => page.evaluate(() => (window as unknown as { told: string[] }).told)
}

test.describe('clearing data', () => {
  async function ready(page: Page, startsToday = false) {
    await open(page, 'pages/mrwPage/report/increment')
    await tapButton(page, '确定清除')
    await expect(toast(page)).toHaveText('请选择门店!')
    await chooseStore(page, RIVERSIDE)
    await tapButton(page, '确定清除')
    await expect(toast(page)).toHaveText('请选择数据清除结束时间!')
    // Wheels that weren't turned stand for the day that they show.
    for (const day of startsToday ? ['开始时间', '结束时间'] : ['结束时间']) {
      await tapButton(page, new RegExp(`^${day}`))
      await tapButton(page, '确认')
      await expect(dialog(page)).toHaveCount(0)
    }
    await tapButton(page, '确定清除')
  }

  test('happens once, for what the question has named', async ({ phone, backend, someone }) => {
    const page = await phone({ as: 'owner' })
    const sent = countOf(page, 'clearStoreData')
    await ready(page, true)
    await expect(dialog(page)).toContainText('门店：云溪足道·滨江店时间：2026-03-05-2026-03-05')
    await answer(page, '不可恢复', '取消')
    await tapButton(page, '清空开始时间')
    await top(page).getByRole('checkbox').check()
    await tapButton(page, '确定清除')
    await expect(dialog(page)).toContainText('时间：开店至2026-03-05')
    await expect(dialog(page)).toContainText('、包含会员交易流水')
    await page.clock.runFor(400)
    await dialog(page).getByRole('button', { name: '确定删除' }).dblclick()
    await expect(top(page)).toContainText('正在删除数据，请稍等...')
    backend.time.advance(JOB)
    await expect(toast(page)).toHaveText('清除数据成功！')
    await page.clock.runFor(5000)
    await expect(top(page)).toContainText('云溪足道·滨江店（开店至2026-03-05）的数据已清除')
    expect(sent).toHaveLength(1)
    const period = { storeId: 11, startTime: '2026-02-01', endTime: '2026-03-05' }
    const income = await someone('owner', 'POST /api/businessStatistics/getDetailCombine', period as never)
    expect(income.cashMoney).toBe(0)
    await pressBack(page)
    await open(page, 'pages/mrwPage/report/increment')
    await expect(top(page).getByRole('checkbox')).toBeChecked()
  })

  test('isn’t called done before it is known', async ({ phone, backend, context: _ }) => {
    const page = await phone({ as: 'owner' })
    const sent = countOf(page, 'clearStoreData')
    await loseReply(page, CLEAR)
    await ready(page)
    await answer(page, '不可恢复', '确定删除')
    await answer(page, '数据可能已经开始清除', '知道了')
    expect(sent).toHaveLength(1)

    // The first one has begun: a second is refused as long as it runs.
    await tapButton(page, '确定清除')
    await answer(page, '云溪足道·滨江店，开店至2026-03-05', '仍要清除')
    await answer(page, '不可恢复', '确定删除')
    await expect(toast(page)).toHaveText('该门店正在清除数据，请稍后再试')

    // Later it would take the bills paid meanwhile, also after a restart.
    backend.time.advance(JOB)
    await reloadApp(page)
    await ready(page)
    await answer(page, '结果未知', '取消')
    expect(sent).toHaveLength(2)
    backend.world.nextJobFails = true
    await tapButton(page, '确定清除')
    await answer(page, '结果未知', '仍要清除')
    await answer(page, '不可恢复', '确定删除')
    await expect(top(page)).toContainText('正在删除数据')
    backend.time.advance(JOB)
    await expect(toast(page)).toHaveText('清除数据失败，数据没有变化')
    await expect(top(page)).not.toContainText('正在删除数据')

    const told = await toasts(page)
    await tapButton(page, '确定清除')
    await answer(page, '不可恢复', '确定删除')
    await expect(top(page)).toContainText('正在删除数据')
    await page.route(LOG, (route) => route.abort())
    await expect(toast(page)).toContainText('清除错误：')
    // Not every phone has a back key.
    await tapButton(page, '返回')
    await expect(top(page)).not.toContainText('清除数据')
    await page.unroute(LOG)
    backend.time.advance(JOB)
    await page.clock.runFor(3000)
    expect((await told()).join()).not.toContain('成功')
    await ready(page)
    await expect(dialog(page)).toContainText('结果未知')
  })
})

test('a store closes once, also when the reply gets lost, and its people are signed out', async ({
  phone,
  desk,
  backend,
}) => {
  const board = await desk('all')
  await open(board, 'pages/quickItem/roomTech/index')
  await expect(tile(board, '803')).toBeVisible()
  const page = await phone({ as: 'owner' })
  const told = await toasts(page)
  const sent = countOf(page, 'closeStore?')
  await open(page, 'pages/mrwPage/report/closeStore')
  await tapButton(page, '确定')
  await expect(toast(page)).toHaveText('请选择门店!')
  await chooseStore(page, RIVERSIDE)
  await tapButton(page, '确定')
  await loseReply(page, '**/closeStore')
  await expect(dialog(page)).toContainText('是否关闭云溪足道·滨江店')
  await page.clock.runFor(400)
  await dialog(page).getByRole('button', { name: '确定' }).dblclick()
  await expect(toast(page)).toHaveText('关闭成功')
  await expect(button(page, /^选择门店/)).toContainText('请选择门店')
  await tapButton(page, /^选择门店/)
  await expect(page.getByRole('option')).toHaveCount(2)
  await tap(option(page, LAKESIDE))
  expect(sent.length).toBeLessThanOrEqual(1)
  expect((await told()).filter((text) => text === '关闭成功')).toHaveLength(1)

  await board.clock.runFor(70_000)
  await shows(board, 'pages/login/login')
  await signIn(board, backend, 'all')
  await board.clock.runFor(2000)
  await expect(top(board)).toContainText(LAKESIDE)

  // The last one is chosen by itself; without any, the app still works.
  await tapButton(page, '确定')
  await answer(page, LAKESIDE)
  await expect(button(page, /^选择门店/)).toContainText(WEST)
  await tapButton(page, '确定')
  await answer(page, WEST)
  await expect(button(page, /^选择门店/)).toBeDisabled()
  expect(backend.world.stores.filter(({ isOpen, companyId }) => isOpen && companyId === 1)).toEqual([])
  await reloadApp(page)
  for (const name of ['首页', '报表', '消息', '我的']) {
    await page.locator('.z-tabbar').getByRole('button', { name }).click()
    await expect(top(page)).toBeVisible()
  }
  await expect(top(page)).toContainText(people.owner.name)
})

test('a store that somebody else has closed can’t be chosen any more after the refusal', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'owner' })
  await open(page, 'pages/mrwPage/report/closeStore')
  await chooseStore(page, LAKESIDE)
  await tapButton(page, '确定')
  backend.world.storeOf(12).isOpen = false
  await answer(page, LAKESIDE)
  await expect(toast(page)).toHaveText('没有该门店的权限')
  await expect(button(page, /^选择门店/)).toContainText('请选择门店')
  await tapButton(page, /^选择门店/)
  await expect(page.getByRole('option')).toHaveCount(2)
})

test('a data share belongs to its store, and only what was read can be saved', async ({ phone, backend }) => {
  const page = await phone({ as: 'owner' })
  await open(page, 'pages/mrwPage/report/dataPermissions')
  const share = top(page).getByRole('spinbutton')
  const pick = async (name: string) => {
    await tapButton(page, /^选择门店/)
    await shows(page, 'pages/mrwPage/report/chooseStore')
    await tapButton(page, new RegExp(name))
    await shows(page, 'pages/mrwPage/report/dataPermissions')
  }
  await tapButton(page, '添加')
  await expect(toast(page)).toHaveText('请选择门店!')

  const slow = await holdReply(page, SHARE)
  await pick(LAKESIDE)
  await slow.asked
  await expect(button(page, '确定')).toBeDisabled()
  await pick(RIVERSIDE)
  await expect(share).toHaveValue('100')
  await slow.arrived()
  await page.clock.runFor(500)
  await expect(share).toHaveValue('100')
  await expect(top(page)).not.toContainText(people.all.phone)

  await page.route(SHARE, (route) => route.abort())
  await pick(LAKESIDE)
  await expect(top(page)).toContainText('网络异常')
  await expect(share).toHaveCount(0)
  await expect(button(page, '确定')).toBeDisabled()
  await page.unroute(SHARE)
  await tapButton(page, '重新加载')
  await expect(share).toHaveValue('60')
  await expect(top(page)).toContainText(people.all.phone)

  // Choosing the store again brings back what was taken out and not saved, or shows no form at all.
  await tapButton(page, `移除${people.all.name}`)
  await expect(top(page)).not.toContainText(people.all.phone)
  await page.route(SHARE, (route) => route.abort(), { times: 2 })
  await pick(LAKESIDE)
  await expect(button(page, '确定')).toBeDisabled()
  await tapButton(page, '重新加载')
  await expect(top(page)).toContainText(people.all.phone)

  // Without the list of accounts nothing is handed back.
  await page.route('**/getStoreRoleAccess*', (route) => route.abort(), { times: 2 })
  await tapButton(page, '添加')
  await expect(button(page, '保存')).toBeDisabled()
  await tapButton(page, '重新加载')
  await top(page).getByPlaceholder('可输入姓名或手机号搜索').fill(people.all.phone)
  await tap(top(page).getByRole('checkbox'))
  await tapButton(page, '保存')
  await expect(top(page)).not.toContainText(people.all.phone)

  await share.fill('45')
  await tapButton(page, '确定')
  await expect(dialog(page)).toContainText('之前已设置并处理历史数据60%，是否确认切换为45%？')
  await dialog(page).getByRole('checkbox').check()
  await answer(page, '45%', '开启，处理历史数据')
  await expect(top(page)).toContainText('历史数据处理中，请稍后...')
  await tapButton(page, '不等了，后面进页面看结果')
  await expect(top(page)).toContainText('处理中，进度')
  const { ratio, staffIds } = backend.world.dataShares.find(({ storeId }) => storeId === 12)!
  expect([ratio, staffIds.length]).toEqual([45, 1])

  backend.time.advance(JOB)
  await pressBack(page)
  await open(page, 'pages/mrwPage/report/dataPermissions')
  await expect(top(page)).toContainText('前历史数据已处理')
  await tapButton(page, '我知道了')
  await expect(top(page)).not.toContainText('历史数据已处理')
})

test('an account that another administrator has taken out doesn’t come back with a new data share', async ({
  phone,
  backend,
}) => {
  const pages = [await phone({ as: 'owner' }), await phone({ as: 'owner' })] as const
  for (const page of pages) {
    await open(page, 'pages/mrwPage/report/dataPermissions')
    await tapButton(page, /^选择门店/)
    await tapButton(page, `云溪足道·${LAKESIDE}`)
    await expect(top(page)).toContainText(people.all.phone)
  }
  const [page, other] = pages
  await tapButton(other, `移除${people.all.name}`)
  await tapButton(page, '40%')
  for (const one of [other, page]) {
    await tapButton(one, '确定')
    await answer(one, '是否确认', '开启，不处理历史数据')
    await expect(toast(one)).toHaveText('权限占比保存成功!')
  }
  await expect(top(page)).not.toContainText(people.all.phone)
  const { ratio, staffIds } = backend.world.dataShares.find(({ storeId }) => storeId === 12)!
  expect([ratio, staffIds.length]).toEqual([40, 1])
})

test('the end of a history job is told once, however late another reply comes', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'owner' })
  await open(page, 'pages/mrwPage/report/dataPermissions')
  await tapButton(page, /^选择门店/)
  await tapButton(page, /滨江店/)
  await tapButton(page, '40%')
  const asked: string[] = []
  const held = gate()
  await page.route('**/getProgressBar/H*', async (route) => {
    asked.push(route.request().url())
    const response = await route.fetch()
    if (asked.length === 1) await held.released
    await route.fulfill({ response })
  })
  await tapButton(page, '确定')
  await answer(page, '是否确认开启数据权限', '开启，处理历史数据')
  await expect.poll(() => asked.length).toBe(1)
  await page.clock.runFor(5000)
  expect(asked).toHaveLength(1)
  held.release()
  backend.time.advance(JOB)
  await expect(toast(page)).toHaveText('处理历史数据成功！')
  await expect(top(page)).not.toContainText('历史数据处理中')
  await expect(top(page)).not.toContainText('【云溪足道·滨江店】')

  // The row of a job that has failed doesn't go on telling of its progress.
  backend.world.nextJobFails = true
  await tapButton(page, '50%')
  await tapButton(page, '确定')
  await answer(page, '是否确认切换为50%', '开启，处理历史数据')
  await tapButton(page, '不等了，后面进页面看结果')
  await tapButton(page, /滨江店】.*处理中/)
  backend.time.advance(JOB)
  await expect(toast(page)).toHaveText('历史数据处理失败，设置没有变化')
  await expect(top(page)).not.toContainText('【云溪足道·滨江店】')
})

test('abnormal operations are those of the store, the days and the kind that stand above them', async ({
  phone,
  backend,
}) => {
  const { phone: number } = people.owner
  const { id } = backend.world.owners.find((one) => one.phone === number)!
  backend.lastRole.set(number, { adminType: OWNER, id })
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 11 } })
  await open(page, 'pages/mrwPage/report/sensitiveLog')
  const total = top(page).locator('.filter .note')
  const cards = top(page).locator('article')
  await expect(total).toHaveText(/^共[1-9]/)
  await tap(radio(page, '上月'))
  await expect(total).toHaveText(/^共\d\d/)
  await expect(cards).toHaveCount(40)
  await cards.last().scrollIntoViewIfNeeded()
  await expect.poll(() => cards.count()).toBeGreaterThan(40)

  await tapButton(page, '全部')
  await tapButton(page, '退卡')
  await expect(cards.first()).toContainText('退卡异常')
  const titles = await cards.locator('header').allTextContents()
  expect(titles.every((title) => title.includes('退卡异常'))).toBe(true)

  await page.route('**/pageRecord', (route) => route.abort())
  await tap(radio(page, '昨日'))
  await expect(top(page)).toContainText('网络异常')
  await expect(total).toHaveCount(0)
  await expect(top(page)).not.toContainText('暂无数据')
})
