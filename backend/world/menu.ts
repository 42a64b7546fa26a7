import {
  boardOperations,
  clockOpNames,
  handOperations,
  type MenuNode,
  type MenuRights,
  type TopRight,
} from '@contract'
import { hasTags } from './derive'
import type { Right, Staff } from './records/staff'
import type { Store } from './records/stores'

const byName = <Name extends string>(names: Record<number, Name>) =>
  Object.fromEntries(Object.entries(names).map(([sort, name]) => [name, Number(sort)])) as Record<
    Name,
    number
  >

/** Every operation that a store can grant: by group, each name with its number in that group. */
const catalogue: { [Top in TopRight]: Record<MenuRights[Top], number> } = {
  房态技师: { 房态页面: 0, 技师页面: 0, ...byName(boardOperations) },
  手牌管理: { 页面: 0, ...byName(handOperations), 结账: 12, 结账切换折扣方案: 13 },
  排钟信息: byName(clockOpNames),
  会员查询: {},
  办卡: {},
  充值: {},
  实时数据: {},
  客人等待: {},
  提成汇总: {},
  我的排班: {},
  考勤打卡: {},
  预约登记: {},
  我的预约: {},
  我的等待: {},
  房间联房: {},
  手牌联牌: {},
}

const technicianGroups: TopRight[] = ['排钟信息', '提成汇总', '我的排班', '考勤打卡', '我的预约', '我的等待']

const nodes = (): MenuNode[] =>
  Object.entries(catalogue).map(([nameCn, operations], i) => ({
    nameCn,
    sort: i + 1,
    children: Object.entries(operations).map(([name, sort]) => ({ nameCn: name, sort, children: [] })),
  }))

/** True if a right stands for this top node of the menu, or for this child of it. */
export function standsFor(right: Right, top: MenuNode, node?: MenuNode) {
  if (typeof right === 'number') return top.nameCn === '房态技师' && node?.sort === right
  if (!('menu' in right) || right.menu !== top.nameCn) return false
  return node ? right.child === node.nameCn || right.child === node.sort : right.child === undefined
}

/** The permission menu that a store grants a staff member. */
export function menuFor({ rights, withheld = [] }: Staff, store: Store): MenuNode[] {
  if (rights === 'none') return []
  const isGranted = (top: MenuNode, node?: MenuNode) => !withheld.some((right) => standsFor(right, top, node))
  return nodes()
    .filter((top) => hasTags(store) || top.nameCn !== '手牌管理')
    .filter(
      (top) => (rights === 'all' || technicianGroups.some((name) => name === top.nameCn)) && isGranted(top),
    )
    .map((top) => ({ ...top, children: top.children?.filter((node) => isGranted(top, node)) }))
}
