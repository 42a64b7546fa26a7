/** So many of a service or of goods that come with a card or a recharge. */
export interface IncludedGift {
  id: number
  itemId?: number
  goodsId?: number
  number: number
  /** For how long they hold; for ever without. */
  days?: number
}

/** The services, or the goods, that terms include. */
export interface Included {
  gifts: IncludedGift[]
  /** The buyer takes exactly so many of them; all without. */
  choose?: number
}

/** What a guest gets for a price: with a new card of a type, or by one of that type's rules. */
export interface Terms {
  price: number
  /** The money that is given on the first day, or with `nextDay` on the next business day. */
  gift: number
  nextDay?: boolean
  /** Further money, month by month. The first comes a month after the sale. */
  months?: number[]
  items?: Included
  goods?: Included
  /** For how long all that is included holds, whatever each says itself. */
  giftDays?: number
}

/** Terms on which the cards of a type are recharged. A new card can be had on them too. */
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
