import type { Page } from '@playwright/test'
import type { Backend } from '../backend/backend'
import { expect, gate, loseReply, open, test, toast, top } from './support/fixtures'
import { answer, buttonIn, pressBack, question, radio, shows, sleep, tap, tapButton } from './support/screen'

/* At 14:30, 05 is held for 王女士 (14:50). 08 serves somebody, and is booked by 李先生 (16:00) and by 许女士 (tomorrow). */

const MINUTE = 60_000
const REGISTER = 'pages/storeOperations/register'
const DESK_LIST = 'pages/storeOperations/appointmentInfo'
const OWN_LIST = 'pages/quickItem/myReservation/reservation'

const row = (page: Page, label: string) => top(page).locator('.list-row').filter({ hasText: label })
const card = (page: Page, text: string) => top(page).locator('.list-view > .card').filter({ hasText: text })
const counter = (page: Page, name: string) => top(page).getByRole('group', { name })
const send = (page: Page) => buttonIn(top(page), '确 定')
const expectRoute = (page: Page, route: string) => shows(page, route)

const inStore = <T extends { storeId: number }>(list: T[]) => list.filter(({ storeId }) => storeId === 11)
const roomOf = ({ world }: Backend, code: string) => inStore(world.rooms).find((one) => one.code === code)!
const staffOf = ({ world }: Backend, no: string) => inStore(world.staff).find((one) => one.cardNo === no)!
const bookingsOf = ({ world }: Backend, guest: string) =>
  inStore(world.reservations).filter((one) => one.guest === guest)

function formFor(page: Page, backend: Backend, cardNo: string) {
  const { id, name } = staffOf(backend, cardNo)
  return open(page, REGISTER, { type: 1, id, name, cardNo })
}

async function chooseTime(page: Page, label: string, ...taps: (string | RegExp)[]) {
  await row(page, label).tap()
  for (const name of taps) await radio(page, name).tap()
  await buttonIn(top(page), '确定').tap()
  await expect(page.getByRole('dialog', { name: '选择时间' })).toBeHidden()
}

test('the desk books a technician, who hears of it and has it on her card and in her list', async ({
  phone,
  backend,
}) => {
  const guest = '王&#%"<b>'
  const [page, hers] = [await phone({ as: 'all' }), await phone({ as: 'technician' })]
  await open(page, DESK_LIST)
  await buttonIn(top(page), '预约登记').tap()
  await row(page, '预约项目').tap()
  await expect(toast(page)).toHaveText('请先选择预约技师！')
  await send(page).tap()
  await expect(toast(page)).toHaveText('请选择预约技师')

  await row(page, '预约技师').tap()
  await buttonIn(top(page), '07 林娜').tap()
  await row(page, '预约项目').tap()
  await expect(buttonIn(top(page), '精油SPA ￥398')).toBeVisible()
  await expect(top(page).getByText('热石SPA')).toBeHidden()
  await buttonIn(top(page), '草本足疗 ￥258').tap()
  await row(page, '预约技师').tap()
  await buttonIn(top(page), '08 林小雨').tap()
  await top(page).getByLabel('联系人').fill(guest)
  await top(page).getByLabel('联系方式').fill('05718800001')
  await chooseTime(page, '预计抵达时间', '17:30')
  await send(page).dblclick()

  await expect(toast(page)).toHaveText('提交成功')
  await expectRoute(page, DESK_LIST)
  await expect(card(page, guest)).toContainText(
    /08.*草本足疗 ￥258\/80分钟.*电话：05718800001.*销售：901.*提前30分钟,保留20分钟\s*17:30/,
  )
  expect(bookingsOf(backend, guest)).toHaveLength(1)
  await expect(hers.locator('.notice-area')).toContainText(`${guest}预约03-05 17:30到店，项目：草本足疗`)
  await open(hers, OWN_LIST)
  await expect(card(hers, guest)).toContainText('05718800001')
  await pressBack(hers)
  await expect(top(hers).getByText('我的预约(3)')).toBeVisible()
})

