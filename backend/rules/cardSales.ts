import { isOn } from '@contract'
import { moneyOf } from '../core/amounts'
import { refuse } from '../core/refusal'
import { booksOf } from '../ledger/books'
import { bookCardSale, expiryOf, type GivenVoucher } from '../ledger/cardBills'
import type { Card, Member, TopUp } from '../ledger/memberRecords'
import { ofCompany, typeOf } from '../ledger/members'
import { methodOf, type Payment } from '../ledger/records'
import type { CardRule, CardType } from '../world'
import type { Here } from './floor'
import { spendScans } from './payments'

/** New serial numbers begin here, far from those that the generated past uses. */
const FIRST_SERIAL = 600_001

/** What a guest buys, and how it is paid. */
export interface Purchase extends Pick<TopUp, 'sellers'> {
  /** The rule by which it is sold; without one, the card type's own terms apply. */
  rule?: CardRule
  vouchers: GivenVoucher[]
  payments: Payment[]
  cashierId: number
  remark?: string
}

/** Card numbers must be unique in the whole company, because chain cards are used in other stores. */
const isTaken = ({ world, store }: Here, no: string) =>
  ofCompany(world, store, 'cards').some((card) => card.no === no)

/** Returns a card number that nobody has, and that isn't given out again. */
export function nextCardNo(here: Here): string {
  const { world, store } = here
  const given = world.cardNumbers[store.id] ?? 0
  world.cardNumbers[store.id] = given + 1
  const no = `${store.id}${FIRST_SERIAL + given}`
  return isTaken(here, no) ? nextCardNo(here) : no
}

function check(type: CardType, purchase: Purchase, allowsExtras: unknown) {
  const { rule, vouchers, payments, sellers } = purchase
  const { price } = rule ?? type
  if (!allowsExtras && vouchers.some(({ extra }) => extra)) refuse('门店未开启额外赠送')
  if (payments.some(({ methodId }) => methodId === methodOf('会员卡'))) refuse('办卡充值不能用会员卡支付')
  if (moneyOf(payments) !== price) refuse('收款金额与应收金额不符')
  if (moneyOf(sellers) > price) refuse('销售业绩不能超过实收金额')
}

function book(here: Here, kind: 'card' | 'recharge', card: Card, purchase: Purchase) {
  const { world, time, store } = here
  const { payments, cashierId, remark, ...bought } = purchase
  const receipt = { id: world.newId(), kind, paidAt: time.now(), cashierId, payments, reductions: [], remark }
  spendScans(here, bookCardSale(booksOf(world, store), world.newId, { card, receipt, ...bought }))
}

/** A member buys a card of one of the store's types. */
export function openCard(
  here: Here,
  { type, member, ...marks }: { type: CardType; member: Member } & Pick<Card, 'no' | 'code' | 'remark'>,
  purchase: Purchase,
) {
  const { world, time, store } = here
  if (!type.onSale) refuse('该卡已下架')
  if (!marks.no) refuse('请输入卡号')
  if (isTaken(here, marks.no)) refuse(`卡号${marks.no}已存在`)
  check(type, purchase, store.settings.incomeItem)

  const card: Card = {
    id: world.newId(),
    storeId: store.id,
    typeId: type.id,
    memberId: member.id,
    ...marks,
    openedAt: time.now(),
    expiresAt: expiryOf(type, time.now()),
    sms: isOn(store.settings.clockSetting?.isCardSms),
  }
  booksOf(world, store).enter('cards', card)
  book(here, 'card', card, purchase)
}

/** Recharges a card. The money is booked in the store that takes it, even if the card is another store's. */
export function recharge(here: Here, card: Card, purchase: Purchase) {
  const { rechargeItem, clockSetting } = here.store.settings
  const type = typeOf(here.world, card)
  if (!type.onSale && !clockSetting?.isRecharge) refuse('该卡已下架，不允许充值！')
  check(type, purchase, rechargeItem)
  book(here, 'recharge', card, purchase)
}
