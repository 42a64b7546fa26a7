import type { Page } from '@playwright/test'
import type { Backend } from '../backend/backend'
import { expect, loseReply, open, replyLost, test, toast, top } from './support/fixtures'
import { answer, button, shows, tap, tapButton, tile } from './support/screen'

const CREATE = '**/call/create'
const service = (page: Page, name: string) =>
  top(page).locator('.section-column').getByRole('group', { name })

function roomOf({ world }: Backend, roomCode: string) {
  const { id } = world.rooms.find(({ storeId, code }) => storeId === 11 && code === roomCode)!
  return { roomId: id, roomCode }
}
const callsOf = (backend: Backend, roomCode: string) =>
  backend.world.calls
    .filter(({ roomId }) => roomId === roomOf(backend, roomCode).roomId)
    .map(({ text, count }) => `${text} ${count}`)

test('the desk calls with a remark, and returns to the quick operations', async ({ phone, backend }) => {
  const page = await phone({ as: 'all', stored: { callRemarkList: ['一', '二', '三'] } })
  await open(page, 'pages/speedy/index')
  await open(page, 'pages/searchHouse/index', { type: 'xzhj' })
  await open(page, 'pages/createCall/index', roomOf(backend, '804'))
  await expect(button(page, '确认呼叫')).toBeDisabled()
  await service(page, '毛毯').getByRole('spinbutton').fill('3')
  await service(page, '加茶水').getByRole('spinbutton').fill('2')
  await expect(button(page, /^已选呼叫/)).toHaveText('2')

  const tick = top(page).getByRole('checkbox')
  const remark = page.getByPlaceholder('请输入小票备注信息')
  await tick.tap()
  for (const text of ['二', '少冰 & 50% #1']) {
    await remark.fill(text)
    await remark.blur()
  }
  await expect(top(page).getByRole('dialog').getByRole('button')).toHaveText(['二', '三', '少冰 & 50% #1'])
  // A tap beside the sheet takes the tick away, not the remark.
  await page.touchscreen.tap(200, 120)
  await expect(tick).not.toBeChecked()

  const request = page.waitForRequest(CREATE)
  await button(page, '确认呼叫').dblclick()
  expect((await request).postDataJSON()).toMatchObject({ remark: '少冰 & 50% #1', type: 0 })
  await expect(toast(page)).toHaveText('新增呼叫成功')
  await shows(page, 'pages/speedy/index')
  expect(callsOf(backend, '804')).toEqual(['毛毯 3', '加茶水 2'])
})

test('a technician’s call counts once although its reply gets lost, and stands beside that of the board', async ({
  desk,
  backend,
  someone,
}) => {
  backend.world.calls = []
  const [page, board] = await Promise.all([desk('technician'), desk('all')])
  await button(board, '房态技师').tap()
  await expect(tile(board, '811')).not.toContainText('呼茶水')

  await button(page, '呼叫').tap()
  await shows(page, 'pages/work/createCall')
  await button(page, '确认呼叫').tap()
  await expect(toast(page)).toHaveText('新增呼叫失败请选择呼叫服务')

  for (const name of ['加茶水', '加茶水', '冰块', '柠檬水']) {
    await service(page, name).getByRole('button', { name: '增加' }).tap()
    // The marker has landed.
    await page.clock.runFor(300)
  }
  await button(page, /^已选呼叫/).tap()
  await top(page).getByRole('dialog').getByRole('button', { name: '减少' }).last().tap()
  await expect(button(page, /^已选呼叫/)).toHaveText('3')

  await loseReply(page, CREATE)
  await button(page, '确认呼叫').tap()
  await expect(top(page)).toContainText('房间【811】已呼叫加茶水×2、冰块×1')
  await button(page, '不用了').tap()
  await shows(page, 'pages/studio')
  await expect(tile(board, '811')).toContainText('呼茶水')

  await tile(board, '811').tap()
  await expect(button(board, '新增呼叫')).toBeVisible()
  await board.clock.runFor(400)
  await button(board, '新增呼叫').tap()
  await service(board, '毛毯').getByRole('spinbutton').fill('1')
  await top(board).getByRole('checkbox').tap()
  await board.getByPlaceholder('请输入小票备注信息').fill('少冰 & 50% #1')
  const request = board.waitForRequest(CREATE)
  await button(board, '确认呼叫').tap()
  expect((await request).postDataJSON()).toMatchObject({ roomCode: '811', remark: '少冰 & 50% #1' })
  await expect(toast(board)).toHaveText('新增呼叫成功')
  await button(board, '房间详情').last().tap()
  await top(board).getByRole('tab', { name: '呼叫信息' }).tap()
  await expect(top(board).locator('.list-row')).toHaveText([
    /加茶水 \*2呼叫人：林小雨/,
    /冰块 \*1呼叫人：林小雨/,
    /毛毯 \*1呼叫人：陈静/,
  ])
  const anyRoom = { id: '', staffId: '', roomTypeId: '', roomFloorName: '', roomAreaId: '', bedNumber: '' }
  const tiles = await someone('all', 'POST /api/staffApplet/room/getHomeInfo', anyRoom)
  expect(tiles.find(({ code }) => code === '811')!.callNum).toBe(3)
})

test('a call is still the same one when its guests have moved, and isn’t repeated unasked', async ({
  desk,
  room,
  someone,
  backend,
}) => {
  backend.world.calls = []
  const page = await desk('technician')
  await tapButton(page, '呼叫')
  await tap(service(page, '加茶水').getByRole('button', { name: '增加' }))
  const { id: oldRoomId } = room('811')
  const move = { isPre: false, oldRoomId, oldRoomCode: '811', oldRoomIsCost: false, newRoomCode: '805' }
  await someone('all', 'POST /api/staffApplet/room/changeRoom', move)
  // The phone can't look for the call at once.
  const cutLooks = () => page.route('**/call/page', (look) => look.abort(), { times: 2 })
  await page.route(CREATE, replyLost(cutLooks), { times: 1 })
  await tapButton(page, '确认呼叫')
  await expect(toast(page)).toHaveText('新增呼叫取消')
  await tapButton(page, '确认呼叫')
  await answer(page, '房间【805】已呼叫加茶水×1', '不用了')
  await shows(page, 'pages/studio')
  expect(callsOf(backend, '805')).toEqual(['加茶水 1'])
})
