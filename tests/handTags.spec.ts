import type { Page } from '@playwright/test'
import { expect, gate, loseReply, open, pullDown, toast, top } from './support/fixtures'
import { BOARD, handTile, openTag, operations, pick, TAG_PAGE, test } from './support/handTagFixtures'
import {
  answer,
  button,
  buttonIn,
  chosenTab,
  dialog,
  pressBack,
  shows,
  sleep,
  tap,
  tapButton,
  tile,
} from './support/screen'

const SEARCH = 'pages/searchHand/index'
const tiles = (page: Page) => top(page).locator('.hand-tile')
const fact = (page: Page, name: string) => top(page).locator(`dt:has-text("${name}") + dd`)

async function search(page: Page, text: string) {
  await top(page).getByRole('textbox').fill(text)
  await page.keyboard.press('Enter')
}

test('the board keeps its tab, searches every state, and never shows an overtaken list', async ({
  board,
}) => {
  const page = await board()
  await expect(top(page).getByRole('tab')).toHaveText(['全部(60)', '空闲(37)', '使用(22)', '锁定(1)'])
  await expect(handTile(page, 'A06')).toHaveText('A06￥198')
  await expect(handTile(page, 'A06')).toHaveCSS('background-color', 'rgb(255, 176, 111)')
  await expect(handTile(page, 'A02')).toHaveCSS('background-color', 'rgb(140, 152, 240)')

  const slow = gate()
  await page.route('**/pageByGroup', (route) => slow.released.then(() => route.continue()), { times: 1 })
  await top(page).getByRole('tab', { name: '空闲' }).click()
  await top(page).getByRole('tab', { name: '锁定' }).click()
  await expect(tiles(page)).toHaveText([/A01/])
  slow.release()

  await tapButton(page, /^A01/)
  await tapButton(page, '解锁')
  await expect(toast(page)).toHaveText('解锁手牌成功！')
  await expect(chosenTab(page)).toHaveText('锁定(0)')
  await expect(tiles(page)).toHaveCount(0)

  await search(page, 'b3')
  await expect(chosenTab(page)).toHaveText('全部(60)')
  await top(page).getByRole('tab', { name: '空闲' }).click()
  await expect(tiles(page)).toHaveText(['B30￥0'])
  await top(page).getByRole('textbox').fill('')
  await expect(tiles(page)).toHaveCount(37)

  await page.route('**/hand/*', (route) => route.abort(), { times: 4 })
  await pullDown(page)
  await expect(chosenTab(page)).toHaveText('全部(60)')
  await expect(top(page)).toContainText('网络异常')
  await expect(tiles(page)).toHaveCount(0)
})

test('an owner looks at the tags of the chosen store, and changes nothing', async ({ phone }) => {
  const page = await phone({ as: 'owner', stored: { chooseStoreId: 12 } })
  await open(page, BOARD, { from: 'boss' })
  await expect(chosenTab(page)).toHaveText('全部(0)')
  await pressBack(page)
  await page.evaluate(() => localStorage.setItem('chooseStoreId', '11'))
  await open(page, BOARD, { from: 'boss' })
  await expect(handTile(page, 'A06')).toBeDisabled()
  await expect(button(page, '设置')).toHaveCount(0)
})

test('a tag is issued once, with its own remark and the chosen reception', async ({ board, tag }) => {
  const page = await board()
  const remark = dialog(page).getByPlaceholder('请输入手牌备注')
  const tapBeside = () => dialog(page).click({ position: { x: 4, y: 4 } })
  await tapButton(page, 'A23')
  await remark.fill('怕😀冷、')
  await expect(remark).toHaveValue('怕冷')
  await tapBeside()
  await tapButton(page, 'A23')
  await expect(remark).toHaveValue('怕冷')
  await tapBeside()
  await page.clock.fastForward('20:00')
  await tapButton(page, 'A23')
  await expect(remark).toHaveValue('')
  await remark.fill('怕冷')
  await tapBeside()
  await tapButton(page, 'A24')
  await expect(remark).toHaveValue('')

  await remark.fill('靠窗')
  await dialog(page).getByText('901 陈静').click()
  await tapButton(page, /^913/)
  let sent = 0
  page.on('request', (request) => request.url().includes('giveHand') && sent++)
  await expect(dialog(page)).toContainText('913 孙悦')
  await page.clock.runFor(400)
  await button(page, '确定').dblclick()
  await expect(toast(page)).toHaveText('发牌成功')
  await openTag(page, 'A24')
  await expect(fact(page, '接待')).toHaveText('913 孙悦')
  await expect(top(page)).toContainText('备注：靠窗')
  expect(sent).toBe(1)

  await pressBack(page)
  await loseReply(page, '**/giveHand')
  await tapButton(page, 'A25')
  await answer(page, 'A25')
  await expect(toast(page)).toHaveText('发牌成功')
  await expect(handTile(page, 'A25')).toHaveText('A25￥0')
  expect(tag('A23').status).toBe(0)
})

