import type { HistoryKind } from './histories'

/** The detail that staff and owners work with, or the owner's report, which is only read. */
export type DetailForm = 'detail' | 'report'

/** The phone remembers the open tab by these numbers. */
export const tabs = { profile: 1, cards: 2, vouchers: 3, coupons: 4, histories: 5, care: 8, wine: 9 } as const

/** What can be shown below the strip of tabs. */
export interface Section {
  name: string
  tab: number
  history?: HistoryKind
}

/** Undefined if the counts couldn't be read. */
export type Counts = { cards: number; vouchers: number; coupons: number } | undefined

function holdings(counts: Counts): Section[] {
  const counted = (name: string, count?: number) => (counts ? `${name}(${count})` : name)
  return [
    { name: counted('会员卡', counts?.cards), tab: tabs.cards },
    { name: counted('抵扣券', counts?.vouchers), tab: tabs.vouchers },
    { name: counted('优惠券', counts?.coupons), tab: tabs.coupons },
  ]
}

const eachHistory: Section[] = [
  { name: '储值交易记录', tab: tabs.histories, history: 'money' },
  { name: '计次交易记录', tab: tabs.histories, history: 'counts' },
  { name: '积分记录', tab: tabs.histories, history: 'points' },
]
const careAndWine: Section[] = [
  { name: '调理档案', tab: tabs.care },
  { name: '剩余酒水', tab: tabs.wine },
]

export const stripOf = (form: DetailForm, counts: Counts): Section[] => [
  { name: '基本信息', tab: tabs.profile },
  ...holdings(counts),
  ...(form === 'report' ? eachHistory : [{ name: '交易记录', tab: tabs.histories }, ...careAndWine]),
]

/** The entries of "全部分类". */
export const categoriesOf = (counts: Counts): Section[] => [
  { name: '基础信息', tab: tabs.profile },
  ...holdings(counts),
  ...eachHistory,
  ...careAndWine,
]

export const historyTabs: { name: string; value: HistoryKind }[] = [
  { name: '储值记录', value: 'money' },
  { name: '计次记录', value: 'counts' },
  { name: '积分记录', value: 'points' },
]
