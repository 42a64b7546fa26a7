import type { Call, Id } from './base'
import type { BillLine } from './bills'
import type { HandTag } from './rooms'

/** A tag's state. It is locked while a till settles it. */
export const handStates = { free: 0, inUse: 1, locked: 3 } as const

/** What can be done with a tag. A person may do it when their menu "手牌管理" has a child with its number as `sort`. */
export const handOps = {
  page: 0,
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

/** What menus call them. */
export const handOperations: Record<number, string> = {
  [handOps.page]: '页面',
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
}

/** Why a tag comes back. A reason is sent by its text. */
export const returnReasons = { mistake: '发错牌', leaves: '有事不消费了', paid: '已结账退牌' } as const

/** Refusals that say something of a tag. */
export const handRefusals = {
  /** Somebody else has just issued it. */
  taken: 520005,
  /** It can't be returned: something is still to be paid. */
  unpaid: 520007,
  /** It can't be returned, for another reason. */
  notReturnable: 520017,
  notLocked: 520028,
  /** It can be returned only together with the end of its services. */
  beingServed: 520031,
} as const

/** A tag as its own pages know it. Rooms and clocks carry only the short form. */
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
  /** The party that it is joined to. */
  handGroupId?: Id | null
}

/** A row in which the store shows its tags; it has nothing to do with joined ones. */
export interface HandTagGroup {
  groupId: Id
  groupName: string
  handList: FullHandTag[]
}

export interface TagCounts {
  allHand: number
  freeHand: number
  useHand: number
  lockHand: number
}

export interface HandQuery {
  /** None means every state. */
  handStatus: Id[]
  /** Any part of a tag's number. */
  handCode: string
  storeId?: Id
}

/** A tag in use, and who has received its guest. */
export interface TagReception extends HandTag {
  receptionName?: string | null
  receptionCode?: string | null
}

/** One tag, or a whole party: then every field is a list, joined by ",". */
export interface JoinableTags {
  handId: string
  handCode: string
  roomName: string | null
}

export interface RoomCard {
  /** What is printed on it. */
  roomCardNumber: string
  /** Its inner code. */
  roomCardCode: string
}

interface TagReturn {
  returnReason: string
  handCodeList: string[]
}

export interface HandTagsApi {
  'POST /api/staffApplet/hand/handStatusCount': Call<object, TagCounts>
  'POST /api/homeApplet/hand/handStatusCount': Call<{ storeId: Id }, TagCounts>
  'POST /api/staffApplet/hand/pageByGroup': Call<HandQuery, HandTagGroup[]>
  'POST /api/homeApplet/hand/pageByGroup': Call<HandQuery, HandTagGroup[]>

  'GET /api/staffApplet/hand/getBillInfoByHand': Call<{ handCode: string }, TagReception[]>
  /** The tags of a party. */
  'POST /api/staffApplet/hand/getBillInfoListByGroupId': Call<{ handGroupId: Id }, HandTag[]>
  /** `storeTime` is when the guest came. */
  'GET /api/staffApplet/hand/getHandBillDetail': Call<
    { handCode: string },
    { detailList: BillLine[]; storeTime: string | null }
  >

  /** `staffId` receives the guest. */
  'POST /api/staffApplet/hand/giveHand': Call<{ handCodeString: string; remark: string; staffId: Id }, null>
  /** Ends a till's lock, whoever holds it. */
  'GET /api/staffApplet/hand/unlockHand': Call<{ handCode: string }, null>
  'GET /api/staffApplet/hand/updateHandRemark': Call<{ remark: string; handCode: string }, null>

  /** The rooms that a tag may enter. */
  'POST /api/staffApplet/room/getRoomForGuestHand': Call<
    object,
    { id: Id; roomCode: string; roomName: string }[]
  >
  'GET /api/staffApplet/hand/handInRoom': Call<{ handCodeString: string; roomId: Id }, null>
  'GET /api/staffApplet/hand/handOutRoom': Call<{ handCodeString: string }, null>

  /** Whether a tag could be returned now, and why not. */
  'POST /api/staffApplet/room/checkHand': Call<
    { handCodeString: string },
    { result: boolean; reason: string }
  >
  /** All of the tags, or none: see `handRefusals`. */
  'POST /api/staffApplet/hand/returnHands': Call<TagReturn & { handCode: string }, null>
  'POST /api/merchant/sicHand/returnHandsAndDownClock': Call<TagReturn, null>

  /** `isSplit` 0: what can be joined, 1: the tags that can leave their party. */
  'GET /api/staffApplet/room/getHandGroupList': Call<{ isSplit: 0 | 1 }, JoinableTags[]>
  /** Ids joined by ",". */
  'GET /api/staffApplet/room/handleGroup': Call<{ isSplit: 0 | 1; handIds: string }, null>

  /** A technician's running clock goes onto another tag. */
  'POST /api/staff/replaceHand': Call<{ companeRoomId: Id; staffId: Id; newHandId: Id }, null>

  /** The cards that no room has; `roomCodeCode` is any part of a number or of an inner code. */
  'POST /api/roomCard/getList': Call<{ roomCodeCode: string }, RoomCard[]>
  'POST /api/roomCard/bindCard': Call<
    { roomId: string; status: 1; type: 0; roomCardCodeList: string[] },
    null
  >
}
