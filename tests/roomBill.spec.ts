import type { Page } from '@playwright/test'
import type { DispatchWish } from '../contract'
import type { Room } from '../backend/world'
import { expect, holdAfter, loseReply, open, test, toast, top, wishFor } from './support/fixtures'
import { answer, button, dialog, shows, tab, tap, tapButton } from './support/screen'

const BILL = 'pages/homeTach/roomDetail'
const clocks = (page: Page) => top(page).locator('.clock-row')
const menu = (page: Page) => top(page).getByRole('dialog', { name: /号技师操作/ })

async function toClocks(page: Page, { id, code }: Room) {
  const rights = page.waitForResponse('**/getMenuList')
  await open(page, BILL, { roomId: id, roomCode: code })
  await rights
  await expect(button(page, '新增消费')).toBeEnabled()
  await tab(page, '实时排钟').click()
}
async function operate(page: Page, name: string, row = clocks(page).first()) {
  await row.click()
  await menu(page).getByRole('button', { name, exact: true }).click()
}
/**
 * After a request to this address, the page doesn't hear what has become of the clocks until the returned function is
 * called.
 */
async function unheardSince(page: Page, address: string) {
  const release = await holdAfter(page, address, '**/getRoomInfo')
  return async () => {
    const heard = page.waitForResponse('**/getRoomInfo')
    release()
    await (await heard).finished()
  }
}
async function reportFirst(page: Page) {
  await operate(page, '报钟')
  await dialog(page).getByRole('radio').first().click()
  await answer(page, '技师报钟')
  await expect(toast(page)).toHaveText('技师报钟成功！')
}

test('a clock is reported, extended once for two taps, and ended', async ({ desk, room }) => {
  const page = await desk()
  await open(page, BILL, { roomId: room('801').id, roomCode: '801' })
  await expect(top(page)).toContainText('暂无消费')
  await button(page, '¥ 0.00 立即支付').click()
  await answer(page, '】技师未报钟！')
  await expect(clocks(page)).toHaveText([/未报/])

  await clocks(page).click()
  await expect(menu(page).getByRole('button')).toHaveText(['报钟', '退钟', '手牌换房', '更换技师', '取消'])
  await button(page, '报钟').click()
  await answer(page, '技师报钟')
  await expect(toast(page)).toHaveText('请先选择一个手牌！')
  await dialog(page).getByRole('radio').first().click()
  await answer(page, '技师报钟')
  await expect(clocks(page)).toHaveText([/剩60分钟手牌\w+经典足疗 ￥198\/60 分钟/])

  await operate(page, '客人加钟')
  await dialog(page).getByRole('button', { name: '确定' }).dblclick()
  await expect(toast(page)).toHaveText('加钟成功！')
  await expect(menu(page)).toBeHidden()
  await expect(clocks(page)).toHaveText([/轮-手牌/, /加剩90分钟.*￥119\/30 分钟/])
  await clocks(page).first().click()
  await expect(menu(page)).toBeHidden()

  await operate(page, '更换技师', clocks(page).last())
  await expect(toast(page)).toHaveText('此技师存在加钟项目，请先退掉加钟项目后再更换技师')
  await button(page, '下钟').click()
  await answer(page, '确认下钟?')
  await expect(clocks(page)).toHaveText([/服务完/, /服务完/])
  await clocks(page).first().click()
  await expect(toast(page)).toHaveText('该技师暂无可用操作！')
  await tab(page, '消费明细').click()
  await expect(button(page, '¥ 317.00 立即支付')).toBeVisible()
})

test('on a slow line, a clock that was just reported can be given back at once', async ({ desk, room }) => {
  const page = await desk()
  await toClocks(page, room('801'))
  const hear = await unheardSince(page, '**/upClock')
  await reportFirst(page)
  await tap(clocks(page))
  await hear()
  await tap(menu(page).getByRole('button', { name: '退钟' }))
  await answer(page, '是否确认退掉技师')
  await expect(toast(page)).toHaveText('操作成功！')
})

for (const next of ['the menu of another clock', 'another tab'])
  test(`the menu of a clock that waits for a slow line doesn’t open over ${next}`, async ({
    desk,
    room,
    someone,
    backend,
  }) => {
    const wish = wishFor(backend, room('801'), '13')
    await someone('both', 'POST /api/staffApplet/room/dispatchTechnician', wish)
    const page = await desk()
    await toClocks(page, room('801'))
    const hear = await unheardSince(page, '**/upClock')
    await reportFirst(page)
    await tap(clocks(page).first())
    if (next === 'another tab') {
      await tap(tab(page, '呼叫信息'))
      await hear()
      await expect(menu(page)).toBeHidden()
    } else {
      await tap(clocks(page).filter({ hasText: '13' }))
      await expect(menu(page)).toHaveAccessibleName('13号技师操作')
      await hear()
      await expect(clocks(page).first()).toContainText('剩')
      await expect(menu(page)).toHaveAccessibleName('13号技师操作')
    }
  })

