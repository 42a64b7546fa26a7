/** A discount on services: for the holders of one type of card, or without one for everybody. */
export interface Plan {
  id: number
  storeId: number
  name: string
  /** So many per cent are left to pay. */
  percent: number
  cardTypeId?: number
}

/** Where guests buy vouchers before they come. */
export interface Platform {
  id: number
  name: string
  /** What its payments are booked under. */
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

/** So many units of a service or of goods. They are waived where the guests have had them. */
export interface Gift {
  id: number
  soldId: number
  number: number
}

/** It asks for an amount of main services, or for certain services. */
export interface Tier {
  id: number
  money?: number
  itemIds?: number[]
  gifts: Gift[]
}

/** One of its tiers can be chosen for a bill. */
export interface GiftRule {
  id: number
  storeId: number
  name: string
  /** See `ruleConditions`. */
  condition: string
  /** All gifts of the tier are waived, not one of them. */
  allGifts: boolean
  /** It holds only for the bill of one hand tag or, in a store without tags, of one room. */
  single?: boolean
  tiers: Tier[]
}

export const discountRecords = () => ({
  plans: [] as Plan[],
  platforms: [] as Platform[],
  groupBuyOffers: [] as GroupBuyOffer[],
  giftRules: [] as GiftRule[],
})
