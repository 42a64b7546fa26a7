/** Uses of a service, or pieces of goods, that come with a card or a recharge. */
export interface IncludedGift {
  id: number
  itemId?: number
  goodsId?: number
  number: number
  /** For how many days they are valid; without it, for ever. */
  days?: number
}

/** The services, or the goods, that terms include. */
export interface Included {
  gifts: IncludedGift[]
  /** How many of the gifts the buyer chooses; without it, they get all. */
  choose?: number
}

/** What a guest pays and gets: for a new card of a type, or by one of that type's rules. */
export interface Terms {
  price: number
  /** Gift money. It is credited at once or, with `nextDay`, on the next business day. */
  gift: number
  nextDay?: boolean
  /** Further gift money, a part each month. The first comes a month after the sale. */
  months?: number[]
  items?: Included
  goods?: Included
  /** For how many days all that is included is valid. It overrides the gifts' own `days`. */
  giftDays?: number
}

/** A rule by which cards of a type are recharged. New cards can be sold by it too. */
export interface CardRule extends Terms {
  id: number
  typeId: number
  name: string
}

export const cardTermRecords = () => ({
  cardRules: [] as CardRule[],
  /** How many card numbers each store has handed out, by its id. */
  cardNumbers: {} as Record<number, number>,
})
