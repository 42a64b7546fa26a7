import { cards, pendingIn, todoTab } from './support/approvalFixtures'
import { expect, gate, holdReply, open, top, toast } from './support/fixtures'
import { handTile, openTag, pick, test } from './support/handTagFixtures'
import { answer, button, pressBack, shows, tapButton } from './support/screen'

/* What a slow or missing reply leaves on the screen, while the user has long gone on. */

test('a tag that was returned after its page had closed is free on the board', async ({ board, tag }) => {
  const page = await board()
  await openTag(page, 'A13')
  await tapButton(page, '退牌')
  await pick(page, '有事不消费了')
  const { asked, arrived } = await holdReply(page, '**/returnHands')
  await tapButton(page, '单手牌退牌')
  await asked
  await pressBack(page)
  await pressBack(page)
  await expect(handTile(page, 'A13')).toBeVisible()
  await page.clock.runFor(400)
  await arrived()
  await expect(handTile(page, 'A13')).toHaveText('A13')
  expect(tag('A13').status).toBe(0)
})

test('a decided request leaves the list though the list can’t be read anew', async ({ phone, backend }) => {
  const page = await todoTab(phone({ as: 'all' }))
  const pending = pendingIn(backend, 11).length
  await expect(cards(page)).toHaveCount(pending)
  await page.route('**/getUntreatedDetailList', (route) => route.abort())
  await cards(page).filter({ hasText: '迟到20' }).getByRole('button', { name: '驳回' }).click()
  await answer(page, '确定驳回吗？')
  await expect(toast(page)).toHaveText('驳回成功')
  await expect(cards(page)).toHaveCount(pending - 1)
  await expect(button(page, `全部同意（${pending - 1}）`)).toBeVisible()
  await expect(toast(page)).toHaveText('驳回成功')
})

test('the pages of a count that was handed in end, also when the user went back meanwhile', async ({
  phone,
  backend,
}) => {
  const [order] = backend.world.stockTakes
  for (const line of order!.lines.slice(0, -1)) line.count = { cases: 0, pieces: 9, remark: '' }
  const page = await phone({ as: 'all' })
  await top(page).getByText('去查看').click()
  await top(page).getByRole('switch').click()
  await top(page).getByRole('group').filter({ hasText: '系统数量' }).getByRole('button').click()
  await tapButton(page, '保存并填写下一个')
  await shows(page, 'pages/inventory/submit')

  const { asked, arrived } = await holdReply(page, '**/commit?*')
  await tapButton(page, '提交盘点结果')
  await asked
  await pressBack(page)
  await shows(page, 'pages/inventory/update')
  await arrived()
  await shows(page, 'pages/inventory/success')
})

test('cards that are found don’t wait for their member, and don’t move when the member comes', async ({
  phone,
}) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/storeOperations/memberQuery')
  const { asked, arrived } = await holdReply(page, '**/member/getUserByParam*')
  await top(page).getByPlaceholder('请输入卡号或手机号').fill('13711000001')
  await button(page, '搜索').click()
  await asked
  await page.clock.runFor(1000)
  const card = top(page).getByText('118801')
  await expect(card).toBeVisible()
  const before = await card.boundingBox()
  await arrived()
  await expect(top(page).getByText('调理标签：')).toBeVisible()
  expect(Math.abs((await card.boundingBox())!.y - before!.y)).toBeLessThan(4)
})

test('messages that can’t be drawn don’t hide those behind them', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await page.route(
    '**/getStaffMsgPage',
    async (route) => {
      const response = await route.fetch()
      const reply = await response.json()
      for (const message of reply.data.list) message.module = 99
      await route.fulfill({ response, json: reply })
    },
    { times: 1 },
  )
  await top(page).getByRole('navigation').getByRole('button', { name: '消息' }).click()
  await expect(cards(page).first()).toBeVisible()
})

test('a chart whose script didn’t come is drawn at another try', async ({ desk }) => {
  const page = await desk()
  await page.route('**/drawChart*', (route) => route.abort(), { times: 1 })
  await open(page, 'pages/storeOperations/realData')
  const failure = top(page).getByText('图表加载失败')
  await failure.getByRole('button').click()
  await expect(failure).toBeHidden()
  await expect(top(page).getByRole('alert')).toHaveCount(0)
})

test('whoever has called a waiter hears that it worked, though they went back at once', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/searchHouse/index', { type: 'hjfw' })
  await top(page).getByRole('button', { name: /^804 / }).last().click()
  const { asked, arrived } = await holdReply(page, '**/callAttendant*')
  await tapButton(page, '确定')
  await asked
  await pressBack(page)
  await shows(page, 'pages/studio')
  await arrived()
  await expect(toast(page)).toHaveText('房间【804】呼叫服务员成功！')
})

test('a board that was left doesn’t report its failed load on the next page', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  const cut = gate()
  await page.route('**/room/getHomeInfo', (route) => cut.released.then(() => route.abort()))
  const asked = page.waitForRequest('**/room/getHomeInfo')
  await open(page, 'pages/quickItem/roomTech/index')
  await asked
  await pressBack(page)
  await shows(page, 'pages/studio')
  cut.release()
  // A toast would be there by then, and not yet gone.
  await page.waitForTimeout(1000)
  expect(await toast(page).count()).toBe(0)
})
