import type { Page } from '@playwright/test'
import { act } from '../backend/api'
import type { Backend } from '../backend/backend'
import { MINUTE } from '../backend/core/time'
import { clockOf } from '../backend/world/derive'
import {
  expect,
  gate,
  holdAfter,
  listening,
  loseReply,
  open,
  people,
  replyLost,
  test as base,
  toast,
  top,
  wishFor,
} from './support/fixtures'
import { answer, button, pressBack, reloadApp, shows, tapButton as tap } from './support/screen'

const ROOM = '/api/staffApplet/room'

const test = base.extend<{ her: ReturnType<typeof technicianOf> }>({
  her: async ({ backend }, use) => use(technicianOf(backend)),
})

/** 林小雨, who serves in 811 and is booked for later, and what the front desk does with her. */
function technicianOf(backend: Backend) {
  const { world } = backend
  const staff = world.staff.find(({ phone }) => phone === people.technician.phone)!
  const staffId = staff.id
  const clock = () => clockOf(world, staffId)
  return {
    staff,
    clock,
    running: () => world.clocks.filter((one) => one.staffId === staffId && !one.endedAt),
    bookings: () => world.reservations.filter(({ staffIds }) => staffIds.includes(staffId)),
    end: () =>
      act(backend, people.all.phone, `POST ${ROOM}/downClock`, { companeId: clock()!.id, appletType: 0 }),
    takeBack: () => act(backend, people.all.phone, `POST ${ROOM}/guestBackClock`, { staffId, rollType: 0 }),
    sendTo(code: string) {
      const home = world.rooms.find((room) => room.code === code)!
      return act(backend, people.all.phone, `POST ${ROOM}/dispatchTechnician`, wishFor(backend, home, '08'))
    },
  }
}

const state = (page: Page) => page.locator('.clock-operation-card .state-tile')
const information = (page: Page) => page.locator('.clock-information-card')
const clip = (page: Page, number: number) => page.waitForRequest(`**/mp3/audio${number}.mp3`)

async function choose(page: Page, name: string | RegExp) {
  await page.clock.runFor(400)
  await top(page).getByRole('radio', { name }).tap()
}
const marked = (page: Page) => top(page).getByRole('radio', { checked: true })

test('a clock is added once, given back once, and ends in a suspension that outlasts a restart', async ({
  desk,
  her,
  someone,
  backend,
}) => {
  const page = await desk('technician')
  await expect(state(page)).toContainText(/上钟剩余时间\s*00:3[67]:\d\d\s*轮钟\s*下钟/)
  await tap(page, '加钟')
  await expect(marked(page)).toHaveText('X01经典足疗')
  await tap(page, '确定')
  await answer(page, '技师有预约，15:30起不能加钟')
  await shows(page, 'pages/studio')

  await someone('all', 'POST /api/staffApplet/reservation/cancelReservation', { id: her.bookings()[0]!.id })
  await tap(page, '加钟')
  await expect(marked(page)).toBeVisible()
  await page.clock.runFor(400)
  const added = clip(page, 2)
  await button(page, '确定').dblclick()
  await added
  await expect(information(page)).toContainText(/加钟.*上钟时间：03-05 14:07.*预计下钟：03-05 15:37/)
  expect(her.running()).toHaveLength(2)

  // Neither the reply nor the look for its trace gets through.
  await tap(page, '退钟')
  await page.route(
    '**/guestBackClock',
    replyLost(() => page.route('**/getStaffInfo', (look) => look.abort(), { times: 2 })),
  )
  await tap(page, '确定')
  await expect(toast(page)).toHaveText('客人退钟失败')
  await expect(state(page)).toContainText('轮钟')
  await tap(page, '确定')
  await answer(page, '【811】房间已没有技师【08】的【经典足疗】加钟', '知道了')
  expect(her.running()).toHaveLength(1)

  // The question has faded and is still open, but takes no taps.
  await shows(page, 'pages/studio')
  await tap(page, '更多')
  await tap(page, '下钟停牌')
  const ended = clip(page, 3)
  await tap(page, '确定')
  await ended
  await expect(state(page)).toContainText('停牌时间')
  await expect(information(page)).toBeHidden()
  await expect(page.getByRole('dialog', { name: '操作' })).toBeHidden()

  backend.time.advance(10 * MINUTE)
  await page.clock.setSystemTime(backend.time.now() + 1000)
  await reloadApp(page)
  await expect(state(page).getByRole('timer')).toHaveText(/^00:10:\d\d$/)
  await tap(page, '取消停牌')
  await tap(page, '确定')
  await expect(state(page)).toHaveText('空闲')
})

