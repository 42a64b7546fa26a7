import type { Page } from '@playwright/test'
import { fileSample } from '../backend/api/approvals/command'
import { cards, mainTab, messageTab, notice } from './support/approvalFixtures'
import { expect, finger, holdReply, listening, open, people, test, toast, top } from './support/fixtures'
import { button, radio, shows, tab, tap, tapButton } from './support/screen'

const PAGE = '**/getStaffMsgPage'
const unread = (page: Page) => top(page).getByRole('img', { name: '未读' })
const toEnd = (page: Page) => top(page).locator('.list-end').scrollIntoViewIfNeeded()

test('a message that arrives shifts no row into the list twice, and just the ticked ones are deleted', async ({
  phone,
  backend,
}) => {
  const own = () => backend.world.messages.filter(({ personId }) => personId === 11001)
  const page = await messageTab(phone({ as: 'all' }))
  await expect(cards(page)).toHaveCount(15)
  const all = own().length
  fileSample(backend, 'expense', 11, { remark: '靠窗 & 50% #1 <b>' })
  await toEnd(page)
  await expect(cards(page)).toHaveCount(29)
  await toEnd(page)
  await expect(cards(page)).toHaveCount(all)
  await expect(top(page).getByText('没有更多了')).toBeAttached()

  await button(page, '选择').click()
  const ticked = [1, 33]
  const ids: number[] = []
  for (const place of ticked) {
    await top(page).getByRole('checkbox').nth(place).click()
    ids.push(Number(await cards(page).nth(place).locator('[data-press]').getAttribute('data-press')))
  }
  await tab(page, '待办').click()
  await expect(button(page, '全部同意（7）')).toBeVisible()
  await expect(button(page, '删除')).toHaveCount(0)
  await tab(page, '消息').click()
  await expect(top(page).getByRole('checkbox', { checked: true })).toHaveCount(2)

  const rest = own().filter(({ id }) => !ids.includes(id))
  await page.route('**/delMsg', (route) => route.abort(), { times: 1 })
  await button(page, '删除').click()
  await expect(toast(page)).toHaveText('网络异常，请检查网络')
  await button(page, '删除').click()
  await expect(toast(page)).toHaveText('删除成功')
  expect(own()).toEqual(rest)
  await expect(cards(page).first()).toContainText('靠窗 & 50% #1 <b>')
  await expect(top(page).getByRole('checkbox', { checked: true })).toHaveCount(0)
})

test('who reads far down sees what comes in and what they have read, and keeps ticks and place', async ({
  phone,
  backend,
}) => {
  const page = await messageTab(phone({ as: 'all' }))
  await listening(page, backend, 'all')
  await toEnd(page)
  await expect(cards(page)).toHaveCount(30)
  const urge = cards(page)
    .filter({ hasText: '催钟提醒' })
    .filter({ has: page.getByLabel('未读') })
    .last()
  await urge.evaluate((row) => row.scrollIntoView({ block: 'center' }))
  const id = await urge.locator('[data-press]').getAttribute('data-press')
  const row = cards(page).filter({ has: page.locator(`[data-press="${id}"]`) })
  const place = async () => (await row.boundingBox())!.y
  const before = await place()
  await tap(row.getByRole('button'))
  await expect(row.getByLabel('未读')).toHaveCount(0)
  await expect(cards(page)).toHaveCount(30)

  await button(page, '选择').click()
  await tapButton(page, '删除')
  await expect(toast(page)).toHaveText('请选择要删除的消息')
  await tap(row.getByRole('button'))
  await expect(top(page).getByRole('checkbox', { checked: true })).toHaveCount(1)
  fileSample(backend, 'income', 11, { remark: '刚到的' })
  await expect(cards(page).first()).toContainText('刚到的', { timeout: 20_000 })
  expect(Math.abs((await place()) - before)).toBeLessThan(2)
  await expect(top(page).getByRole('checkbox', { checked: true })).toHaveCount(1)

  await tab(page, '待办').click()
  await expect(button(page, '全部同意（7）')).toBeVisible()
  // A thumb that is on its way to the first request doesn't approve the one that takes its place.
  const approve = (await button(page, '审核通过').first().boundingBox())!
  const hit = page.evaluate(
    ({ x, y }) =>
      new Promise((told) => {
        const [list] = document.querySelectorAll('.page-shell:not([inert]) .list-view')
        const isButton = () => told(!!document.elementFromPoint(x + 9, y + 9)?.closest('button'))
        const shown = list!.querySelectorAll('article').length
        const seen = new MutationObserver(
          () => list!.querySelectorAll('article').length > shown && requestAnimationFrame(isButton),
        )
        seen.observe(list!, { childList: true, subtree: true })
      }),
    approve,
  )
  fileSample(backend, 'income', 11, { remark: '又一个' })
  expect(await hit).toBe(false)
  await expect(button(page, '全部同意（8）')).toBeVisible({ timeout: 20_000 })
})

test('messages that can’t be loaded say why', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await page.route(PAGE, (route) => route.abort())
  await mainTab(page, '消息').click()
  await shows(page, 'pages/needWork/index')
  await expect(top(page).locator('.list-view')).toContainText('网络异常，请检查网络')
})

