import { read, write, type Id } from './base'
import type { BillLine } from './bills'
import type { CountVoucher, Coupon } from './members'
import type { CashierLine } from './payments'

export interface DiscountPlan {
  id: Id
  name: string
}

/** The values of a store's `isWipe`. With any other value nothing is rounded. */
export const roundings = { wipe: 1, toYuan: 2 } as const

/** Something on the bill that a tier waives. */
export interface GiftItem {
  id: number
  itemName: string
  mainPicture?: string | null
  /** See `lineTypes`. Anything but a service counts as goods. */
  itemType: number
  price: number
  /** Minutes of a service. */
  round?: number | null
  /** How many of them are waived. */
  number: number
  /** 0 if staff may choose it. */
  giveType: number
  /** Set if it is chosen. */
  active: boolean
  /** How many times it is taken, if its tier applies more than once. */
  useNumber?: number
}

export const tierStates = { free: 0, chosen: 1, excluded: 2 } as const

/** A condition, and what is waived if it is met. */
export interface ReductionTier {
  id: number
  /** See `tierStates`. */
  useType: number
  /** Set if the condition is met. */
  active: boolean
  useMoney: number
  /** How many times it applies, and the most that it may. */
  useNumber: number
  maxNumber: number
  includeItemList: { itemName: string }[]
  giveItemList: GiftItem[]
  /** The id of its rule. The app sets it when it sends the tier. */
  exemptionType?: string
}

/** What the tiers of a rule ask for. Any other code is an amount, too. */
export const ruleConditions = { items: '1', everyAmount: '2', amount: '3' } as const
/** Where a rule holds. Any other code is one hand tag, too. */
export const ruleScopes = { tag: '1', room: '2', anywhere: '3' } as const
/** A rule's `reductionContent` where all gifts of a tier are waived, not one of them. */
export const ALL_GIFTS = '1'

export interface ReductionRule {
  id: number
  rulesName: string
  /** The first is one of `ruleScopes`. */
  exemptionRules: string[]
  roomCode?: string | null
  handCode?: string | null
  /** See `ruleConditions`. */
  exemptionType: string
  reductionContent: Id
  itemList: ReductionTier[]
}

/** What a platform sells for an item. */
export interface GroupBuyVoucher {
  id: Id
  name: string
  payAmount: number | string
  /** 1 to 3 stand for the pictures of platforms; anything else is a picture's path. */
  img: Id
  groupTypeId: Id
  groupTypeName: string
}

/** How many units of an item vouchers are to pay for. */
export interface CountedItem {
  itemCode: string
  itemId: Id
  number: number
}

export const handleTypes = { groupBuy: 2, coupon: 3 } as const
/** What `isCancel` takes back: one coupon, all that came with the card, or what lies on one line. */
export const cancels = { coupon: 1, card: 2, line: 3 } as const

/** The whole bill with all that is chosen for it, and perhaps one change. */
export interface Repricing {
  detailList: BillLine[]
  giveItemList: GiftItem[]
  itemNumberList: CountedItem[]
  allCouponList?: Coupon[]
  cardId?: Id
  userId?: Id
  isPhone?: Id
  /** See `handleTypes`. */
  handleType?: BillLine['handleType']
  /** See `cancels`. */
  isCancel?: Id
  couponId?: Id
  couponDetailId?: Id
  tuanItemId?: Id
  tuanNumber?: number
  tuanDiscountId?: Id
  tuanRepairDiscountId?: Id
  receiptCode?: string
}

/** The figures of the due lines. Those that are texts have two places; lists are joined by ",". */
export interface CheckoutOrder {
  cardId: Id
  cardTypeId: Id
  userId: Id
  isUseCard: false
  discountId: Id
  discountName?: string
  detailIds: string
  /** Each with its `detailId`, and with the plan's id whether it takes the plan or not. */
  discountList: BillLine[]
  buyMoney: string
  serviceMoney: string
  discountMoney: number
  freeMoney: string
  tuanMoney: number
  tuanRealMoney: string
  quanMoneyItem: number
  quanMoneyGoods: number
  ruleGiveMoney: number
  ruleGiveNumber: number
  notIntegralMoney: number
  /** The amount that rounding takes off; negative if it adds. */
  zeroMoney: number | string
  /** The sum of the payments. */
  realMoney: number
  returnMoney: 0
  giveMoney: 0
  invoiceMoney: 0
  manualCode: ''
  handIds: string
  handCodes: string
  roomIds: string
  roomCodes: string
  roomNumber: 1
  remark: string
}

/** The result codes of a checkout that was accepted. */
export const checkoutAccepted: readonly number[] = [0, 2, 200130]

/** The member's side of a question about a bill. */
type ForItems = { cardId: Id; userId: Id; itemCodes: string[]; itemIds: Id[] }

export const checkoutApi = {
  'GET /api/staffApplet/room/getAllUserDiscountPlan': read<object, DiscountPlan[]>('FORM', []),
  /** `cardId` is the id of the card's type. */
  'GET /api/staffApplet/room/getDiscountPlan': read<{ cardId: Id; schemeType: 0 }, DiscountPlan[]>(
    'FORM',
    [],
  ),
  /**
   * `data2` holds the member's coupons as they are afterwards. It changes nothing here, but with a voucher's code it has the
   * platform verify it.
   */
  'POST /api/staffApplet/room/updateDetailListByNumber': write<
    'nothing',
    Repricing,
    BillLine[],
    { data2: Coupon[] | null }
  >('JSON', []),

  'POST /api/staffApplet/room/getRuleList': read<
    { detailList: BillLine[]; giveItemList: GiftItem[]; roomIds: Id[]; handIds: Id[]; cardTypeId?: Id },
    ReductionRule[]
  >('JSON', [{ itemList: [{ includeItemList: [], giveItemList: [] }], exemptionRules: [] }]),
  /** `confirmType` is 0 to choose a gift and 1 to release it. */
  'POST /api/staffApplet/room/confirmRule': read<
    { allRuleList: ReductionRule[]; confirmItem: ReductionTier; confirmType: 0 | 1 },
    ReductionRule[]
  >('JSON', [{ itemList: [{ includeItemList: [], giveItemList: [] }], exemptionRules: [] }]),

  'POST /api/staffApplet/room/getCouponListByItems': read<
    ForItems & { detailList: BillLine[]; itemNumberList: CountedItem[]; isPhone: Id },
    Coupon[]
  >('JSON', []),
  /** An empty `cardId` stands for all of the member's cards. */
  'POST /api/staffApplet/room/getCountListByItems': read<ForItems, CountVoucher[]>('JSON', []),

  /** The store's account with the group-buy platforms, if it has one. */
  'POST /api/staffApplet/meituan/getByStore': read<{ storeId: Id }, object | null>('JSON QUERY'),
  /** `dataId` is an item; without `groupTypeId` all platforms are meant. */
  'POST /api/staffApplet/room/getDiscountInfoForDataId': read<
    { cardId: 0; dataId: Id; schemeType: 1; groupTypeId?: Id },
    GroupBuyVoucher[]
  >('JSON', []),
  /** The vouchers of other platforms that can be topped up to this one. */
  'POST /api/staffApplet/room/getRepairDiscountList': read<
    { dataId: Id; groupTypeId: Id; payAmount: number | string },
    GroupBuyVoucher[]
  >('JSON', []),

  'POST /api/staffApplet/room/createCheckout': write<
    'nothing',
    { cashierCreateList: CashierLine[]; checkoutCreateDTO: CheckoutOrder },
    null
  >('JSON'),
}
