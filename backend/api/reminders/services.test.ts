import { expect, it } from 'vitest'
import { MINUTE } from '../../core/time'
import { floorOf } from '../../testing/floor'
import { people } from '../../seed/people'

it('logs what a technician has done, and nothing that is still to come', async () => {
  const { as, time, world, groups, staff } = floorOf()
  const own = as(people.technician.phone)
  world.reservations = []
  const running = world.clocks.find((one) => one.staffId === staff('08').id)!
  const log = async () => {
    const entries = await own('POST /api/staffAppletUser/getMyTodayCompaneLog', { groupId: groups[0]!.id })
    return entries.slice(0, 3).map(({ timeStr, actionTypeName }) => `${timeStr} ${actionTypeName}`)
  }
  const { id: companeRoomId, itemId } = running
  await own('POST /api/staffApplet/room/addClock', { companeRoomId, itemId, addClockNum: 1 })
  expect(await log()).toEqual(['20:30 加钟', '20:07 上钟', '20:04 调派'])

  time.advance(5 * MINUTE)
  await own('POST /api/staffApplet/room/downClock', { companeId: world.clocks.at(-1)!.id })
  expect(await log()).toEqual(['20:35 下钟', '20:35 下钟', '20:30 加钟'])
})