test('a question that has faded lets the next tap through, and else closes after two seconds', async ({
  desk,
}) => {
  const page = await desk('technician')
  const question = page.locator('[data-route="pages/work/customPage2"]')
  await expect(button(page, '下钟')).toBeVisible()
  await page.clock.pauseAt((await page.evaluate(() => Date.now())) + 10_000)
  for (const goesOn of [false, true]) {
    await tap(page, '下钟')
    await tap(page, '取消')
    await page.clock.runFor(1500)
    await expect(question).toBeAttached()
    if (goesOn) await button(page, '换项目').tap()
    else await page.clock.runFor(500)
    await expect(question).not.toBeAttached()
  }
  await shows(page, 'pages/work/replacePro')
})

test('the cards follow a dispatch, and an old question gives back no other clock', async ({
  desk,
  her,
  backend,
  room,
}) => {
  await her.end()
  const page = await desk('technician')
  await expect(state(page)).toHaveText('空闲')
  const counts = page.locator('.clock-count-card')
  await expect(counts).toContainText('足疗组 排第22位')
  await page.route('**/getStaffCompaneSort*', (route) => route.abort(), { times: 2 })
  await reloadApp(page)
  await counts.getByRole('button', { name: '重新加载' }).click()
  await expect(counts).toContainText('足疗组 排第22位')
  await listening(page, backend, 'technician')

  // Nothing waits for the layout.
  await page.route('**/getHomepageStaffConfig', () => {})
  const spoken = clip(page, 8)
  await her.sendTo('804')
  await spoken
  await expect(state(page)).toContainText(/未报时间\s*00:00:\d\d\s*点钟/)
  await expect(information(page)).toContainText('项目：经典足疗点钟 房间【804】')
  await page.getByRole('button', { name: /我知道了/ }).tap()

  await tap(page, '退钟')
  await expect(top(page)).toContainText('房间：804')
  await her.takeBack()
  await her.sendTo('911')
  await tap(page, '确定')
  await expect(toast(page)).toHaveText('技师的钟已变化，请重新选择操作')
  await expect(information(page)).toContainText('房间【911】')
  expect(her.clock()!.roomId).toBe(room('911').id)
})

test('before the report she changes rooms alone and orders nothing; the report takes a guest whom nobody serves', async ({
  desk,
  her,
  someone,
  room,
}) => {
  await her.end()
  await her.sendTo('911')
  const [page, boards] = await Promise.all([desk('technician'), desk('all')])
  await tap(boards, '房态技师')
  const tile = (code: string) => top(boards).locator(`.room-tile[data-press="${room(code).id}"]`)
  for (const code of ['812', '911']) {
    await tap(page, '换房')
    await expect(marked(page)).toBeVisible()
    await choose(page, new RegExp(`^${code} `))
    await tap(page, '提交')
    await answer(page, `房间【${code}】不是空闲房，可能已有客人或已被预定。\n是否仍要换入？`)
    await expect(toast(page)).toHaveText('手牌换房成功')
    await expect(information(page)).toContainText(`房间【${code}】`)
    await expect(tile(code)).toContainText('未 08')
  }

  await tap(page, '消费')
  await shows(page, 'pages/work/shopping')
  await page.clock.runFor(400)
  await top(page).getByRole('button', { name: '增加' }).first().tap()
  await expect(toast(page)).toHaveText('请先选择一个手牌')
  await expect(toast(page)).toBeHidden()
  await tap(page, '足疗组')
  await page.clock.runFor(400)
  await top(page).getByRole('button', { name: '选技师' }).first().tap()
  await expect(toast(page)).toHaveText('请先选择一个手牌')
  await pressBack(page)

  await page.route('**/getCurrentAndFreeHand', (route) => route.abort(), { times: 2 })
  await tap(page, '报钟')
  await expect(button(page, '重新加载')).toBeVisible()
  await tap(page, '确定')
  await expect(toast(page)).toHaveText('请先选择一个手牌!')
  await tap(page, '重新加载')
  await expect(marked(page)).toHaveText('A09')
  await top(boards).getByRole('tab', { name: '技师' }).tap()
  const hers = top(boards).locator('.tech-tile', { has: boards.locator('b', { hasText: '08' }) })
  await expect(hers).toContainText('未报')
  const reported = clip(page, 1)
  await tap(page, '确定')
  await reported
  await expect(information(page)).toContainText('经典足疗￥198/60分钟点钟 房间【911】手牌【A09】')
  const { staffListPOList } = await someone('all', `POST ${ROOM}/getRoomInfo`, { roomId: room('911').id })
  expect(staffListPOList.map(({ cardNo, handCode }) => `${cardNo} ${handCode}`)).toEqual(['10 A08', '08 A09'])
  await expect(hers).toContainText(/剩\d+′房：911/)
  await top(boards).getByRole('tab').first().tap()
  await expect(tile('911')).toContainText(/￥456.*技 10,08/)
  await expect(tile('812')).not.toContainText('未 08')
})

