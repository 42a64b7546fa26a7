import type { PunchPlace } from './attendance'
import { read, readOrEmpty, write, type Flag, type Id } from './base'

/** How a store's rooms are named. */
export const roomNaming = { byName: '1', byCode: '2' } as const

/** A store's switches and values. Codes come as numbers or as text. */
export interface StoreSettings extends PunchPlace {
  storeModel: number
  /** Text of codes, see `roomNaming`. */
  showRoomType: string
  /** 1 punching is verified by position, else by the store's Wi-Fi. */
  isPunch: Id
  isSignin: Flag
  isPunchByPhone: Flag
  isConsumeSms: Flag
  /** A group-buy voucher may be topped up to another platform's. */
  isTuanRepair: Flag
  /** 1: the till drops the small change, 2: it rounds to the yuan. */
  isWipe: Id
  /** Guests without a card get the first discount plan unless the cashier chooses another. */
  isUseDiscount: Flag
  /** The count vouchers of all of a member's cards may be used, whichever card pays. */
  isUseDifferentCardTicket: Flag
  /** A card pays for minor items from its principal only. */
  isMiniReal: Flag
  isCallShow: Flag
  isCallTwinkle: Flag
  /** 0 every open call blinks, else waiter calls only. */
  callTwinkleSelect: Id
  /** 1: the board shows technicians by name, else by job number. */
  staffShowNameOrCode: Id
  /** A technician may change the item of their own clock. */
  staffClockIsChangeItem: Flag
  /** The store numbers new cards itself. */
  isAutoCardNo: Flag
  /** Extra gifts may be added to a new card, and to a recharge. */
  incomeItem: Flag
  rechargeItem: Flag
  /** For how many days an extra gift holds, unless the seller says otherwise. */
  validityDay: number
  /** 1: commissions count by the time of checkout, else of entry. */
  statisticsType: Id
  /** Money taken for bookings belongs to the cash flow. */
  isCashFlow: Flag
  clockSetting: {
    /** The seller of a card is marked as required. */
    isMustSales: Flag
    /** A new card asks for an SMS code when it pays. */
    isCardSms: Flag
    /** A card can be recharged even if its type is off sale. */
    isRecharge: Flag
    /** What is due is taken by scanning the guest's payment code. */
    isScanPayment: Flag
    /** The till applies reduction rules without being asked. */
    autoRule: Flag
    /** Text of codes, screens that mask phone numbers: "5" the member pages. */
    phoneEncryption: string
    isShowPeopleNum: Flag
    isShowMoney: Flag
  }
}

/** A node of the permission menu. */
export interface MenuNode {
  nameCn: string
  sort: number
  children?: MenuNode[]
}

/**
 * The operations that the app knows on the workbench. The backend calls a room's and a tag's alike, "新增消费" and
 * "结账"; only the numbers of their tiles tell them apart.
 */
export type WorkbenchOperation =
  | '房态技师'
  | '开房'
  | '调派'
  | '房间消费'
  | '房间结账'
  | '退房'
  | '新增呼叫'
  | '呼叫服务员'
  | '绑定会员'
  | '打扫房间'
  | '房扫提成'
  | '房间联房'
  | '房间预离'
  | '房间测试'
  | '手牌管理'
  | '发牌'
  | '手牌消费'
  | '手牌结账'
  | '退牌'
  | '手牌联牌'
  | '会员查询'
  | '办卡'
  | '充值'
  | '存酒'
  | '取酒'
  | '存取酒明细'
  | '预约登记'
  | '预约信息'
  | '客人等待'
  | '我的预约'
  | '我的等待'
  | '技师预离'
  | '我的排班'
  | '提成汇总'
  | '考勤打卡'
  | '代打卡'
  | '打卡设置'
  | '实时数据'

/** An element of the workbench: 1 search, 2 the grid of operations, 3 to 13 one card each. */
export interface HomeElement {
  id: Id
  elementName: string
  /** The grid's tiles; in the list of all elements, groups of tiles. */
  subList?: HomeElement[]
  /** A card's own settings, a JSON text. */
  extData?: string | null
}

/** The latest published version of the app. */
export interface AppVersion {
  /** Numbers separated by ".". */
  ver: string
  /** Address of the Android package. */
  downloadLink: string
  updateContentList: string[]
  /** 2: the update can't be put off. */
  updateType: Id
}

export const workbenchApi = {
  'GET /api/homepage/getHomepageStaffConfig': read<object, HomeElement[]>('JSON', []),
  'GET /api/homepage/getAllHomepageElement': read<object, HomeElement[]>('JSON', []),
  'POST /api/homepage/saveHomepageStaffConfig': write<'nothing', HomeElement[], null>('JSON'),
  'POST /api/homepage/updateSetting': write<'nothing', { id: Id; extData: string }, null>('JSON'),
  'GET /api/staffApplet/room/getByStore': readOrEmpty<{ storeId?: Id }, Partial<StoreSettings>>('JSON'),
  'GET /api/staffAppletUser/getAppLastVer': read<object, AppVersion>('FORM', { updateContentList: [] }),
  /** Sends a test message to these rooms; to every room when `ids` is empty. */
  'POST /api/staffAppletUser/sendRemind': write<'nothing', { ids: string }, null>('JSON'),
  'POST /api/appletMenu/getMenuList': read<object, MenuNode[]>('FORM', []),
}
