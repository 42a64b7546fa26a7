import type { StaffEntry } from './account'
import { read, readOrEmpty, write, type Flag, type Id } from './base'
import type { PayKind } from './payments'

/**
 * The kinds of requests: a store's income or expense, a reward or penalty, the correction of a bill or of a card's
 * bill.
 */
export const todoTypes = { cashEntry: 1, reward: 2, bill: 3, cardBill: 4 } as const
export const auditStates = { pending: 1, approved: 2, rejected: 3 } as const
export type Verdict = typeof auditStates.approved | typeof auditStates.rejected

/** A request that somebody has to approve or reject, or has decided already. */
export interface ToDoItem {
  id: Id
  /** See `todoTypes`. */
  type: Id
  /** See `auditStates`. */
  auditFlag: Id
  storeId?: Id
  storeName: string
  createTime: string
  /** Who made the request. `remark` says why. */
  createName?: string | null
  remark?: string | null

  /** Only requests without a bill have the person concerned, the kind of money and the amount. */
  userName?: string
  typeName?: string
  money?: number
  /** Pictures of the vouchers: addresses without their scheme, each followed by ";". */
  rewardImg?: string | null

  /** The number of the bill to be corrected. */
  checkoutCode?: string
}

/** A payment of a bill under review: as it was settled, and as it is to be. */
export interface CorrectedLine {
  /** Absent on a line that the reviewer adds. */
  id?: Id
  paymentId: Id
  paymentName: string
  receiptsMoney: number | string
  /** Empty while no method is chosen. */
  changePaymentId: Id
  changePaymentName: string
  changeReceiptsMoney: number | string
  /** The trade number. Only payments by a scanned code have one. */
  outTradeNo?: string | null
  /** 0 if the line belongs to the settled payments. */
  delFlag?: Id
  /**
   * Only on a line that the reviewer adds. `index` is the number of lines before it, and `myId` the time at which it
   * was added.
   */
  isAdd?: boolean
  index?: number
  myId?: number
}

/** Gift money of a card's bill. */
export interface CorrectedMoneyGift {
  id?: Id
  giveMoney: number
  changeGiveMoney: number | string
  /** Set if the money has been paid out. */
  isHandle?: Flag | null
  /** 1 if it is paid out in instalments, else it is paid out the next day. */
  giveType: Id
  timerTime: string
}

/** The text in place of an expiry date if a gift has none. */
export const NO_EXPIRY = '永久有效'

/** A service or goods that was given with a card's bill. If the reviewer adds one, most fields are empty at first. */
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
  /** How many were given, how many of them aren't used yet, and the corrected number. */
  totalNumber: number
  number: number
  changeNumber: number
  expiryTime?: string
  changeExpiryTime?: string
  /** See `giftSources`. */
  giveItemType?: number
  /** Only on a gift that the reviewer adds. `myId` is the time at which it was added. */
  isAdd?: boolean
  myId?: number
}

/** A seller of a card, and the part of the bill that counts for them. */
export interface SellerShare {
  /** Empty while nobody is chosen. */
  staffId: Id
  staffCode?: string
  staffName?: string
  billMoney: number | string
}

/** The fields that both kinds of bills under review have. */
interface ReviewedCheckout {
  checkoutCode: string
  /** On a card's bill 1 if the card was opened, 2 if it was recharged. */
  checkOutType: Id
  /** The state of the request, see `auditStates`. */
  statusType: Id
  /** Why the bill is to be corrected. */
  description: string
  remark?: string | null
  /** The amount received, without group buying. */
  realMoney: number
  cardId?: Id
  integralScore?: number
  giveMoney?: number
  totalGiveMoney?: number
  /** Monitoring pictures: addresses without their scheme, each followed by ";". */
  captureImgs?: string | null
}

