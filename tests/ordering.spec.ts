import type { Page } from '@playwright/test'
import type { Backend } from '../backend/backend'
import { clockOf } from '../backend/world/derive'
import { expect, gate, knowsItsStore, loseReply, open, replyLost, test, toast, top } from './support/fixtures'
import { button, dialog, shows } from './support/screen'

const ORDER = '**/batchCreate'
const entry = (page: Page, name: string) => top(page).locator('.section-column').getByRole('group', { name })
const chosen = (page: Page, name: string) => dialog(page).getByRole('group', { name })
const footer = (page: Page) => top(page).locator('.page-footer')
const sent = async (page: Page) => (await page.waitForRequest(ORDER)).postDataJSON()
const [PLUS, MINUS] = ['增加', '减少'].map((name) => `button[aria-label="${name}"]`) as [string, string]

/** A room of the hand-tag store, and its first tag. */
function guestIn({ world }: Backend, roomCode: string) {
  const room = world.rooms.find(({ storeId, code }) => storeId === 11 && code === roomCode)!
  const tag = world.handTags.find(({ roomId }) => roomId === room.id)!
  return { roomId: room.id, roomCode, roomName: room.name, handId: tag.id, handCode: tag.code }
}

function atDesk(page: Page, backend: Backend, more = {}) {
  const { roomName: _, ...guest } = guestIn(backend, '804')
  return open(page, 'pages/newConsumer/index', { ...guest, storeModel: 0, ...more })
}

/** 林小雨, who serves in 811. */
function technicianOf(backend: Backend) {
  const { world } = backend
  const { id, name, cardNo } = world.staff.find((one) => one.storeId === 11 && one.cardNo === '08')!
  const running = clockOf(world, id)!
  const tag = world.handTags.find((one) => one.id === running.handId)!
  const clock = {
    ...guestIn(backend, '811'),
    id: running.id,
    clockType: String(running.clockType),
    createTime: backend.time.text(running.createdAt),
    handId: tag.id,
    handCode: tag.code,
  }
  return { staffTemp: { staffId: id, staffName: name, cardNo }, clock, running }
}

test('the desk orders goods and a service, with this phone’s position', async ({
  phone,
  backend,
  someone,
}) => {
  const page = await phone({ as: 'all' })
  await knowsItsStore(page)
  await open(page, 'pages/storeOperations/localSettings')
  await top(page).getByRole('spinbutton').fill('3')
  await button(page, '西区').tap()
  await button(page, '保存').tap()
  await expect(toast(page)).toHaveText('保存成功！')
  await shows(page, 'pages/studio')

  await open(page, 'pages/quickItem/roomTech/index')
  await atDesk(page, backend)
  await expect(button(page, '确认下单')).toBeDisabled()
  await entry(page, '桂花糕').getByRole('spinbutton').fill('3')

  await entry(page, '时令鲜果').getByRole('button').tap()
  await button(page, '确定').tap()
  await expect(toast(page)).toHaveText('数量最少为1')
  await dialog(page).locator(PLUS).tap()
  await page.getByPlaceholder('请输入商品时价').fill('')
  await button(page, '确定').tap()
  await expect(toast(page)).toHaveText('请填写正确的价格,最多保留两位小数')
  await page.getByPlaceholder('请输入商品时价').fill('33.3')
  await button(page, '确定').tap()

  await entry(page, '采耳').getByRole('button').tap()
  await expect(dialog(page).locator(MINUS)).toBeDisabled()
  await button(page, '选好了').tap()
  await expect(toast(page)).toHaveText('技师工号不能为空')
  await page.getByPlaceholder('请输入技师工号').fill('8')
  await button(page, '选好了').tap()
  await expect(toast(page)).toHaveText('该技师未找到')
  await page.getByPlaceholder('请输入技师工号').fill('08')
  await page.getByRole('radio', { name: '点钟' }).tap()
  await button(page, '选好了').tap()
  await expect(footer(page)).toContainText('¥171.70')
  await expect(button(page, /^已选商品/)).toHaveText('3')

  await footer(page).getByRole('checkbox').tap()
  await page.getByPlaceholder('请输入小票备注信息').fill('少冰 & 50% #1')
  const request = sent(page)
  await button(page, '确认下单').dblclick()
  expect(await request).toMatchObject({ remark: '少冰 & 50% #1', localFloorNum: 3, localAreaId: 1152 })
  await expect(toast(page)).toHaveText('新增消费成功')
  await shows(page, 'pages/quickItem/roomTech/index')
  const handCodes = [guestIn(backend, '804').handCode]
  expect(await someone('both', 'POST /api/staffApplet/room/getDetailList', { handCodes })).toMatchObject([
    { itemName: '桂花糕', number: 3, totalMoney: 50.4 },
    { itemName: '时令鲜果', totalMoney: 33.3 },
    { itemName: '采耳', technicianCode: '08', clockType: '1', createName: '陈静' },
  ])

  // The switch and the remark are there for the next order.
  await atDesk(page, backend)
  await button(page, '少冰 & 50% #1').tap()
  await expect(page.getByPlaceholder('请输入小票备注信息')).toHaveValue('少冰 & 50% #1')
})

