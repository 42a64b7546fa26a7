import { boardOperations, type MenuNode } from '@contract'
import { hasTags } from './derive'
import type { Staff } from './records/staff'
import type { Store } from './records/stores'

type Operations = Record<string, number>

/** Every operation that a store can grant, by its number within its group. */
const catalogue: Record<string, Operations> = {
  房态技师: {
    房态页面: 0,
    技师页面: 0,
    ...Object.fromEntries(Object.entries(boardOperations).map(([sort, name]) => [name, Number(sort)])),
    关联会员: 47,
  },
  手牌管理: { 发牌: 1, 新增消费: 2, 结账: 3, 退牌: 4, 结账切换折扣方案: 5 },
  排钟信息: {},
  会员查询: {},
  办卡: {},
  充值: {},
  实时数据: {},
  客人等待: {},
  提成汇总: {},
}

const technicianGroups = ['排钟信息', '提成汇总']

const nodes = (groups: Record<string, Operations>): MenuNode[] =>
  Object.entries(groups).map(([nameCn, operations], i) => ({
    nameCn,
    sort: i + 1,
    children: Object.entries(operations).map(([name, sort]) => ({ nameCn: name, sort, children: [] })),
  }))

/** What a store grants a staff member. */
export function menuFor({ rights }: Staff, store: Store): MenuNode[] {
  if (rights === 'none') return []
  const menu = nodes(catalogue).filter((node) => hasTags(store) || node.nameCn !== '手牌管理')
  return rights === 'all' ? menu : menu.filter((node) => technicianGroups.includes(node.nameCn))
}
