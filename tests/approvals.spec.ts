import type { Locator, Page } from '@playwright/test'
import { fileSample } from '../backend/api/approvals/command'
import type { Backend } from '../backend/backend'
import { booksOf } from '../backend/ledger/books'
import { accountsOf } from '../backend/rules/cards'
import { billOf, cardOf } from '../backend/rules/corrections'
import type { BillRequest } from '../backend/world'
import { cards, mainTab, messageTab, notice, pendingIn, todoTab } from './support/approvalFixtures'
import { expect, holdReply, listening, loseReply, open, signIn, test, toast, top } from './support/fixtures'
import { answer, button, dialog, shows, tap } from './support/screen'

const APPROVE = '确定审核通过吗？'
const todo = (page: Page, text: string) => cards(page).filter({ hasText: text })
const section = (page: Page, name: string) => top(page).getByRole('region', { name, exact: true })
const blocks = (page: Page, name: string) => section(page, name).locator('.edit-block')
const inner = (place: Locator, name: string | RegExp) => place.getByRole('button', { name })

async function pick(page: Page, opener: Locator, name: string) {
  await tap(opener)
  await tap(page.getByRole('dialog').getByText(name, { exact: true }))
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

async function approve(page: Page) {
  await tap(button(page, '审核通过'))
  await answer(page, APPROVE)
}

function booksFor({ world, time }: Backend, request: BillRequest) {
  const here = { world, time, store: world.storeOf(request.storeId) }
  const bill = billOf(here, request)
  const card = cardOf(here, bill.topUp?.cardId ?? bill.cardId!)
  return { bill, card, balance: () => accountsOf(here).purseOf(card).balance }
}

test('to-dos are decided from the list; one that another has decided loses its buttons', async ({
  phone,
  backend,
  someone,
}) => {
  const page = await todoTab(phone({ as: 'all' }))
  await tap(inner(todo(page, '迟到20'), '驳回'))
  await expect(dialog(page)).toContainText('迟到20')
  await answer(page, '确定驳回吗？')
  await expect(toast(page)).toHaveText('驳回成功')
  await expect(cards(page)).toHaveCount(5)

  const [request] = pendingIn(backend, 11, 'cardBill') as BillRequest[]
  await tap(inner(todo(page, '修改办卡充值账单'), '审核通过'))
  await answer(page, APPROVE)
  await expect(cards(page)).toHaveCount(4)
  expect(booksFor(backend, request!).bill.payments.map(({ money }) => money)).toEqual([1960, 575, 465])

  const { id } = pendingIn(backend, 11, 'income')[0]!
  await someone('owner', 'POST /api/homeAppletStoreManage/updateUntreatedDetail', {
    id,
    type: 1,
    auditFlag: 3,
  })
  await tap(inner(todo(page, '废品回收120'), '审核通过'))
  await answer(page, APPROVE)
  await expect(toast(page)).toHaveText('该申请已被驳回')
  await expect(button(page, /^待我审批/)).toHaveText(/待我审批\s*3/)

  await pick(page, button(page, /^待我审批/), '已处理')
  await pick(page, button(page, '全部'), '门店收支')
  await expect(cards(page)).toHaveText([/废品回收120.*我已驳回/, /采购耗材386.5.*我已审核通过/])
  await expect(button(page, /^全部同意/)).toHaveCount(0)
})

test('“全部同意” approves nothing that the user hasn’t seen', async ({ phone, backend }) => {
  const ALL = '确认同意全部待办事项？同意后不可修改'
  const page = await phone({ as: 'all' })
  await open(page, 'pages/todo')
  await pick(page, button(page, '全部'), '员工奖惩')
  await tap(button(page, '全部同意（2）'))
  fileSample(backend, 'reward')
  await answer(page, ALL)
  await expect(toast(page)).toHaveText('待办事项有变化，请核对后再同意')
  await expect(cards(page)).toHaveCount(3)
  expect(pendingIn(backend, 11)).toHaveLength(7)

  await loseReply(page, '**/batchUpdateUntreatedDetail*')
  await tap(button(page, '全部同意（3）'))
  await answer(page, ALL)
  await expect(toast(page)).toHaveText('这些待办事项已处理')
  await expect(top(page).getByText('暂无数据')).toBeVisible()
  expect(pendingIn(backend, 11).map(({ kind }) => kind)).toEqual(['cardBill', 'bill', 'income', 'expense'])
})

test('a reward whose reply got lost is shown as approved, and stands once', async ({ phone, backend }) => {
  const { id } = fileSample(backend, 'reward', 11, { money: 12.5, remark: '靠窗 & 50% #1 <b>' })
  const page = await todoTab(phone({ as: 'all' }))
  await inner(todo(page, '顾客表扬12.5'), /^员工奖惩/).click()
  await expect(top(page)).toContainText('奖惩说明：靠窗 & 50% #1 <b>')

  await page.context().setOffline(true)
  await approve(page)
  await expect(toast(page)).toHaveText('网络异常，请检查网络')
  await expect(button(page, '审核通过')).toBeEnabled()
  await page.context().setOffline(false)
  await loseReply(page, '**/updateUntreatedDetail')
  await approve(page)
  await expect(top(page).getByText('我已审核通过')).toBeVisible()
  const tasks = booksOf(backend.world, backend.world.storeOf(11)).all('tasks')
  expect(tasks.filter(({ remark }) => remark?.includes('靠窗'))).toMatchObject([{ id, money: 12.5 }])
})

test('an owner looks at an expense’s vouchers and decides it; the list below follows', async ({ phone }) => {
  const page = await todoTab(phone({ as: 'owner' }))
  const expense = inner(todo(page, '采购耗材').filter({ hasText: '城西店' }), /^门店收支/)
  await expense.click()
  await tap(button(page, '图片 2'))
  const viewer = page.getByRole('dialog', { name: '预览' })
  await expect(viewer).toContainText('2 / 2')
  await page.mouse.click(30, 120)
  await expect(viewer).toBeHidden()

  await tap(button(page, '驳回'))
  await answer(page, '确定驳回吗？', '取消')
  await shows(page, 'pages/initPage')
  await tap(expense)
  await shows(page, 'pages/mrwPage/todoDetails')
  await approve(page)
  await shows(page, 'pages/initPage')
  await expect(button(page, '全部同意（11）')).toBeVisible()
})

test('an owner corrects a bill of another store from its notice, once; a second approver is told', async ({
  phone,
  backend,
  someone,
}) => {
  // Somebody has worked in another store on this phone.
  await someone('all', 'POST /api/staffAppletCommon/switchStore', { storeId: 12 })
  const owner = await messageTab(phone({ as: 'all' }))
  await mainTab(owner, '我的').click()
  let askedAfterwards = 0
  owner.on('request', (request) => request.url().includes('getStaffMsgPage') && askedAfterwards++)
  await button(owner, '退出登录').click()
  await signIn(owner, backend, 'owner')
  // Else she would be told that her login has run out.
  expect(askedAfterwards).toBe(0)
  const named: (string | null)[] = []
  owner.on('request', (request) => {
    if (/getByStatusType|getListForPay/.test(request.url()))
      named.push(new URL(request.url()).searchParams.get('storeId'))
  })
  await listening(owner, backend, 'owner')
  const request = fileSample(backend, 'bill', 13, { remark: '不该刷卡' }) as BillRequest
  const { bill, balance } = booksFor(backend, request)
  const today = { timeStart: '2026-03-05', timeEnd: '2026-03-05', storeId: 13 }
  const cash = async () =>
    (await someone('owner', 'POST /api/businessStatistics/getDetailCombine', today)).cashMoney
  const before = { cash: await cash(), balance: balance() }
  await notice(owner, '不该刷卡').click()
  await expect(top(owner)).toContainText(/消费账单实收金额\s*793.00/)
  await expect(top(owner)).toContainText('优惠明细：金卡八八折78.72，8.8折优惠，团购优惠40，抹零0.28')

  await someone('all', 'POST /api/staffAppletCommon/switchStore', { storeId: 13 })
  const staff = await messageTab(phone({ as: 'all' }))
  await todo(staff, '不该刷卡').click()
  await expect(button(staff, '驳回')).toBeVisible()

  const lines = blocks(owner, '支付流水')
  await expect(lines.first().getByRole('textbox')).toHaveCount(0)
  await inner(lines.first(), '清空').click()
  await approve(owner)
  await expect(toast(owner)).toHaveText('修改后实收金额和原实收金额不匹配！')
  await lines.nth(3).getByRole('textbox').fill('300')
  const reply = await holdReply(owner, '**/reverseReduce')
  await button(owner, '审核通过').dblclick()
  await answer(owner, APPROVE)
  await reply.asked
  await expect(button(owner, '审核通过')).toBeDisabled()
  await reply.arrived()
  await shows(owner, 'pages/initPage')
  expect(named).toEqual(['13', '13', '13'])

  await tap(button(staff, '驳回'))
  await answer(staff, '确定驳回吗？')
  await expect(toast(staff)).toHaveText('该申请已审核通过')
  await expect(top(staff).getByText('我已审核通过')).toBeVisible()
  await expect(blocks(staff, '支付流水').nth(3).getByRole('textbox')).toHaveValue('300')
  expect(bill.payments.map(({ money }) => money)).toEqual([150, 100, 300, 85, 158])
  expect({ cash: await cash(), balance: balance() }).toEqual({
    cash: before.cash + 200,
    balance: before.balance + 200,
  })
})

test('payments are added and typed; the edits outlast a refund that is declined and a failure', async ({
  phone,
  backend,
}) => {
  const [request] = pendingIn(backend, 11, 'bill') as BillRequest[]
  const page = await phone({ as: 'all' })
  await page.route('**/getListForPay*', (route) => route.abort(), { times: 2 })
  await open(page, 'pages/mrwPage/todoBillDetails', { detail: { id: request!.id, type: 3 } })
  const lines = blocks(page, '支付流水')
  await expect(lines.nth(3)).toContainText('请选择')
  await button(page, '重新加载').click()
  await expect(lines.nth(4)).toContainText('支付方式微信')

  await tap(inner(lines.nth(2), '清空'))
  await tap(button(page, '+新增'))
  await tap(button(page, '+新增'))
  await expect(toast(page)).toHaveText('请先选择上一条新增的支付方式和支付金额！')
  const amount = lines.last().getByRole('textbox')
  await amount.clear()
  await amount.pressSequentially('-1a00.0.05')
  await expect(amount).toHaveValue('100.00')
  await approve(page)
  await expect(toast(page)).toHaveText('有支付方式未选择！')
  await tap(inner(lines.last(), '请选择'))
  await expect(page.getByRole('dialog')).not.toContainText(/会员卡|扫呗支付/)
  await tap(page.getByRole('dialog').getByText('银行卡'))
  await top(page).getByPlaceholder('添加备注说明').fill('改刷银行卡')

  const REFUND = '扫码支付金额减少100.00元，是否确认扫码退款100.00元（退款将原路返回）？'
  await approve(page)
  await answer(page, REFUND, '取消')
  await expect(toast(page)).toHaveText('已取消审核')
  await page.route('**/reverseReduce', (route) => route.abort(), { times: 1 })
  await approve(page)
  await answer(page, REFUND)
  await expect(toast(page)).toHaveText('网络异常，请检查网络')
  await expect(lines.last()).toContainText(/银行卡\s*删除\s*修改前金额\s*0/)
  await approve(page)
  await answer(page, REFUND)
  await shows(page, 'pages/studio')
  const { bill } = booksFor(backend, request!)
  expect([bill.remark, bill.payments.length, bill.payments.at(-1)]).toEqual([
    '改刷银行卡',
    6,
    { methodId: 4, money: 100 },
  ])
})

test('a card’s bill: refunds, gifts, dates and sellers reach the member’s page', async ({
  phone,
  backend,
  someone,
}) => {
  const [request] = pendingIn(backend, 13, 'cardBill') as BillRequest[]
  const { bill, card } = booksFor(backend, request!)
  const page = await phone({ as: 'owner', stored: { storeInfo: { id: 12 } } })
  await open(page, 'pages/mrwPage/todoBillBCDetails', { detail: { id: request!.id, type: 4, storeId: 13 } })
  const [included, extra, sellers] = ['赠送内容', '额外赠送', '员工提成'].map((name) => blocks(page, name))
  // The cashier has asked for a month more than was settled.
  await expect(included!.first()).toContainText(/到期时间\s*2026-07-02/)

  const payment = blocks(page, '支付流水').last()
  // A look at a payment leaves the shares alone, what was typed among them.
  await sellers!.getByRole('textbox').fill('2600')
  await payment.getByRole('textbox').focus()
  await payment.getByRole('textbox').blur()
  await expect(sellers!.getByRole('textbox')).toHaveValue('2600')

  await tap(inner(payment, '清空'))
  await expect(top(page)).toContainText('充值金额：3000 (改后2535.00)')
  await approve(page)
  await expect(toast(page)).toHaveText('销售提成金额不能超过充值金额')
  await payment.getByRole('textbox').fill('365')
  await blocks(page, '赠送金额').first().getByRole('textbox').fill('12.5')
  await expect(sellers!.getByRole('textbox')).toHaveValue('2900.00')

  await expect(extra!).toContainText(/5 \(已使用2\)/)
  await tap(inner(extra!, '回收'))
  await expect(extra!.getByRole('spinbutton')).toHaveValue('0')
  await tap(inner(included!.nth(1), /到期时间/))
  await tap(button(page, '2027年'))
  await tap(button(page, '确认'))
  await expect(included!.nth(1)).toContainText('2027-06-02')

  await tap(inner(section(page, '额外赠送'), '+新增'))
  await tap(inner(extra!.last(), /^请选择$/))
  await tap(top(page).getByRole('tab', { name: '商品' }))
  await tap(button(page, '云溪精油礼盒 ￥168'))
  await tap(inner(extra!.last(), /到期时间/))
  await tap(button(page, '确认'))
  await expect(extra!.last()).toContainText(/云溪精油礼盒.*2026-03-05.*新增/)

  for (const cardNo of ['901', '08']) {
    await tap(inner(section(page, '员工提成'), '+新增'))
    await tap(inner(sellers!.last(), '请选择'))
    await tap(button(page, /^911 /))
    await expect(toast(page)).toHaveText('不能选择重复的员工！')
    await tap(button(page, new RegExp(`^${cardNo} `)))
  }
  await expect(sellers!.first().getByRole('textbox')).toHaveValue('966.66')
  await expect(top(page)).toContainText('赠送项目券：9 (改后9)')

  // An owner looks at the member in their own form of that page; the edits wait.
  await tap(button(page, '查看会员卡详情'))
  await shows(page, 'pages/memberQuery/vipDetail')
  await expect(top(page).getByRole('tab', { name: '会员卡(1)' })).toBeVisible()
  await button(page, '返回').click()

  await approve(page)
  await answer(page, '扫码支付金额减少65.00元，是否确认扫码退款65.00元')
  await shows(page, 'pages/initPage')
  expect(bill.topUp!.sellers.map(({ money }) => money)).toEqual([966.66, 966.66, 966.66])

  await someone('all', 'POST /api/staffAppletCommon/switchStore', { storeId: 13 })
  const desk = await phone({ as: 'all' })
  await open(desk, 'pages/storeOperations/vipDetail', { memberId: card.memberId, cardId: card.id })
  await top(desk).getByRole('tab', { name: '会员卡(1)' }).click()
  await expect(top(desk)).toContainText(new RegExp(`${card.no}.*2912.5`))
  await top(desk).getByRole('tab', { name: '抵扣券(5)' }).click()
  await expect(top(desk)).toContainText(/修脚.*2027-06-02/)
  await expect(top(desk)).toContainText('云溪精油礼盒')
  await expect(top(desk)).not.toContainText('经典足疗')
})

test('a card’s bill can be reviewed though its empty lists are left out', async ({ phone, backend }) => {
  const [request] = pendingIn(backend, 13, 'cardBill')
  const page = await phone({ as: 'owner' })
  await page.route('**/getByStatusType*', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    Object.assign(reply.data, { giveMoneyList: null, itemList: null, extraItemList: undefined })
    reply.data.checkout.royaltyList = null
    await route.fulfill({ response, json: reply })
  })
  await open(page, 'pages/mrwPage/todoBillBCDetails', { detail: { id: request!.id, type: 4, storeId: 13 } })
  await expect(inner(section(page, '员工提成'), '+新增')).toHaveCount(0)
  await tap(inner(section(page, '额外赠送'), '+新增'))
  await expect(blocks(page, '额外赠送')).toHaveCount(1)
  await tap(button(page, '驳回'))
  await expect(dialog(page)).toContainText('确定驳回吗？')
})

