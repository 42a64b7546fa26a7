import type { Random } from '../../core/random'
import { takeMoney } from './cashDesk'
import { DAYS, timesADay, type Chapter } from './days'

const cardTypes = [
  { name: '银卡', price: 500, gift: 50 },
  { name: '金卡', price: 1000, gift: 150 },
  { name: '钻石卡', price: 2000, gift: 400 },
]
const names = ['王女士', '李先生', '许女士', '张先生', '刘女士', '陈先生', '杨女士', '黄先生', '周女士']

/** Cards are sold and recharged; some are older than the books. */
export const cardSales: Chapter = (past) => {
  const { books, store, purses, sellers } = past

  function openCard(random: Random, openedAt: number, typeName: string, principal = 0, gift = 0) {
    const id = past.newId()
    const no = `${store.id}${String(purses.length + 1).padStart(4, '0')}`
    const member = { id, name: random.pick(names), phone: `137${random.int(10_000_000, 99_999_999)}` }
    const card = { id, no, typeName, member, openedAt, principal, gift }
    const purse = { card, principal, gift }
    books.enter('cards', card)
    purses.push(purse)
    return purse
  }

  function openFirstCards(random: Random, openedAt: number) {
    for (let i = 0; i < 40; i++) {
      const principal = random.int(2, 30) * 100
      openCard(random, openedAt, random.pick(cardTypes).name, principal, principal / 10)
    }
  }

  function topUp(random: Random, paidAt: number) {
    const { name, price, gift } = random.pick(cardTypes)
    const kind = random.chance(0.4) ? 'card' : 'recharge'
    const purse = kind === 'card' ? openCard(random, paidAt, name) : random.pick(purses)
    purse.principal += price
    purse.gift += gift
    takeMoney(past, random, paidAt, price, {
      kind,
      topUp: { cardId: purse.card.id, gift, saleId: random.pick(sellers) },
    })
  }

  return (day) => {
    const happenings = timesADay(day, day.random.int(6, 12), topUp)
    const { ago, midnight } = day
    if (ago === DAYS) happenings.push({ at: midnight, write: (random) => openFirstCards(random, midnight) })
    return happenings
  }
}
