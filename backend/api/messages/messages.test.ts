/*
 * Tests who sees which messages, how they are ordered and paged, and that changes stay with the
 * caller's own. page fills in a query without filters that a test can override, and kinds reduces
 * the reply to distinct pairs of store and module.
 */
import type { MessageQuery } from '@contract'
import { expect, it } from 'vitest'
import { floorOf } from '../../testing/floor'
import { people } from '../../seed/people'

type Asks = ReturnType<typeof floorOf>['does']
const page = (asks: Asks, query: Partial<MessageQuery> = {}) =>
  asks('POST /api/staffAppletUser/getStaffMsgPage', {
    offset: 1,
    size: 100,
    isCheck: 0,
    module: '',
    ...query,
  })
const kinds = async (asks: Asks, query?: Partial<MessageQuery>) =>
  [...new Set((await page(asks, query)).list.map(({ module, storeId }) => `${storeId}/${module}`))].sort()

it('gives staff their own messages of one store, and an owner those of all', async () => {
  const { does, as, staff } = floorOf()
  expect(await kinds(does)).toEqual(['11/20', '11/30'])
  expect(await kinds(does, { module: 30 })).toEqual(['11/30'])
  expect(await kinds(as(people.none.phone), { staffId: staff('901').id })).toEqual([])
  expect(await kinds(as(people.owner.phone))).toEqual(['11/10', '11/20', '12/10', '13/10', '13/20'])

  const { list } = await page(does)
  expect(list.map(({ createTime }) => createTime)).toEqual(
    list
      .map(({ createTime }) => createTime)
      .sort()
      .reverse(),
  )
  // offset is a page number. With no size sent a page has ten entries, so page 2 holds those at 10
  // to 19.
  expect((await does('POST /api/staffAppletUser/getStaffMsgPage', { offset: 2 })).list).toEqual(
    list.slice(10, 20),
  )
})

it('marks and deletes only those of whoever asks', async () => {
  const { does, as } = floorOf()
  const other = as(people.both.phone)
  const others = await page(other)
  const { list, count } = await page(does)
  const [own, foreign] = [list[0]!.id, others.list[0]!.id]

  await expect(does('GET /api/staffAppletUser/updateMsgRead', { msgId: foreign })).rejects.toThrow('不存在')
  await does('GET /api/staffAppletUser/updateStaffMsgRead')
  await does('POST /api/staffAppletUser/updateMsgIsCheck', { ids: own, isCheck: 1 })
  // Everything was marked read before, so the one set back to unread is the whole result.
  expect((await page(does, { isCheck: 1 })).list).toMatchObject([{ id: own }])

  await does('POST /api/staffAppletUser/delMsg', [])
  // The foreign id is skipped without an error, hence one message fewer and not two.
  await does('POST /api/staffAppletUser/delMsg', [own, foreign])
  expect((await page(does)).count).toBe(count - 1)
  await does('GET /api/staffAppletUser/clearStaffMsg')
  expect((await page(does)).count).toBe(0)
  // Compares whole messages, so a changed read state would show as well.
  expect(await page(other)).toEqual(others)
})
