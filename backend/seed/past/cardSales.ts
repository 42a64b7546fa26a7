/*
 * Produces the card business of the simulated past. Each day gets a number of top-ups, which
 * either sell a new card or recharge an existing one; the first day also brings in cards from
 * before the books began. Opening a card enters the member and the card, and a top-up then books
 * the money. Purses and voucher holdings are updated alongside the books, because later events of
 * the past draw on them.
 */
import { cardKinds } from '@contract'
import type { Random } from '../../core/random'
import { DAY, MINUTE } from '../../core/time'
import { bookCardSale, expiryOf, rulesOf } from '../../ledger/cardBills'
import type { Member, Purse } from '../../ledger/memberRecords'
import { typeOf } from '../../ledger/members'
import { ofStore, type CardType } from '../../world'
import { receiptFor } from './cashDesk'
import { DAYS, timesADay, type Chapter } from './days'

const IMPORTED = 5
const surnames = [...'王李许张刘陈杨黄周吴徐孙']

/** Cards are sold and recharged, by the terms and the rules of their types; some are older than the books. */
export const cardSales: Chapter = (past) => {
  const { world, books, store, purses, sellers, holdings } = past
  const storeId = store.id
  const types = ofStore(world.cardTypes, store).filter(({ onSale }) => onSale)
  // Old cards use only types without an end of validity, since they may have been opened up to 700
  // days before the first day.
  const lasting = types.filter(({ kind, validDays }) => kind === cardKinds.storedValue && !validDays)
  const withRules = new Set(world.cardRules.map(({ typeId }) => typeId))
  // This is worked out anew on each call because purses grow as cards are sold. A recharge needs a
  // rule, so cards of types without rules are left out.
  const rechargeable = () => purses.filter(({ card }) => withRules.has(card.typeId))
  let cards = 0
  const staffKinds = new Map(ofStore(world.staff, store).map(({ id, staffType }) => [id, staffType]))

  function openCard(
    random: Random,
    openedAt: number,
    type: CardType,
    how: { saleId: number } | { imported: Purse },
  ) {
    // The seventh card of store 11 gets the serial 0007 and the number 110007.
    const serial = String(++cards).padStart(4, '0')
    const sex = random.int(0, 1)
    const member: Member = {
      id: past.newId(),
      storeId,
      name: random.pick(surnames) + (sex ? '先生' : '女士'),
      // Store and serial number make the phone number unique.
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
    const card = {
      id: past.newId(),
      storeId,
      no,
      typeId: type.id,
      memberId: member.id,
      openedAt,
      imported,
      expiresAt: expiryOf(type, openedAt),
    }
    // A sold card starts at zero, and the top-up that opened it adds the price and gift. An
    // imported one starts with its old amounts.
    const purse = { card, principal: 0, gift: 0, ...imported }
    books.enter('members', member)
    books.enter('cards', card)
    if (!imported) holdings.welcome(books, past.newSideId, card)
    // Other kinds of card hold no money, so they never become candidates for a recharge.
    if (type.kind === cardKinds.storedValue) purses.push(purse)
    return purse
  }

  function openFirstCards(random: Random, midnight: number) {
    for (let i = 0; i < 40; i++) {
      const principal = random.int(2, 30) * 100
      // The card was opened 30 to 700 days before, between 10:00 and 21:40.
      const openedAt = midnight - random.int(30, 700) * DAY + random.int(600, 1300) * MINUTE
      openCard(random, openedAt, random.pick(lasting), { imported: { principal, gift: principal / 10 } })
    }
  }

  function topUp(random: Random, paidAt: number) {
    const saleId = random.pick(sellers)
    const kind = random.chance(0.4) ? 'card' : 'recharge'
    const purse =
      kind === 'card' ? openCard(random, paidAt, random.pick(types), { saleId }) : random.pick(rechargeable())
    const type = typeOf(world, purse.card)
    const rules = rulesOf(world, type)
    // A recharge always follows a rule. A new card does so in one case out of five if its type has
    // rules, and otherwise takes the terms of the type itself.
    const rule = kind === 'recharge' || (rules.length && random.chance(0.2)) ? random.pick(rules) : undefined
    const { price, gift, nextDay, items, goods } = rule ?? type
    purse.principal += price
    // Past guests never spend gifts that are credited later, so only those of the same day count here.
    if (!nextDay) purse.gift += gift
    const voucherIds: number[] = []
    // The push returns the new length, so one less is the index of the id just added. This both
    // hands out the id and remembers it.
    const newVoucherId = () => voucherIds[voucherIds.push(past.newId()) - 1]!
    // Of the included gifts, the first ones are taken, up to the number that may be chosen: with a
    // choice of two out of three, the third is dropped.
    bookCardSale(books, newVoucherId, {
      card: purse.card,
      rule,
      vouchers: [items, goods].flatMap((included) => included?.gifts.slice(0, included.choose) ?? []),
      sellers: [{ staffId: saleId, money: price }],
      receipt: { ...receiptFor(past, random, paidAt, price), kind },
    })
    // The vouchers can be looked up only after the sale has entered them.
    for (const id of voucherIds) holdings.keep(books.entered('vouchers', id)!)
  }

  return (day) => {
    const happenings = timesADay(day, day.random.int(6, 12), topUp)
    const { ago, midnight } = day
    if (ago === DAYS) happenings.push({ at: midnight, write: (random) => openFirstCards(random, midnight) })
    return happenings
  }
}
