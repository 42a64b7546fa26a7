import type { Page } from '@playwright/test'
import type { FullHandTag } from '../contract'
import { regularsId } from '../backend/seed/regulars'
import { expect, gate, loseReply, open, test, toast, top } from './support/fixtures'
import { payCash } from './support/paying'
import { answer, button, dialog, pressBack, shows, tapButton, tile } from './support/screen'

const PAGE = 'pages/homeTach/homeDetail'
const BOARD = 'pages/quickItem/roomTech/index'
const operations = (page: Page) => top(page).locator('.operation-rows > button')
const fact = (page: Page, name: string) => top(page).locator(`dt:has-text("${name}") + dd`)

test('shows who is in a room and what it owes, and follows what is done there', async ({ desk }) => {
  const page = await desk()
  await open(page, BOARD)
  await tile(page, '803').tap()
  await expect(operations(page)).toHaveText([
    '调派技师',
    '新增消费',
    '呼叫服务员',
    '新增呼叫',
    '房间详情',
    '房间结账',
    '房间退房',
    '处理呼叫',
    '整体换房',
    '客人休息',
    '手牌进房',
    '手牌出房',
    '手牌解锁',
  ])
  await expect(top(page)).toContainText('开房人：901 陈静')
  await expect(fact(page, '开房房间')).toHaveText(/13:14:\d\d（4\d分钟预离）/)
  await expect(fact(page, '未结账单')).toHaveText('￥575.00')
  // One of the two has two clocks.
  await expect(fact(page, '技师').locator('i')).toHaveCount(2)

  await button(page, '解除绑定 卡号 118801').click()
  await expect(button(page, /^卡号/)).toHaveText(['卡号 118802'])

  await loseReply(page, '**/room/updateGuestRest')
  await button(page, '客人休息').click()
  await expect(toast(page)).toHaveText('操作成功！')
  await expect(button(page, '取消休息')).toBeVisible()
  await expect(button(page, /^卡号/)).toHaveText(['卡号 118802'])

  await page.route('**/room/getRoomOrHand', (route) => route.abort(), { times: 2 })
  await button(page, '手牌出房').click()
  await expect(toast(page)).toHaveText('获取指定房间手牌失败！网络异常，请检查网络')

  await button(page, '整体换房').click()
  await page.getByPlaceholder('请输入更换后房间号').fill('805')
  await answer(page, '整体换房')
  await shows(page, BOARD)
  await expect(tile(page, '805')).toContainText('A04')
})

test('a member who is bound to a room without tags shows there', async ({ desk, room, someone }) => {
  const { id, code } = room('805')
  await someone('both', 'POST /api/staffApplet/room/openRoom', { roomId: id, roomCode: code })
  await someone('all', 'POST /api/staffApplet/member/bindMember', {
    memberUserId: regularsId(11, 0),
    roomId: id,
    handId: '',
    phone: '',
  })
  const page = await desk()
  await open(page, PAGE, { home: { id, code, name: '' } })
  await expect(button(page, /^解除绑定/)).toHaveCount(1)
})

test('a remark shows as typed on every board, without the characters that aren’t kept', async ({
  desk,
  room,
}) => {
  const [page, other] = [await desk(), await desk('both')]
  await open(other, BOARD)
  await open(page, PAGE, { home: room('804') })
  await button(page, /点击修改备注/).click()
  await dialog(page).getByRole('textbox').fill('靠窗 & 50% #1 <b>😀é\t…€')
  await page.route('**/room/updateRemark', (route) => route.abort(), { times: 1 })
  await answer(page, '修改备注')
  await expect(toast(page)).toHaveText('修改备注失败！网络异常，请检查网络')
  await answer(page, '修改备注')
  await expect(button(page, /点击修改备注/)).toContainText('备注：靠窗 & 50% #1 <b>…€')
  await expect(tile(other, '804')).toContainText('备注:靠窗 & 50% #1 <b>…€')
})

