import type { WorkbenchOperation } from '@contract'
import { hasTags, isTechnician } from './derive'
import type { Right, Staff } from './records/staff'
import type { Store } from './records/stores'

/** An operation or a card that can be placed on a workbench, with its number. */
interface Offer {
  id: number
  name: string
}
interface Tile {
  tile: number
  /** As phones get it; by default the operation's own name. */
  name?: string
}
interface Group {
  name: string
  tiles: Offer[]
}

const roomTiles = {
  房态技师: { tile: 50 },
  开房: { tile: 51 },
  调派: { tile: 52 },
  房间结账: { tile: 55, name: '结账' },
  退房: { tile: 56 },
  新增呼叫: { tile: 57 },
  呼叫服务员: { tile: 58 },
  房间消费: { tile: 59, name: '新增消费' },
  绑定会员: { tile: 60 },
  打扫房间: { tile: 61 },
  房扫提成: { tile: 62 },
  房间联房: { tile: 63 },
  房间预离: { tile: 64 },
  房间测试: { tile: 65 },
}
const tagTiles = {
  手牌管理: { tile: 43 },
  发牌: { tile: 44 },
  手牌消费: { tile: 45, name: '新增消费' },
  手牌结账: { tile: 46, name: '结账' },
  退牌: { tile: 47 },
  手牌联牌: { tile: 48 },
}
const memberTiles = {
  会员查询: { tile: 30 },
  办卡: { tile: 31 },
  充值: { tile: 32 },
  存酒: { tile: 33 },
  取酒: { tile: 34 },
  存取酒明细: { tile: 35 },
}
const guestTiles = {
  预约登记: { tile: 20 },
  预约信息: { tile: 21 },
  客人等待: { tile: 22 },
  我的预约: { tile: 23 },
  我的等待: { tile: 24 },
}
const staffTiles = {
  技师预离: { tile: 10 },
  我的排班: { tile: 11 },
  提成汇总: { tile: 12 },
  考勤打卡: { tile: 13 },
  代打卡: { tile: 14 },
  打卡设置: { tile: 15 },
}
const dataTiles = {
  实时数据: { tile: 1 },
}
/** Every operation of the workbench. Being granted one also gives the right to what it opens. */
export const tiles: Record<WorkbenchOperation, Tile> = {
  ...roomTiles,
  ...tagTiles,
  ...memberTiles,
  ...guestTiles,
  ...staffTiles,
  ...dataTiles,
}

const group = (name: string, members: Record<string, Tile>): Group => ({
  name,
  tiles: Object.entries(members).map(([operation, tile]) => ({
    id: tile.tile,
    name: tile.name ?? operation,
  })),
})
const numbersOf = (...names: WorkbenchOperation[]) => names.map((name) => tiles[name].tile)

const HAND_TAGS = '手牌'
const groups = [
  group('房间', roomTiles),
  group(HAND_TAGS, tagTiles),
  group('会员', memberTiles),
  group('预约与等待', guestTiles),
  group('技师与考勤', staffTiles),
  group('数据', dataTiles),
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

/** Cards about a person's own clocks: only technicians have any. */
const ownClockCards = [11, 12, 9]

/** What a workbench shows until its user arranges it. A technician may choose only from these. */
const managerDefaults = {
  tiles: numbersOf(
    '房态技师',
    '技师预离',
    '手牌管理',
    '房间消费',
    '房间结账',
    '预约登记',
    '客人等待',
    '办卡',
    '会员查询',
    '存酒',
    '打扫房间',
    '新增呼叫',
    '考勤打卡',
    '实时数据',
  ),
  cards: [3, 5, 6, 4, 7],
}
const technicianOffers = {
  tiles: numbersOf('考勤打卡', '我的排班', '我的预约', '我的等待', '提成汇总', '打扫房间', '房扫提成'),
  cards: [...ownClockCards, 8, 10, 13],
}

export const isTile = (right: Right, id: number) =>
  typeof right === 'object' && 'tile' in right && right.tile === id

/** What the store lets a staff member place on their workbench. */
export function offersFor(staff: Staff, store: Store): { groups: Group[]; cards: Offer[] } {
  const { rights, withheld = [] } = staff
  if (rights === 'none') return { groups: [], cards: [] }
  const isGranted = ({ id }: Offer) =>
    (rights === 'all' || technicianOffers.tiles.includes(id)) && !withheld.some((right) => isTile(right, id))
  return {
    groups: groups
      .filter(({ name }) => hasTags(store) || name !== HAND_TAGS)
      .map((one) => ({ ...one, tiles: one.tiles.filter(isGranted) }))
      .filter((one) => one.tiles.length),
    cards: cards
      .filter(({ id }) => rights === 'all' || technicianOffers.cards.includes(id))
      .filter(({ id }) => isTechnician(staff) || !ownClockCards.includes(id)),
  }
}

export const defaultsFor = ({ rights }: Staff) => (rights === 'all' ? managerDefaults : technicianOffers)