/** From this request on, the phone doesn't hear of her clock until the returned function is called. */
const unheardSince = (page: Page, address: string) => holdAfter(page, address, '**/getStaffInfo')

/** She reports the clock to which she was just sent. Her phone doesn't hear of it until `heard` is called. */
async function reportUnheard(
  desk: (as: 'technician') => Promise<Page>,
  her: ReturnType<typeof technicianOf>,
) {
  await her.end()
  await her.sendTo('911')
  const page = await desk('technician')
  await tap(page, '报钟')
  await expect(marked(page)).toHaveText('A09')
  const heard = await unheardSince(page, '**/upClock')
  const reported = clip(page, 1)
  await tap(page, '确定')
  await reported
  return { page, heard }
}

for (const what of ['消费', '呼叫'] as const)
  test(`${what} works right after the report, before the phone knows of the clock’s tag`, async ({
    desk,
    her,
    backend,
  }) => {
    const { page, heard } = await reportUnheard(desk, her)
    await tap(page, what)
    const add = top(page).getByRole('button', { name: '增加' }).first()
    await add.waitFor()
    await page.clock.runFor(400)
    await add.tap()
    heard()
    if (what === '消费') {
      await expect(top(page)).toContainText('手牌：A09')
      await tap(page, '确认下单')
      await tap(page, '立即下单')
      await expect(toast(page)).toHaveText('下单成功!')
      expect(backend.world.orders.at(-1)).toMatchObject({
        handId: her.clock()!.handId,
        enteredBy: her.staff.id,
      })
    } else {
      await tap(page, '确认呼叫')
      await shows(page, 'pages/studio')
      expect(backend.world.calls.at(-1)).toMatchObject({
        roomId: her.clock()!.roomId,
        callerId: her.staff.id,
      })
    }
  })

test('on a slow line she changes and gives back the clock that she has just reported', async ({
  desk,
  her,
}) => {
  const { page, heard } = await reportUnheard(desk, her)
  await tap(page, '换项目')
  await choose(page, 'X02草本足疗')
  const changed = await unheardSince(page, '**/staffChangeItem')
  await tap(page, '提交')
  heard()
  await expect(toast(page)).toHaveText('更换项目成功')
  await tap(page, '退钟')
  await tap(page, '确定')
  changed()
  await expect(state(page)).toHaveText('空闲')
})

test('on a slow line she reports for the guests to whom she has just come, and extends what she has just changed', async ({
  desk,
  her,
  someone,
}) => {
  for (const { id } of her.bookings())
    await someone('all', 'POST /api/staffApplet/reservation/cancelReservation', { id })
  await her.end()
  await her.sendTo('911')
  const page = await desk('technician')
  await tap(page, '换房')
  await choose(page, /^812 /)
  const moved = await unheardSince(page, '**/staffChangeRoom')
  await tap(page, '提交')
  await answer(page, '房间【812】不是空闲房')
  await tap(page, '报钟')
  await expect(marked(page)).toHaveText('A09')
  await tap(page, '确定')
  moved()
  await expect(marked(page)).toHaveText('A16')
  await tap(page, '确定')
  await expect(information(page)).toContainText('房间【812】手牌【A16】')

  await tap(page, '换项目')
  await choose(page, 'X02草本足疗')
  const changed = await unheardSince(page, '**/staffChangeItem')
  await tap(page, '提交')
  await tap(page, '加钟')
  await expect(marked(page)).toBeVisible()
  await tap(page, '确定')
  changed()
  await expect.poll(() => her.running().length).toBe(2)
})