test('on a slow line, the menu of a clock also waits for what was done with another one of its guest', async ({
  desk,
  backend,
}) => {
  const { world } = backend
  const added = world.clocks.find((one) => one.storeId === 11 && one.parentId && !one.endedAt)!
  const { roomId, staffId, handId, receptionId } = added
  const other = world.clocks.find((one) => one.roomId === roomId && one.staffId !== staffId && !one.endedAt)!
  Object.assign(other, { handId, receptionId })
  const page = await desk()
  const rowsOf = (id: number) =>
    clocks(page).filter({ hasText: `技师${world.staff.find((one) => one.id === id)!.cardNo}` })
  await toClocks(
    page,
    world.rooms.find(({ id }) => id === roomId)!,
  )

  const hearOfReturn = await unheardSince(page, '**/guestBackClock')
  await operate(page, '退钟', rowsOf(staffId).last())
  await answer(page, '是否确认退掉技师')
  await expect(toast(page)).toHaveText('操作成功！')
  await tap(rowsOf(staffId).first())
  await hearOfReturn()
  await tap(menu(page).getByRole('button', { name: '手牌换房' }))

  const hearOfMove = await unheardSince(page, '**/handChangeRoom?*')
  await page.getByPlaceholder('请输入更换后房间号').fill('804')
  await answer(page, '手牌换房')
  await answer(page, '是否仍要换入？')
  await expect(toast(page)).toHaveText('手牌换房成功！')
  await tap(rowsOf(other.staffId))
  await hearOfMove()
  await expect(rowsOf(other.staffId)).toHaveCount(0)
  await expect(menu(page)).toBeHidden()
})

for (const [operation, address] of [
  ['下钟', '**/downClock'],
  ['退钟', '**/guestBackClock'],
] as const)
  test(`${operation} that never arrived isn’t told as done because the guests have moved`, async ({
    desk,
    room,
    someone,
  }) => {
    const page = await desk()
    await page.route(address, (route) => route.abort(), { times: 1 })
    await toClocks(page, room('811'))
    await operate(page, operation)
    await answer(page, '技师【08')
    await expect(toast(page)).toBeVisible()

    const move = { isPre: false, oldRoomId: room('811').id, oldRoomCode: '811', oldRoomIsCost: false }
    await someone('both', 'POST /api/staffApplet/room/changeRoom', { ...move, newRoomCode: '805' })
    await toClocks(page, room('805'))
    await operate(page, operation)
    await answer(page, '技师【08')
    await expect(toast(page)).toHaveText('操作成功！')
  })

test('an old page takes no clock from a technician who serves elsewhere by now', async ({
  desk,
  room,
  someone,
  backend,
}) => {
  const page = await desk()
  const { world } = backend
  await toClocks(page, room('901'))
  await operate(page, '退钟')

  const clock = world.clocks.find(({ roomId }) => roomId === room('901').id)!
  const { id, staffId, groupId, itemId } = clock
  const { cardNo } = world.staff.find((one) => one.id === staffId)!
  const wish = (code: string, more: object) =>
    ({ roomId: room(code).id, groupId, itemId, ...more }) as DispatchWish
  await someone('both', 'POST /api/staffApplet/room/replaceStaff', {
    companeRoomId: id,
    rollType: '0',
    dispatchTechnicianRO: wish('901', { lunRoyaltyAll: 1 }),
  })
  await someone(
    'both',
    'POST /api/staffApplet/room/dispatchTechnician',
    wish('804', { clockType: 1, cardNo, chooseClock: cardNo }),
  )

  await answer(page, `是否确认退掉技师【${cardNo}】号在【901】房间`)
  await expect(toast(page)).toHaveText('技师的钟已变化，请重新选择操作')
  await expect(menu(page)).toBeHidden()
  await expect(clocks(page)).not.toContainText(`技师${cardNo}`)
  expect(world.clocks.filter((one) => one.staffId === staffId)).toMatchObject([{ roomId: room('804').id }])
})

test('no menu is left standing for a technician who was replaced, or has moved without a tag', async ({
  desk,
  room,
}) => {
  const page = await desk()
  await toClocks(page, room('801'))
  const former = (await clocks(page).locator('b').textContent())!
  await operate(page, '更换技师')
  await expect(page.getByRole('group', { name: '不限' }).getByRole('spinbutton')).toHaveValue('1')
  await page.clock.runFor(400)
  await button(page, '选好了').click()
  await shows(page, BILL)
  await expect(clocks(page)).not.toContainText(former)
  await expect(menu(page)).toBeHidden()

  await operate(page, '手牌换房')
  await answer(page, '手牌换房')
  await expect(toast(page)).toHaveText('请输入需要更换的房间号！')
  await page.getByPlaceholder('请输入更换后房间号').fill('804')
  await answer(page, '手牌换房')
  await answer(page, '是否仍要换入？')
  await expect(top(page)).toContainText('暂无排钟')
  await expect(menu(page)).toBeHidden()
})

