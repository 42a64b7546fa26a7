import { read, readOrEmpty, write, type Id, type Sums } from './base'
import type { BillLine } from './bills'
import type { HandTag } from './rooms'

/** A tag's state. A tag is locked while a till settles it. */
export const handStates = { free: 0, inUse: 1, locked: 3 } as const

/** The operations on a tag. A person may do one if their menu "手牌管理" has a child whose `sort` is its number. */
export const handOps = {
  detail: 1,
  issue: 2,
  remark: 3,
  leaveRoom: 4,
  enterRoom: 5,
  consume: 6,
  settleGroup: 7,
  settleOne: 8,
  unlock: 9,
  takeBack: 11,
} as const

/** The names of the operations in menus. */
export const handOperations = {
  [handOps.detail]: '详情',
  [handOps.issue]: '发牌',
  [handOps.remark]: '备注',
  [handOps.leaveRoom]: '手牌出房',
  [handOps.enterRoom]: '手牌进房',
  [handOps.consume]: '新增消费',
  [handOps.settleGroup]: '手牌组结账',
  [handOps.settleOne]: '单手牌结账',
  [handOps.unlock]: '解锁',
  [handOps.takeBack]: '退牌',
} as const
export type HandOp = keyof typeof handOperations

/** The reasons for returning a tag, as they are sent. */
export const returnReasons = { mistake: '发错牌', leaves: '有事不消费了', paid: '已结账退牌' } as const

/** Result codes that tell why an operation on a tag was refused. */
export const handRefusals = {
  /** Somebody else has just issued it. */
  taken: 520005,
  /** The tag can't be returned, because something is still to be paid. */
  unpaid: 520007,
  /** The tag can't be returned for another reason. */
  notReturnable: 520017,
  notLocked: 520028,
  /** The tag can only be returned if its services end too: see `returnHandsAndDownClock`. */
  beingServed: 520031,
} as const

/** A tag with all its fields. Rooms and clocks contain only the short form. */
export interface FullHandTag extends HandTag {
  /** The `id` as text. */
  handId: string
  /** See `handStates`. */
  handStatus: number
  /** What is still to be paid, in yuan. */
  unPayMoney: Id
  remark?: string | null
  roomId?: Id | null
  roomCode?: string | null
  roomName?: string | null
  /** The group of joined tags that it belongs to. */
  handGroupId?: Id | null
}

/** A row of tags on the board. It has nothing to do with groups of joined tags. */
export interface HandTagGroup {
  groupId: Id
  groupName: string
  handList: FullHandTag[]
}

const noTags = { allHand: 0, freeHand: 0, useHand: 0, lockHand: 0 } as const
export type TagCounts = Sums<typeof noTags>

export interface HandQuery {
  /** See `handStates`; empty for every state. */
  handStatus: Id[]
  /** Any part of a tag's number. */
  handCode: string
  storeId?: Id
}

/** A tag in use, with the staff member who has received its guest. */
export interface TagReception {
  handCode: string
  receptionName?: string | null
  receptionCode?: string | null
}

/** One tag or a group of joined ones. For a group each field holds several values, joined by ",". */
export interface JoinableTags {
  handId: string
  handCode: string
  roomName: string | null
}

export interface RoomCard {
  /** The number that is printed on the card. */
  roomCardNumber: string
  /** The code that is stored in the card. */
  roomCardCode: string
}

interface TagReturn {
  returnReason: string
  handCodeList: string[]
}

export const handTagsApi = {
  'POST /api/staffApplet/hand/handStatusCount': readOrEmpty<object, TagCounts>('FORM', noTags),
  'POST /api/homeApplet/hand/handStatusCount': readOrEmpty<{ storeId: Id }, TagCounts>('FORM QUERY', noTags),
  'POST /api/staffApplet/hand/pageByGroup': read<HandQuery, HandTagGroup[]>('JSON', [{ handList: [] }]),
  'POST /api/homeApplet/hand/pageByGroup': read<HandQuery, HandTagGroup[]>('JSON', [{ handList: [] }]),

  'GET /api/staffApplet/hand/getBillInfoByHand': read<{ handCode: string }, TagReception[]>('FORM', []),
  /** Returns a group's joined tags. */
  'POST /api/staffApplet/hand/getBillInfoListByGroupId': read<{ handGroupId: Id }, HandTag[]>('FORM', []),
  /** `storeTime` is when the guest came. */
  'GET /api/staffApplet/hand/getHandBillDetail': readOrEmpty<
    { handCode: string },
    { detailList: BillLine[]; storeTime: string | null }
  >('FORM', { detailList: [] }),

  /** `staffId` is the staff member who receives the guest. */
  'POST /api/staffApplet/hand/giveHand': write<
    'nothing',
    { handCodeString: string; remark: string; staffId: Id },
    null
  >('JSON'),
  /** Releases a till's lock, whoever holds it. */
  'GET /api/staffApplet/hand/unlockHand': write<'nothing', { handCode: string }, null>('FORM'),
  'GET /api/staffApplet/hand/updateHandRemark': write<
    ['tags', 'record'],
    { remark: string; handCode: string },
    null
  >('FORM'),

  /** Returns the rooms that a tag may enter. */
  'POST /api/staffApplet/room/getRoomForGuestHand': read<
    object,
    { id: Id; roomCode: string; roomName: string }[]
  >('FORM', []),
  'GET /api/staffApplet/hand/handInRoom': write<
    ['tags', 'room'],
    { handCodeString: string; roomId: Id },
    null
  >('FORM'),
  'GET /api/staffApplet/hand/handOutRoom': write<'tags', { handCodeString: string }, null>('FORM'),

  /** Tells whether a tag could be returned now; if not, `reason` says why. */
  'POST /api/staffApplet/room/checkHand': read<
    { handCodeString: string },
    { result: boolean; reason: string }
  >('FORM QUERY'),
  /** Returns all of the tags or, if one is refused, none. See `handRefusals`. */
  'POST /api/staffApplet/hand/returnHands': write<'tags', TagReturn & { handCode: string }, null>('JSON'),
  'POST /api/merchant/sicHand/returnHandsAndDownClock': write<'tags', TagReturn, null>('JSON'),

  /** Returns the tags that can be joined if `isSplit` is 0, and those that can leave their group if it is 1. */
  'GET /api/staffApplet/room/getHandGroupList': read<{ isSplit: 0 | 1 }, JoinableTags[]>('FORM', []),
  /** Joins or splits tags; `handIds` holds ids joined by ",". */
  'GET /api/staffApplet/room/handleGroup': write<'tags', { isSplit: 0 | 1; handIds: string }, null>('FORM'),

  /** Moves a technician's running clock to another tag. */
  'POST /api/staff/replaceHand': write<'clock', { companeRoomId: Id; staffId: Id; newHandId: Id }, null>(
    'FORM',
  ),

  /** Returns the cards that are bound to no room. `roomCodeCode` is a part of a card's number or code. */
  'POST /api/roomCard/getList': read<{ roomCodeCode: string }, RoomCard[]>('FORM', []),
  'POST /api/roomCard/bindCard': write<
    'guests',
    { roomId: string; status: 1; type: 0; roomCardCodeList: string[] },
    null
  >('JSON'),
}