test('sellers keep their unequal shares when money only moves between two payments', async ({
  phone,
  backend,
}) => {
  const [request] = pendingIn(backend, 13, 'cardBill')
  const page = await phone({ as: 'owner' })
  await page.route('**/getByStatusType*', async (route) => {
    const response = await route.fetch()
    const reply = await response.json()
    const [seller] = reply.data.checkout.royaltyList
    const shares = [2000, 1000].map((billMoney, at) => ({ ...seller, staffId: at + 1, billMoney }))
    reply.data.checkout.royaltyList = shares
    await route.fulfill({ response, json: reply })
  })
  await open(page, 'pages/mrwPage/todoBillBCDetails', { detail: { id: request!.id, type: 4, storeId: 13 } })
  const payments = blocks(page, '支付流水')
  const shares = section(page, '员工提成').getByRole('textbox')
  const cash = payments.last().getByRole('textbox')
  await cash.fill('365')
  await cash.blur()
  await expect(shares.first()).toHaveValue('1450.00')
  await tap(inner(section(page, '支付流水'), '+新增'))
  await pick(page, inner(payments.last(), '请选择'), '银行卡')
  await payments.last().getByRole('textbox').fill('100')
  await payments.last().getByRole('textbox').blur()
  await expect(shares.first()).toHaveValue('2000')
  await expect(shares.last()).toHaveValue('1000')
})
