import type { Page } from '@playwright/test'
import { demoCardPassword, regularsPhone } from '../backend/seed/regulars'
import { tagsIn } from '../backend/world/derive'
import { expect, gate, holdReply, loseReply, open, signIn, test, toast, top } from './support/fixtures'
import { button, pressBack, reloadApp, shows, tap as tapSeen } from './support/screen'

const SEARCH = 'pages/storeOperations/memberQuery'
const CARD_SEARCH = '**/memberUser/getCardInfoPage'
const LOOKUP = '**/memberUser/get?*'
const UNKNOWN = '暂未查到会员信息!'
const WANG = regularsPhone(11, 0)

const field = (page: Page) => top(page).locator('.search-bar input')
const cards = (page: Page) => top(page).getByRole('region', { name: /^会员卡 / })
const card = (page: Page, no: string) => top(page).getByRole('region', { name: `会员卡 ${no}` })
const tap = (page: Page, no: string) => tapSeen(card(page, no).getByText(no))

async function search(page: Page, text: string) {
  await field(page).fill(text)
  await field(page).press('Enter')
}

/** The pages of cards that a phone asks for, as "text page". */
function watchPages(page: Page) {
  const asked: string[] = []
  page.on('request', (request) => {
    if (!request.url().includes('getCardInfoPage')) return
    const { param, offset } = request.postDataJSON()
    asked.push(`${param} ${offset}`)
  })
  return asked
}

/** Lets the page draw, and tell what has come into sight. */
const drawn = (page: Page) =>
  page.evaluate(async () => {
    for (let i = 0; i < 2; i++)
      await new Promise((seen) =>
        new IntersectionObserver((_, self) => seen(self.disconnect())).observe(document.body),
      )
  })

test('an unknown guest is enrolled once, with her gifts, and another phone finds her', async ({ phone }) => {
  const name = '王&#%"<b>'
  const page = await phone({ as: 'all' })
  await open(page, SEARCH)
  await search(page, '15900000001')
  await expect(top(page).getByText(UNKNOWN)).toBeVisible()
  await button(page, '立即创建会员').click()
  await expect(top(page).getByRole('heading', { level: 1 })).toHaveText('创建会员')
  await top(page).getByLabel('生日').pressSequentially('0a23')
  await button(page, '确定').click()
  await expect(top(page).getByRole('alert')).toHaveText(['请输入姓名', '请输入4位数字'])

  // Enter leads on from field to field, and creates nobody.
  await top(page).getByLabel('姓名').fill(name)
  for (const field of ['姓名', '手机', '生日']) {
    await expect(top(page).getByLabel(field)).toBeFocused()
    await page.keyboard.press('Enter')
  }
  await expect(top(page).getByPlaceholder('请输入备注')).toBeFocused()
  await top(page).getByLabel('生日').fill('0230')
  await button(page, '确定').click()
  await expect(toast(page)).toContainText('生日有误')
  await top(page).getByLabel('生日').fill('0229')
  await top(page).getByRole('button', { name: '901 陈静' }).click()
  await button(page, '08 林小雨').click()
  let sent = 0
  page.on('request', (request) => request.url().includes('createUser') && sent++)
  const held = await holdReply(page, '**/createUser')
  await top(page)
    .locator('form.page')
    .evaluate((form: HTMLFormElement) => [form.requestSubmit(), form.requestSubmit()])
  await held.asked
  await held.arrived()
  await expect(top(page).getByRole('alertdialog')).toContainText(
    /新会员赠送：.*新客30元券×1.*请提醒会员使用哦~/s,
  )
  await button(page, '我知道了').click()
  await expect(top(page).getByRole('region', { name })).toContainText(/159\*\*\*\*0001\s*02-29/)
  await expect(top(page).getByRole('heading', { level: 1 })).toHaveText('会员查询')
  expect(sent).toBe(1)

  const other = await phone({ as: 'both' })
  const { result } = await open(other, 'pages/searchVip/index')
  await search(other, ' 15900000001')
  await button(other, '查看详情').click()
  await expect(top(other).getByRole('tab', { name: '优惠券(2)' })).toBeVisible()
  await expect(top(other).getByRole('tabpanel')).toContainText(/线下-技师推荐推荐人：林小雨/)
  await button(other, '返回').click()
  await top(other).getByText(name).click()
  expect(await result).toMatchObject({ name, phone: '15900000001' })
})

