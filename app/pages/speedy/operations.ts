export interface QuickOperation {
  /** The operation's name on the workbench. */
  name: string
  text: string
  /** Where the permission menu grants it. */
  right: [top: string, child?: string]
}

const under =
  (top: string) =>
  (text: string, child = text, name = text): QuickOperation => ({ name, text, right: [top, child] })
const room = under('房态技师')
const hand = under('手牌管理')
const member = (text: string): QuickOperation => ({ name: text, text, right: [text] })

export const quickOperations: { title: string; operations: QuickOperation[] }[] = [
  {
    title: '房间操作',
    operations: [
      room('开房', '接待开房'),
      room('调派', '调派技师'),
      room('结账', '房间结账', '房间结账'),
      room('退房', '房间退房'),
      room('呼服务员', '呼叫服务员', '呼叫服务员'),
      room('新增呼叫'),
      room('新增消费', '新增消费', '房间消费'),
      room('绑定会员', '关联会员'),
    ],
  },
  {
    title: '手牌操作',
    operations: [
      hand('发牌'),
      hand('新增消费', '新增消费', '手牌消费'),
      hand('结账', '结账', '手牌结账'),
      hand('退牌'),
    ],
  },
  { title: '会员操作', operations: [member('会员查询'), member('办卡'), member('充值')] },
]