test('nothing is sent without the staff list, and a booking whose reply got lost is made once', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  await page.route('**/staffAppletCommon/getList', (route) => route.abort())
  await formFor(page, backend, '13')
  await top(page).getByLabel('联系人').fill('赵先生')
  await send(page).tap()
  await expect(toast(page)).toContainText('获取员工列表失败')
  await page.unrouteAll()

  await loseReply(page, '**/reservation/create')
  await page.route('**/reservation/page', (route) => route.abort(), { times: 2 })
  await send(page).tap()
  await expect(toast(page)).toHaveText('提交失败：网络异常，请检查网络')
  // Another time wouldn't be refused by the backend.
  await chooseTime(page, '预计抵达时间', /明天/)
  await send(page).tap()
  await expect(page.getByRole('alertdialog')).toContainText('已预约技师【13】，03-05 14:40抵达')
  await buttonIn(page, '知道了').tap()
  await expect(toast(page)).toHaveText('本次内容未提交')
  await expectRoute(page, 'pages/storeOperations/register')
  expect(bookingsOf(backend, '赵先生')).toHaveLength(1)
})

test('the time sheet takes what it marks', async ({ phone, backend }) => {
  const page = await phone({ as: 'all' })
  await formFor(page, backend, '13')
  const arrival = row(page, '预计抵达时间')
  await arrival.tap()
  await expect(radio(page, '14:40')).toBeChecked()
  await expect(radio(page, '14:40')).toBeInViewport()
  await expect(radio(page, '14:30')).toBeDisabled()
  await radio(page, /明天/).tap()
  await radio(page, '09:00').tap()
  await buttonIn(top(page), '关闭').tap()
  await expect(arrival).toContainText('2026-03-05 14:40:00')

  await arrival.tap()
  await expect(radio(page, /明天/)).toBeChecked()
  await expect(radio(page, '09:00')).toBeChecked()
  await radio(page, /今天/).tap()
  await expect(radio(page, '14:40')).toBeChecked()
  await top(page).getByRole('tab', { name: '18:00-23:50' }).tap()
  await radio(page, '23:50').tap()
  await buttonIn(top(page), '确定').tap()
  await expect(arrival).toContainText('2026-03-05 23:50:00')
})

test.describe('on New Year’s Eve', () => {
  test.use({ now: '2026-12-31T23:50:00+08:00' })

  test('a form that stands over midnight offers the new days, and no time that has passed', async ({
    phone,
    backend,
  }) => {
    const page = await phone({ as: 'all' })
    await formFor(page, backend, '13')
    const arrival = row(page, '预计抵达时间')
    await expect(arrival).toContainText('2027-01-01 00:00:00')
    await page.clock.fastForward(15 * MINUTE)
    await expect(arrival).toContainText('2027-01-01 00:10:00')
    await chooseTime(page, '预计抵达时间', /明天\s*01-02/, '00:00')
    await expect(arrival).toContainText('2027-01-02 00:00:00')
  })
})

test('a room is held, and its hold can be changed only once it is known', async ({ phone, backend }) => {
  const page = await phone({ as: 'both' })
  const free = roomOf(backend, '805')
  await open(page, REGISTER, { type: 2, id: free.id, name: free.code })
  await expect(row(page, '接待')).toContainText('903 赵云')
  await row(page, '接待').tap()
  await buttonIn(top(page), '902 周明').tap()
  await chooseTime(page, '预定到', '15:00')
  await loseReply(page, '**/reservationRoom/create')
  await send(page).tap()
  await expect(toast(page)).toHaveText('预定房间成功')
  await expectRoute(page, 'pages/studio')
  expect(free.booking).toEqual({
    endTime: Date.parse('2026-03-05T15:00+08:00'),
    saleId: staffOf(backend, '902').id,
  })

  const held = roomOf(backend, '808')
  const hold = Object.assign(held.booking!, { endTime: Date.parse('2026-03-05T15:55+08:00') })
  await page.route('**/room/getRoomInfo', (route) => route.abort(), { times: 2 })
  await open(page, REGISTER, { type: 3, id: held.id, name: held.code })
  await expect(toast(page)).toHaveText('获取房间详情失败：网络异常，请检查网络')
  await expect(send(page)).toBeDisabled()
  await buttonIn(top(page), '重新加载').tap()
  await row(page, '预定到').tap()
  await expect(radio(page, '16:00')).toBeInViewport()
  await expect(top(page).getByRole('radio', { name: /:/, checked: true })).toHaveCount(0)
  await buttonIn(top(page), '确定').tap()
  await send(page).tap()
  await expect(toast(page)).toHaveText('修改订房成功')
  expect(held.booking).not.toBe(hold)
  expect(held.booking).toEqual(hold)
})