test('the picker calls nobody unknown before it knows, and an enrolment whose reply got lost ends well', async ({
  phone,
}) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/searchVip/index')
  const unknown = top(page).getByText(UNKNOWN)
  const held = await holdReply(page, '**/getUserByParam?*')
  await search(page, '1&param=137')
  await expect(button(page, '立即创建会员')).toBeVisible()
  await expect(unknown).toBeHidden()
  await held.asked
  await held.arrived()
  await expect(unknown).toBeVisible()
  await field(page).fill(WANG)
  await expect(unknown).toBeHidden()

  await button(page, '立即创建会员').click()
  await top(page).getByLabel('姓名').fill('新客')
  await button(page, '确定').click()
  await expect(toast(page)).toHaveText('该手机号已是会员')
  await top(page).getByLabel('手机').fill('15900000002')
  await loseReply(page, '**/createUser')
  await button(page, '确定').click()
  await expect(top(page).getByRole('region', { name: '新客' })).toBeVisible()
  await button(page, '清除').click()
  await expect(toast(page)).toHaveText('请输入手机号')
  await expect(top(page).getByRole('region', { name: '新客' })).toBeVisible()
})

test('a changed search never shows the rows of the one before, and a failed one says why', async ({
  phone,
}) => {
  const page = await phone({ as: 'all' })
  const asked = watchPages(page)
  await open(page, SEARCH)
  await search(page, '11')
  await expect(cards(page)).toHaveCount(15)
  const second = await holdReply(page, CARD_SEARCH)
  await cards(page).last().scrollIntoViewIfNeeded()
  await second.asked

  const next = await holdReply(page, CARD_SEARCH)
  await search(page, WANG)
  await next.asked
  await expect(cards(page)).toHaveCount(0)
  await second.arrived()
  await drawn(page)
  expect(await cards(page).count()).toBe(0)
  await expect(top(page).getByText(UNKNOWN)).toBeHidden()
  await next.arrived()
  await expect(cards(page)).toHaveText([/118801/, /118802/])
  await expect(top(page).getByRole('region', { name: '王丽华' })).toContainText('137****0001')
  expect(asked).toEqual(['11 1', '11 2', `${WANG} 1`])

  await page.context().setOffline(true)
  await search(page, regularsPhone(11, 4))
  await expect(top(page).getByText('网络异常，请检查网络')).toBeVisible()
  await expect(top(page).getByText(UNKNOWN)).toBeHidden()
  await expect(cards(page)).toHaveCount(0)
  await expect(button(page, '立即创建会员')).toBeVisible()
  await page.context().setOffline(false)

  // She has no card, so only the member's own lookup can tell that she is known.
  await page.route('**/getUserByParam?*', (route) => route.abort(), { times: 2 })
  await button(page, '重新加载').click()
  await expect(top(page).getByRole('alert')).toContainText('网络异常')
  await expect(top(page).getByText(UNKNOWN)).toBeHidden()
  await button(page, '重新加载').click()
  await expect(top(page).getByRole('region', { name: '刘芳' })).toBeVisible()
})

test('a short list goes on by itself, but not while it is hidden, and a page that failed is asked for again', async ({
  phone,
}) => {
  const page = await phone({ as: 'all' })
  // One card a page never fills the screen.
  await page.route(CARD_SEARCH, async (route) => {
    const reply = await (await route.fetch()).json()
    await route.fulfill({ json: { ...reply, data: { total: 46, list: reply.data.list.slice(0, 1) } } })
  })
  await page.setViewportSize({ width: 390, height: 1400 })
  const asked = watchPages(page)
  await open(page, SEARCH)
  const first = gate()
  await page.route(CARD_SEARCH, async (route) => {
    const { offset } = route.request().postDataJSON()
    if (offset === 1) await first.released
    await (offset === 3 && asked.length <= 4 ? route.abort() : route.fallback())
  })
  await search(page, '11')
  await open(page, 'pages/searchVip/index')
  first.release()
  await expect(page.locator('.card-panel')).toHaveCount(1)
  await drawn(page)
  expect(asked).toEqual(['11 1'])

  await button(page, '返回').click()
  await expect(top(page).getByRole('alert')).toContainText('网络异常')
  await expect(cards(page)).toHaveCount(2)
  await button(page, '重新加载').click()
  await expect(top(page).getByText('没有更多了')).toBeVisible()
  await expect(cards(page)).toHaveCount(4)
  expect(asked).toEqual(['11 1', '11 2', '11 3', '11 3', '11 3', '11 4'])
})

