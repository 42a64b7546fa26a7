/*
 * Describes the kinds of commission in a summary as plain data, so that a view can go through one
 * array instead of branching by kind. An entry names the field that holds its total, and its
 * `tableOf` builds the table from the whole summary. The clock, reception and sale entries pick
 * their own list and total from it, while the card entry hands it to `cardTable` unchanged.
 */
import type { ClockFigures, CommissionSummary } from '@contract'
import type { Table } from '@/components/groupTable'
import { kindOf, type Kind } from '@/features/commissions/kinds'
import {
  cardTable,
  categoryTable,
  clockColumns,
  payColumn,
  saleColumns,
} from '@/features/commissions/statement'

/** One kind in the summary: its caption in the head, its table, and the list that this leads to. */
export interface Section {
  kind: Kind
  title: string
  caption: string
  sum: `total${'Clock' | 'Reception' | 'Sale' | 'Card'}`
  tableOf: (summary: CommissionSummary) => Table
  list: 'upClock' | 'reception' | 'sale' | 'card'
}

const SUBTOTAL = '小计'
const withOvertime = {
  ...clockColumns,
  // A row without this supplement yields 0 instead of null or undefined.
  加班补助: ({ addCommission }: ClockFigures) => addCommission ?? 0,
  ...payColumn,
}

export const sections: Section[] = [
  {
    kind: kindOf('clock'),
    title: '上钟提成',
    caption: '上钟提成',
    sum: 'totalClock',
    tableOf: ({ clockList, totalClock }) => categoryTable(withOvertime, clockList, totalClock, SUBTOTAL),
    list: 'upClock',
  },
  {
    kind: kindOf('recep'),
    title: '接待提成',
    caption: '接待提成',
    sum: 'totalReception',
    tableOf: ({ receptionList, totalReception }) =>
      categoryTable(saleColumns(false), receptionList, totalReception, SUBTOTAL),
    list: 'reception',
  },
  {
    kind: kindOf('sale'),
    title: '销售提成',
    caption: '销售提成',
    sum: 'totalSale',
    tableOf: ({ saleList, totalSale }) => categoryTable(saleColumns(false), saleList, totalSale, SUBTOTAL),
    list: 'sale',
  },
  {
    kind: kindOf('card'),
    title: '充卡提成',
    caption: '储值卡提成',
    sum: 'totalCard',
    tableOf: cardTable,
    list: 'card',
  },
]
