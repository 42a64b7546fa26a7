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
  type RoomWorkItem,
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

/** What the tile of a room with guests depends on. */
function factsOf({ tile, at, now }: BoardRoom, settings: RoomSettings) {
  const clocks = tile.staffList ?? []
  const clocksThat = (state: number) => clocks.filter(({ serviceStatus }) => same(serviceStatus, state))
  const isCalled = tile.callNum > 0
  const isCallShown = isCalled && settings.isCallShow
  const isResting = isOn(tile.guestRest)
  const isSettling = isOn(tile.isOpen)
  const plain: RoomKind = isResting ? 'rest' : 'occupied'
  return {
    /** Minutes since the record came. Rounded, because the board's timer may fire shortly before a minute is full. */
    age: Math.round((now - at) / 60_000),
    isCalled,
    isCallShown,
    isResting,
    isSettling,
    isOver: !isSettling && same(tile.status, roomStates.serviceOver),
    /** No technician has been sent, and the guests neither rest nor wait for anything. */
    isQuiet: !clocks.length && !isCalled && !isResting && !tile.waitInfo,
    hasClocks: clocks.length > 0,
    unreported: clocksThat(serviceStates.notReported),
    serving: clocksThat(serviceStates.inService),
    /** The kind that gives the lines their colours. */
    plain,
    /** The same, but also showing that the guests have called. */
    guest: isCallShown ? 'call' : plain,
    /** The kind of the room once all services are over. */
    due: !isOn(tile.isPre) && Number(tile.paidMoney) ? 'unpaid' : 'toVacate',
  } as const
}
type Facts = ReturnType<typeof factsOf>

function kindOf(
  { isCost }: RoomTile,
  { isSettling, isOver, isCalled, isResting, guest, due }: Facts,
): RoomKind {
  if (isSettling) return 'checkout'
  return isOver && !isCalled && !isResting && !isCost ? due : guest
}

/** What the guests' stay has come to: its line, the field with its minutes, and the tile's corner. */
const phases = {
  checkout: { text: '结账中', since: 'date', corner: '结账中' },
  occupied: { text: '已开房', since: 'waitArrangeTime', corner: '待安排' },
  unpaid: { text: '已下钟', since: 'date', corner: '待付款' },
  toVacate: { text: '已下钟', since: 'date', corner: '待退房' },
} as const

/** Returns nothing while the other lines tell what is going on. */
function phaseOf({ isCost }: RoomTile, { isSettling, isOver, isQuiet, due }: Facts) {
  if (isSettling) return 'checkout'
  if (!isQuiet) return undefined
  if (!isOver) return 'occupied'
  return isCost ? undefined : due
}

const line = (font: RoomKind, text: string, icon?: TileIcon): TileLine => ({ font, parts: [{ icon, text }] })

/** The time that is left doesn't run before the technician has reported. */
function serviceTime({ leaveTime, roomStatus, waitInfo }: RoomTile, { hasClocks, unreported, age }: Facts) {
  const left = leaveTime && leaveTime - (unreported.length ? 0 : age)
  if (!left || !hasClocks || waitInfo || same(roomStatus, roomStates.serviceOver)) return undefined
  return Math.trunc(left) < 0 ? `服务超时${-left}分钟` : `服务剩${Math.trunc(left)}分钟`
}

function techniciansLine({ unreported, serving, plain }: Facts): TileLine | undefined {
  const named = (icon: TileIcon, clocks: RoomWorkItem[]) =>
    clocks.length ? [{ icon, text: clocks.map(({ cardNo }) => `${cardNo},`).join('') }] : []
  const parts = [...named('未', unreported), ...named('技', serving)]
  return parts.length ? { font: plain, parts } : undefined
}

/** The lines of a tile, in their order. */
function linesOf(tile: RoomTile, facts: Facts, phase?: keyof typeof phases): TileLine[] {
  const { isSettling, isOver, isCallShown, isResting, age, plain, guest } = facts
  /** Adds how many minutes something has lasted, if that is known. */
  function lasting(font: RoomKind, text: string, minutes: Id | null | undefined) {
    const lasted = minutes == null ? 0 : Number(minutes) + age
    return line(font, lasted > 0 ? `${text}${lasted}分钟` : text)
  }
  const isServed = facts.unreported.length > 0 || facts.serving.length > 0
  const timeLeft = serviceTime(tile, facts)
  const present = isSettling || isOver ? plain : guest
  const cards = tile.roomCardNumber?.join(',')
  const tags = tile.handList?.map(({ handCode }) => handCode).join(',')
  return [
    phase && lasting(phase, phases[phase].text, tile[phases[phase].since]),
    isCallShown && lasting('call', isOn(tile.isCallWaiter) ? '呼服务员' : '呼茶水', tile.callTime),
    tile.isCost && lasting(present, '计费中', tile.costTime),
    tile.remark && line(plain, `备注:${tile.remark}`),
    isResting && !isSettling && !isServed && !tile.waitInfo && lasting('rest', '休息中', tile.date),
    cards && line(guest, cards, '卡'),
    timeLeft && line(guest, timeLeft),
    tile.waitInfo && line(present, `等 ${tile.waitInfo}`, 'wait'),
    techniciansLine(facts),
    tags && line(guest, tags, '牌'),
  ].filter((one) => !!one)
}

function guestTile(room: BoardRoom, settings: RoomSettings): TileView | undefined {
  const { tile, wait } = room
  if (!hasGuests(tile) || !['0', '1'].includes(tile.isOpen)) return undefined
  const facts = factsOf(room, settings)
  const { age, isCalled, isSettling } = facts
  const phase = phaseOf(tile, facts)
  const { roomCode, roomName, linkRoomIndex } = tile.guestRoomVO ?? {}
  return {
    kind: kindOf(tile, facts),
    name: '',
    money: settings.isShowMoney && tile.paidMoney > 0 ? `￥${tile.paidMoney}` : undefined,
    settled: !isSettling && isOn(tile.isPre) && !tile.isCost,
    joined: settings.isShowPeopleNum && roomCode && roomName ? `联${linkRoomIndex}` : undefined,
    waiting: wait?.waitTimeNum
      ? `已等${Math.trunc(wait.waitTimeNum + age)}',还要等${Math.trunc(stillToWait(wait.estimateTimeNum || 0, age))}'`
      : undefined,
    lines: linesOf(tile, facts, phase),
    corner: phase && phases[phase].corner,
    blinks:
      settings.isCallTwinkle && isCalled && (settings.callTwinkleSelect === 0 || isOn(tile.isCallWaiter)),
  }
}
