import { cardBillKinds, cardKinds, same, type CardSaleBill, type CardSaleSummary } from '@contract'
import { settledIn } from '../business/figures'
import { moneyOf, roundToCent, total } from '../../core/amounts'
import { pageOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { booksOf, staffOfAllTimes } from '../../ledger/books'
import { commissionsOfBill } from '../../ledger/commissions'
import { holderOf, recordOf, typeOf } from '../../ledger/members'
import { within, type Period } from '../../ledger/period'
import type { Bill } from '../../ledger/records'
import type { Store, World } from '../../world'

/** All gift money that was promised with a card bill, including what is credited later. */
export const giftsOf = ({ topUp }: Bill) => moneyOf(topUp?.gifts ?? [])

/**
 * Returns a function that counts the free uses that came with a card bill, and their worth. A count card's price pays
 * for the uses in its own terms, so those aren't gifts.
 */
export function vouchersIn(world: World, store: Store) {
  const given = new Map<number, { number: number; money: number }>()
  for (const { billId, cardId, extra, number, price } of booksOf(world, store).all('vouchers')) {
    if (!billId) continue
    const card = recordOf(world, store, 'cards', cardId)!
    if (!extra && typeOf(world, card).kind === cardKinds.count) continue
    const sum = given.get(billId) ?? { number: 0, money: 0 }
    given.set(billId, { number: sum.number + number, money: roundToCent(sum.money + price * number) })
  }
  return ({ id }: Bill) => given.get(id) ?? { number: 0, money: 0 }
}

export function cardSaleSummary(world: World, store: Store, period: Period): CardSaleSummary {
  const { bills } = settledIn(world, store, period)
  const vouchers = vouchersIn(world, store)
  const of = (wanted: Bill['kind']) => bills.filter(({ kind }) => kind === wanted)
  const [cards, recharges] = [of('card'), of('recharge')]
  const money = (some: Bill[]) => moneyOf(some.flatMap(({ payments }) => payments))
  return {
    cardMoney: money(cards),
    cardNumber: cards.length,
    cardGive: total(cards, giftsOf),
    cardGiveQuan: total(cards, (bill) => vouchers(bill).number),
    cardGiveQuanMoney: total(cards, (bill) => vouchers(bill).money),
    rechargeMoney: money(recharges),
    rechargeNumber: recharges.length,
    rechargeGive: total(recharges, giftsOf),
    rechargeGiveQuan: total(recharges, (bill) => vouchers(bill).number),
    rechargeGiveQuanMoney: total(recharges, (bill) => vouchers(bill).money),
  }
}

interface Asked {
  checkOutType?: unknown
  offset?: unknown
  size?: unknown
}

/** A page of the card sales or the recharges of a period, the newest first. */
export function cardSaleBills(
  world: World,
  store: Store,
  period: Period,
  asked: Asked,
  textOf: (at: number) => string,
) {
  const kinds = { card: cardBillKinds.opening, recharge: cardBillKinds.recharge }
  const kind =
    (['card', 'recharge'] as const).find((one) => same(kinds[one], asked.checkOutType)) ??
    refuse('账单类型有误')
  const staff = staffOfAllTimes(world, store)
  const found = booksOf(world, store)
    .all('bills')
    .filter((bill) => bill.kind === kind && within(period, bill.paidAt))
    .sort((a, b) => b.paidAt - a.paidAt || b.id - a.id)

  const { list, total: count } = pageOf(found, asked)
  const rows = list.map((bill): CardSaleBill => {
    const card = recordOf(world, store, 'cards', bill.topUp?.cardId)!
    const { name, phone } = holderOf(world, card)
    const paid = moneyOf(bill.payments)
    const sellers = bill.topUp!.sellers.map(({ staffId }) => staff.find(({ id }) => id === staffId)?.cardNo)
    return {
      checkoutCode: String(bill.id),
      createTime: textOf(bill.paidAt),
      checkOutType: kinds[kind],
      cardTypeName: typeOf(world, card).name,
      cardNo: card.no,
      userName: name,
      phone,
      buyMoney: paid,
      realMoney: paid,
      totalGiveMoney: giftsOf(bill),
      saleCode: sellers.filter(Boolean).join('、') || null,
      royaltyMoney: total(commissionsOfBill(bill), ({ pay }) => pay),
    }
  })
  return { list: rows, total: count }
}