test('on a slow line a colleague takes over the clock that she has just reported', async ({ desk, her }) => {
  const { page, heard } = await reportUnheard(desk, her)
  await tap(page, '换技师')
  heard()
  await tap(page, '选好了')
  await expect(toast(page)).toHaveText('更换技师成功')
})

test('on a slow line the sheet closes at the tap, and the page that she has chosen there follows', async ({
  desk,
}) => {
  const page = await desk('technician')
  await tap(page, '换项目')
  await choose(page, 'X02草本足疗')
  const changed = await unheardSince(page, '**/staffChangeItem')
  await tap(page, '提交')
  for (const name of ['更多', '换手牌']) await tap(page, name)
  await expect(button(page, '取消')).toBeHidden()
  await shows(page, 'pages/studio')
  changed()
  await shows(page, 'pages/searchHand/index')
})

for (const { what, choice, address, told } of [
  { what: '换项目', choice: 'X02草本足疗', address: '**/staffChangeItem', told: '技师【08】的项目已更换' },
  { what: '换房', choice: /^805 /, address: '**/handChangeRoom*', told: '技师【08】已换到房间【805】' },
])
  test(`${what} that has arrived without a reply is told as done at the next tap`, async ({ desk }) => {
    const page = await desk('technician')
    if (what === '换房') await tap(page, '更多')
    await tap(page, what)
    await choose(page, choice)
    const cutOff = () => page.route('**/getStaffInfo', (look) => look.abort(), { times: 2 })
    await page.route(address, replyLost(cutOff))
    await tap(page, '提交')
    await expect(toast(page)).toContainText('失败')
    await tap(page, '提交')
    await answer(page, told, '知道了')
    await shows(page, 'pages/studio')
  })

test('an item that the desk has just changed isn’t changed back unseen', async ({
  desk,
  her,
  backend,
  someone,
}) => {
  const page = await desk('technician')
  await listening(page, backend, 'technician')
  await tap(page, '换项目')
  await choose(page, 'X02草本足疗')
  const { id, itemId } = her.clock()!
  const theirs = backend.world.queueGroups[0]!.itemIds.at(-1)!
  const change = { companeRoomId: id, itemId, changeItemId: theirs, handCode: null }
  const { release, released } = gate()
  await page.route('**/getStaffInfo', (look) => released.then(() => look.continue()))
  const heard = page.waitForRequest('**/getStaffInfo')
  await someone('all', `POST ${ROOM}/staffChangeItem`, change)
  await heard
  await tap(page, '提交')
  release()
  await expect(toast(page)).toHaveText('技师的钟已变化，请重新选择操作')
  expect(her.clock()!.itemId).toBe(theirs)
})

test('a look at her own state that hangs holds up no operation', async ({ desk }) => {
  const page = await desk('technician')
  let hangs = false
  await page.route('**/getStaffInfo', (look) => (hangs ? undefined : look.continue()))
  await page.route('**/handChangeRoom*', (move) => {
    hangs = true
    return move.continue()
  })
  for (const name of ['更多', '换房']) await tap(page, name)
  await choose(page, /^805 /)
  await tap(page, '提交')
  await tap(page, '退钟')
  hangs = false
  await tap(page, '确定')
  await page.clock.runFor(5000)
  await expect(state(page)).toHaveText('空闲')
})

test('in a room store the report needs no tag, and a refused change leaves its page open', async ({
  desk,
  backend,
  her,
  room,
}) => {
  // She works there today, in the place of who was sent to 801.
  const sent = backend.world.clocks.find(({ roomId }) => roomId === room('801', 12).id)!
  backend.world.staff.find(({ id }) => id === sent.staffId)!.phone = her.staff.phone
  const page = await desk('technician', 12)
  await tap(page, '报钟')
  const report = page.waitForRequest('**/upClock')
  await tap(page, '确定')
  expect((await report).postDataJSON()).toMatchObject({ roomCode: '801', handId: null, handCode: null })
  await expect(information(page)).toContainText(`分钟轮钟 房间【${room('801', 12).name}】`)

  await tap(page, '换项目')
  await choose(page, 'X02草本足疗')
  await page.route('**/staffChangeItem', (route) => route.abort(), { times: 1 })
  await tap(page, '提交')
  await expect(toast(page)).toHaveText('更换项目失败')
  await tap(page, '提交')
  await expect(information(page)).toContainText('草本足疗￥258/80分钟')

  await tap(page, '更多')
  await tap(page, '技师换房')
  await expect(marked(page)).toHaveText(/^801 /)
  await tap(page, '提交')
  await expect(toast(page)).toHaveText('技师换房失败房间没有变化')
  await choose(page, /^805 /)
  await tap(page, '提交')
  await expect(information(page)).toContainText(room('805', 12).name)
})

