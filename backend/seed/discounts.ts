/*
 * Fills the store's till with discount plans, group-buy offers and gift rules. Their tables use
 * names, which are looked up among the store's items, goods and card types, so these catalogues
 * must be seeded first: a name that isn't found throws. One counter numbers the plans, offers,
 * rules, tiers and gifts, while the platforms have fixed ids and are shared between stores.
 */
import { ruleConditions } from '@contract'
import { methodOf } from '../ledger/records'
import { ofStore, type Gift } from '../world'
import type { SeedContext } from './context'

/** Without a card type the plan is for everybody. The first plan of each kind is the usual one. */
const plans: [name: string, percent: number, cardType?: string][] = [
  ['全场九五折', 95],
  ['老客八八折', 88],
  ['银卡九折', 90, '银卡'],
  ['金卡八八折', 88, '金卡'],
  ['金卡生日七五折', 75, '金卡'],
  ['钻石卡八折', 80, '钻石卡'],
  ['纪念卡九五折', 95, '开业纪念卡'],
]

const offers: [platformId: number, item: string, name: string, price: number][] = [
  [1, '经典足疗', '经典足疗单人套餐', 158],
  [1, '经典足疗', '经典足疗工作日特惠', 138],
  [3, '经典足疗', '经典足疗直播专享', 128.8],
  [3, '经典足疗', '经典足疗新客体验', 99],
  [2, '经典足疗', '经典足疗60分钟', 148],
  [1, '草本足疗', '草本足疗单人套餐', 208],
  [3, '草本足疗', '草本足疗直播专享', 188],
  [1, '精油SPA', '精油SPA单人套餐', 328],
]

/** The discounts that a store's till offers. */
export function seedDiscounts({ world, store }: SeedContext) {
  const storeId = store.id
  let lastId = storeId * 10_000 + 500
  // Items are searched before goods and card types, so the earliest match wins if two of them
  // share a name.
  const idOf = (name: string) =>
    ofStore([...world.items, ...world.goods, ...world.cardTypes], store).find((one) => one.name === name)!.id
  const gift = (name: string, number = 1): Gift => ({ id: ++lastId, soldId: idOf(name), number })

  for (const [name, percent, cardType] of plans)
    world.plans.push({
      id: ++lastId,
      storeId,
      name,
      percent,
      cardTypeId: cardType ? idOf(cardType) : undefined,
    })

  // Seeding runs once for each store but the platforms belong to the whole world, so a later store
  // must not add them again. The offers refer to the ids 1 to 3 given here.
  if (!world.platforms.length)
    world.platforms.push(
      { id: 1, name: '平台团购', methodId: methodOf('平台团购'), boundStoreIds: [11, 12] },
      { id: 2, name: '本地生活', methodId: methodOf('平台团购'), boundStoreIds: [] },
      { id: 3, name: '抖音团购', methodId: methodOf('直播团购'), boundStoreIds: [11, 12] },
    )
  for (const [platformId, item, name, price] of offers)
    world.groupBuyOffers.push({ id: ++lastId, storeId, platformId, itemId: idOf(item), name, price })

  // Ids are drawn as the literals are evaluated: a rule, then its tier, then the tier's gifts. In
  // store 11 the seven plans and eight offers use 110501 to 110515, so the first rule is 110516,
  // its first tier 110517 and that tier's gifts 110518 and 110519.
  world.giftRules.push(
    {
      id: ++lastId,
      storeId,
      name: '满额赠茶点',
      condition: ruleConditions.amount,
      allGifts: false,
      tiers: [
        { id: ++lastId, money: 198, gifts: [gift('银耳羹'), gift('鲜榨橙汁')] },
        { id: ++lastId, money: 450, gifts: [gift('西湖龙井'), gift('水果拼盘')] },
      ],
    },
    {
      id: ++lastId,
      storeId,
      name: '每满200元送水',
      condition: ruleConditions.everyAmount,
      allGifts: true,
      tiers: [{ id: ++lastId, money: 200, gifts: [gift('矿泉水')] }],
    },
    {
      id: ++lastId,
      storeId,
      name: 'SPA礼遇',
      condition: ruleConditions.items,
      allGifts: true,
      single: true,
      tiers: [{ id: ++lastId, itemIds: [idOf('精油SPA')], gifts: [gift('采耳'), gift('一次性浴服')] }],
    },
  )
}