test('what is chosen is one with the catalogue, and goes only after a question', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  await atDesk(page, backend, { ishandAdd: true })
  const inCatalogue = entry(page, '矿泉水').getByRole('spinbutton')
  await entry(page, '矿泉水').locator(PLUS).tap()
  await entry(page, '经典足疗').getByRole('button').tap()
  await page.getByPlaceholder('请输入技师工号').fill('07')
  await expect(page.getByRole('radiogroup', { name: '安排报钟' })).toHaveCount(0)
  await button(page, '选好了').tap()

  await button(page, /^已选商品/).tap()
  await expect(chosen(page, '经典足疗')).toContainText('(轮)#07')
  // An emptied field is no 0.
  await chosen(page, '矿泉水').getByRole('spinbutton').fill('')
  await chosen(page, '矿泉水').getByRole('spinbutton').fill('2')
  await expect(inCatalogue).toHaveValue('2')
  await chosen(page, '矿泉水').getByRole('spinbutton').fill('0')
  await button(page, '取消').tap()
  await expect(inCatalogue).toHaveValue('1')
  await chosen(page, '矿泉水').locator(MINUS).tap()
  await button(page, '确定').tap()
  await expect(inCatalogue).toHaveValue('0')
  await expect(footer(page)).toContainText('¥198.00')
  await button(page, '清空').tap()
  await expect(dialog(page)).toContainText('还未选择商品哦!')
  await expect(button(page, '确认下单')).toBeDisabled()
})

test('an order survives a failed catalogue, a checkout and a lost reply, and is booked once', async ({
  phone,
  backend,
  someone,
}) => {
  const page = await phone({ as: 'all' })
  await page.route('**/staffAppletCommon/getTreeByType*', (route) => route.abort(), { times: 2 })
  await atDesk(page, backend)
  await entry(page, '西湖龙井').locator(PLUS).tap()
  await button(page, '重新加载').tap()
  await expect(entry(page, '经典足疗')).toBeAttached()

  const handCodeList = guestIn(backend, '804').handCode
  await someone('both', 'GET /api/staffApplet/room/lockHands', { handCodeList })
  await button(page, '确认下单').tap()
  await expect(toast(page)).toHaveText(`手牌${handCodeList}正在结账`)
  await someone('both', 'GET /api/staffApplet/room/unlockHands', { handCodeList })

  // The network goes while the order is under way, so that nothing can be looked up either.
  await page.route(
    ORDER,
    replyLost(() => page.context().setOffline(true)),
    { times: 1 },
  )
  await button(page, '确认下单').tap()
  await expect(toast(page)).toHaveText('网络异常，请检查网络')
  await page.context().setOffline(false)
  await button(page, '确认下单').tap()
  await expect(page.getByRole('alertdialog')).toContainText(`手牌【${handCodeList}】已新增西湖龙井×1`)
  await button(page, '不用了').tap()
  await shows(page, 'pages/studio')
  expect(backend.world.orders.filter(({ roomId }) => roomId === guestIn(backend, '804').roomId)).toHaveLength(
    1,
  )
})