test('a cancellation whose reply is lost cancels no second booking', async ({ desk, her, backend }) => {
  await her.end()
  const now = backend.time.now()
  for (const [at, booking] of her.bookings().entries()) booking.comingAt = now + (at + 1) * 10 * MINUTE
  const page = await desk('technician')
  await expect(state(page)).toContainText(/预约中剩余时间\s*00:(30|29):/)
  await tap(page, '取消预约')
  await page.route(
    '**/staffCancelReservation',
    replyLost(() => page.route('**/getReservationByStaffId', (look) => look.abort(), { times: 2 })),
  )
  await tap(page, '确定')
  await expect(toast(page)).toHaveText('技师取消预约失败')
  const told = (await toast(page).locator('span').boundingBox())!
  expect(told.y + told.height).toBeLessThan((await page.getByRole('dialog').boundingBox())!.y)
  await tap(page, '确定')
  await answer(page, '预约已取消', '知道了')
  await shows(page, 'pages/studio')
  expect(her.bookings().map(({ guest }) => guest)).toEqual(['许女士'])

  // The demo's holds end on time; another backend's may run over.
  await page.route('**/getStaffInfo', async (route) => {
    const json = await (await route.fetch()).json()
    json.data.lineUpPO.time = -5
    await route.fulfill({ json })
  })
  await reloadApp(page)
  await expect(state(page).getByRole('timer')).toHaveText(/^00:05:/)
})

test('nothing of her state is left for the next login', async ({ desk, backend, her }) => {
  const other = backend.world.staff.find(({ storeId, cardNo }) => storeId === 12 && cardNo === '15')!
  other.phone = her.staff.phone
  const page = await desk('technician')
  await expect(information(page)).toContainText('房间【811】')
  const { release, released } = gate()
  await page.route('**/getStaffInfo', (route) => released.then(() => route.continue()))
  await tap(page, '云溪足道·滨江店')
  await page.clock.runFor(400)
  await top(page).getByText('云溪足道·湖畔店').tap()
  await shows(page, 'pages/studio')
  await expect(page.locator('.clock-operation-card')).toContainText('加载中')
  await expect(information(page)).toBeHidden()
  release()
  await expect(state(page)).toHaveText('空闲')
})

test('from her clock she calls for her room, and gives the clock to a colleague', async ({
  desk,
  someone,
  her,
  backend,
  room,
}) => {
  her.staff.withheld = [{ menu: '排钟信息', child: '客人退钟' }]
  const page = await desk('technician')
  await tap(page, '呼叫')
  await shows(page, 'pages/work/createCall')
  await page.clock.runFor(400)
  await top(page).getByRole('button', { name: '增加' }).first().tap()
  // The call is for the room, whichever tag her guest has by now.
  const newHandId = backend.world.handTags.find(({ code }) => code === 'A13')!.id
  const change = { companeRoomId: her.clock()!.id, staffId: her.staff.id, newHandId }
  await someone('all', 'POST /api/staff/replaceHand', change)
  await tap(page, '确认呼叫')
  await shows(page, 'pages/studio')
  expect(backend.world.calls.at(-1)).toMatchObject({ roomId: room('811').id, callerId: her.staff.id })

  await expect(button(page, '退钟')).toBeHidden()
  await tap(page, '换技师')
  await tap(page, '选好了')
  await expect(toast(page)).toHaveText('更换技师成功')
  await page.clock.runFor(2000)
  await expect(state(page)).toHaveText('空闲')
})

