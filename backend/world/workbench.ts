import { hasTags, isTechnician } from './derive'
import type { Right, Staff } from './records/staff'
import type { Store } from './records/stores'

/** An operation or a card that can be placed on a workbench, with its number. */
interface Offer {
  id: number
  name: string
}
interface Group {
  name: string
  tiles: Offer[]
}

const roomTiles = {
  boards: { tile: 50, name: '房态技师' },
  checkIn: { tile: 51, name: '开房' },
  dispatch: { tile: 52, name: '调派' },
  roomCheckout: { tile: 55, name: '结账' },
  vacate: { tile: 56, name: '退房' },
  newCall: { tile: 57, name: '新增呼叫' },
  callWaiter: { tile: 58, name: '呼叫服务员' },
  roomOrder: { tile: 59, name: '新增消费' },
  bindMember: { tile: 60, name: '绑定会员' },
  cleaning: { tile: 61, name: '打扫房间' },
  cleaningPay: { tile: 62, name: '房扫提成' },
  joinRooms: { tile: 63, name: '房间联房' },
  roomsLeaving: { tile: 64, name: '房间预离' },
  testRooms: { tile: 65, name: '房间测试' },
}
const tagTiles = {
  handTags: { tile: 43, name: '手牌管理' },
  issueTag: { tile: 44, name: '发牌' },
  tagOrder: { tile: 45, name: '新增消费' },
  tagCheckout: { tile: 46, name: '结账' },
  returnTag: { tile: 47, name: '退牌' },
  joinTags: { tile: 48, name: '手牌联牌' },
}
const memberTiles = {
  members: { tile: 30, name: '会员查询' },
  newCard: { tile: 31, name: '办卡' },
  recharge: { tile: 32, name: '充值' },
  depositWine: { tile: 33, name: '存酒' },
  withdrawWine: { tile: 34, name: '取酒' },
  wineHistory: { tile: 35, name: '存取酒明细' },
}
const guestTiles = {
  newBooking: { tile: 20, name: '预约登记' },
  bookings: { tile: 21, name: '预约信息' },
  waiting: { tile: 22, name: '客人等待' },
  ownBookings: { tile: 23, name: '我的预约' },
  ownWaiting: { tile: 24, name: '我的等待' },
}
const staffTiles = {
  techniciansLeaving: { tile: 10, name: '技师预离' },
  schedule: { tile: 11, name: '我的排班' },
  commissions: { tile: 12, name: '提成汇总' },
  punch: { tile: 13, name: '考勤打卡' },
  punchForOthers: { tile: 14, name: '代打卡' },
  punchSettings: { tile: 15, name: '打卡设置' },
}
const dataTiles = {
  figures: { tile: 1, name: '实时数据' },
}
/** Every operation of the workbench. Being granted one also gives the right to what it opens. */
export const tiles = { ...roomTiles, ...tagTiles, ...memberTiles, ...guestTiles, ...staffTiles, ...dataTiles }

const group = (name: string, members: Record<string, { tile: number; name: string }>): Group => ({
  name,
  tiles: Object.values(members).map((one) => ({ id: one.tile, name: one.name })),
})
const numbersOf = (...names: (keyof typeof tiles)[]) => names.map((name) => tiles[name].tile)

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
    'boards',
    'techniciansLeaving',
    'handTags',
    'roomOrder',
    'roomCheckout',
    'newBooking',
    'waiting',
    'newCard',
    'members',
    'depositWine',
    'cleaning',
    'newCall',
    'punch',
    'figures',
  ),
  cards: [3, 5, 6, 4, 7],
}
const technicianOffers = {
  tiles: numbersOf(
    'punch',
    'schedule',
    'ownBookings',
    'ownWaiting',
    'commissions',
    'cleaning',
    'cleaningPay',
  ),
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