test('a technician orders what stays ticked in the cart', async ({ phone, backend }) => {
  const page = await phone({ as: 'technician' })
  await knowsItsStore(page)
  const { clock } = technicianOf(backend)
  await open(page, 'pages/work/shopping', { clock })
  await button(page, '确认下单').tap()
  await expect(toast(page)).toHaveText('未选择任何商品')
  // The second tap comes while the marker flies.
  await entry(page, '矿泉水')
    .getByRole('button')
    .evaluate((plus: HTMLElement) => (plus.click(), plus.click()))
  await button(page, '小食').tap()
  await expect(entry(page, '矿泉水')).toBeHidden()
  await entry(page, '当日炖汤').getByRole('button').tap()
  await dialog(page).getByPlaceholder('0').fill('0.00')
  await button(page, '确定').tap()
  await expect(toast(page)).toHaveText('请填写正确的价格,最多保留两位小数')
  await dialog(page).getByPlaceholder('0').fill('45')
  await button(page, '确定').tap()
  await button(page, '采耳组').tap()
  await entry(page, '修脚').getByRole('button').tap()
  await page.getByPlaceholder('请输入技师工号').fill('08')
  await button(page, '确定').tap()

  await button(page, '确认下单').tap()
  await expect(footer(page)).toContainText('￥151.00共3件商品')
  await top(page).getByRole('checkbox', { name: '当日炖汤' }).tap()
  await top(page).getByRole('group', { name: '矿泉水' }).locator(PLUS).tap()
  await expect(footer(page)).toContainText('￥114.00共3件商品')
  await button(page, '立即下单').dblclick()
  await expect(toast(page)).toHaveText('下单成功!')
  await shows(page, 'pages/studio')
  expect(backend.world.orders.filter(({ handId }) => handId === clock.handId)).toMatchObject([
    { price: 8, number: 2 },
    { price: 98, number: 1 },
  ])
})

test('a technician who leaves the cart while it orders can’t order the same again', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'technician' })
  await knowsItsStore(page)
  const { clock } = technicianOf(backend)
  await open(page, 'pages/work/shopping', { clock })
  await entry(page, '矿泉水').getByRole('button').tap()
  await button(page, /^购物车/).tap()
  const { release, released } = gate()
  await page.route(ORDER, (route) => released.then(() => route.continue()))
  const request = sent(page)
  await button(page, '立即下单').tap()
  await request
  await button(page, '返回').tap()
  await expect(button(page, /^购物车/)).toHaveText('1')
  release()
  await expect(button(page, /^购物车/)).toHaveText('0')
})

test('a technician arranges a clock: the tag goes with its room', async ({ phone, backend, someone }) => {
  const page = await phone({ as: 'technician' })
  await knowsItsStore(page)
  const { staffTemp, running } = technicianOf(backend)
  await open(page, 'pages/work/setReportClock', { staffTemp })
  const row = (label: string) => top(page).getByRole('button', { name: label })
  async function submit(answer: string) {
    await button(page, '确 定').tap()
    await expect(toast(page)).toHaveText(answer)
  }
  async function pickRoom(code: string) {
    await row('选择房间').tap()
    await shows(page, 'pages/searchHouse/index')
    await row(code).tap()
  }
  async function pickTag(roomCode: string) {
    await row('选择手牌').tap()
    await button(page, guestIn(backend, roomCode).handCode).tap()
    await button(page, '确定').tap()
  }

  await submit('请选择房间')
  await pickRoom('812')
  await pickTag('812')
  await pickRoom('804')
  await submit('请选择手牌')
  await pickTag('804')
  await submit('请选择项目')
  await button(page, '草本足疗 ￥258').tap()
  await page.getByRole('radio', { name: '点' }).tap()
  await row('销售工号').tap()
  await row('901 陈静').tap()
  await submit('安排报钟失败，技师08正在上钟或已被预约')

  await someone('all', 'POST /api/staffApplet/room/downClock', { companeId: running.id, appletType: 0 })
  await loseReply(page, ORDER)
  await button(page, '确 定').tap()
  await expect(page.getByRole('alertdialog')).toContainText('已新增草本足疗（技师08）')
  await button(page, '不用了').tap()
  await shows(page, 'pages/studio')
  const { roomId, handId } = guestIn(backend, '804')
  const saleId = backend.world.staff.find(({ cardNo }) => cardNo === '901')!.id
  expect(clockOf(backend.world, staffTemp.staffId)).toMatchObject({
    roomId,
    handId,
    saleId,
    clockType: 1,
    price: 258,
  })
})
