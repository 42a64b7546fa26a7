/** A discount on services: for holders of one type of card or, without `cardTypeId`, for everybody. */
export interface Plan {
  id: number
  storeId: number
  name: string
  /** The percentage that is left to pay. */
  percent: number
  cardTypeId?: number
}

/** A group-buying platform, on which guests buy vouchers before they come. */
export interface Platform {
  id: number
  name: string
  /** The payment method under which its payments are booked. */
  methodId: number
  /** The stores for which it verifies a voucher's code. */
  boundStoreIds: number[]
}

/** A platform's voucher for one unit of a service. */
export interface GroupBuyOffer {
  id: number
  storeId: number
  platformId: number
  itemId: number
  name: string
  price: number
}

/** Units of a service or of goods that are free, if the guests have had them. */
export interface Gift {
  id: number
  soldId: number
  number: number
}

/** One step of a gift rule: the bill must hold this amount of main services, or these services. */
export interface Tier {
  id: number
  money?: number
  itemIds?: number[]
  gifts: Gift[]
}

/** A rule that makes services or goods free. The cashier can choose one of its tiers for a bill. */
export interface GiftRule {
  id: number
  storeId: number
  name: string
  /** See `ruleConditions`. */
  condition: string
  /** True if all gifts of a tier are free, false if the cashier chooses one. */
  allGifts: boolean
  /** The rule applies only to the bill of one hand tag or, in a store without tags, of one room. */
  single?: boolean
  tiers: Tier[]
}

export const discountRecords = () => ({
  plans: [] as Plan[],
  platforms: [] as Platform[],
  groupBuyOffers: [] as GroupBuyOffer[],
  giftRules: [] as GiftRule[],
})
