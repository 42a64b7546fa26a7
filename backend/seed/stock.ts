/*
 * Sets up a store's warehouses, then writes one packing and one stock record for each stocked
 * article. Drinks go to the second warehouse where there is one. It reads goods, their types and,
 * for the first store, the staff from the world, so these must be seeded earlier.
 */
import { orderStockTake } from '../rules/stock'
import { ofStore } from '../world'
import { people } from './people'
import type { SeedContext } from './context'

type Units = [basicUnit: string, auxiliaryUnit: string, unitConversion: number | null]

const usualUnits: Units = ['袋', '箱', 20]
const units: Record<string, Units> = {
  西湖龙井: ['罐', '箱', 12],
  陈皮普洱: ['盒', '箱', 10],
  矿泉水: ['瓶', '箱', 24],
  茉莉花茶: ['罐', '箱', 12],
  苏打水: ['罐', '箱', 24],
  椰子水: ['盒', '箱', 12],
  酸梅汤: ['瓶', '箱', 15],
  凉茶: ['罐', '提', 6],
  山楂糕: ['盒', '件', 30],
  艾草足浴包: ['包', '箱', 50],
  一次性浴服: ['套', '', 1],
  云溪精油礼盒: ['盒', '', null],
  竹纤维毛巾: ['条', '捆', 10],
  纯棉袜: ['双', '打', 12],
  防滑拖鞋: ['双', '捆', 10],
  护手霜: ['支', '箱', 48],
  蒸汽眼罩: ['盒', '箱', 36],
  牛角刮痧板: ['个', '', 1],
  干红葡萄酒: ['瓶', '箱', 6],
  十年陈黄酒: ['瓶', '箱', 6],
  精酿啤酒: ['瓶', '箱', 12],
}
const withoutBarcode = ['西湖龙井', '艾草足浴包', '云溪精油礼盒', '盐焗腰果', '纯棉袜', '十年陈黄酒']
const spotCheck = ['西湖龙井', '矿泉水', '艾草足浴包', '一次性浴服']

/**
 * Warehouses and their stock: the first store has two and an open stock taking, the second has one, the third has none.
 */
export function seedStock({ world, store, random }: SeedContext) {
  const storeId = store.id
  // The slice starts at the store's position in `world.stores`. Ids count the names that remain:
  // 酒水仓 is 1182 in store 11, but 1281 in store 12.
  const warehouses = ['前台仓', '酒水仓']
    .slice(world.stores.indexOf(store))
    .map((name, i) => ({ id: storeId * 100 + 81 + i, storeId, name }))
  world.warehouses.push(...warehouses)
  // With a single warehouse `cellar` is the same as `front`, so drinks and other goods share it.
  const [front, cellar = front] = warehouses
  if (!front || !cellar) return

  const drinks = ofStore(world.goodsTypes, store).find(({ name }) => name === '酒水')!
  const goods = ofStore(world.goods, store).filter(({ stocked }) => stocked)
  for (const { id: goodsId, name, code, typeId } of goods) {
    const [basicUnit, auxiliaryUnit, unitConversion] = units[name] ?? usualUnits
    const barcode = withoutBarcode.includes(name) ? '' : `69000000000${code.slice(1)}`
    // Stays empty if the article has no barcode or no auxiliary unit.
    const auxiliaryBarcode = barcode && auxiliaryUnit && `1${barcode}`
    world.packings.push({
      storeId,
      goodsId,
      basicUnit,
      auxiliaryUnit,
      unitConversion,
      barcode,
      auxiliaryBarcode,
    })
    const { id: warehouseId } = typeId === drinks.id ? cellar : front
    world.stocks.push({ warehouseId, goodsId, number: random.int(12, 120) })
  }

  // The takings start after the loop, when all stocks of the store exist. They cover the four
  // spot-check articles, then the front without a list of goods, and last the cellar, blind.
  if (store !== world.stores[0]) return
  const staff = (who: keyof typeof people) => world.staff.find(({ phone }) => phone === people[who].phone)!
  const goodsIds = goods.filter(({ name }) => spotCheck.includes(name)).map(({ id }) => id)
  orderStockTake(world, staff('all'), front, { goodsIds })
  orderStockTake(world, staff('all'), front)
  orderStockTake(world, staff('none'), cellar, { blind: true })
}