/** The discounts of a bill. Those that begin with "all" are for the whole bill, the others for single lines. */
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
      /** The amount received through group buying. */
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
    /** The card as it is now. For `type` see `cardKinds`, for `realMoney` see `MemberCard`. */
    cardPO: Record<'id' | 'userId' | 'type', Id> &
      Record<'balance' | 'integralScore' | 'realMoney' | 'giveMoney', number>
  }
  cashierList: CorrectedLine[]
  giveMoneyList: CorrectedMoneyGift[]
  itemList: CorrectedGift[]
  extraItemList: CorrectedGift[]
}

export type BillCorrection = ConsumptionCorrection | CardCorrection

/** The decision on a bill's correction, with all its lines. */
export interface BillDecision {
  cashierReduceList: CorrectedLine[]
  giveMoneyList: CorrectedMoneyGift[]
  reduceDTO: Omit<ReviewedCheckout, 'statusType' | 'captureImgs'> & {
    /** The id of the request. */
    id: Id
    statusType: Verdict
    createTime?: string
    tuanRealMoney?: number
    /** The sum of the corrected lines. */
    changeRealMoney: string
    /** Both fields hold the corrected gift money that has been paid out. */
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
  /** "1" for pending requests, "2" for decided ones. */
  auditFlag: string
  /** See `todoTypes`. "3" stands for both kinds of bills, an empty text for all requests. */
  type: string
}

const listTodos = readOrEmpty<TodoFilter & { showVersion: 1 }, { list: ToDoItem[]; total: number }>('JSON', {
  list: [],
  total: 0,
})
const readTodo = read<{ type?: Id; id?: Id }, ToDoItem>('JSON')
const decide = write<'nothing', { type?: Id; id?: Id; auditFlag: Verdict; storeId?: Id }, null>('JSON')
/** Approves all pending requests or, if one can't be approved, none. */
const approveAll = write<'nothing', { type: string }, null>('JSON')
/** `statusType` is the type of the request, see `todoTypes`. */
const readBill = read<{ statusType?: Id; id?: Id; storeId?: Id }, BillCorrection>('JSON', { cashierList: [] })
/** Decides a correction without changing it. */
const decideAsAsked = write<'nothing', { id?: Id; statusType: Verdict }, null>('JSON')

/** Each endpoint exists twice: for staff and for owners. */
export const approvalsApi = {
  'POST /api/staffAppletUser/getUntreatedDetailList': listTodos,
  'POST /api/homeAppletStoreManage/getUntreatedDetailList': listTodos,
  'POST /api/staffAppletUser/getUntreatedDetail': readTodo,
  'POST /api/homeAppletStoreManage/getUntreatedDetail': readTodo,
  'POST /api/staffAppletUser/updateUntreatedDetail': decide,
  'POST /api/homeAppletStoreManage/updateUntreatedDetail': decide,
  'GET /api/staffAppletUser/batchUpdateUntreatedDetail': approveAll,
  'GET /api/homeAppletStoreManage/batchUpdateUntreatedDetail': approveAll,
  'GET /api/staffApplet/room/getByStatusType': readBill,
  'GET /api/homeApplet/room/getByStatusType': readBill,
  'GET /api/staffApplet/room/reverseReduceById': decideAsAsked,
  'GET /api/homeApplet/room/reverseReduceById': decideAsAsked,
  'POST /api/staffApplet/room/reverseReduce': write<'nothing', BillDecision, null>('JSON'),
  'POST /api/homeApplet/room/reverseReduce': write<'nothing', BillDecision, null>('JSON'),
  'POST /api/staffApplet/room/mcReverseReduce': write<'nothing', CardBillDecision, null>('JSON'),
  'POST /api/homeAppleMemberCard/reverseReduce': write<'nothing', CardBillDecision, null>('JSON'),

  /** Lists that staff get from other endpoints. */
  'GET /api/homeApplet/room/getListForPay': read<{ storeId?: Id }, PayKind[]>('JSON', []),
  'POST /api/homeApplet/room/getStaffList': read<
    { staffType: Id | null; status: Id | null; storeId?: Id },
    StaffEntry[]
  >('JSON', []),
}
