import { booksOf } from '../backend/ledger/books'
import { expect, open, pullDown, test, top } from './support/fixtures'
import { radio, shows, tab, tap, tapButton } from './support/screen'

const ENTRY = { chooseStoreId: 11 }

test('a recharge moves the worth of the cards, today’s row and the ranking by just its amount', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'owner', stored: ENTRY })
  await open(page, 'pages/mrwPage/report/memberCardNetWorth')
  const all = top(page).locator('.head-figure b')
  const today = top(page).locator('tbody tr').first()
  await expect(today).toContainText('03-05')
  const cents = async () => Math.round(Number((await all.textContent())!.replace('￥', '')) * 100)
  const before = await cents()

  const { world, time } = backend
  const books = booksOf(world, world.storeOf(11))
  const [card] = books.all('cards').filter(({ imported, expiresAt }) => imported && !expiresAt)
  books.enter('bills', {
    id: world.newId(),
    kind: 'recharge',
    paidAt: time.now(),
    cashierId: world.staff[0]!.id,
    payments: [{ methodId: 1, money: 90_000.1 }],
    reductions: [],
    topUp: { cardId: card!.id, gifts: [{ money: 900.2, from: time.now() }], sellers: [] },
  })
  await pullDown(page)
  await expect.poll(cents).toBe(before + 9_090_030)
  await expect(today).toContainText(String((before + 9_090_030) / 100))

  await open(page, 'pages/mrwPage/report/memberRanking')
  await tap(tab(page, '办卡充值'))
  await expect(top(page).locator('tbody tr').first()).toContainText('90000.1')

  // Another period's figures never stand in for those that didn't come.
  await page.route('**/getAnalysisPage', (route) => route.abort())
  await tap(radio(page, '昨日'))
  await expect(top(page)).toContainText('网络异常')
  await expect(top(page).locator('tbody tr')).toHaveCount(0)
  await expect(top(page)).not.toContainText('暂无数据')
  await page.unroute('**/getAnalysisPage')
  await tapButton(page, '重新加载')
  await expect(top(page).locator('tbody tr')).not.toHaveCount(0)
  await top(page).getByRole('button', { name: '详情' }).first().click()
  await shows(page, 'pages/mrwPage/report/vipDetail')
})

test('an unusual operation that nobody is named for has no line for a name', async ({ phone }) => {
  const page = await phone({ as: 'owner', stored: ENTRY })
  const record = { exceptionType: 8, createTime: '2026-03-05 12:00:00', userName: '赵先生' }
  const list = [
    { ...record, createName: null },
    { ...record, createName: '陈静', userPhone: '13800000000' },
  ]
  await page.route('**/pageRecord', (route) =>
    route.fulfill({ json: { errCode: 0, errMsg: '', data: { list, total: 2 } } }),
  )
  await open(page, 'pages/mrwPage/report/sensitiveLog')
  await expect(top(page).getByRole('article').locator('dl')).toHaveText([
    '会员：赵先生',
    '操作人：陈静会员：赵先生（13800000000）',
  ])
})

test('the trend is that of the store from whose worth it was opened', async ({ phone }) => {
  const page = await phone({ as: 'owner', stored: ENTRY })
  await open(page, 'pages/mrwPage/report/memberCardNetWorth')
  await tapButton(page, /滨江店|选择门店/)
  await tap(top(page).getByRole('option', { name: '湖畔店' }))
  await tapButton(page, '查看明细')
  await shows(page, 'pages/mrwPage/report/memberCardtrend')
  await expect(top(page).locator('.report-store')).toContainText('湖畔店')
})

test.describe('at two in the morning', () => {
  test.use({ now: '2026-03-05T02:00:00+08:00' })

  test('the list of operations is that of the store and the day on whose tab it was opened', async ({
    phone,
    backend,
  }) => {
    const { world, time } = backend
    // The day of 城西店 begins at midnight, that of the owner's default store at six.
    const books = booksOf(world, world.storeOf(13))
    const [card] = books.all('cards')
    const add = (remark: string, hoursAgo: number) =>
      books.enter('cardOperations', {
        id: world.newId(),
        storeId: 13,
        kind: 5,
        at: time.now() - hoursAgo * 3_600_000,
        by: world.staff.find(({ storeId }) => storeId === 13)!.id,
        cardId: card!.id,
        memberId: card!.memberId,
        points: 1,
        remark,
      })
    add('这一天', 1)
    add('前一天', 3)
    const page = await phone({ as: 'owner', stored: { chooseStoreId: 13 } })
    await open(page, 'pages/mrwPage/report/businessStatistics')
    await tap(tab(page, '会员'))
    await tap(radio(page, '昨日'))
    await tapButton(page, /查看明细/)
    await shows(page, 'pages/mrwPage/report/memberOperation')
    await expect(top(page).locator('.page-header')).toContainText('城西店 会员操作')
    await expect(top(page)).toContainText('前一天')
    await expect(top(page)).not.toContainText('这一天')
    await tap(tab(page, '补卡记录'))
    await expect(top(page)).not.toContainText('前一天')
    await top(page).getByPlaceholder('请输入卡号、手机号或备注搜索').fill('没有这个')
    await page.keyboard.press('Enter')
    await expect(top(page)).toContainText('暂无数据')
    await pullDown(page)
    await expect(top(page)).toContainText('前一天')
    await tap(radio(page, '上月'))
    await expect(top(page)).toContainText(/共\d\d条，仅显示前10条/)
    await expect(top(page).getByRole('article')).toHaveCount(10)
  })
})
