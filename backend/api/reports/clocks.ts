import type { ItemClockRow, StaffClockRow } from '@contract'
import { settledIn } from '../business/figures'
import { roundToCent, total } from '../../core/amounts'
import { grouped } from '../../core/grouped'
import { staffOfAllTimes } from '../../ledger/books'
import { clocksByKind, numberIn, payOfLine } from '../../ledger/commissions'
import type { Period } from '../../ledger/period'
import type { Line } from '../../ledger/records'
import { find, ofStore, type Store, type World } from '../../world'
import { guestKindOf } from './guests'

/** The settled clocks of present staff; with `all`, also those of former staff. */
function staffClocks(world: World, store: Store, period: Period, all: boolean) {
  const { mains, smalls } = settledIn(world, store, period)
  const present = new Set(ofStore(world.staff, store).map(({ id }) => id))
  const counts = ({ staffId }: Line) => all || present.has(staffId!)
  return { mains: mains.filter(counts), smalls: smalls.filter(counts) }
}

/** A row for each staff member with a settled clock, the one with the most clocks first. */
export function staffClockRows(world: World, store: Store, period: Period, all: boolean): StaffClockRow[] {
  const { mains, smalls } = staffClocks(world, store, period, all)
  const isMain = new Set(mains)
  const people = staffOfAllTimes(world, store)
  return grouped([...mains, ...smalls], ({ staffId }) => staffId!)
    .sort(([a, hers], [b, his]) => numberIn(his) - numberIn(hers) || a - b)
    .map(([staffId, own]) => {
      const main = own.filter((line) => isMain.has(line))
      const { lun, dian, jia, yue } = clocksByKind(main)
      return {
        cardNo: people.find(({ id }) => id === staffId)?.cardNo ?? '',
        turnsClock: lun,
        chooseClock: dian,
        addClock: jia,
        appointmentClock: yue,
        count: numberIn(main),
        countSmall: (numberIn(own) - numberIn(main)).toFixed(1),
      }
    })
}

export function staffClockTotals(world: World, store: Store, period: Period, all: boolean) {
  const { mains, smalls } = staffClocks(world, store, period, all)
  const { lun, dian, jia, yue } = clocksByKind(mains)
  return {
    turnsClock: lun,
    chooseClock: dian,
    addClock: jia,
    appointmentClock: yue,
    minorCount: numberIn(smalls),
  }
}

function itemClocks(lines: Line[]) {
  const clocks = lines.filter(({ staffId }) => staffId)
  const { lun, dian, jia, yue } = clocksByKind(clocks)
  return {
    lunClock: lun,
    dianClock: dian,
    jiaClock: jia,
    yueClock: yue,
    overtimeCount: numberIn(clocks.filter(({ overtime }) => overtime)),
  }
}

/** A row for each service that was sold, in the order of the catalogue. Its cost is what the store spends on one. */
export function itemClockRows(world: World, store: Store, period: Period): ItemClockRow[] {
  const services = settledIn(world, store, period).lines.filter(({ itemId }) => itemId)
  return grouped(services, ({ itemId }) => itemId!)
    .sort(([a], [b]) => a - b)
    .map(([itemId, lines]) => {
      const item = find(world.items, itemId, '项目')
      const guests = { member: 0, groupBuy: 0, walkIn: 0 }
      for (const { first, bill } of lines) if (first) guests[guestKindOf(bill!)]++
      const received = total(lines, ({ paid = 0 }) => paid)
      const cost = roundToCent(numberIn(lines) * item.cost)
      const commission = total(lines.map(payOfLine), ({ clock, sale, reception }) => clock + sale + reception)
      const profit = roundToCent(received - cost - commission)
      return {
        name: item.name,
        ...itemClocks(lines),
        typeList: [guests.member, guests.groupBuy, guests.walkIn].map((number) => ({ number })),
        saleDiscountMoney: received,
        cost,
        profit,
        totalRoyalty: commission,
        rate: received ? roundToCent((profit / received) * 100) : 0,
      }
    })
}

export const itemClockTotals = (world: World, store: Store, period: Period) =>
  itemClocks(settledIn(world, store, period).lines.filter(({ itemId }) => itemId))
