import {
  hasGuests,
  isOn,
  roomNaming,
  roomStates,
  same,
  serviceStates,
  storeModels,
  type Id,
  type RoomTile,
  type StoreSettings,
  type WaitEntry,
} from '@contract'
import dayjs from 'dayjs'
import { hasCode } from '@/common/formats'
import type { RoomKind } from '@/features/boardParts/colours'

/** A store's settings for its room tiles. */
export interface RoomSettings {
  /** Shows a room's name instead of its code. */
  showHomeName: boolean
  isCallShow: boolean
  isCallTwinkle: boolean
  /** 0: every open call blinks; otherwise only calls for a waiter. */
  callTwinkleSelect: number
  isShowPeopleNum: boolean
  isShowMoney: boolean
  /** See `storeModels`. */
  storeModel: number
}

export const roomSettings = (store: Partial<StoreSettings> = {}): RoomSettings => ({
  showHomeName: hasCode(store.showRoomType, roomNaming.byName),
  isCallShow: isOn(store.isCallShow),
  isCallTwinkle: isOn(store.isCallTwinkle),
  callTwinkleSelect: Number(store.callTwinkleSelect ?? 0),
  isShowPeopleNum: isOn(store.clockSetting?.isShowPeopleNum),
  isShowMoney: isOn(store.clockSetting?.isShowMoney),
  storeModel: Number(store.storeModel ?? storeModels.rooms),
})

/** The backend sends codes as numbers or texts; this makes them texts. */
export const roomRecord = (tile: RoomTile): RoomTile => ({
  ...tile,
  status: String(tile.status),
  isOpen: String(tile.isOpen),
  isCost: isOn(tile.isCost),
})

/** A room on the board: its record, and what the board knows besides. */
export interface BoardRoom {
  tile: RoomTile
  /** When the record arrived, and the time up to which the tile counts its minutes. */
  at: number
  now: number
  typeName: string
  /** The guest who waits for this room. */
  wait?: Pick<WaitEntry, 'waitTimeNum' | 'estimateTimeNum'>
}

/**
 * The icon before a line: hand tags, room cards, technicians who haven't reported yet, technicians in service, and a
 * waiting guest.
 */
type TileIcon = '牌' | '卡' | '未' | '技' | 'wait'

/** A line of a tile. Its font colour may be that of another kind of tile. */
export interface TileLine {
  font: RoomKind
  parts: { icon?: TileIcon; text: string }[]
  /** The text may take two lines. */
  wraps?: boolean
}

export interface TileView {
  /** Determines the tile's colours. */
  kind: RoomKind
  name: string
  money?: string
  /** The guests have paid in advance. */
  settled?: boolean
  /** The room's type; after it the number of guests and beds. */
  type?: string
  people?: string
  joined?: string
  waiting?: string
  lines: TileLine[]
  corner?: string
  /** The text of the corner that sets the room free. */
  ready?: string
  beds?: number
  blinks?: boolean
}

const { free, toClean, cleaning, repair, reserved } = roomStates
const plainKinds: Record<string, RoomKind> = {
  [free]: 'free',
  [toClean]: 'dirty',
  [cleaning]: 'dirty',
  [repair]: 'repair',
  [reserved]: 'booked',
}

/**
 * Works out what a room's tile shows. Returns `undefined` if the app doesn't know the room's state. Owners see
 * simpler tiles.
 */
export function tileView(room: BoardRoom, settings: RoomSettings, forOwner = false): TileView | undefined {
  const { tile } = room
  const kind = plainKinds[tile.status]
  const view = kind ? plainTile(room, kind) : guestTile(room, settings)
  if (!view) return undefined
  view.name = settings.showHomeName ? tile.name : tile.code
  if (settings.isShowPeopleNum && !(forOwner && kind && kind !== 'booked')) {
    const people = `${tile.roomNumber}/${tile.bedNumber}位`
    view.people = forOwner ? people : `(${people})`
    if (!forOwner) view.type = room.typeName
  }
  if (forOwner) delete view.ready
  return view
}

/**
 * An expected wait counts down to 0. A negative figure says how late a technician is: only the backend knows that, so
 * it doesn't change.
 */
const stillToWait = (expected: number, age: number) => (expected > 0 ? Math.max(expected - age, 0) : expected)

/** Leaves out today's date, or at least the present year. */
const shortTime = (time: string, now: number) =>
  time.replace(dayjs(now).format('YYYY-MM-DD '), '').replace(dayjs(now).format('YYYY-'), '')

function plainTile({ tile, now }: BoardRoom, kind: RoomKind): TileView {
  const { remark, reservationRoomPO: booking } = tile
  const texts = {
    [free]: ['空闲'],
    [toClean]: ['待打扫'],
    [cleaning]: ['打扫中'],
    [repair]: [remark, '待维修'],
    [reserved]: [
      booking && `预约至${shortTime(booking.endTime, now)}`,
      booking?.saleCode && `接待：${booking.saleCode}`,
    ],
  }[tile.status]!
  return {
    kind,
    name: '',
    lines: texts
      .filter((text) => !!text)
      .map((text) => ({ font: kind, parts: [{ text: text! }], wraps: true })),
    ready: { [toClean]: '已洁', [repair]: '已修' }[tile.status],
    beds: ['free', 'dirty'].includes(kind) ? tile.bedNumber : undefined,
  }
}

