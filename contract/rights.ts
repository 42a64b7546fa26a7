import type { handOperations } from './handTags'
import type { boardOperations } from './operations'
import type { clockOpNames } from './ownClock'

type Names<Table> = Table[keyof Table]

/**
 * The permission menu: its top nodes, and the names of what can stand below each. A person has a right if their menu
 * has the node. Most top nodes have nothing below them.
 */
export interface MenuRights {
  房态技师: '房态页面' | '技师页面' | Names<typeof boardOperations>
  手牌管理: '页面' | '结账' | '结账切换折扣方案' | Names<typeof handOperations>
  排钟信息: Names<typeof clockOpNames>
  会员查询: never
  办卡: never
  充值: never
  实时数据: never
  客人等待: never
  提成汇总: never
  我的排班: never
  考勤打卡: never
  预约登记: never
  我的预约: never
  我的等待: never
  房间联房: never
  手牌联牌: never
}
export type TopRight = keyof MenuRights
/** A right below one of the top nodes. */
export type SubRight = MenuRights[TopRight]