test('a technician takes a booking in sheets', async ({ phone, backend }) => {
  backend.world.storeOf(11).booking = { beforeMinutes: 0, keepMinutes: 15 }
  const page = await phone({ as: 'technician' })
  await open(page, 'pages/work/preregistration')
  await expect(row(page, '预约技师')).toContainText('08 林小雨')
  const [lead, keep] = [counter(page, '提前时间'), counter(page, '保留时间')]
  await expect(keep.getByRole('spinbutton')).toHaveValue('15')
  await expect(lead.getByRole('spinbutton')).toHaveValue('0')
  await keep.getByRole('button').first().tap()
  await expect(keep.getByRole('spinbutton')).toHaveValue('5')
  await expect(keep.getByRole('button').first()).toBeDisabled()

  const item = '经典足疗 ¥198元/60分钟'
  await row(page, '预约项目').tap()
  await buttonIn(page, item).tap()
  await expect(row(page, '预约项目')).toContainText(item)
  await expect(buttonIn(page, item)).toBeHidden()
  await row(page, '预约项目').tap()
  await expect(buttonIn(page, item)).toHaveAttribute('aria-pressed', 'true')
  await buttonIn(page, '关闭').tap()
  await expect(row(page, '预约项目')).toContainText('请选择')
  await expect(buttonIn(page, item)).toBeHidden()
  await row(page, '销售人员').tap()
  await buttonIn(page, '901 陈静').tap()
  await top(page).getByLabel('联系人').fill('周姐')

  await chooseTime(page, '预计抵达时间', '15:30')
  await send(page).tap()
  await expect(toast(page)).toHaveText('提交失败\n技师08在03-05 16:00已有预约')
  await chooseTime(page, '预计抵达时间', '17:30')
  const clip = page.waitForRequest('**/audio12.mp3')
  await send(page).tap()
  await clip
  await expectRoute(page, 'pages/studio')
  expect(bookingsOf(backend, '周姐')).toMatchObject([
    { itemId: undefined, beforeMinutes: 0, keepMinutes: 5, saleId: staffOf(backend, '901').id },
  ])
})

test('the desk finds, extends and cancels its own bookings, and only reads the others', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, DESK_LIST)
  await expect(card(page, '客户')).toHaveCount(3)
  await card(page, '王女士').tap()
  await buttonIn(page, '预约延时').tap()
  const sheet = page.getByRole('dialog', { name: '延时预约' })
  await sheet.getByRole('spinbutton').fill('600')
  await expect(sheet).toContainText('保留到00:50')
  await buttonIn(sheet, '延时预约').tap()
  await expect(card(page, '王女士')).toContainText('保留600分钟')

  await card(page, '李先生').tap()
  await buttonIn(page, '取消预约').tap()
  await buttonIn(page, '确定').tap()
  await expect(toast(page)).toHaveText('取消成功')
  await expect(card(page, '李先生')).toBeHidden()

  await top(page).getByRole('switch').tap()
  await expect(card(page, '刘姐')).toContainText('电话：-')
  await expect(card(page, '刘姐')).not.toContainText('预约：')
  await expect(card(page, '张先生')).toBeDisabled()
  await top(page).getByPlaceholder('请输入姓名或手机号查询').fill('1357')
  await page.keyboard.press('Enter')
  await expect(card(page, '客户')).toHaveText([/1516.*张先生/])

  // Others' bookings never stand under the switch that makes them tappable.
  await page.route('**/reservation/page', (route) => route.abort())
  await top(page).getByRole('switch').tap()
  await expect(toast(page)).toHaveText('获取预约列表失败：网络异常，请检查网络')
  await expect(card(page, '张先生')).toBeHidden()
})

