/*
 * Works out which operations and cards a staff member may place on a workbench, and which lists
 * apply until they arrange one. Two constant tables hold the whole offer, and `offersFor` narrows
 * them by the staff member's rights, the rights withheld from them and whether the store has hand
 * tags. Tiles and cards are numbered separately: 10 is 技师预离 as a tile but 我的等待 as a card.
 */
import { hasTags, isTechnician } from './derive'
import type { Right, Staff } from './records/staff'
import type { Store } from './records/stores'

/** What can stand on a workbench: operations by their number, in groups, and cards. */
interface Offer {
  id: number
  name: string
}
interface Group {
  name: string
  tiles: Offer[]
}

/**
 * Integer keys are enumerated in ascending order, so tiles appear by number, however the literal
 * is written.
 */
const group = (name: string, tiles: Record<number, string>): Group => ({
  name,
  tiles: Object.entries(tiles).map(([id, tile]) => ({ id: Number(id), name: tile })),
})

const HAND_TAGS = '手牌'
const groups = [
  group('房间', {
    50: '房态技师',
    51: '开房',
    52: '调派',
    55: '结账',
    56: '退房',
    57: '新增呼叫',
    58: '呼叫服务员',
    59: '新增消费',
    60: '绑定会员',
    61: '打扫房间',
    62: '房扫提成',
    63: '房间联房',
    64: '房间预离',
    65: '房间测试',
  }),
  group(HAND_TAGS, {
    43: '手牌管理',
    44: '发牌',
    45: '新增消费',
    46: '结账',
    47: '退牌',
    48: '手牌联牌',
  }),
  group('会员', { 30: '会员查询', 31: '办卡', 32: '充值', 33: '存酒', 34: '取酒', 35: '存取酒明细' }),
  group('预约与等待', { 20: '预约登记', 21: '预约信息', 22: '客人等待', 23: '我的预约', 24: '我的等待' }),
  group('技师与考勤', {
    10: '技师预离',
    11: '我的排班',
    12: '提成汇总',
    13: '考勤打卡',
    14: '代打卡',
    15: '打卡设置',
  }),
  group('数据', { 1: '实时数据' }),
]

const cards: Offer[] = [
  { id: 3, name: '实时数据' },
  { id: 4, name: '实时客流' },
  { id: 5, name: '场内提醒' },
  { id: 6, name: '有客房间提醒' },
  { id: 7, name: '我的客人等待' },
  { id: 8, name: '我的预约' },
  { id: 9, name: '今日钟数' },
  { id: 10, name: '我的等待' },
  { id: 11, name: '排钟操作' },
  { id: 12, name: '排钟信息' },
  { id: 13, name: '最近上钟' },
]

/** These have nothing to show to anybody but a technician. */
const ownClockCards = [11, 12, 9]

/** What somebody sees who has arranged nothing yet, and what a technician may choose from. */
const managerDefaults = {
  tiles: [50, 10, 43, 59, 55, 20, 22, 31, 30, 33, 61, 57, 13, 1],
  cards: [3, 5, 6, 4, 7],
}
/**
 * Serves as both filter and default, so an id added here is offered to technicians and also
 * preplaced.
 */
const technicianOffers = { tiles: [13, 11, 23, 24, 12, 61, 62], cards: [...ownClockCards, 8, 10, 13] }

/**
 * A bare number is a board operation: 50 doesn't match tile 50, only `{ tile: 50 }` does. The
 * `typeof` test must come first, because `in` throws on a number.
 */
export const isTile = (right: Right, id: number) =>
  typeof right === 'object' && 'tile' in right && right.tile === id

/** What the store lets a staff member place on their workbench. */
export function offersFor(staff: Staff, store: Store): { groups: Group[]; cards: Offer[] } {
  const { rights, withheld = [] } = staff
  if (rights === 'none') return { groups: [], cards: [] }
  // Applies to tiles only; withheld rights don't remove cards.
  const isGranted = ({ id }: Offer) =>
    (rights === 'all' || technicianOffers.tiles.includes(id)) && !withheld.some((right) => isTile(right, id))
  // Empty groups are dropped last: with technician rights 房间 keeps 61 and 62, while 会员 keeps
  // nothing and disappears.
  return {
    groups: groups
      .filter(({ name }) => hasTags(store) || name !== HAND_TAGS)
      .map(({ name, tiles }) => ({ name, tiles: tiles.filter(isGranted) }))
      .filter(({ tiles }) => tiles.length),
    cards: cards
      .filter(({ id }) => rights === 'all' || technicianOffers.cards.includes(id))
      .filter(({ id }) => isTechnician(staff) || !ownClockCards.includes(id)),
  }
}

/**
 * Depends on `rights` alone; withheld tiles and the store don't shorten these lists.
 */
export const defaultsFor = ({ rights }: Staff) => (rights === 'all' ? managerDefaults : technicianOffers)
