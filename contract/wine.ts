import { read, readOrEmpty, write, type Flag, type Id } from './base'

export const wineActions = { deposit: 1, withdrawal: 2 } as const
export type WineAction = (typeof wineActions)[keyof typeof wineActions]

export interface StorageWarehouse {
  id: Id
  name: string
}

export interface WineStorageRecord {
  goodsId: Id
  number: number
  /** Empty if there is none. */
  warehouseId: Id
  /** Only in a withdrawal. `maxNum` is how much was left before it. */
  name?: string
  stockStatus?: Flag
  maxNum?: number
}

export interface WineStorageRequest {
  type: WineAction
  records: WineStorageRecord[]
  userId: Id
  cardNo?: string
  /** Without `cardNo`, the member's id. */
  cardId: Id
}

/** One goods of a deposit or a withdrawal. */
export interface WineHistoryEntry {
  /** See `wineActions`. */
  action: number
  createTime: string
  goodsName: string
  number: number
  userName: string
  userPhone: string
  /** What the member had left of it afterwards, under all their cards. */
  remainNumber: number
  /** Who did it. */
  staffInfo: string | null
}

/** A member as the search for the holder of bottles lists them. */
export interface WineMember {
  id: Id
  name: string
  /** 1 male. */
  sex: Id
  phone?: string | null
  /** "YYYY-MM-DD" */
  birthday: string | null
  /** Host and path, without a scheme. */
  headPortrait: string | null
}

/** An empty field doesn't filter. */
export interface WineHistoryQuery {
  goodsIds: Id[]
  /** A part of the member's phone number. */
  searchStr: string
  staffId: Id
}

type Paged<Query> = Query & { offset: number; size: number }

export const wineApi = {
  /** `name` is a part of a name or of a phone number. */
  'POST /api/staffApplet/member/getUserPage': readOrEmpty<Paged<{ name: string }>, { list: WineMember[] }>(
    'JSON',
    { list: [] },
  ),
  'GET /api/staffStorage/getWarehouseList': read<object, StorageWarehouse[]>('FORM', []),
  /** The texts are shown one after the other. */
  'GET /api/staffStorage/userList': read<{ userId: Id }, { goodsDetailStr: string }[]>('JSON', []),
  'POST /api/staffStorage/add': write<'nothing', WineStorageRequest, null>('JSON'),
  'POST /api/staffStorage/pageList': readOrEmpty<Paged<WineHistoryQuery>, { list: WineHistoryEntry[] }>(
    'JSON',
    { list: [] },
  ),
}
