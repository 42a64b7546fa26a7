import type { MenuNode } from '@contract'
import type { Rights } from './entities'

type Operations = Record<string, number>

/** Every operation that a store can grant, by its number within its group. */
const catalogue: Record<string, Operations> = {
  房态技师: {
    房态页面: 0,
    技师页面: 0,
    接待开房: 1,
    调派技师: 2,
    修改房态: 3,
    手牌进房: 4,
    手牌出房: 5,
    房间结账: 6,
    房间退房: 7,
    整体换房: 8,
    客人休息: 9,
    取消休息: 10,
    新增消费: 11,
    房间解锁: 12,
    房间详情: 13,
    备注: 14,
    手牌解锁: 15,
    呼叫服务员: 16,
    新增呼叫: 17,
    处理呼叫: 18,
    预约登记: 30,
    技师详情: 31,
    客人退钟: 32,
    下钟: 33,
    下钟停牌: 34,
    取消停牌: 35,
    技师停牌: 36,
    取消预约: 37,
    技师报钟: 38,
    更换技师: 39,
    手牌换房: 40,
    客人加钟: 41,
    更换项目: 42,
    技师换房: 43,
    预定房间: 44,
    修改订房: 45,
    取消订房: 46,
    关联会员: 47,
    绑定房卡: 48,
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

/** The permission menu of somebody with these rights. */
export function menuFor(rights: Rights, storeModel: number): MenuNode[] {
  if (rights === 'none') return []
  const menu = nodes(catalogue).filter((node) => storeModel === 0 || node.nameCn !== '手牌管理')
  return rights === 'all' ? menu : menu.filter((node) => technicianGroups.includes(node.nameCn))
}
