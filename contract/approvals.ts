import type { StaffEntry } from './account'
import type { Call, Flag, Id } from './base'
import type { PayKind } from './payments'

/** What is asked for: a store's income or expense, a reward or a penalty, the correction of a bill or of a card's bill. */
export const todoTypes = { cashEntry: 1, reward: 2, bill: 3, cardBill: 4 } as const
export const auditStates = { pending: 1, approved: 2, rejected: 3 } as const
export type Verdict = typeof auditStates.approved | typeof auditStates.rejected

/** A request that waits for somebody's word, or has got it. */
export interface ToDoItem {
  id: Id
  /** See `todoTypes`. */
  type: Id
  /** See `auditStates`. */
  auditFlag: Id
  storeId?: Id
  storeName: string
  createTime: string
  /** Who filed it, and why. */
  createName?: string | null
  remark?: string | null

  /** Without a bill: whom it concerns, its kind and its amount. */
  userName?: string
  typeName?: string
  money?: number
  /** Its vouchers: addresses without their scheme, each followed by ";". */
  rewardImg?: string | null

  /** The number of the bill to be corrected. */
  checkoutCode?: string
}

/** A payment of a bill under review: as it was settled, and as it is to be. */
export interface CorrectedLine {
  /** A line that the reviewer adds has none. */
  id?: Id
  paymentId: Id
  paymentName: string
  receiptsMoney: number | string
  /** Empty while no method is chosen. */
  changePaymentId: Id
  changePaymentName: string
  changeReceiptsMoney: number | string
  /** Only where a code was scanned. */
  outTradeNo?: string | null
  /** 0: it belongs to the settled payments. */
  delFlag?: Id
  /** On a line that the reviewer adds: how many there were before it, and when that was. */
  isAdd?: boolean
  index?: number
  myId?: number
}

/** Gift money of a card's bill. */
export interface CorrectedMoneyGift {
  id?: Id
  giveMoney: number
  changeGiveMoney: number | string
  /** It has been paid out. */
  isHandle?: Flag | null
  /** 1: an instalment; else it is paid out the next day. */
  giveType: Id
  timerTime: string
}

/** Stands in place of the expiry date of a gift that has none. */
export const NO_EXPIRY = '永久有效'

/** A service or goods that was given with a card's bill. Of an added one, nothing is chosen at first. */
export interface CorrectedGift {
  id?: Id
  /** See `giftKinds`. */
  type?: Id
  itemId?: Id
  itemName: string
  itemCode: string
  isChain?: Flag
  price?: number
  round?: number | ''
  /** So many were given, so many of them aren't used yet, and so many are to have been given. */
  totalNumber: number
  number: number
  changeNumber: number
  expiryTime?: string
  changeExpiryTime?: string
  /** See `giftSources`. */
  giveItemType?: number
  /** On a gift that the reviewer adds: when that was. */
  isAdd?: boolean
  myId?: number
}

/** A seller of a card's bill, and the amount that counts for them. */
export interface SellerShare {
  /** Empty while nobody is chosen. */
  staffId: Id
  staffCode?: string
  staffName?: string
  billMoney: number | string
}

/** What both kinds of bills under review have. */
interface ReviewedCheckout {
  checkoutCode: string
  /** On a card's bill, 1: the card was opened, 2: recharged. */
  checkOutType: Id
  /** The state of the request, see `auditStates`. */
  statusType: Id
  /** Why it is to be changed. */
  description: string
  remark?: string | null
  /** What was received, without group buying. */
  realMoney: number
  cardId?: Id
  integralScore?: number
  giveMoney?: number
  totalGiveMoney?: number
  /** Monitoring pictures: addresses without their scheme, each followed by ";". */
  captureImgs?: string | null
}

/** What was taken off a bill; on "all…" off the whole of it. */
export interface BillDiscounts {
  discountMoney?: number
  discountName?: string
  /** What is left to pay, as a fraction. */
  allDiscountRate?: number
  ruleGiveMoney?: number
  quanMoneyGoods?: number
  quanMoneyItem?: number
  tuanMoney?: number
  couponMoney?: number
  ticketMoney?: number
  zeroMoney?: number
  freeMoney?: number
  grantByName?: string
  singleFreeCause?: string
  allFreeMoney?: number
  allGrantByName?: string
  allFreeCause?: string
  allDiscountMoney?: number
  allDiscountCause?: string
}