test('messages are filtered, read, marked and deleted one by one', async ({ phone }) => {
  const page = await messageTab(phone({ as: 'all' }))
  const overtaken = await holdReply(page, PAGE)
  await radio(page, '未读').click()
  await overtaken.asked
  await radio(page, '催钟').click()
  await expect(unread(page)).toHaveCount(3)
  await overtaken.arrived()
  await expect(cards(page)).toHaveText(Array(15).fill(/催钟提醒/))
  await cards(page).first().click()
  await expect(unread(page)).toHaveCount(2)

  const touch = await finger(page)
  async function hold(place: number, action: string) {
    const { x, y } = (await cards(page).nth(place).boundingBox())!
    await touch('touchStart', { x: x + 100, y: y + 20 })
    await expect(button(page, action)).toBeVisible()
    await touch('touchEnd')
  }
  await hold(0, '标记未读')
  await button(page, '标记未读').click()
  await expect(toast(page)).toHaveText('标记成功')
  await expect(unread(page)).toHaveCount(3)
  await hold(1, '标记已读')
  await button(page, '删除').click()
  await expect(unread(page)).toHaveCount(2)
  await hold(2, '删除')
  await radio(page, '催钟').click()
  await expect(button(page, '删除')).toBeHidden()

  await radio(page, '未读').click()
  await expect(cards(page)).toHaveCount(9)
  await button(page, '全部已读').click()
  await expect(top(page).getByText('暂无数据')).toBeVisible()
})

test('a message opens its request; one that is decided, or about all of them, doesn’t', async ({ phone }) => {
  const page = await messageTab(phone({ as: 'all' }))
  const fine = cards(page).filter({ hasText: '迟到' }).first()
  await fine.click()
  await expect(top(page)).toContainText(/员工奖惩.*奖惩类型：迟到奖惩员工：林小雨奖惩金额：20/)
  await button(page, '返回').click()
  await expect(fine).toBeVisible()
  await expect(fine.getByRole('img', { name: '未读' })).toHaveCount(0)

  await toEnd(page)
  await expect(cards(page)).toHaveCount(30)
  await toEnd(page)
  await expect(top(page).getByText('没有更多了')).toBeAttached()
  await top(page).getByRole('article', { name: '修改消费账单审核' }).nth(1).click()
  await expect(toast(page)).toHaveText('你已经审核过了')
  await radio(page, '未读').click()
  await top(page).getByRole('article', { name: '待办提醒' }).click()
  await expect(button(page, '全部同意（6）')).toBeVisible()

  // Who comes back from a to-do lands on the messages, and on all of them.
  await tap(cards(page).first().getByRole('button').first())
  await button(page, '返回').click()
  await expect(radio(page, '全部')).toBeChecked()
})

test('the open tab follows a notice to the to-dos, and a switch to another store', async ({
  phone,
  backend,
}) => {
  const page = await messageTab(phone({ as: 'all' }))
  await listening(page, backend, 'all')
  backend.push(people.all.phone, '任务', '请审批', { dataCode: 806 })
  await notice(page, '请审批').click()
  await expect(cards(page).first()).toContainText('申请门店：云溪足道·滨江店')

  backend.push(people.all.phone, '新的预约', '明天', { dataCode: 600, storeId: 13, storeName: '城西店' })
  // The push itself has brought the present store's to-dos anew.
  const reloaded = page.waitForResponse(
    async (reply) =>
      reply.url().includes('getUntreatedDetailList') && (await reply.json()).data.list[0].storeId === 13,
  )
  await page.getByRole('button', { name: '切换到该店' }).click()
  await reloaded
  await shows(page, 'pages/studio')
  await mainTab(page, '消息').click()
  await expect(tab(page, '消息')).toHaveAttribute('aria-selected', 'true')
  await expect(cards(page).first()).toContainText('城西店')
})

test('an owner reads the daily reports of all stores, and opens those that aren’t disabled', async ({
  phone,
  backend,
  someone,
}) => {
  const day = { timeStart: '2026-03-04', timeEnd: '2026-03-04', storeId: 12 }
  const { cashMoney } = await someone('owner', 'POST /api/businessStatistics/getDetailCombine', day)
  const page = await messageTab(phone({ as: 'owner', stored: { storeInfo: { id: 99 } } }))
  await expect(top(page).getByRole('radio')).toHaveText(['全部', '未读'])
  const report = top(page).getByRole('article', { name: '营业日报' }).filter({ hasText: '湖畔店' }).first()
  await expect(report).toContainText(`现金流${cashMoney}元`)

  backend.world.storeOf(12).isOpen = false
  await report.getByRole('button').click()
  await expect(toast(page)).toHaveText('门店已被禁用')
  // The messages of a closed store leave the list with its next load.
  await expect(report).toHaveCount(0)
  backend.world.storeOf(12).isOpen = true
  await tab(page, '消息').click()
  await expect(report).toBeVisible()
  await expect(report.getByRole('img', { name: '未读' })).toHaveCount(0)
  await tap(report.getByRole('button'))
  await shows(page, 'pages/mrwPage/report/businessStatistics')
})

test('the plain list takes in a new message, and deletes all', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await listening(page, backend, 'all')
  await open(page, 'pages/msg/msgIndex')
  await expect(cards(page).first()).toContainText('待办提醒')
  fileSample(backend, 'income', 11, { remark: '刚到的' })
  await expect(cards(page).first()).toContainText('刚到的', { timeout: 10_000 })
  await expect(top(page).getByLabel('有新消息')).toBeHidden()
  await button(page, '全部删除').click()
  await tap(page.getByRole('dialog', { name: '删除消息' }).getByRole('button', { name: '确定' }))
  await expect(top(page).getByText('暂无消息')).toBeVisible()
})