test('a tag that a colleague has issued meanwhile isn’t taken for the own one', async ({
  board,
  someone,
  backend,
}) => {
  const page = await board()
  const colleague = backend.world.staff.find((one) => one.cardNo === '903')!
  const order = { handCodeString: 'A24', remark: '', staffId: colleague.id }
  await page.route(
    '**/giveHand',
    async (route) => {
      await someone('both', 'POST /api/staffApplet/hand/giveHand', order)
      return route.abort()
    },
    { times: 1 },
  )
  await tapButton(page, 'A24')
  await answer(page, 'A24')
  await expect(toast(page)).toContainText('网络异常')
  await answer(page, 'A24')
  await expect(toast(page)).toContainText('已于14:30发出，接待：903')
})

test('a room isn’t chosen any more for a guest whom a colleague has shown to theirs', async ({
  board,
  room,
  someone,
}) => {
  const page = await board()
  await openTag(page, 'B30')
  await tapButton(page, '手牌进房')
  await pick(page, '805')
  const order = { handCodeString: 'B30', roomId: room('801').id }
  await someone('both', 'GET /api/staffApplet/hand/handInRoom', order)
  await answer(page, '选择进房房间')
  await expect(toast(page)).toHaveText('手牌进房失败手牌B30已在房间801')
  await expect(fact(page, '房间')).toHaveText('801')
  await expect(dialog(page)).toHaveCount(0)
})

test('a guest takes a free room and leaves it, and the other phone sees it', async ({ board, desk }) => {
  const [page, other] = [await board(), await desk('both')]
  await open(other, 'pages/quickItem/roomTech/index')
  await other.getByRole('tab', { name: '全部' }).first().click()
  await openTag(page, 'B30')
  await expect(operations(page)).toHaveText(['手牌进房', '新增消费', '结账', '退牌'])
  await tapButton(page, '结账')
  await expect(toast(page)).toHaveText('手牌未消费')

  await tapButton(page, /点击修改备注/)
  await dialog(page).getByRole('textbox').fill('左脚旧伤 & 50% #1')
  await answer(page, '修改备注')
  await expect(toast(page)).toHaveText('备注修改成功！')

  await tapButton(page, '手牌进房')
  await answer(page, '选择进房房间')
  await expect(toast(page)).toHaveText('手牌进房失败请选择房间')
  await pick(page, '805')
  await answer(page, '选择进房房间')
  await expect(tile(other, '805')).toContainText('B30')
  await shows(page, BOARD)

  await openTag(page, 'B30')
  await expect(top(page)).toContainText('备注：左脚旧伤 & 50% #1')
  await expect(fact(page, '房间')).toHaveText('805')
  await tapButton(page, '手牌出房')
  await expect(toast(page)).toHaveText('手牌出房成功')
  await expect(button(page, '退牌')).toBeDisabled()
  await expect(tile(other, '805')).not.toContainText('B30')
})

test('the tag page shows a tag as it is now, whatever the board knew', async ({
  backend,
  board,
  someone,
  room,
  tag,
}) => {
  const page = await board()
  await someone('both', 'GET /api/staffApplet/room/handChangeRoom', {
    handCode: 'A13',
    changeRoomCode: '805',
  })
  await someone('both', 'POST /api/staffApplet/hand/returnHands', {
    handCode: 'B30',
    handCodeList: ['B30'],
    returnReason: '发错牌',
  })
  await openTag(page, 'B30')
  await expect(top(page)).toContainText('状态：空闲')
  await expect(operations(page)).toHaveText(['发牌'])
  await pressBack(page)

  // The group's bill books onto the chosen tag in its own room.
  await openTag(page, 'A11')
  await expect(fact(page, '未结账单')).toHaveText('￥198.00')
  await tapButton(page, '组详情')
  await expect(top(page)).toContainText('未结账单：￥426.00')
  await tapButton(page, '新增消费')
  await answer(page, '选择手牌')
  await expect(toast(page)).toHaveText('请先选择一个手牌!')
  await tapButton(page, 'A13')
  await answer(page, '选择手牌')
  await shows(page, 'pages/newConsumer/index')
  await top(page).getByRole('group', { name: '西湖龙井' }).getByRole('spinbutton').fill('1')
  await tapButton(page, '确认下单')
  await expect(top(page)).toContainText('未结账单：￥494.00')
  expect(backend.world.orders.at(-1)).toMatchObject({ handId: tag('A13').id, roomId: room('805').id })
})

