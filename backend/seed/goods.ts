import type { Sowing } from './sowing'

const catalogue: Record<string, [name: string, price: number][]> = {
  饮品: [
    ['西湖龙井', 68],
    ['陈皮普洱', 78],
    ['鲜榨橙汁', 38],
    ['矿泉水', 8],
  ],
  小食: [
    ['水果拼盘', 58],
    ['牛肉面', 36],
    ['银耳羹', 28],
  ],
  用品: [
    ['艾草足浴包', 30],
    ['一次性浴服', 25],
  ],
}

/** What a store sells besides its services. */
export function seedGoods({ world, store: { id: storeId } }: Sowing) {
  const base = storeId * 1000
  let sold = 0
  Object.entries(catalogue).forEach(([name, goods], i) => {
    const typeId = base + 601 + i
    world.goodsTypes.push({ id: typeId, storeId, name })
    for (const [title, price] of goods) {
      const code = `S${String(++sold).padStart(2, '0')}`
      world.goods.push({ id: base + 610 + sold, storeId, typeId, code, name: title, price })
    }
  })
}
