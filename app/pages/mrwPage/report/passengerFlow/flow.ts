import { same, type GroupBuyType, type IntervalFlow } from '@contract'
import type { Table } from '@/components/groupTable'

/** Guests by the hour, as a chart and as the table below it. */
export interface Flow {
  hours: string[]
  series: { name: string; data: number[] }[]
  table: Table
}

const hourOf = ({ interval }: IntervalFlow) => interval?.slice(0, 5) ?? ''

/** All guests. Only a store with hand tags has columns for the issued tags and for the total. */
export function totalFlow(rows: IntervalFlow[], withTags: boolean): Flow {
  const kinds = [
    { name: '首钟', field: 'firstClockCounts' },
    { name: '散客', field: 'sanCounts' },
    { name: '团购', field: 'tuanCounts' },
    { name: '会员', field: 'huiCounts' },
  ] as const
  const columns = withTags
    ? ([{ name: '发牌', field: 'handCounts' }, ...kinds, { name: '合计', field: 'totalCounts' }] as const)
    : kinds
  return {
    hours: rows.map(hourOf),
    series: kinds.map(({ name, field }) => ({ name, data: rows.map((row) => row[field]) })),
    table: {
      head: ['时间段', ...columns.map(({ name }) => name)],
      rows: rows.map((row) => ({ cells: [hourOf(row), ...columns.map(({ field }) => row[field])] })),
    },
  }
}

/** The guests who had paid a platform beforehand, a column for each way in which they did. */
export function groupBuyFlow(rows: IntervalFlow[], types: GroupBuyType[]): Flow {
  const countOf = ({ groupTypeList }: IntervalFlow, { id }: GroupBuyType) =>
    groupTypeList?.find(({ groupTypeId }) => same(groupTypeId, id))?.number ?? 0
  return {
    hours: rows.map(hourOf),
    series: types.map((type) => ({ name: type.typeName, data: rows.map((row) => countOf(row, type)) })),
    table: {
      head: ['时间段', ...types.map(({ typeName }) => typeName), '合计'],
      rows: rows.map((row) => ({
        cells: [hourOf(row), ...types.map((type) => countOf(row, type)), row.tuanCounts],
      })),
    },
  }
}
