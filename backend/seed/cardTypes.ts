import { cardKinds, clockTypes } from '@contract'
import { ofStore, type CardType, type CouponKind } from '../world'
import type { Sowing } from './sowing'

type Given<T, Needed extends keyof T> = Pick<T, Needed> & Partial<T>

const short = (balanceNotEnough: number, balanceNotEnoughRule: number) => ({
  balanceNotEnough,
  balanceNotEnoughRule,
})

const types: Given<CardType, 'name' | 'price' | 'gift' | 'balanceNotEnough' | 'balanceNotEnoughRule'>[] = [
  { name: '银卡', price: 500, gift: 50, ...short(2, 1) },
  { name: '金卡', price: 1000, gift: 150, ...short(1, 2) },
  { name: '钻石卡', price: 2000, gift: 400, chain: true, ...short(2, 3) },
  { name: '开业纪念卡', price: 300, gift: 100, onSale: false, ...short(2, 4) },
  { name: '足疗十次卡', price: 1580, gift: 0, kind: cardKinds.count, ...short(1, 1) },
]

/** The cards that a store sells. */
export function seedCardTypes({ world, store: { id: storeId } }: Sowing) {
  const usual = { storeId, kind: cardKinds.storedValue, chain: false, onSale: true }
  world.cardTypes.push(...types.map((type, i) => ({ id: storeId * 10_000 + 101 + i, ...usual, ...type })))
}

/** The coupons that it gives. */
export function seedCouponKinds({ world, store }: Sowing) {
  const idsOf = (list: { id: number; storeId: number; name: string }[], ...names: string[]) =>
    ofStore(list, store)
      .filter(({ name }) => names.includes(name))
      .map(({ id }) => id)
  const feet = idsOf(world.items, '经典足疗', '草本足疗', '中式推拿')
  const kinds: Given<CouponKind, 'name' | 'days' | 'activity'>[] = [
    {
      name: '新客30元券',
      money: 30,
      itemIds: feet,
      stacks: true,
      days: 30,
      activity: '新会员礼',
      welcome: true,
    },
    {
      name: 'SPA八五折券',
      ratio: 85,
      itemIds: idsOf(world.items, '精油SPA', '热石SPA'),
      days: 60,
      nextDay: true,
      activity: '新会员礼',
      welcome: true,
    },
    { name: '老客50元券', money: 50, itemIds: feet, days: 30, activity: '老客回馈' },
    {
      name: '轮钟八折券',
      ratio: 80,
      itemIds: feet,
      clockTypes: [clockTypes.rotation],
      days: 90,
      activity: '春季养生',
    },
    {
      name: '茶饮20元券',
      money: 20,
      goodsIds: idsOf(world.goods, '西湖龙井', '陈皮普洱'),
      days: 45,
      activity: '生日礼',
    },
  ]
  const usual = { storeId: store.id, stacks: false, itemIds: [], goodsIds: [], clockTypes: [] }
  world.couponKinds.push(...kinds.map((kind, i) => ({ id: store.id * 10_000 + 201 + i, ...usual, ...kind })))
}