test('a page or a question that lay open takes no tag from its next guest', async ({
  backend,
  board,
  someone,
  tag,
}) => {
  async function nextGuest(remark: string) {
    const back = { handCode: 'B30', handCodeList: ['B30'], returnReason: '发错牌' }
    const staffId = tag('B30').receptionId!
    await someone('both', 'POST /api/staffApplet/hand/returnHands', back)
    backend.time.advance(60_000)
    await someone('both', 'POST /api/staffApplet/hand/giveHand', { handCodeString: 'B30', remark, staffId })
  }
  const page = await board()
  await openTag(page, 'B30')
  await expect(fact(page, '来店时间')).toContainText('14:26')
  await nextGuest('第二位')
  await tapButton(page, '退牌')
  await expect(toast(page)).toHaveText('手牌B30的客人已变化，请重新操作')
  await expect(top(page)).toContainText('备注：第二位')
  await expect(fact(page, '来店时间')).not.toContainText('14:26')

  await tapButton(page, '退牌')
  await expect(dialog(page)).toContainText('退牌理由')
  await nextGuest('第三位')
  await pick(page, '发错牌')
  await expect(top(page)).toContainText('备注：第三位')
  await expect(dialog(page)).toHaveCount(0)

  await tapButton(page, /点击修改备注/)
  await nextGuest('第四位')
  await answer(page, '修改备注')
  await expect(top(page)).toContainText('备注：第四位')
  expect(tag('B30')).toMatchObject({ status: 1, remark: '第四位' })
})

test('nobody is refused twice because the page couldn’t be loaded anew', async ({ board, someone, tag }) => {
  const page = await board()
  await openTag(page, 'A13')
  const move = { handCode: 'A13', changeRoomCode: '805' }
  await someone('both', 'GET /api/staffApplet/room/handChangeRoom', move)
  // Only the look before the sending gets through.
  let isThrough = true
  await page.route('**/pageByGroup', (route) => {
    if (!isThrough) return route.abort()
    isThrough = false
    return route.fallback()
  })
  await tapButton(page, '手牌出房')
  await expect(toast(page)).toHaveText('手牌【A13】已不在房间【811】，请重新操作')
  await expect(top(page)).toContainText('网络异常')
  await page.unroute('**/pageByGroup')
  await tapButton(page, '手牌出房')
  await expect(toast(page)).toHaveText('手牌出房成功')
  expect(tag('A13').roomId).toBeUndefined()
})

test('one of a party leaves alone, though the reply gets lost', async ({ board, tag }) => {
  const page = await board()
  await openTag(page, 'A13')
  await expect(fact(page, '手牌组')).toContainText('A11A12A13')
  await tapButton(page, '退牌')
  await pick(page, '有事不消费了')
  await expect(dialog(page)).toContainText('手牌【A13】有关联组手牌，【A11,A12,A13】是否一并退牌？')
  await loseReply(page, '**/returnHands')
  await tapButton(page, '单手牌退牌')
  await expect(toast(page)).toHaveText('退牌成功！')
  await page.clock.runFor(2000)
  await expect(handTile(page, 'A13')).toHaveText('A13')
  expect(tag('A11').status).toBe(1)
})

test('a refused return says why; a group is asked for at the tap', async ({ board, join, tag }) => {
  const page = await board()
  // Its room waits for a technician.
  await openTag(page, 'A22')
  await tapButton(page, '退牌')
  await pick(page, '发错牌')
  await expect(toast(page)).toContainText('未报钟，不能退牌')
  await pick(page, '发错牌')
  await expect(toast(page)).toHaveText('请选择退牌理由')
  await pressBack(page)
  await expect(dialog(page)).toHaveCount(0)
  await join('A14', 'A15', 'B30')
  await pressBack(page)

  await openTag(page, 'A14')
  await expect(fact(page, '手牌组')).toContainText('B30')
  await join('A14', 'A15', 'B30', 'A02')
  await tapButton(page, '退牌')
  await pick(page, '发错牌')
  await answer(page, '【A02,A14,A15,B30】', '多手牌退牌')
  await expect(toast(page)).toHaveText('退牌成功！')
  expect(['A02', 'A14', 'A15', 'B30'].map((code) => tag(code).status)).toEqual([0, 0, 0, 0])
})

test('who may not settle is told why a tag stays, and is led to no till', async ({ board }) => {
  const page = await board('noTill')
  await openTag(page, 'A06')
  await expect(operations(page)).toHaveText(['手牌出房', '新增消费', '退牌'])
  await tapButton(page, '退牌')
  await pick(page, '发错牌')
  await expect(toast(page)).toHaveText('手牌A06有未结账单，请先结账')
  await page.clock.runFor(2000)
  await shows(page, TAG_PAGE)
  await tapButton(page, '手牌详情')
  await expect(top(page).locator('.page-footer button')).toHaveText(['新增消费'])
})

