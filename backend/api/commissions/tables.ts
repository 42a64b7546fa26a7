import type {
  ByCategory,
  CardFigures,
  ClockFigures,
  CommissionBreakdown,
  CommissionSummary,
  SaleFigures,
} from '@contract'
import { earnersOf, type Earner } from '../business/rankings'
import { total } from '../../core/amounts'
import { grouped } from '../../core/grouped'
import {
  clocksByKind,
  commissionsIn,
  numberIn,
  ofKind,
  payOf,
  type Commission,
} from '../../ledger/commissions'
import { termsOf } from '../../ledger/lines'
import { typeOf } from '../../ledger/members'
import { find } from '../../world'
import { cardOf, statisticalTime, type Asked, type Kind } from './query'
import { servicesOf, sumOf, wagesOf } from './sums'

/** The lines of a table: rows grouped by name, the largest amount first. */
const byName = (rows: Commission[], nameOf: (row: Commission) => string) =>
  grouped(rows, nameOf).sort(([, a], [, b]) => Math.abs(payOf(b)) - Math.abs(payOf(a)))

function clockFigures(rows: Commission[]): ClockFigures {
  const { lun, dian, jia, yue } = clocksByKind(servicesOf(rows))
  return {
    lunClock: lun,
    dianClock: dian,
    jiaClock: jia,
    yueClock: yue,
    addCommission: sumOf(rows, 'overtimePay'),
    totalCommission: payOf(rows),
  }
}

const saleFigures = (rows: Commission[]): SaleFigures => ({
  number: sumOf(rows, 'number'),
  achievement: sumOf(rows, 'before'),
  achievementDiscount: sumOf(rows, 'after'),
  totalCommission: payOf(rows),
})

export const cardFigures = (rows: Commission[]): CardFigures => ({
  cardMoney: total(rows, ({ bill, after }) => (bill!.kind === 'card' ? after : 0)),
  rechargeMoney: total(rows, ({ bill, after }) => (bill!.kind === 'card' ? 0 : after)),
  totalCommission: payOf(rows),
})

function byCategory<Figures>(
  { world }: Asked,
  rows: Commission[],
  figuresOf: (rows: Commission[]) => Figures,
): ByCategory<Figures>[] {
  function categoryOf({ line }: Commission) {
    const { sold, isService } = termsOf(world, line!)
    return find(isService ? world.itemTypes : world.goodsTypes, sold.typeId, '分类').name
  }
  return byName(rows, categoryOf).map(([typeName, own]) => ({
    typeName,
    ...figuresOf(own),
    detailList: byName(own, ({ line }) => termsOf(world, line!).sold.name).map(([itemName, alike]) => ({
      itemName,
      ...figuresOf(alike),
    })),
  }))
}

/**
 * A person's place among those who still work there, as in the rankings. People with equal figures share a place;
 * somebody without any row of this kind gets 0.
 */
function placeOf(
  { world, store, employee }: Asked,
  rows: Commission[],
  measure: (own: Commission[], staff: Earner) => number,
) {
  const rivals = earnersOf(world, store, rows).filter(
    ({ staff, wordState }) => !wordState || staff.id === employee.id,
  )
  const measures = new Map(rivals.map(({ staff, own }) => [staff.id, measure(own, staff)]))
  const own = measures.get(employee.id)
  return own === undefined ? 0 : 1 + [...measures.values()].filter((other) => other > own).length
}

/** The settled rows of the period: those of the whole store, to work out places, and the person's own by kind. */
function settledRows({ world, store, period, basis, employee }: Asked) {
  const all = commissionsIn(world, store, period, { basis })
  const own = all.filter(({ staffId }) => staffId === employee.id)
  return { all, own: (kind: Kind) => ofKind(own, kind) }
}

export function summary(asked: Asked, { all, own } = settledRows(asked)): CommissionSummary {
  const cardTypeOf = (row: Commission) => typeOf(asked.world, cardOf(asked, row)!).name
  return {
    commissionSort: placeOf(asked, all, (rows, staff) => wagesOf(asked, staff, rows)),
    clockSort: placeOf(asked, ofKind(all, 'clock'), numberIn),
    statisticalTime: statisticalTime(asked),
    clockList: byCategory(asked, own('clock'), clockFigures),
    receptionList: byCategory(asked, own('reception'), saleFigures),
    saleList: byCategory(asked, own('sale'), saleFigures),
    cardList: byName(own('card'), cardTypeOf).map(([typeName, rows]) => ({ typeName, ...cardFigures(rows) })),
    totalClock: clockFigures(own('clock')),
    totalReception: saleFigures(own('reception')),
    totalSale: saleFigures(own('sale')),
    totalCard: cardFigures(own('card')),
  }
}

export function breakdown(asked: Asked): CommissionBreakdown {
  const { world } = asked
  const settled = settledRows(asked)
  const { own } = settled
  const roomOf = ({ task }: Commission) => find(world.rooms, task!.roomId, '房间')
  const roomTypeOf = (row: Commission) => find(world.roomTypes, roomOf(row).typeId, '房间类型').name
  const bedsOf = (rows: Commission[]) => total(rows, (row) => roomOf(row).beds)
  const categoryOf = ({ task }: Commission) => task!.category ?? ''
  const nameOf = ({ task }: Commission) => task!.name ?? ''
  const callFigures = (rows: Commission[]) => ({ count: sumOf(rows, 'number'), commission: payOf(rows) })
  const rewards = (kind: Kind) =>
    byName(own(kind), categoryOf).flatMap(([typeName, rows]) =>
      byName(rows, nameOf).map(([rewardTypeName, alike]) => ({
        typeName,
        rewardTypeName,
        rewardMoney: sumOf(alike, 'pay'),
      })),
    )

  return {
    ...summary(asked, settled),
    resRoomList: byName(own('booking'), roomTypeOf).map(([roomTypeName, rows]) => ({
      roomTypeName,
      reservationNum: rows.length,
      reservationCommission: payOf(rows),
    })),
    cleanList: byName(own('cleaning'), roomTypeOf).map(([roomTypeName, rows]) => ({
      roomTypeName,
      roomNum: rows.length,
      bedNum: bedsOf(rows),
      commission: payOf(rows),
    })),
    callList: byName(own('call'), categoryOf).map(([typeName, rows]) => ({
      typeName,
      ...callFigures(rows),
      list: byName(rows, nameOf).map(([serviceName, alike]) => ({ serviceName, ...callFigures(alike) })),
    })),
    rewardList: rewards('reward'),
    punishList: rewards('punishment'),
    totalSum: {
      callNum: sumOf(own('call'), 'number'),
      callCommission: payOf(own('call')),
      resRoomNum: own('booking').length,
      resRoomCommission: payOf(own('booking')),
      cleanRoomNum: own('cleaning').length,
      cleanBedNum: bedsOf(own('cleaning')),
      cleanCommission: payOf(own('cleaning')),
      rewardNum: own('reward').length,
      rewardMoney: sumOf(own('reward'), 'pay'),
      punishNum: own('punishment').length,
      punishMoney: sumOf(own('punishment'), 'pay'),
    },
  }
}
