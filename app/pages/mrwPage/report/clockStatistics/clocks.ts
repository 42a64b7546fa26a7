import type { Figure, ItemClockRow, ItemClockTotals, StaffClockRow, StaffClockTotals } from '@contract'
import { toNumber, total } from '@/common/money'
import type { Table } from '@/components/groupTable'

type MaybeFigure = Figure | null | undefined

/** Some clocks count in part; a figure that is absent is 0. */
const orZero = (figure: MaybeFigure) => figure || 0
const sumOf = (figures: MaybeFigure[]) => toNumber(total(figures))
/** Stand there until the totals are known. */
const dashes = (count: number) => Array<string>(count).fill('–')

/** All clocks of a store, and the kinds that they consist of. */
export interface ClockSum {
  all: number
  kinds: { name: string; figure: Figure }[]
}

export const staffClockKinds = [
  { name: '主项轮', field: 'turnsClock' },
  { name: '主项点', field: 'chooseClock' },
  { name: '主项加', field: 'addClock' },
  { name: '主项约', field: 'appointmentClock' },
  { name: '小项', field: 'minorCount' },
] as const
export function staffClockSum(totals: StaffClockTotals): ClockSum {
  const kinds = staffClockKinds.map(({ name, field }) => ({ name, figure: orZero(totals[field]) }))
  return { all: sumOf(kinds.map(({ figure }) => figure)), kinds }
}

export const itemClockKinds = [
  { name: '轮钟', field: 'lunClock' },
  { name: '点钟', field: 'dianClock' },
  { name: '加钟', field: 'jiaClock' },
  { name: '约钟', field: 'yueClock' },
  { name: '加班', field: 'overtimeCount' },
] as const
export function itemClockSum(totals: ItemClockTotals): ClockSum {
  const kinds = itemClockKinds.map(({ name, field }) => ({ name, figure: orZero(totals[field]) }))
  // A clock of overtime is one of the other four kinds, too.
  return { all: sumOf(kinds.slice(0, 4).map(({ figure }) => figure)), kinds }
}

export const staffTable = (rows: StaffClockRow[], sum?: ClockSum): Table => ({
  head: ['员工', '轮', '点', '加', '约', '小项', '总数'],
  rows: rows.map((row) => ({
    cells: [
      row.cardNo,
      row.turnsClock,
      row.chooseClock,
      row.addClock,
      row.appointmentClock,
      Number(row.countSmall) ? row.countSmall : 0,
      sumOf([row.count, row.countSmall]),
    ],
  })),
  total: sum ? [...sum.kinds.map(({ figure }) => figure), sum.all] : dashes(6),
})

/** The clocks of each service. */
export function itemClockTable(rows: ItemClockRow[], sum?: ClockSum): Table {
  /** The total stands before the overtime, which isn't added to it. */
  const withAll = (kinds: Figure[], all: number) => [...kinds.slice(0, 4), all, ...kinds.slice(4)]
  return {
    head: ['项目', '轮', '点', '加', '约', '总数', '加班'],
    rows: rows.map(({ name, lunClock, dianClock, jiaClock, yueClock, overtimeCount }) => {
      const kinds = [lunClock, dianClock, jiaClock, yueClock]
      return { cells: [name, ...withAll([...kinds, overtimeCount], sumOf(kinds))] }
    }),
    total: sum
      ? withAll(
          sum.kinds.map(({ figure }) => figure),
          sum.all,
        )
      : dashes(6),
  }
}

/** So many rows are asked for. If there may be more, what they come to isn't the sum of all. */
export const MOST_ROWS = 100
const ofAll = (rows: ItemClockRow[], sum: string[]) => (rows.length === MOST_ROWS ? undefined : sum)

function guestTable(rows: ItemClockRow[]): Table {
  const guests = rows.map(({ typeList }) => [0, 1, 2].map((i) => orZero(typeList?.[i]?.number)))
  const column = (i: number) => guests.map((own) => own[i]!)
  return {
    head: ['项目', '会员', '团购', '散客', '总数'],
    rows: rows.map(({ name }, i) => ({ cells: [name, ...guests[i]!, sumOf(guests[i]!)] })),
    total: ofAll(rows, [total(column(0)), total(column(1)), total(column(2)), total(guests.flat())]),
  }
}

function costTable(rows: ItemClockRow[]): Table {
  const sum = (field: 'saleDiscountMoney' | 'cost' | 'profit' | 'totalRoyalty') =>
    total(rows.map((row) => row[field]))
  return {
    head: ['项目', '实收', '成本', '利润'],
    rows: rows.map((row) => ({
      cells: [row.name, orZero(row.saleDiscountMoney), row.cost, row.profit],
      note: `提成：${orZero(row.totalRoyalty)} 利率：${row.rate}%`,
    })),
    total: ofAll(rows, [sum('saleDiscountMoney'), sum('cost'), sum('profit')]),
    totalNote: `提成：${sum('totalRoyalty')} 利率：--`,
  }
}

/** Two tables of the same services: their guests, and what they brought. */
export const itemTables = (rows: ItemClockRow[]) => ({ guests: guestTable(rows), costs: costTable(rows) })
