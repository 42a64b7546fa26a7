/*
 * Gives the store its goods and their types from a fixed table. Ids and codes follow from the
 * position in the table, so a row put in the middle renumbers the goods after it. Other seeds look
 * goods up by name, so renaming one here means changing it there, too.
 */
import type { Goods } from '../world'
import type { SeedContext } from './context'

type Traits = Pick<Goods, 'dayPrice' | 'chain' | 'stocked' | 'storable' | 'offSale' | 'noCard'>

const catalogue: Record<string, [name: string, price: number, traits?: Traits][]> = {
  饮品: [
    ['西湖龙井', 68, { stocked: true }],
    ['陈皮普洱', 78, { stocked: true }],
    ['鲜榨橙汁', 38],
    ['矿泉水', 8, { stocked: true }],
    ['茉莉花茶', 48, { stocked: true }],
    ['苏打水', 12, { stocked: true }],
    ['椰子水', 18, { stocked: true }],
    ['酸梅汤', 15, { stocked: true }],
    ['凉茶', 10, { stocked: true }],
  ],
  小食: [
    ['水果拼盘', 58],
    ['牛肉面', 36],
    ['银耳羹', 28],
    ['桂花糕', 16.8],
    ['时令鲜果', 48, { dayPrice: true }],
    ['当日炖汤', 0, { dayPrice: true }],
    ['盐焗腰果', 26, { stocked: true }],
    ['开心果', 28, { stocked: true }],
    ['五香瓜子', 12, { stocked: true }],
    ['话梅', 10, { stocked: true }],
    ['山楂糕', 12, { stocked: true }],
    ['海苔脆', 15, { stocked: true }],
  ],
  用品: [
    ['艾草足浴包', 30, { stocked: true }],
    ['一次性浴服', 25, { stocked: true }],
    ['云溪精油礼盒', 168, { stocked: true, chain: true }],
    ['竹纤维毛巾', 18, { stocked: true, offSale: true }],
    ['老姜暖贴', 20, { stocked: true }],
    ['玫瑰浴盐', 35, { stocked: true }],
    ['纯棉袜', 15, { stocked: true }],
    ['防滑拖鞋', 20, { stocked: true }],
    ['护手霜', 39, { stocked: true }],
    ['蒸汽眼罩', 29, { stocked: true }],
    ['牛角刮痧板', 58, { stocked: true }],
  ],
  酒水: [
    ['干红葡萄酒', 288, { stocked: true, storable: true }],
    ['十年陈黄酒', 128, { stocked: true, storable: true }],
    ['自酿青梅酒', 98, { storable: true }],
    ['精酿啤酒', 22, { stocked: true, noCard: true }],
  ],
}

/** What a store sells besides its services. */
export function seedGoods({ world, store: { id: storeId } }: SeedContext) {
  const base = storeId * 1000
  // Runs on across the types, so that a code occurs once in a store.
  let sold = 0
  Object.entries(catalogue).forEach(([name, goods], i) => {
    // Store 11 gets the types 11601 to 11604. Goods start at 11611, which keeps the two ranges
    // apart for up to ten types.
    const typeId = base + 601 + i
    world.goodsTypes.push({ id: typeId, storeId, name })
    for (const [title, price, traits] of goods) {
      // The counter rises before it is used: the first of the 36 goods has code S01 and id 11611
      // in store 11, the last S36 and 11646.
      const code = `S${String(++sold).padStart(2, '0')}`
      world.goods.push({ id: base + 610 + sold, storeId, typeId, code, name: title, price, ...traits })
    }
  })
}
