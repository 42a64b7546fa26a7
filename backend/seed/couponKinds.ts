/*
 * Adds a fixed set of coupon kinds for the store, turning the names of items and goods into ids
 * from this store's own catalogue. Items and goods must be seeded before, or the id lists stay
 * empty. Each kind is laid over shared defaults, so an entry states only what differs.
 */
import { clockTypes } from '@contract'
import { ofStore, type CouponKind } from '../world'
import type { SeedContext } from './context'

type Given<T, Needed extends keyof T> = Pick<T, Needed> & Partial<T>

/** The coupons that a store gives. */
export function seedCouponKinds({ world, store }: SeedContext) {
  // A name that the store lacks is dropped silently, and the ids follow the order of the list, not
  // that of the names.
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
  // The position gives the id, so store 11 gets 110201 to 110205. The kind is spread last, so that
  // its own values replace the defaults.
  world.couponKinds.push(...kinds.map((kind, i) => ({ id: store.id * 10_000 + 201 + i, ...usual, ...kind })))
}
