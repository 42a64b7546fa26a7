import { memberRankings, same, type MemberRankRow } from '@contract'
import { moneyOf, roundToCent } from '../../core/amounts'
import { refuse } from '../../core/refusal'
import type { OwnerContext } from '../../endpoints'
import { booksOf } from '../../ledger/books'
import { cardFlowsIn } from '../../ledger/cardFlows'
import { isGoodIn, membersIn, ofCompany } from '../../ledger/members'
import { within, type Period } from '../../ledger/period'
import type { Bill } from '../../ledger/records'

const { visits, consumption, balance, cardSales } = memberRankings
const measures = {
  [visits]: 'times',
  [consumption]: 'consumptionMoney',
  [balance]: 'balance',
  [cardSales]: 'realMoney',
} as const

/** The card to which a bill belongs: the one that was chosen at the till or, without one, the first that paid. */
const cardOf = ({ topUp, cardId, payments }: Bill) =>
  topUp?.cardId ?? cardId ?? payments.find((payment) => payment.cardId)?.cardId

/**
 * Ranks the members of a store by what they did there in a period, or by what is on their cards now. Members with
 * nothing to count aren't listed.
 */
export function rankedMembers(context: OwnerContext, period: Period, orderName: unknown): MemberRankRow[] {
  const { world, store, time, openStores } = context
  const [, measure] =
    Object.entries(measures).find(([code]) => same(code, orderName)) ?? refuse('排名方式有误')
  const rows = new Map(
    membersIn(world, store).map(({ id, name, phone }) => [
      id,
      { id, name, phone, times: 0, consumptionMoney: 0, realMoney: 0, balance: 0 },
    ]),
  )
  const holders = new Map(ofCompany(world, store, 'cards').map(({ id, memberId }) => [id, memberId]))

  for (const bill of booksOf(world, store).all('bills')) {
    const cardId = within(period, bill.paidAt) && cardOf(bill)
    const row = cardId && rows.get(holders.get(cardId)!)
    if (!row) continue
    const money = moneyOf(bill.payments)
    if (bill.topUp) row.realMoney = roundToCent(row.realMoney + money)
    else {
      row.times++
      row.consumptionMoney = roundToCent(row.consumptionMoney + money)
    }
  }
  // The same cards as on the member's detail page: all that any of the owner's stores can find.
  const now = time.now()
  for (const flow of cardFlowsIn(world, store, { from: -Infinity, to: Infinity }, now, { kept: true })) {
    const row = rows.get(flow.card.memberId)
    if (row && openStores.some((one) => isGoodIn(world, one, flow.card)))
      row.balance = roundToCent(row.balance + flow.principal + flow.gift)
  }
  return [...rows.values()]
    .filter((row) => measure === 'balance' || row[measure] > 0)
    .sort((a, b) => b[measure] - a[measure])
}
