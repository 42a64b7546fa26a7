import type { Catalogue, GoodsEntry } from '@contract'
import { expect, it } from 'vitest'
import { floorOf } from '../../testing/floor'
import { people } from '../../seed/people'

const namesIn = async (reply: Promise<Catalogue<GoodsEntry>>) =>
  (await reply).itemTreeByType.flatMap(({ children }) => children.map(({ label }) => label))

it('lists the goods that each question means, also to staff without any right', async () => {
  const asks = floorOf().as(people.none.phone)
  const all = await namesIn(asks('POST /api/goods/getTree'))
  const missingIn = async (reply: Promise<Catalogue<GoodsEntry>>) => {
    const listed = await namesIn(reply)
    return all.filter((name) => !listed.includes(name))
  }
  // In a query, booleans come as text.
  const onSale = asks('GET /api/staffApplet/room/getTreeByType', { isOpen: 'true' as never })
  expect(await missingIn(onSale)).toEqual(['竹纤维毛巾'])
  expect(await missingIn(asks('POST /api/goods/getTree', { isGive: true }))).toEqual(['时令鲜果', '当日炖汤'])

  const storable = await namesIn(asks('POST /api/staffApplet/room/getTree', { enableStorage: 1 }))
  expect(storable).toEqual(['干红葡萄酒', '十年陈黄酒', '自酿青梅酒'])
  const counted = await asks('GET /api/staffApplet/room/getTreeByType', { enableStorage: true })
  expect(counted.itemTreeByType.map(({ label }) => label)).toEqual(['饮品', '小食', '用品', '酒水'])
  expect(await missingIn(Promise.resolve(counted))).toEqual(expect.arrayContaining(['牛肉面', '自酿青梅酒']))
})