test('the history keeps ten texts, each once, and an owner shares it, in the store that they have chosen', async ({
  phone,
}) => {
  const queryHistory = [...'0123456789'].map((digit) => `x${digit}`)
  const page = await phone({ as: 'owner', stored: { queryHistory, chooseStoreId: 12, rechargeCard: 1 } })
  await open(page, 'pages/memberQuery/index')
  const history = top(page).getByRole('region', { name: '历史搜索' })
  await search(page, '128801')
  await expect(card(page, '128801')).not.toContainText('充值')
  await expect(history).toBeHidden()
  await button(page, '清除').click()
  await button(page, 'x5').click()
  await expect(history.locator('.chip')).toHaveText([
    'x5',
    '128801',
    'x0',
    'x1',
    'x2',
    'x3',
    'x4',
    'x6',
    'x7',
    'x8',
  ])
  await expect(top(page).getByText(UNKNOWN)).toBeHidden()
  await search(page, WANG)
  await expect(top(page).getByText(UNKNOWN)).toBeVisible()
  await expect(button(page, '立即创建会员')).toBeHidden()
  await button(page, '删除历史搜索').click()
  await expect(history).toBeHidden()
  expect(await page.evaluate(() => localStorage.getItem('queryHistory'))).toBe('null')
})

test.describe('the card that pays', () => {
  const paying = (page: Page, text: string) => open(page, SEARCH, { purpose: { kind: 'pay' }, search: text })

  test('is handed over with its password, and no other card with it', async ({ phone }) => {
    const page = await phone({ as: 'all' })
    const password = top(page).getByPlaceholder('请输入消费密码')
    const first = await paying(page, regularsPhone(11, 1))
    await tap(page, '118803')
    await button(page, '确定').click()
    await expect(top(page).getByRole('alert')).toHaveText('请填写密码')
    await password.fill('000000')
    await button(page, '确定').click()
    await expect(toast(page)).toHaveText('验证失败：密码错误')
    await password.fill(demoCardPassword)
    await button(page, '确定').click()
    expect(await first.result).toMatchObject({
      card: { cardNo: '118803' },
      search: regularsPhone(11, 1),
      isPhone: 1,
      codeType: '0',
      checkOutPassword: demoCardPassword,
      phoneCode: '',
    })

    // The right password, but the dialog is left while it is being checked.
    const second = await paying(page, '11880')
    await tap(page, '118803')
    await password.fill(demoCardPassword)
    const check = await holdReply(page, '**/checkPassword')
    await button(page, '确定').click()
    await check.asked
    await pressBack(page)
    await expect(password).toBeHidden()
    await check.arrived()
    await tap(page, '118808')
    await expect(toast(page)).toHaveText('此会员卡已过期或无效，请选择其它会员卡！')
    await field(page).fill(WANG)
    await tap(page, '118801')
    expect(await second.result).toMatchObject({
      card: { cardNo: '118801' },
      search: '11880',
      isPhone: 0,
      checkOutPassword: '',
    })
  })

  test('is checked by a code, whose countdown outlives the dialog', async ({ phone, backend }) => {
    const page = await phone({ as: 'all' })
    const { result } = await paying(page, '11880')
    await tap(page, '118805')
    await top(page).getByRole('radio', { name: '短信验证' }).click()
    await button(page, '获取验证码').click()
    await expect.poll(() => backend.logins.outbox).toMatchObject([{ phone: regularsPhone(11, 3) }])
    await button(page, '取消').click()
    await expect(top(page).getByRole('dialog')).toBeHidden()

    await tap(page, '118804')
    await expect(top(page).getByLabel('会员手机')).toHaveValue(regularsPhone(11, 2))
    await expect(top(page).getByRole('button', { name: /^重新发送\d+s$/ })).toBeDisabled()
    await page.clock.fastForward(59_000)
    await button(page, '获取验证码').click()
    await expect.poll(() => backend.logins.outbox.length).toBe(2)
    const { code } = backend.logins.outbox[1]!
    await top(page).getByPlaceholder('请输入验证码').fill(code)
    await button(page, '确定').click()
    expect(await result).toMatchObject({
      card: { cardNo: '118804' },
      codeType: '1',
      phoneCode: code,
      checkOutPassword: '',
    })
  })

  test('is not chosen when the user has gone back, or on to another search, during its lookup', async ({
    phone,
  }) => {
    const page = await phone({ as: 'all' })
    await open(page, 'pages/searchVip/index')
    const members = [{ id: 1, cardId: 2, cardNo: '118802', name: '', phone: '' }]
    const { result } = await open(page, SEARCH, { purpose: { kind: 'pay' }, search: '118801', members })
    const overtaken = await holdReply(page, LOOKUP)
    await tap(page, '118801')
    await overtaken.asked
    await button(page, '卡号 118802').dispatchEvent('click')
    await overtaken.arrived()

    const left = await holdReply(page, LOOKUP)
    await tap(page, '118802')
    await left.asked
    await pressBack(page)
    expect(await result).toBeUndefined()
    await left.arrived()
    await drawn(page)
    await shows(page, 'pages/searchVip/index')
  })
})