function guestTile({ tile, at, now, wait }: BoardRoom, settings: RoomSettings): TileView | undefined {
  const checkout = isOn(tile.isOpen)
  const over = same(tile.status, roomStates.serviceOver) && !checkout
  const occupied = same(tile.status, roomStates.occupied) && !checkout
  if (!hasGuests(tile) || !['0', '1'].includes(tile.isOpen)) return undefined

  const age = Math.floor((now - at) / 60_000)
  const called = tile.callNum > 0
  const callShown = settings.isCallShow && called
  const rests = isOn(tile.guestRest)
  const unpaid = !isOn(tile.isPre) && !!Number(tile.paidMoney)
  const nobody = !tile.staffList?.length && !called && !rests && !tile.waitInfo
  const unreported = (tile.staffList ?? []).filter((clock) =>
    same(clock.serviceStatus, serviceStates.notReported),
  )
  const serving = (tile.staffList ?? []).filter((clock) => same(clock.serviceStatus, serviceStates.inService))

  const plain: RoomKind = rests ? 'rest' : 'occupied'
  const guest: RoomKind = callShown ? 'call' : plain
  const due: RoomKind = unpaid ? 'unpaid' : 'toVacate'
  const view: TileView = {
    kind: checkout ? 'checkout' : occupied || callShown || rests || called || tile.isCost ? guest : due,
    name: '',
    money: settings.isShowMoney && tile.paidMoney > 0 ? `￥${tile.paidMoney}` : undefined,
    settled: !checkout && isOn(tile.isPre) && !tile.isCost,
    joined:
      settings.isShowPeopleNum && tile.guestRoomVO?.roomCode && tile.guestRoomVO.roomName
        ? `联${tile.guestRoomVO.linkRoomIndex}`
        : undefined,
    waiting: wait?.waitTimeNum
      ? `已等${Math.trunc(wait.waitTimeNum + age)}',还要等${Math.trunc(stillToWait(wait.estimateTimeNum || 0, age))}'`
      : undefined,
    lines: [],
    blinks: settings.isCallTwinkle && called && (settings.callTwinkleSelect === 0 || isOn(tile.isCallWaiter)),
  }

  const line = (font: RoomKind, text: string, icon?: TileIcon) =>
    view.lines.push({ font, parts: [{ icon, text }] })
  /** Adds how many minutes something has lasted, if that is known. */
  const since = (font: RoomKind, text: string, minutes: Id | null | undefined) => {
    const lasted = minutes == null ? 0 : Number(minutes) + age
    line(font, lasted > 0 ? `${text}${lasted}分钟` : text)
  }

  if (occupied && nobody) {
    since('occupied', '已开房', tile.waitArrangeTime)
    view.corner = '待安排'
  }
  if (checkout) {
    since('checkout', '结账中', tile.date)
    view.corner = '结账中'
  }
  if (callShown) since('call', isOn(tile.isCallWaiter) ? '呼服务员' : '呼茶水', tile.callTime)
  if (over && nobody && !tile.isCost) {
    since(due, '已下钟', tile.date)
    view.corner = unpaid ? '待付款' : '待退房'
  }
  if (tile.isCost) since(occupied ? guest : plain, '计费中', tile.costTime)
  if (tile.remark) line(plain, `备注:${tile.remark}`)
  if (!checkout && rests && !tile.waitInfo && !unreported.length && !serving.length)
    since('rest', '休息中', tile.date)
  if (tile.roomCardNumber?.length) line(guest, tile.roomCardNumber.join(','), '卡')
  // The remaining time doesn't run before the technician has reported.
  const left = tile.leaveTime && tile.leaveTime - (unreported.length ? 0 : age)
  if (left && !tile.waitInfo && tile.staffList?.length && !same(tile.roomStatus, roomStates.serviceOver))
    line(guest, Math.trunc(left) < 0 ? `服务超时${-left}分钟` : `服务剩${Math.trunc(left)}分钟`)
  if (tile.waitInfo) line(occupied ? guest : plain, `等 ${tile.waitInfo}`, 'wait')
  const technicians = [
    { icon: '未' as const, clocks: unreported },
    { icon: '技' as const, clocks: serving },
  ].filter(({ clocks }) => clocks.length)
  if (technicians.length)
    view.lines.push({
      font: plain,
      parts: technicians.map(({ icon, clocks }) => ({
        icon,
        text: clocks.map((clock) => `${clock.cardNo},`).join(''),
      })),
    })
  if (tile.handList?.length) line(guest, tile.handList.map((tag) => tag.handCode).join(','), '牌')
  return view
}
