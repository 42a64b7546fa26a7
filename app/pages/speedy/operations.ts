/*
 * A fixed table of workbench operations in three titled groups, where each entry names the place
 * in the permission menu that grants it. Room entries sit below 房态技师 and hand tag entries below
 * 手牌管理, while member entries need a top right alone.
 */
import type { MenuRights, TopRight, WorkbenchOperation } from '@contract'

export interface QuickOperation {
  /**
   * Stays distinct where buttons read alike: 房间结账 and 手牌结账 both show 结账.
   */
  name: WorkbenchOperation
  /** What its button says, if not its name. */
  text?: string
  /** Where the permission menu grants it. */
  right: [top: TopRight, below?: MenuRights[TopRight]]
}

/**
 * Rights are spelled out because they can differ from the name: 绑定会员 is granted by 关联会员.
 */
export const quickOperations: { title: string; operations: QuickOperation[] }[] = [
  {
    title: '房间操作',
    operations: [
      { name: '开房', right: ['房态技师', '接待开房'] },
      { name: '调派', right: ['房态技师', '调派技师'] },
      { name: '房间结账', text: '结账', right: ['房态技师', '房间结账'] },
      { name: '退房', right: ['房态技师', '房间退房'] },
      { name: '呼叫服务员', text: '呼服务员', right: ['房态技师', '呼叫服务员'] },
      { name: '新增呼叫', right: ['房态技师', '新增呼叫'] },
      { name: '房间消费', text: '新增消费', right: ['房态技师', '新增消费'] },
      { name: '绑定会员', right: ['房态技师', '关联会员'] },
    ],
  },
  {
    title: '手牌操作',
    operations: [
      { name: '发牌', right: ['手牌管理', '发牌'] },
      { name: '手牌消费', text: '新增消费', right: ['手牌管理', '新增消费'] },
      { name: '手牌结账', text: '结账', right: ['手牌管理', '结账'] },
      { name: '退牌', right: ['手牌管理', '退牌'] },
    ],
  },
  {
    title: '会员操作',
    operations: [
      { name: '会员查询', right: ['会员查询'] },
      { name: '办卡', right: ['办卡'] },
      { name: '充值', right: ['充值'] },
    ],
  },
]
