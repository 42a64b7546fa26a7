import { cardKinds } from '@contract'
import type { Random } from '../../core/random'
import { MINUTE } from '../../core/time'
import type { Member, Purse } from '../../ledger/memberRecords'
import { ofStore, type CardType } from '../../world'
import { takeMoney } from './cashDesk'
import { DAYS, timesADay, type Chapter } from './days'

const DAY = 24 * 60 * MINUTE
const IMPORTED = 5
const surnames = [...'王李许张刘陈杨黄周吴徐孙']

/** Cards are sold and recharged, each at the price of its type; some are older than the books. */
export const cardSales: Chapter = (past) => {
  const { world, books, store, purses, sellers } = past
  const storeId = store.id
  const types = ofStore(world.cardTypes, store).filter(
    ({ kind, onSale }) => onSale && kind === cardKinds.storedValue,
  )
  const staffKinds = new Map(ofStore(world.staff, store).map(({ id, staffType }) => [id, Number(staffType)]))

  function openCard(
    random: Random,
    openedAt: number,
    type: CardType,
    how: { saleId: number } | { imported: Purse },
  ) {
    const serial = String(purses.length + 1).padStart(4, '0')
    const sex = random.int(0, 1)
    const member: Member = {
      id: past.newId(),
      storeId,
      name: random.pick(surnames) + (sex ? '先生' : '女士'),
      // Store and serial number keep it from being anybody else's.
      phone: `136${random.int(10, 99)}${storeId}${serial}`,
      sex,
      ...('saleId' in how
        ? { source: staffKinds.get(how.saleId)!, recommenderId: how.saleId }
        : { source: IMPORTED }),
      isMessage: true,
      createdAt: openedAt,
    }
    const imported = 'imported' in how ? how.imported : undefined
    const no = `${storeId}${serial}`
    const card = { id: past.newId(), storeId, no, typeId: type.id, memberId: member.id, openedAt, imported }
    const purse = { card, principal: 0, gift: 0, ...imported }
    books.enter('members', member)
    books.enter('cards', card)
    purses.push(purse)
    return purse
  }

  function openFirstCards(random: Random, midnight: number) {
    for (let i = 0; i < 40; i++) {
      const principal = random.int(2, 30) * 100
      const openedAt = midnight - random.int(30, 700) * DAY + random.int(600, 1300) * MINUTE
      openCard(random, openedAt, random.pick(types), { imported: { principal, gift: principal / 10 } })
    }
  }

  function topUp(random: Random, paidAt: number) {
    const saleId = random.pick(sellers)
    const kind = random.chance(0.4) ? 'card' : 'recharge'
    const purse =
      kind === 'card' ? openCard(random, paidAt, random.pick(types), { saleId }) : random.pick(purses)
    const { price, gift } = types.find(({ id }) => id === purse.card.typeId)!
    purse.principal += price
    purse.gift += gift
    takeMoney(past, random, paidAt, price, {
      kind,
      topUp: { cardId: purse.card.id, gifts: [{ money: gift, from: paidAt }], points: price / 10, saleId },
    })
  }

  return (day) => {
    const happenings = timesADay(day, day.random.int(6, 12), topUp)
    const { ago, midnight } = day
    if (ago === DAYS) happenings.push({ at: midnight, write: (random) => openFirstCards(random, midnight) })
    return happenings
  }
}
