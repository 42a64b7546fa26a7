import { cardKinds } from '@contract'
import { ofStore, type CardType, type Included, type Terms } from '../world'
import type { SeedContext } from './context'

/** Gifts by the name of the service or goods: how many, and for how many days. */
type Named = { gifts: Record<string, [number: number, days?: number]>; choose?: number }
type SeededTerms = Omit<Terms, 'items' | 'goods'> & { items?: Named; goods?: Named }
type SeededType = SeededTerms &
  Partial<Omit<CardType, keyof Terms>> &
  Pick<CardType, 'name' | 'balanceNotEnough' | 'balanceNotEnoughRule'> & {
    rules?: Record<string, SeededTerms>
  }

const short = (balanceNotEnough: number, balanceNotEnoughRule: number) => ({
  balanceNotEnough,
  balanceNotEnoughRule,
})

const tenVisits: SeededTerms = { price: 1580, gift: 0, items: { gifts: { 经典足疗: [10, 365] } } }

const typesUntil = (endOfNextYear: number): SeededType[] => [
  {
    name: '银卡',
    price: 500,
    gift: 50,
    ...short(2, 1),
    rules: {
      充300送20: { price: 300, gift: 20 },
      充800次日送100: { price: 800, gift: 100, nextDay: true },
    },
  },
  {
    name: '金卡',
    price: 1000,
    gift: 150,
    ...short(1, 2),
    rules: {
      充500送60: { price: 500, gift: 60 },
      充1000分期送150: { price: 1000, gift: 50, months: [50, 50] },
      充3000分期送650: {
        price: 3000,
        gift: 50,
        months: [100, 200, 300],
        giftDays: 90,
        items: { gifts: { 采耳: [2], 修脚: [2] } },
        goods: { gifts: { 西湖龙井: [1], 陈皮普洱: [1], 水果拼盘: [2], 艾草足浴包: [3] }, choose: 2 },
      },
    },
  },
  {
    // Every store includes the same services in this card.
    name: '钻石卡',
    price: 2000,
    gift: 400,
    chain: true,
    ...short(2, 3),
    rules: {
      充2000送400: { price: 2000, gift: 400 },
      充5000送1200: {
        price: 5000,
        gift: 1200,
        items: { gifts: { 热石SPA: [1, 180] } },
        goods: { gifts: { 云溪精油礼盒: [1, 60] } },
      },
    },
  },
  {
    name: '开业纪念卡',
    price: 300,
    gift: 100,
    onSale: false,
    ...short(2, 4),
    rules: { 充300送50: { price: 300, gift: 50 } },
  },
  {
    name: '足疗十次卡',
    ...tenVisits,
    kind: cardKinds.count,
    ...short(1, 1),
    rules: { 续十次: tenVisits },
  },
  {
    name: '养生年卡',
    price: 1888,
    gift: 88,
    months: [100, 100, 100],
    validDays: 365,
    ...short(1, 1),
    items: { gifts: { 草本足疗: [1, 90], 中式推拿: [1, 90], 采耳: [2, 90], 修脚: [2, 90] }, choose: 2 },
    goods: { gifts: { 艾草足浴包: [2, 90] } },
  },
  {
    name: '采耳五次卡',
    price: 368,
    gift: 0,
    kind: cardKinds.count,
    ...short(1, 1),
    validUntil: endOfNextYear,
    items: { gifts: { 采耳: [5] } },
    goods: { gifts: { 银耳羹: [1, 30] } },
  },
]

/** The cards that a store sells, and the rules by which they are recharged. */
export function seedCardTypes({ world, time, store }: SeedContext) {
  const base = store.id * 10_000
  let [lastRule, lastGift] = [base + 1000, base + 2000]

  function included({ gifts, choose }: Named, field: 'itemId' | 'goodsId'): Included {
    const catalogue = field === 'itemId' ? ofStore(world.items, store) : ofStore(world.goods, store)
    const idOf = (name: string) => catalogue.find((one) => one.name === name)!.id
    return {
      choose,
      gifts: Object.entries(gifts).map(([name, [number, days]]) => ({
        id: ++lastGift,
        number,
        days,
        [field]: idOf(name),
      })),
    }
  }
  const withIds = <T extends SeededTerms>({ items, goods, ...terms }: T) => ({
    ...terms,
    items: items && included(items, 'itemId'),
    goods: goods && included(goods, 'goodsId'),
  })

  const usual = { storeId: store.id, kind: cardKinds.storedValue, chain: false, onSale: true }
  typesUntil(time.day().add(2, 'year').startOf('year').valueOf()).forEach(({ rules = {}, ...type }, i) => {
    const typeId = base + 101 + i
    world.cardTypes.push({ id: typeId, ...usual, ...withIds(type) })
    for (const [name, terms] of Object.entries(rules))
      world.cardRules.push({ id: ++lastRule, typeId, name, ...withIds(terms) })
  })
}
