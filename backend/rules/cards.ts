import { cardStates } from '@contract'
import { roundToCent } from '../core/amounts'
import { refuse } from '../core/refusal'
import { Accounts, giftShare } from '../ledger/accounts'
import type { Card } from '../ledger/memberRecords'
import { cardIn, stateOf } from '../ledger/members'
import { methodOf, type Payment } from '../ledger/records'
import type { Here } from './floor'

export const accountsOf = ({ world, store, time }: Here) => new Accounts(world, store, time.now())

/** Returns a card that the store can find. Refuses one that is lost, void, frozen or expired. */
export function usableCard({ world, store, time }: Here, id: unknown): Card {
  const card = cardIn(world, store, id)
  return stateOf(card, time.now()) === cardStates.normal ? card : refuse('此会员卡已过期或无效')
}

/**
 * Returns a payment by card for `settle`; refuses if the balance is too low. `fromPrincipal` is the part that gift
 * money may not pay.
 */
export function cardPayment(here: Here, card: Card, money: number, fromPrincipal = 0): Payment {
  const { principal, gift, balance } = accountsOf(here).purseOf(card)
  if (money > balance) refuse('会员卡余额不足')
  if (fromPrincipal > principal) refuse('会员卡本金不足')
  const rest = { principal: roundToCent(principal - fromPrincipal), gift }
  const given = giftShare(roundToCent(money - fromPrincipal), rest)
  return { methodId: methodOf('会员卡'), money, cardId: card.id, gift: given }
}
