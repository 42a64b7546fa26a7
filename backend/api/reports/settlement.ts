import { cardOperations, moneyFlows, type CrossStoreSum } from '@contract'
import { roundToCent, total } from '../../core/amounts'
import { cardFlowsIn } from '../../ledger/cardFlows'
import type { Purse } from '../../ledger/memberRecords'
import { ofCompany, recordOf } from '../../ledger/members'
import { within, type Period } from '../../ledger/period'
import { find, type Store, type World } from '../../world'

const crossings = ['Recharge', 'Consumption', 'Transfer', 'Deduct'] as const
type Crossing = (typeof crossings)[number]

/** Money on one store's card that moved in another store, or to another store's card. */
interface Crossed extends Purse {
  kind: Crossing
  /** The store that sold the card, and the other one. */
  home: number
  other: number
}

const kindOf: { [flow: number]: Crossing | undefined } = {
  [moneyFlows.recharged]: 'Recharge',
  // A gift that is credited later belongs to its recharge.
  [moneyFlows.gift]: 'Recharge',
  [moneyFlows.consumed]: 'Consumption',
  [moneyFlows.writtenOff]: 'Deduct',
}

function crossedIn(world: World, store: Store, period: Period, now: number): Crossed[] {
  const flows = cardFlowsIn(world, store, period, now).flatMap(({ card, storeId, kind, principal, gift }) => {
    const crossing = card.storeId !== storeId && kindOf[kind]
    const amounts = { principal: Math.abs(principal), gift: Math.abs(gift) }
    return crossing ? [{ kind: crossing, home: card.storeId, other: storeId, ...amounts }] : []
  })
  const homeOf = (cardId?: number) => recordOf(world, store, 'cards', cardId)!.storeId
  const transfers = ofCompany(world, store, 'cardOperations')
    .filter(({ kind, at }) => kind === cardOperations.transferred && within(period, at))
    .map(({ cardId, toCardId, principal = 0, gift = 0 }) => ({
      kind: 'Transfer' as const,
      home: homeOf(cardId),
      other: homeOf(toCardId),
      principal,
      gift,
    }))
  return [...flows, ...transfers.filter(({ home, other }) => home !== other)]
}

/**
 * What a store's cards did in the company's other stores and theirs did here, and what the others owe it for that. Each
 * pair of stores is settled separately, so that what one store is owed equals to the cent what the other one owes.
 */
export function crossStoreSum(world: World, store: Store, period: Period, now: number): CrossStoreSum {
  const { settlement } = find(world.companies, store.companyId, '企业')
  const rates: Record<Crossing, number> = {
    Recharge: Number(settlement.topUpProportion),
    Consumption: Number(settlement.consumptionRatio),
    Transfer: Number(settlement.crossTransferRatio),
    Deduct: Number(settlement.crossDeductRatio),
  }
  const crossed = crossedIn(world, store, period, now).filter(
    ({ home, other }) => home === store.id || other === store.id,
  )
  const others = new Set(crossed.flatMap(({ home, other }) => [home, other]))
  others.delete(store.id)

  const sums: Partial<CrossStoreSum> = {}
  const balance = { principal: 0, gift: 0 }
  for (const kind of crossings) {
    const own = crossed.filter((one) => one.kind === kind)
    const ours = own.filter(({ home }) => home === store.id)
    const theirs = own.filter(({ home }) => home !== store.id)
    const sum = (some: Crossed[], field: keyof Purse) => total(some, (one) => one[field])
    const field = kind.toLowerCase() as Lowercase<Crossing>
    sums[`ourStore${kind}RealMoney`] = sum(ours, 'principal')
    sums[`ourStore${kind}GiveMoney`] = sum(ours, 'gift')
    sums[`outStore${kind}RealMoney`] = sum(theirs, 'principal')
    sums[`outStore${kind}GiveMoney`] = sum(theirs, 'gift')
    sums[`${field}Money`] = roundToCent(sum(ours, 'principal') + sum(ours, 'gift'))
    sums[`${field}CrossMoney`] = roundToCent(sum(theirs, 'principal') + sum(theirs, 'gift'))

    // A store that recharges another's card keeps the money, so it owes that to the card's store. For all
    // else the card's store owes.
    const sign = kind === 'Recharge' ? 1 : -1
    const share = (some: Crossed[], part: keyof Purse) => roundToCent((sum(some, part) * rates[kind]) / 100)
    for (const id of others) {
      const there = ours.filter(({ other }) => other === id)
      const here = theirs.filter(({ home }) => home === id)
      for (const part of ['principal', 'gift'] as const)
        balance[part] = roundToCent(balance[part] + sign * (share(there, part) - share(here, part)))
    }
  }
  return {
    ...(sums as CrossStoreSum),
    settlementAmountRealBalance: balance.principal,
    settlementAmountGiveBalance: balance.gift,
    settlementBalance: roundToCent(balance.principal + balance.gift),
  }
}