test('an early guest is received once technician and room are free', async ({ phone, someone, backend }) => {
  const [page, other] = [await phone({ as: 'all' }), await phone({ as: 'both' })]
  await open(other, 'pages/quickItem/roomTech/index')
  await open(page, DESK_LIST)
  await card(page, '李先生').tap()
  await buttonIn(page, '预约入客').tap()
  await expectRoute(page, 'pages/storeOperations/preShow')
  const receive = () => buttonIn(top(page), '预约入客').tap()
  await expect(radio(page, '经典足疗 ¥198/60分钟')).toBeChecked()
  await receive()
  await expect(toast(page)).toHaveText('请先选择一个房间')
  await radio(page, /^805/).tap()
  const reread = page.waitForResponse('**/getRoomList')
  await receive()
  await expect(toast(page)).toHaveText('技师08正在上钟')
  await reread

  await buttonIn(top(page), '08 林小雨').tap()
  await receive()
  await expect(toast(page)).toHaveText('请至少选择一个技师')
  await buttonIn(top(page), '13 周磊').tap()
  const taken = { roomId: roomOf(backend, '805').id, roomCode: '805' }
  await someone('both', 'POST /api/staffApplet/room/openRoom', taken as never)
  await receive()
  await expect(toast(page)).toHaveText('房间【805】的客人已变化，请重新操作')
  await expect(radio(page, /^805/)).toBeHidden()
  await receive()
  await expect(toast(page)).toHaveText('请先选择一个房间')

  await radio(page, /^802/).tap()
  await loseReply(page, '**/reservation/customerIn')
  await receive()
  await expect(toast(page)).toHaveText('操作成功')
  await expect(card(page, '客户')).toHaveText([/王女士/, /许女士/])
  await expect(top(other).locator('.room-tile').filter({ hasText: '802' })).toContainText(/未.*13/)
})

test('a technician cancels, extends and receives her bookings', async ({ phone, backend }) => {
  const page = await phone({ as: 'technician' })
  await open(page, OWN_LIST)

  // Leaving the question before its reply would look like a cancel.
  const reply = gate()
  await page.route('**/cancelReservation', (route) => reply.released.then(() => route.continue()))
  await buttonIn(card(page, '许女士'), '取消').tap()
  await buttonIn(top(page), '确定').tap()
  await buttonIn(top(page), '取消').tap()
  await expectRoute(page, 'pages/quickItem/myReservation/cancelReservation')
  reply.release()
  await expectRoute(page, OWN_LIST)
  await expect(card(page, '客户')).toHaveText([/李先生/])

  await buttonIn(card(page, '李先生'), '延时').tap()
  await counter(page, '保留时间').getByRole('button').last().tap()
  await expect(top(page)).toContainText('保留到16:30')
  await buttonIn(top(page), '延时预约').tap()
  await expect(card(page, '李先生')).toContainText('保留30分钟')

  // She stays a marked tile though the staff list lacks her.
  await page.route('**/staffAppletCommon/getList', async (route) => {
    const json = await (await route.fetch()).json()
    json.data = json.data.filter(({ cardNo }: { cardNo: string }) => cardNo !== '08')
    await route.fulfill({ json })
  })
  await buttonIn(card(page, '李先生'), '预约入客').tap()
  await expect(buttonIn(top(page), '08 林小雨')).toHaveAttribute('aria-pressed', 'true')
  await buttonIn(top(page), '08 林小雨').tap()
  await buttonIn(top(page), '13 周磊').tap()
  await radio(page, '精油SPA¥398/90分钟').tap()
  await radio(page, /^802/).tap()
  await buttonIn(top(page), '14 刘琳').tap()
  await expect(radio(page, /经典足疗/)).not.toBeChecked()
  await buttonIn(top(page), '确定').tap()
  await expect(toast(page)).toHaveText('请先选择一个项目')
  await radio(page, /中式推拿/).tap()
  await buttonIn(top(page), '确定').tap()
  await expectRoute(page, OWN_LIST)
  await expect(top(page).getByText('暂无数据')).toBeVisible()
  const clocks = backend.world.clocks.filter(({ roomId }) => roomId === roomOf(backend, '802').id)
  expect(clocks.map(({ price }) => price)).toEqual([228, 228])
})

test('a list that has gone stale tells why its guests can’t be received', async ({ phone, backend }) => {
  const desk = await phone({ as: 'all' })
  await open(desk, DESK_LIST)
  await expect(card(desk, '客户')).toHaveCount(3)
  bookingsOf(backend, '许女士')[0]!.status = 2
  bookingsOf(backend, '李先生')[0]!.status = 1
  // Every return would bring the new list.
  await desk.route('**/reservation/page', (route) => route.abort())
  for (const [guest, reason] of [
    ['许女士', '该预约已取消'],
    ['李先生', '该预约已入客'],
  ] as const) {
    await card(desk, guest).tap()
    await buttonIn(desk, '预约入客').tap()
    await radio(desk, /^805/).tap()
    await buttonIn(top(desk), '预约入客').tap()
    await expect(toast(desk)).toHaveText(reason)
    await pressBack(desk)
  }
})

