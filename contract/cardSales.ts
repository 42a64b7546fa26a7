import { read, readOrEmpty, write, type Flag, type Id } from './base'
import type { CashierLine } from './payments'

/** When gift money comes: at once, on the next day, or a part at once and the rest month by month. */
export const giftTimings = { atOnce: 1, nextDay: 2, monthly: 3 } as const
/** Instalments are the same every month, or each month has its own. */
export const instalmentKinds = { even: 1, perMonth: 2 } as const
/** Included services or goods are all given, or the buyer takes exactly so many of them. */
export const giftChoices = { all: 1, some: 2 } as const
export const giftSources = { included: 1, extra: 2 } as const
export const giftKinds = { item: 1, goods: 2 } as const
export type GiftKind = keyof typeof giftKinds
export const expiryTypes = { never: 1, afterIssue: 2, afterFirstUse: 3, onDate: 4 } as const

/** A service or goods that comes with a card or a recharge. */
export interface IncludedEntry {
  /** Of this entry, not of the service or the goods. */
  id: Id
  itemName: string
  number: number
  price: number
  /** Minutes of a service. */
  round?: number
  mainPicture: string | null
  validityDay: number | null
}

/** What is given for a price. */
export interface CardTerms {
  id: Id
  /** The first day's gift and all months'. */
  totalGiveMoney: number
  /** See `giftTimings`. */
  accountType: Id
  firstAccountMoney: number
  /** See `instalmentKinds`. */
  periodizationType: Id
  periodizationCount: number
  /** The months' amounts, joined by ",". */
  periodizationMoney: string | number[] | null
  /** See `giftChoices`; with any other value the buyer takes what they like. */
  giveItemsType: Id
  giveItemsNum: number
  items: IncludedEntry[]
  giveGoodsType: Id
  giveGoodsNum: number
  goods: IncludedEntry[]
  /** Unless 0, it holds for all included entries. */
  goodItemExpiryDay: number | null
  /** Where the card is good. */
  storeList: Id[]
  chain: boolean
}

export interface RechargeRule extends CardTerms {
  rechargeName: string
  rechargeMoney: number
  /** Unless it is absent or 0, a new card costs this instead of `rechargeMoney`. */
  cardMoney?: number | null
  /** Its card type is on sale. */
  isOpen: Flag | null
}

export interface MemberCardType extends CardTerms {
  /** See `cardKinds`. */
  type: Id
  cardName: string
  cardMoney: number
}

/** A card type as the catalogue sums it up. */
export interface CardTypeNode {
  id: Id
  label: string
  isChain: boolean
  cardMoney: number
  totalGiveMoney: number
  /** See `expiryTypes`. */
  expiryType: number
  expiryDay: number | null
  immobilizationTime: string | null
  giveItemsType: number
  /** Of so many kinds. */
  itemsTypeCount: number
  /** Where all are given, their uses; where some are chosen, the kinds on offer. */
  giveItemsCount: number
  giveItemsNum: number
  giveGoodsType: number
  goodsTypeCount: number
  giveGoodsCount: number
  giveGoodsNum: number
}

/** Its roots have the ids of `cardKinds`. */
export interface CardTypeTree {
  cardTypeTree: { id: Id; label: string; children: CardTypeNode[] }[]
}

/** A gift of an order. An included one has the `id` of its entry in the terms, an extra one that of the catalogue. */
export interface GiftLine extends IncludedEntry {
  /** See `giftSources`. */
  sourceType: number
  /** See `giftKinds`. */
  type: number
}

/** The order of a card or of a recharge. It names no rule, but spells out its terms. */
export interface MemberCardDTO {
  typeId: Id
  type: Id
  cardName: string
  cardNo: string
  /** What the card's chip says. */
  cardCode: string
  userId: Id
  /** The member's name and phone number. */
  name: string
  remark: string
  checkoutRemark: string
  isCardSms: number
  chain: boolean
  storeList: Id[]

  realMoney: number
  /** See `giftTimings`. */
  giveType: Id
  /** In an opening the first day's gift, in a recharge the whole. */
  giveMoney: number
  firstAccountMoney: number
  /** The whole gift; in an opening only where it comes in instalments. */
  monthGiveTotal: number
  periodizationType: Id
  periodizationCount: number
  /** In a recharge with `perMonth` instalments, a 0 stands before the first month. */
  periodizationMoney: string
  monthGive: number
  /** The amounts of `periodizationMoney` by their places. */
  [month: `monthGive${number}`]: number | ''
  itemList: GiftLine[]

  staffId: Id
  saleList: { staffId: Id; billMoney: number }[]

  /** Only in an opening. */
  cardType?: Id
  /** Only in a recharge; `id` is the card's. */
  id?: Id
  typeName?: string
  totalGiveMoney?: number
}

export interface CardSale {
  cashierCreateList: CashierLine[]
  memberCardDTO: MemberCardDTO
}

export const cardSalesApi = {
  /** What is on sale. */
  'POST /api/staffApplet/member/getTreeByCardType': readOrEmpty<{ storeId?: Id }, CardTypeTree>('JSON', {
    cardTypeTree: [{ children: [] }],
  }),
  'POST /api/staffApplet/member/getTreeByAllCardType': readOrEmpty<{ storeId?: Id }, CardTypeTree>('JSON', {
    cardTypeTree: [{ children: [] }],
  }),
  'POST /api/staffApplet/member/getTypeById': read<{ id: Id }, MemberCardType>('JSON QUERY', {
    items: [],
    goods: [],
    storeList: [],
  }),
  /** `limitCard` is the card type. */
  'POST /api/staffApplet/member/getListByQuery': read<{ limitCard: Id; cardType: Id }, RechargeRule[]>(
    'JSON',
    [{ items: [], goods: [], storeList: [] }],
  ),
  'POST /api/staffApplet/member/getRuleById': read<{ id: Id }, RechargeRule>('JSON QUERY', {
    items: [],
    goods: [],
    storeList: [],
  }),
  'POST /api/staffApplet/member/getAutoCardNo': read<object, string>('JSON'),
  'POST /api/staffApplet/member/createCard': write<'nothing', CardSale, null>('JSON'),
  'POST /api/staffApplet/member/createRecharge': write<'nothing', CardSale, null>('JSON'),
}