test('from the card she puts her service on another tag, and arranges her next clock', async ({
  desk,
  her,
}) => {
  const page = await desk('technician')
  for (const name of ['更多', '换手牌', 'A13']) await tap(page, name)
  await expect(toast(page)).toHaveText('更换手牌成功')
  await page.clock.runFor(2000)
  await shows(page, 'pages/studio')
  await expect(information(page)).toContainText('手牌【A13】')

  await her.end()
  await reloadApp(page)
  for (const name of ['安排报钟', /^选择房间/, /804/, /^选择手牌/, 'A15', '确定', '经典足疗 ￥198', '确 定'])
    await tap(page, name)
  await tap(page, '报钟')
  await expect(marked(page)).toHaveText('A15')
})

test('a service that the desk has ended is over on all cards, and a page that was opened for it closes', async ({
  desk,
  her,
  backend,
}) => {
  const page = await desk('technician')
  const latest = page.locator('.list-card', { hasText: '最近上钟' }).locator('p').first()
  await expect(latest).toContainText('【服务中】房间811')
  await listening(page, backend, 'technician')
  for (const name of ['更多', '换手牌']) await tap(page, name)
  await expect(button(page, 'A13')).toBeVisible()
  await her.end()
  await expect(latest).toContainText('【已完成】房间811')
  await tap(page, 'A13')
  await expect(toast(page)).toHaveText('技师的钟已变化，请重新选择操作')
  await shows(page, 'pages/studio')
  await expect(state(page)).toHaveText('空闲')
})

test('the clock page shows the same state, and its running time ends the clock', async ({
  desk,
  backend,
}) => {
  backend.time.advance(42 * MINUTE)
  const page = await desk('technician')
  await open(page, 'pages/workIndex/index')
  await expect(top(page).locator('nav.card button')).toHaveText([
    '打卡',
    '我的排班',
    '我的等待1',
    '我的预约2',
  ])
  await expect(top(page).getByRole('timer')).toHaveText(/^-00:05:/)
  await expect(top(page).locator('.rows')).toContainText(/服务手牌A11.*剩余时长-5分钟/)

  await loseReply(page, '**/downClock')
  await top(page).getByRole('timer').tap()
  await tap(page, '确定')
  await expect(toast(page)).toHaveText('技师【08】已下钟')
  await expect(page.locator('[data-route="pages/workIndex/index"] .rows')).toContainText('排钟位置足疗组22')
  await page.clock.runFor(2000)

  await open(page, 'pages/work/moreOption')
  await tap(page, '技师停牌')
  await tap(page, '确定')
  await shows(page, 'pages/workIndex/index')
  await expect(top(page).locator('.state-tile')).toHaveText('停牌')
})

test('from the heading of her card she gets to her clock, and there takes a booking', async ({
  desk,
  her,
}) => {
  await her.end()
  const page = await desk('technician')
  for (const name of ['排钟操作', '预约登记', /^预约项目/, /经典足疗/]) await tap(page, name)
  await top(page).getByLabel('联系人').fill('周女士')
  const booked = clip(page, 12)
  await tap(page, '确 定')
  await booked
  await shows(page, 'pages/workIndex/index')
  await expect(button(page, /^我的预约/)).toHaveText('我的预约3')
  expect(her.bookings().map(({ guest }) => guest)).toContain('周女士')
})

test('the clock page says who has no clock, and who has no right to it', async ({ desk, her }) => {
  her.staff.withheld = [{ menu: '排钟信息' }]
  for (const [who, text] of [
    ['all', '您不是技师没有排钟信息哦'],
    ['technician', '暂无权限'],
  ] as const) {
    const page = await desk(who)
    await open(page, 'pages/workIndex/index')
    await expect(top(page).locator('.empty-picture')).toHaveText(text)
  }
})

test('the guests of her next booking are received as the form says', async ({ desk, her, room }) => {
  await her.end()
  const page = await desk('technician')
  await open(page, 'pages/work/guestCome')
  await expect(top(page)).toContainText('联系客人李先生')
  for (const [row, choice] of [
    ['销售员工', '08 林小雨'],
    ['入客房间', `805${room('805').name}`],
  ] as const) {
    await page.clock.runFor(400)
    await top(page).getByRole('button', { name: row }).tap()
    await tap(page, choice)
  }
  const sent = page.waitForRequest('**/customerIn')
  await tap(page, '提交')
  expect((await sent).postDataJSON()).toMatchObject({ saleId: her.staff.id, saleCode: '08' })
  await expect(information(page)).toContainText('约钟 房间【805】')
})