test('a technician changes the item and the room, and ends with a suspension', async ({
  desk,
  room,
  backend,
}) => {
  const page = await desk('all', 12)
  const { staffId } = backend.world.clocks.find(({ roomId }) => roomId === room('901', 12).id)!
  await toClocks(page, room('901', 12))
  await operate(page, '更换项目')
  await answer(page, '更换项目')
  await expect(toast(page)).toHaveText('请选择更换项目！')
  await dialog(page).getByRole('radio', { name: '草本足疗' }).click()
  await answer(page, '更换项目')
  await expect(toast(page)).toHaveText('更换项目成功！')
  await expect(clocks(page)).toHaveText([/草本足疗/])

  await operate(page, '技师换房')
  await page.getByPlaceholder('请输入更换后房间号').fill('806')
  await answer(page, '技师换房')
  await answer(page, '是否仍要换入？')
  await expect(toast(page)).toHaveText('房间806没有客人')
  await page.getByPlaceholder('请输入更换后房间号').fill('804')
  await answer(page, '技师换房')
  await answer(page, '是否仍要换入？')
  await expect(toast(page)).toHaveText('技师换房成功！')
  await expect(top(page)).toContainText('暂无排钟')
  await expect(menu(page)).toBeHidden()

  await toClocks(page, room('804', 12))
  await operate(page, '下钟停牌')
  await answer(page, '在【804】房间做【草本足疗】项目,确认下钟并停牌?')
  await expect(clocks(page)).toHaveText([/服务完/])
  expect(backend.world.turns.find((turn) => turn.staffId === staffId)!.suspendedAt).toBeDefined()
})

test('calls are handled one by one, or all that were seen', async ({ desk, room, someone }) => {
  const page = await desk()
  const ring = () => someone('both', 'POST /api/staffApplet/call/callAttendant', { roomCode: '811' })
  await ring()
  await open(page, BILL, { roomId: room('811').id, roomCode: '811' })
  await tab(page, '呼叫信息').click()
  const calls = top(page).locator('.list-row')
  await expect(calls).toHaveText([/加茶水 \*1/, /呼叫服务员 \*1呼叫人：赵云 \| 已呼叫 0 分钟/])
  await loseReply(page, '**/call/handle')
  await button(page, '立即处理').first().click()
  await expect(calls).toHaveText([/呼叫服务员/])

  await button(page, '全部处理').click()
  await ring()
  await answer(page, '确认要处理全部呼叫?')
  await expect(toast(page)).toHaveText('处理呼叫成功！')
  await expect(top(page).locator('.list-view')).toHaveAttribute('aria-busy', 'false')
  await expect(calls).toHaveCount(1)
  await button(page, '立即处理').click()
  await expect(top(page)).toContainText('暂无呼叫')
})

test('consumption goes onto the only tag, or onto the one chosen', async ({ desk, room, someone }) => {
  const page = await desk()
  await open(page, BILL, { roomId: room('905').id, roomCode: '905' })
  await button(page, '新增消费').click()
  await shows(page, 'pages/newConsumer/index')

  await open(page, BILL, { roomId: room('803').id, roomCode: '803' })
  await tapButton(page, '新增消费')
  await dialog(page).getByRole('button', { name: 'A05' }).click()
  await answer(page, '选择手牌')
  await shows(page, 'pages/newConsumer/index')
  await expect(top(page)).toContainText('A05')

  await open(page, BILL, { roomId: room('803').id, roomCode: '803' })
  await expect(button(page, '新增消费')).toBeEnabled()
  await expect(top(page)).toContainText('A05')
  await someone('both', 'GET /api/staffApplet/room/handOutRoom', { handCodeString: 'A05' })
  await tapButton(page, '新增消费')
  await shows(page, 'pages/newConsumer/index')
  await expect(top(page)).toContainText('A04')
})

test('an owner reads the bill of the store that they patrol, and changes nothing', async ({ phone }) => {
  const page = await phone({ as: 'owner' })
  await open(page, 'pages/quickItem/roomTech/room', { ownersStore: 12, settings: { storeModel: 1 } })
  await tab(page, '全部').click()
  await top(page).locator('.room-tile').filter({ hasText: '803' }).tap()
  await expect(top(page)).toContainText('累计：￥575.00已结：￥0.00')
  await expect(top(page).getByRole('tab')).toHaveText(['消费明细', '实时排钟'])
  await expect(button(page, /立即支付|新增消费/)).toHaveCount(0)
  await tab(page, '实时排钟').click()
  await clocks(page).first().click()
  await expect(menu(page)).toBeHidden()
})