test('a tag brings its bill into the room, and takes it out again', async ({
  desk,
  room,
  someone,
  backend,
}) => {
  const [page, other] = [await desk(), await desk('both')]
  await open(other, BOARD)
  await open(page, PAGE, { home: room('809') })
  await expect(fact(page, '账单金额')).toHaveText('￥198.00')
  const { code } = backend.world.handTags.find(({ roomId }) => roomId === room('905').id)!
  await someone('both', 'GET /api/staffApplet/room/handChangeRoom', { handCode: code, changeRoomCode: '809' })

  await button(page, '房间详情').first().click()
  await expect(
    top(page)
      .getByRole('article')
      .filter({ hasText: `手牌${code}` }),
  ).toHaveCount(1)
  await expect(top(page)).toContainText('账单金额：￥396.00')
  await pressBack(page)
  await expect(fact(page, '账单金额')).toHaveText('￥396.00')
  await expect(tile(other, '809')).toContainText('396')

  await button(page, '手牌出房').click()
  await dialog(page).getByRole('button', { name: code }).click()
  await answer(page, '选择出房手牌')
  await expect(fact(page, '账单金额')).toHaveText('￥198.00')
  await expect(fact(page, '手牌')).not.toContainText(code)
})

test('leaving is refused only while the room is billed by time, and then closes the page', async ({
  desk,
  room,
}) => {
  const page = await desk('all', 13)
  const home = room('804', 13)
  home.billing = room('911', 13).billing
  await open(page, PAGE, { home })
  await expect(fact(page, '房卡')).toHaveText('K804')
  await expect(button(page, '绑定房卡')).toBeVisible()
  await button(page, '房间退房').click()
  await expect(toast(page)).toHaveText('房间计费未结束，不能退房！')

  home.billing = undefined
  await tapButton(page, '房间退房')
  await answer(page, '是否确认退房？')
  await expect(toast(page)).toHaveText('退房成功！')
  await shows(page, 'pages/studio')
  expect(home.status).toBe(2)
})

test('a page or a question that lay open does nothing to a room’s next guests', async ({
  desk,
  room,
  nextGuests,
}) => {
  const home = room('804')
  const page = await desk()
  await open(page, PAGE, { home })
  for (const [operation, remark] of [
    ['房间退房', '第二批'],
    ['房间结账', '第三批'],
    ['客人休息', '第四批'],
    ['绑定会员', '第五批'],
  ] as const) {
    await expect(button(page, operation)).toBeVisible()
    await nextGuests(home.code, remark)
    await button(page, operation).click()
    await expect(toast(page)).toHaveText('房间【804】的客人已变化，请重新操作')
    await expect(top(page)).toContainText(`备注：${remark}`)
  }

  await button(page, '房间退房').click()
  await expect(dialog(page)).toContainText('是否确认退房？')
  await nextGuests(home.code, '第六批')
  await answer(page, '是否确认退房？')
  await expect(top(page)).toContainText('备注：第六批')

  for (const [operation, form, remark] of [
    ['整体换房', '整体换房', '第七批'],
    [/点击修改备注/, '修改备注', '第八批'],
  ] as const) {
    await page.clock.runFor(400)
    await button(page, operation).click()
    await dialog(page).getByRole('textbox').fill('805')
    await nextGuests(home.code, remark)
    await answer(page, form)
    await expect(toast(page)).toHaveText('房间【804】的客人已变化，请重新操作')
    await expect(top(page)).toContainText(`备注：${remark}`)
  }
  expect(home).toMatchObject({ status: 1, restingSince: undefined, remark: '第八批' })
})

test('guests who joined others in a room aren’t taken for them when those have left', async ({
  desk,
  room,
  someone,
}) => {
  const { id: roomId, code } = room('805')
  const join = (handCodeString: string) =>
    someone('both', 'GET /api/staffApplet/room/handInRoom', { handCodeString, roomId })
  await someone('both', 'POST /api/staffApplet/room/openRoom', { roomId, roomCode: code, handCode: 'B27' })
  const page = await desk()
  await open(page, PAGE, { home: room('805') })
  await expect(fact(page, '手牌')).toHaveText('B27')
  await join('B28')
  await tapButton(page, '客人休息')
  await expect(fact(page, '手牌')).toHaveText('B27B28')

  await join('B29')
  await someone('both', 'POST /api/staffApplet/hand/returnHands', {
    handCode: 'B27',
    handCodeList: ['B27', 'B28'],
    returnReason: '有事不消费了',
  })
  await tapButton(page, '取消休息')
  await expect(toast(page)).toHaveText('房间【805】的客人已变化，请重新操作')
  await expect(fact(page, '手牌')).toHaveText('B29')
  expect(room('805').restingSince).toBeDefined()
})

