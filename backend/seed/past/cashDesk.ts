import { toCents, total } from '../../core/amounts'
import type { Random } from '../../core/random'
import type { Books } from '../../ledger/books'
import {
  payMethods,
  type Bill,
  type Line,
  type MemberCard,
  type Payment,
  type Reduction,
} from '../../ledger/records'

const cardTypes = [
  { name: '银卡', price: 500, gift: 50 },
  { name: '金卡', price: 1000, gift: 150 },
  { name: '钻石卡', price: 2000, gift: 400 },
]
const names = ['王女士', '李先生', '许女士', '张先生', '刘女士', '陈先生', '杨女士', '黄先生', '周女士']
const methodOf = (name: string) => payMethods.find((method) => method.name === name)!.id
const vouchers = payMethods.filter((method) => method.groupBuy).map((method) => method.id)
const ready = payMethods.filter((method) => method.cash && !method.groupBuy).map((method) => method.id)

/** Sells cards and settles bills for the guests of the past. */
export class CashDesk {
  /** What is on the cards at this point of the story. */
  private readonly purses: { card: MemberCard; principal: number; gift: number }[] = []

  constructor(
    private readonly books: Books,
    private readonly cashiers: number[],
    private readonly sellers: number[],
  ) {}

  /** Cards from before the books begin. */
  openFirstCards(random: Random, openedAt: number) {
    for (let i = 0; i < 40; i++) {
      const principal = random.int(2, 30) * 100
      this.openCard(random, openedAt, random.pick(cardTypes).name, principal, principal / 10)
    }
  }

  private openCard(random: Random, openedAt: number, typeName: string, principal = 0, gift = 0) {
    const { books, purses } = this
    const id = books.world.newId()
    const no = `${books.store.id}${String(purses.length + 1).padStart(4, '0')}`
    const member = { id, name: random.pick(names), phone: `137${random.int(10_000_000, 99_999_999)}` }
    const card = { id, no, typeName, member, openedAt, principal, gift }
    const purse = { card, principal, gift }
    books.enter('cards', card)
    purses.push(purse)
    return purse
  }

  /** A card is sold, or one is recharged. */
  topUp(random: Random, paidAt: number) {
    const { name, price, gift } = random.pick(cardTypes)
    const kind = random.chance(0.4) ? 'card' : 'recharge'
    const purse = kind === 'card' ? this.openCard(random, paidAt, name) : random.pick(this.purses)
    purse.principal += price
    purse.gift += gift
    const topUp = { cardId: purse.card.id, gift, saleId: random.pick(this.sellers) }
    this.take(random, kind, paidAt, price, { topUp })
  }

  /** Money by one of the ordinary ways; a refund is negative. */
  take(random: Random, kind: Bill['kind'], paidAt: number, money: number, rest?: Partial<Bill>) {
    this.books.enter('bills', this.bill(random, kind, paidAt, { methodId: random.pick(ready), money }, rest))
  }

  checkOut(random: Random, lines: Line[], paidAt: number) {
    const full = total(lines, (line) => line.price * line.number)
    const purse = random.chance(0.6) ? random.pick(this.purses) : undefined
    const reductions: Reduction[] = []
    if (purse) reductions.push({ kind: 'discount', money: toCents(full * 0.12) })
    else if (random.chance(0.06)) reductions.push({ kind: 'coupon', money: 30 })
    else if (random.chance(0.02))
      reductions.push({ kind: 'free', money: lines.at(-1)!.price, grantedBy: this.cashiers[0] })
    const due = toCents(full - total(reductions, ({ money }) => money))
    const money = Math.floor(due)
    if (money < due) reductions.push({ kind: 'rounding', money: toCents(due - money) })

    const payment: Payment = { methodId: random.pick(ready), money }
    if (purse && purse.principal + purse.gift >= money) {
      // Principal and gift money go down alike.
      const gift = toCents((money * purse.gift) / (purse.principal + purse.gift))
      Object.assign(payment, { methodId: methodOf('会员卡'), cardId: purse.card.id, gift })
      purse.gift = toCents(purse.gift - gift)
      purse.principal = toCents(purse.principal - money + gift)
    } else if (random.chance(0.25)) payment.methodId = random.pick(vouchers)
    else if (random.chance(0.01)) payment.methodId = methodOf('招待')
    this.books.settle(lines, this.bill(random, 'consumption', paidAt, payment, { reductions }))
  }

  private bill(
    random: Random,
    kind: Bill['kind'],
    paidAt: number,
    payment: Payment,
    rest?: Partial<Bill>,
  ): Bill {
    const cashierId = random.pick(this.cashiers)
    return {
      id: this.books.world.newId(),
      kind,
      paidAt,
      cashierId,
      payments: [payment],
      reductions: [],
      ...rest,
    }
  }
}