test('only its own list tells whether a booking is cancelled, and one that others have ended leaves the page', async ({
  desk,
  backend,
}) => {
  const page = await desk()
  // The list of all has more pages than the first.
  await page.route('**/reservation/page', async (route) => {
    if (route.request().postDataJSON().pageSelf) return route.fallback()
    const json = await (await route.fetch()).json()
    const { list } = json.data
    if (!route.request().postDataJSON().nameOrPhone) json.data.list = list.slice(0, 1)
    return route.fulfill({ json })
  })
  await open(page, DESK_LIST)
  async function cancel(guest: string) {
    await card(page, guest).tap()
    await expect(page.getByRole('dialog', { name: '操作' })).toContainText(guest)
    await tapButton(page, '取消预约')
    await expect(question(page, '是否确定取消预约')).toContainText(guest)
    await answer(page, '是否确定取消预约')
  }
  await page.route('**/cancelReservation', (route) => route.abort(), { times: 1 })
  await cancel('许女士')
  await expect(toast(page)).toHaveText('取消失败：网络异常，请检查网络')
  await loseReply(page, '**/cancelReservation')
  await cancel('许女士')
  await expect(toast(page)).toHaveText('取消成功')
  await expect(card(page, '许女士')).toBeHidden()

  bookingsOf(backend, '李先生')[0]!.status = 2
  await cancel('李先生')
  await expect(toast(page)).toHaveText('该预约已取消')
  await expect(card(page, '李先生')).toBeHidden()
})

test('what is open for a booking closes when a colleague has decided about it', async ({
  desk,
  phone,
  backend,
}) => {
  const [page, hers] = [await desk(), await phone({ as: 'technician' })]
  await open(page, DESK_LIST)
  const booking = bookingsOf(backend, '李先生')[0]!
  const end = (status: number) => (booking.status = status)

  const sheet = page.getByRole('dialog', { name: '延时预约' })
  const extend = async (meanwhile: () => void) => {
    await tap(card(page, '李先生'))
    await tapButton(page, '预约延时')
    await tap(sheet.getByRole('button', { name: '增加' }))
    meanwhile()
    await tap(buttonIn(sheet, '延时预约'))
  }
  await extend(() => (booking.keepMinutes = 50))
  await answer(page, '保留时间已被改为50分钟', '取消')
  await expect(sheet).toBeHidden()
  await expect(card(page, '李先生')).toContainText('保留50分钟')
  await extend(() => end(2))
  await expect(toast(page)).toHaveText('该预约已取消')
  await expect(sheet).toBeHidden()
  await expect(card(page, '李先生')).toBeHidden()

  for (const [operation, submit] of [
    ['取消', '确定'],
    ['延时', '延时预约'],
    ['预约入客', '确定'],
  ] as const) {
    end(0)
    await open(hers, OWN_LIST)
    await tap(buttonIn(card(hers, '李先生'), operation))
    if (operation === '预约入客') await tap(radio(hers, /^805/))
    end(2)
    await tapButton(hers, submit)
    await expect(toast(hers)).toContainText('该预约已取消')
    await expectRoute(hers, OWN_LIST)
    await expect(card(hers, '李先生')).toBeHidden()
  }
})

test('a booking waits for the store’s own times', async ({ desk, backend }) => {
  const page = await desk()
  const config = '**/getReservationConfig'
  await page.route(config, (route) => route.abort(), { times: 4 })
  await formFor(page, backend, '13')
  await expect(toast(page)).toHaveText('获取房间详情失败：网络异常，请检查网络')
  await top(page).getByLabel('联系人').fill('赵先生')
  await tap(send(page))
  await expect(counter(page, '提前时间').getByRole('spinbutton')).toHaveValue('0')
  expect(bookingsOf(backend, '赵先生')).toEqual([])
  await tap(send(page))
  await expect(toast(page)).toHaveText('提交成功')
  expect(bookingsOf(backend, '赵先生')).toMatchObject([{ beforeMinutes: 30, keepMinutes: 20 }])
})

test('after a night, yesterday’s guests aren’t expected any more', async ({ phone, backend }) => {
  const page = await phone({ as: 'technician' })
  await open(page, OWN_LIST)
  await expect(card(page, '李先生')).toBeVisible()
  backend.time.set('2026-03-06T09:00:00+08:00')
  await sleep(page, '2026-03-06T09:00:00+08:00')
  await expect(card(page, '李先生')).toBeHidden()
  await expect(card(page, '许女士')).toBeVisible()
})