test('a room whose guests have gone is set free and opened again on its page', async ({ desk, room }) => {
  const page = await desk()
  await open(page, PAGE, { home: room('806') })
  await expect(operations(page)).toHaveText(['改空闲房', '改维修房'])
  await button(page, '改空闲房').click()
  await expect(operations(page)).toHaveText(['接待开房', '调派技师', '预定房间', '改为脏房', '改维修房'])
  await page.clock.runFor(400)
  await button(page, '接待开房').click()
  await page.getByPlaceholder('多个手牌请用/分开').fill('B01/B02')
  await answer(page, '接待开房')
  await expect(toast(page)).toHaveText('接待开房成功！')
  await expect(fact(page, '手牌')).toHaveText('B01B02')
  await expect(button(page, '房间退房')).toBeVisible()
})

test('a room that is being settled offers only its unlocking; one that is slow says so, and offers another try', async ({
  desk,
  room,
}) => {
  const page = await desk('all', 12)
  const { release, released } = gate()
  await page.route('**/room/getRoomInfo', (route) => released.then(() => route.abort()), { times: 2 })
  await open(page, PAGE, { home: room('904', 12) })
  await expect(page.getByLabel('加载中')).toBeVisible()
  release()
  await expect(top(page).getByRole('alert')).toContainText('网络异常')
  await expect(fact(page, '未结账单')).toHaveText('–')
  await button(page, '重新加载').click()
  await expect(operations(page)).toHaveText(['房间解锁'])
  await expect(button(page, /点击修改备注/)).toBeDisabled()
  await button(page, '房间解锁').click()
  await expect(button(page, '房间结账')).toBeVisible()
})

test('a tap that has to look first gets over a lost reply', async ({ desk, room }) => {
  const page = await desk('all', 13)
  await open(page, PAGE, { home: room('809', 13) })
  for (const [look, operation, title] of [
    ['getRoomRemark', /点击修改备注/, '修改备注'],
    ['getRoomInfo', '房间退房', '是否确认退房？'],
  ] as const) {
    await expect(button(page, operation)).toBeEnabled()
    await page.route(`**/room/${look}`, (route) => route.abort(), { times: 1 })
    await tapButton(page, operation)
    await answer(page, title, '取消')
  }
  await page.route('**/room/getRoomInfoByRoomCard*', (route) => route.abort(), { times: 1 })
  await tapButton(page, '房间结账')
  await shows(page, 'pages/checkOut/index')
})

test('a room or a tag that a colleague was settling offers everything again by itself', async ({
  desk,
  room,
  someone,
  backend,
}) => {
  const [page, other] = [await desk(), await desk()]
  const { id, code } = backend.world.handTags.find(({ roomId }) => roomId === room('901').id)!
  await someone('both', 'GET /api/staffApplet/room/lockHands', { handCodeList: code })
  await open(page, PAGE, { home: room('901') })
  await expect(operations(page)).toHaveText(['房间解锁', '手牌解锁'])
  const selectItem = { id, handCode: code, handStatus: 3 } as unknown as FullHandTag
  await open(other, 'pages/storeOperations/handOperations', { selectItem })
  await expect(operations(other)).toHaveText(['解锁'])

  await someone('both', 'GET /api/staffApplet/room/unlockHands', { handCodeList: code })
  await Promise.all([page, other].map((one) => one.clock.runFor(5000)))
  await expect(button(page, '房间结账')).toBeVisible()
  await expect(button(other, '结账')).toBeVisible()
})

test('back from the till, unpaid or paid, the page offers everything again', async ({ desk, room }) => {
  const [page, other] = [await desk(), await desk('both')]
  await open(other, BOARD)
  await open(page, PAGE, { home: room('901') })
  await button(page, '房间结账').click()
  await expect(tile(other, '901')).toContainText('结账中')
  const release = gate()
  await page.route('**/room/unlockHands?*', (route) => release.released.then(() => route.continue()))
  await pressBack(page)
  await expect(operations(page)).toHaveText(['房间解锁', '手牌解锁'])
  release.release()
  await expect(button(page, '房间结账')).toBeVisible()
  await expect(tile(other, '901')).not.toContainText('结账中')

  await button(page, '房间详情').first().click()
  await button(page, '¥ 198.00 立即支付').click()
  await payCash(page, '取消')
  await shows(page, PAGE)
  await expect(fact(page, '未结账单')).toHaveText('￥0.00')
  await expect(button(page, '房间退房')).toBeVisible()
})