test('the search page issues and returns, and finds tags of every state', async ({ desk, tag }) => {
  const page = await desk()
  await open(page, SEARCH, { type: 'spfp' })
  await expect(button(page, 'A23')).toBeVisible()
  await expect(button(page, 'A06')).toHaveCount(0)
  await search(page, 'A06')
  await tapButton(page, 'A06')
  await answer(page, '发牌')
  await expect(toast(page)).toContainText('手牌A06已于')
  await button(page, '清除').click()
  await tapButton(page, 'A23')
  await answer(page, '发牌')
  await expect(toast(page)).toHaveText('发牌成功')
  await page.clock.runFor(2000)
  await shows(page, 'pages/studio')

  // A tag that is alone isn't asked about the group of the one before.
  await open(page, SEARCH, { type: 'sptp' })
  await tapButton(page, 'A11')
  await pick(page, '发错牌')
  await expect(dialog(page)).toContainText('是否一并退牌')
  await pressBack(page)
  await tapButton(page, 'A23')
  await expect(dialog(page)).toContainText('手牌号A23')
  await pick(page, '发错牌')
  await expect(toast(page)).toHaveText('退牌成功！')
  await shows(page, 'pages/studio')
  expect([tag('A23').status, tag('A13').status]).toEqual([0, 1])
})

test('a technician puts their service on another tag', async ({ desk, backend, tag }) => {
  const page = await desk('technician')
  const running = backend.world.clocks.find(({ handId }) => handId === tag('A11').id)!
  await open(page, SEARCH, {
    type: 'ghsp',
    clock: { id: running.id, staffId: running.staffId, handCode: 'A11' },
  })
  await tapButton(page, 'A14')
  await expect(toast(page)).toHaveText('手牌A14已在房间804')
  await expect(top(page).getByRole('button', { pressed: true })).toHaveCount(0)
  await expect(button(page, 'A11')).toHaveCount(0)
  await tapButton(page, 'A13')
  await expect(toast(page)).toHaveText('更换手牌成功')
  await page.clock.runFor(2000)
  await shows(page, 'pages/studio')
  expect(running.handId).toBe(tag('A13').id)
})

test('a late guest joins a party, and one leaves it', async ({ desk, room }) => {
  const page = await desk()
  await open(page, 'pages/storeOperations/unitedHand')
  await tapButton(page, `${room('811').name} A11,A12,A13`)
  await tapButton(page, '确定')
  await expect(toast(page)).toHaveText('合并的手牌必须多个！')
  await tapButton(page, 'B30')
  await tapButton(page, '确定')
  await expect(toast(page)).toHaveText('合并手牌成功')
  await top(page).getByRole('tab', { name: '拆分手牌' }).click()
  await tapButton(page, /A12$/)
  await tapButton(page, '确定')
  await expect(top(page).locator('.form-chips > button')).toHaveText([/A11/, /A13/, /B30/])
})

test('room cards stay chosen over a search, and one that is taken meanwhile can be dropped', async ({
  desk,
  backend,
  room,
}) => {
  const page = await desk('all', 13)
  await open(page, 'pages/quickItem/roomTech/index')
  await expect(tile(page, '803')).toBeVisible()
  await open(page, 'pages/bindRoomCard/index', { room: { id: room('803', 13).id, code: '803', status: '1' } })
  await tapButton(page, '绑定房卡')
  await expect(toast(page)).toHaveText('请选择房卡')
  await tapButton(page, 'K001')
  await tapButton(page, 'K003')
  const { code } = backend.world.roomCards.find(({ number }) => number === 'K002')!
  await search(page, code)
  await top(page).getByText('显示房卡内码').click()
  await tapButton(page, `K002 ${code}`)

  room('905', 13).cards.push('K003')
  await tapButton(page, '绑定房卡')
  await expect(toast(page)).toHaveText('房卡K003已绑定房间905')
  await tapButton(page, /^K003/)
  await tapButton(page, '绑定房卡')
  await expect(toast(page)).toHaveText('绑定成功！')
  await expect(tile(page, '803')).toContainText('K803,K001,K002')
  await open(page, 'pages/bindRoomCard/index', { room: { id: room('803', 13).id, code: '803', status: '1' } })
  await expect(top(page).getByRole('switch')).toBeChecked()
})

test('a tag can be chosen after the phone has slept', async ({ board }) => {
  const page = await board()
  await openTag(page, 'A13')
  await tapButton(page, /组详情/)
  await tapButton(page, /新增消费/)
  await expect(dialog(page)).toContainText('A12')
  const look = page.waitForResponse('**/getDetailList')
  await sleep(page, '2026-03-05T14:33:00+08:00')
  await look
  await tap(buttonIn(dialog(page), 'A12'))
  await tap(buttonIn(dialog(page), '确定'))
  await shows(page, 'pages/newConsumer/index')
})