export interface ConsumptionCorrection {
  checkout: ReviewedCheckout &
    BillDiscounts & {
      roomNames: string
      handCodes: string
      buyMoney: number
      serviceMoney: number
      /** What was received through group buying. */
      tuanRealMoney?: number
    }
  cashierList: CorrectedLine[]
}

export interface CardCorrection {
  checkout: ReviewedCheckout & {
    cardNo: string
    memberName: string
    phone: string
    changeRealMoney: number
    changeTotalGiveMoney: number
    changeIntegralScore: number | string
    royaltyList: SellerShare[]
    /** The card as it is now: `realMoney` is its principal. See `cardKinds` for its type. */
    cardPO: Record<'id' | 'userId' | 'type', Id> &
      Record<'balance' | 'integralScore' | 'realMoney' | 'giveMoney', number>
  }
  cashierList: CorrectedLine[]
  giveMoneyList: CorrectedMoneyGift[]
  itemList: CorrectedGift[]
  extraItemList: CorrectedGift[]
}

export type BillCorrection = ConsumptionCorrection | CardCorrection

/** The word on a bill's correction, with all its lines. */
export interface BillDecision {
  cashierReduceList: CorrectedLine[]
  giveMoneyList: CorrectedMoneyGift[]
  reduceDTO: Omit<ReviewedCheckout, 'statusType' | 'captureImgs'> & {
    /** Of the request. */
    id: Id
    statusType: Verdict
    createTime?: string
    tuanRealMoney?: number
    /** The sum of the corrected lines. */
    changeRealMoney: string
    /** Both: the corrected gift money that has been paid out. */
    changeGiveMoney?: number
    changeTotalGiveMoney?: number
    changeIntegralScore?: number | string
  }
}

export interface CardBillDecision extends BillDecision {
  /** The included gifts, then the extra ones. */
  itemList: CorrectedGift[]
  saleList: SellerShare[]
}

export interface TodoFilter {
  /** "1" pending, "2" decided. */
  auditFlag: string
  /** See `todoTypes`; "3" is both kinds of bills, empty is all. */
  type: string
}

type ListTodos = Call<TodoFilter & { showVersion: 1 }, { list: ToDoItem[]; total: number }>
type ReadTodo = Call<{ type?: Id; id?: Id }, ToDoItem>
type Decide = Call<{ type?: Id; id?: Id; auditFlag: Verdict; storeId?: Id }, null>
/** All that are pending, or none. */
type ApproveAll = Call<{ type: string }, null>
/** Here `statusType` is the request's type. */
type ReadBill = Call<{ statusType?: Id; id?: Id; storeId?: Id }, BillCorrection>
/** Decides a correction as it was asked for. */
type DecideAsAsked = Call<{ id?: Id; statusType: Verdict }, null>

/** Each of them once for staff and once for owners. */
export interface ApprovalsApi {
  'POST /api/staffAppletUser/getUntreatedDetailList': ListTodos
  'POST /api/homeAppletStoreManage/getUntreatedDetailList': ListTodos
  'POST /api/staffAppletUser/getUntreatedDetail': ReadTodo
  'POST /api/homeAppletStoreManage/getUntreatedDetail': ReadTodo
  'POST /api/staffAppletUser/updateUntreatedDetail': Decide
  'POST /api/homeAppletStoreManage/updateUntreatedDetail': Decide
  'GET /api/staffAppletUser/batchUpdateUntreatedDetail': ApproveAll
  'GET /api/homeAppletStoreManage/batchUpdateUntreatedDetail': ApproveAll
  'GET /api/staffApplet/room/getByStatusType': ReadBill
  'GET /api/homeApplet/room/getByStatusType': ReadBill
  'GET /api/staffApplet/room/reverseReduceById': DecideAsAsked
  'GET /api/homeApplet/room/reverseReduceById': DecideAsAsked
  'POST /api/staffApplet/room/reverseReduce': Call<BillDecision, null>
  'POST /api/homeApplet/room/reverseReduce': Call<BillDecision, null>
  'POST /api/staffApplet/room/mcReverseReduce': Call<CardBillDecision, null>
  'POST /api/homeAppleMemberCard/reverseReduce': Call<CardBillDecision, null>

  /** The owner's forms of two lists. */
  'GET /api/homeApplet/room/getListForPay': Call<{ storeId?: Id }, PayKind[]>
  'POST /api/homeApplet/room/getStaffList': Call<
    { staffType: Id | null; status: Id | null; storeId?: Id },
    StaffEntry[]
  >
}
