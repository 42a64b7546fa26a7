import { boardOps, roomStates } from '@contract'
import { expect, it } from 'vitest'
import { floorOf } from '../testing/floor'
import { people } from '../seed/people'
import type { Right } from '../world'
import { tiles } from '../world/workbench'
import { may } from './rights'

const { world, store, as, room } = floorOf()
const staffOf = (who: keyof typeof people) => world.staff.find(({ phone }) => phone === people[who].phone)

it.each<[Right[], string]>([
  [[boardOps.vacate], 'all noTill owner'],
  [[boardOps.checkOut], 'all owner'],
  [[{ menu: '手牌管理' }], 'all noTill owner'],
  [[{ menu: '手牌管理', child: '结账' }], 'all owner'],
  [[{ menu: '手牌管理', child: 1 }], 'all noTill owner'],
  [[{ menu: '实时数据', child: 1 }], 'owner'],
  [[tiles.打扫房间], 'all noTill technician owner'],
  [[tiles.房间结账], 'all owner'],
  [[boardOps.checkOut, { menu: '排钟信息' }], 'all noTill technician owner'],
])('%j is granted to: %s', (rights, granted) => {
  const asking = ['all', 'noTill', 'technician', 'none', 'owner'] as const
  expect(asking.filter((who) => may({ staff: staffOf(who), store }, ...rights)).join(' ')).toBe(granted)
})

it('lets somebody vacate a paid room who may not settle one', async () => {
  const does = as(people.noTill.phone)
  const lock = does('POST /api/staffApplet/room/updateBatchStatus', { ids: [room('905').id], isOpen: true })
  await expect(lock).rejects.toThrow('没有权限')
  await does('POST /api/staffApplet/room/checkOutBatchRoom', { ids: room('906').id })
  expect(room('906').status).toBe(roomStates.toClean)
})