test('a store that wants codes and recharges nothing off sale says so, and its user begins without the link', async ({
  phone,
}) => {
  const page = await phone({ as: 'all', stored: { rechargeCard: 1 } })
  await open(page, SEARCH, { search: '118810' })
  await button(page, '充值').click()
  await shows(page, 'pages/storeOperations/rechargeCard')
  await reloadApp(page)
  await shows(page, 'pages/studio')

  await open(page, 'pages/mine/changeStore')
  await top(page).getByText('云溪足道·城西店').click()
  await page.waitForFunction(() => localStorage.getItem('storeSettings')?.includes('"isConsumeSms":1'))
  const { result } = await open(page, SEARCH, { purpose: { kind: 'recharge' }, search: '13881' })
  await tap(page, '138810')
  await expect(toast(page)).toHaveText('该卡已下架，不允许充值！')
  await expect(button(page, '充值')).toHaveCount(0)
  await tap(page, '138811')
  expect(await result).toMatchObject({ card: { cardNo: '138811' } })

  await open(page, SEARCH, { purpose: { kind: 'pay' }, search: '138803' })
  await tap(page, '138803')
  await expect(top(page).getByPlaceholder('请输入验证码')).toBeVisible()
  await expect(top(page).getByPlaceholder('请输入消费密码')).toBeHidden()
})

test('the link to recharge isn’t left to the phone’s next user', async ({ phone, backend }) => {
  const page = await phone({ as: 'all', stored: { rechargeCard: 1 } })
  await open(page, SEARCH, { search: '118801' })
  await expect(card(page, '118801')).toContainText('充值')

  await button(page, '返回').click()
  await button(page, '我的').click()
  await button(page, '退出登录').click()
  await signIn(page, backend, 'noTill')
  await expect(top(page)).not.toHaveAttribute('data-route', 'pages/login/login')
  await open(page, SEARCH, { search: '118801' })
  await expect(card(page, '118801')).not.toContainText('充值')
})

test('a search for wine leads on with the member or the card that was tapped', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, SEARCH, { purpose: { kind: 'deposit' }, search: WANG })
  await top(page).getByText('137****0001', { exact: true }).click()
  await shows(page, 'pages/wine/addWine')
  await expect(top(page)).toContainText('王丽华')

  await open(page, SEARCH, { purpose: { kind: 'withdraw' }, search: WANG })
  await tap(page, '118802')
  await shows(page, 'pages/wine/delWine')
  await expect(top(page)).toContainText(/足疗十次卡 118802.*干红葡萄酒/)
})

test('a member bound to a room shows once there and at each of its tags, and a chip goes alone', async ({
  phone,
  backend,
}) => {
  const room = backend.world.rooms.find(({ storeId, code }) => storeId === 11 && code === '804')!
  const home = { id: room.id, code: room.code, name: room.name }
  const chips = (page: Page) => top(page).locator('.bound-member-row .member-chip')
  const page = await phone({ as: 'all' })
  await open(page, 'pages/homeTach/homeDetail', { home })
  await button(page, '绑定会员').click()
  await search(page, WANG)
  // The user goes back before the binding has arrived, and the room's members are read without it.
  const [sent, binding] = [gate(), gate()]
  await page.route('**/member/bindMember', (route) => {
    sent.release()
    return binding.released.then(() => route.continue())
  })
  await top(page).getByText('137****0001', { exact: true }).click()
  await sent.released
  await Promise.all([page.waitForResponse('**/member/getBindMemberList'), pressBack(page)])
  binding.release()
  await expect(toast(page)).toHaveText('绑定会员成功')
  await expect(chips(page)).toHaveText([`王丽华 ${WANG}`])
  await button(page, '绑定会员').click()
  await button(page, WANG).click()
  await tap(page, '118801')
  await expect(toast(page)).toHaveText('绑定会员卡成功')
  await button(page, `解除绑定 王丽华 ${WANG}`).click()
  await expect(chips(page)).toHaveText(['卡号 118801'])

  const other = await phone({ as: 'both' })
  await open(other, 'pages/homeTach/homeDetail', { home })
  await expect(chips(other)).toHaveText(['卡号 118801'])
  await open(other, 'pages/storeOperations/handManagement', { from: 'staff' })
  for (const { code } of tagsIn(backend.world, room)) {
    await top(other).getByText(code, { exact: true }).click()
    await expect(chips(other)).toHaveText(['卡号 118801'])
    await button(other, '返回').click()
  }
  await button(page, '卡号 118801').click()
  await expect(top(page).getByRole('tab', { name: '会员卡(2)' })).toBeVisible()
})
