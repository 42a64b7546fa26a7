import { cardOperations as kind, same, type MemberChangeRecord } from '@contract'
import {
  PhArrowsLeftRight,
  PhCoins,
  PhCreditCard,
  PhMinusCircle,
  PhTicket,
  PhUserSwitch,
} from '@phosphor-icons/vue?duotone'

type Field = keyof MemberChangeRecord
/** Captions with their fields; those of one row stand side by side. */
type Rows = [caption: string, field: Field][][]

const cardAndMember: Rows = [
  [
    ['会员卡：', 'cardNo'],
    ['会员：', 'userName'],
  ],
]

/** In the order of the filter. `filter` is the name that stands there, if it isn't the title of the records. */
const kinds = [
  {
    value: kind.transferred,
    title: '转账记录',
    icon: PhArrowsLeftRight,
    rows: [
      [
        ['转出会员卡：', 'cardNo'],
        ['转出会员：', 'userName'],
      ],
      [
        ['转入会员卡：', 'toCardNo'],
        ['转入会员：', 'toUserName'],
      ],
      [
        ['转账本金：', 'changeReal'],
        ['转账赠金：', 'changeGive'],
      ],
    ] satisfies Rows,
  },
  {
    value: kind.writtenOff,
    filter: '余额冲减记录',
    title: '冲减记录',
    icon: PhMinusCircle,
    rows: [
      ...cardAndMember,
      [
        ['充减本金：', 'changeReal'],
        ['冲减赠金：', 'changeGive'],
      ],
    ] satisfies Rows,
  },
  { value: kind.vouchers, title: '券冲减记录', icon: PhTicket, rows: cardAndMember },
  {
    value: kind.points,
    title: '积分记录',
    icon: PhCoins,
    rows: [
      [
        ['会员卡：', 'cardNo'],
        ['变动积分：', 'changeIntegral'],
      ],
    ] satisfies Rows,
  },
  { value: kind.replaced, title: '补卡记录', icon: PhCreditCard, rows: cardAndMember },
  {
    value: kind.handedOver,
    title: '转卡记录',
    icon: PhUserSwitch,
    rows: [
      [
        ['转前会员：', 'userName'],
        ['转后会员：', 'toUserName'],
      ],
      [['会员卡：', 'cardNo']],
    ] satisfies Rows,
  },
]

/** How a record is shown; one of another kind has neither a title nor rows of its own. */
export const kindOf = ({ type }: MemberChangeRecord) => kinds.find(({ value }) => same(value, type))

export const typeTabs: { name: string; value: number | '' }[] = [
  { name: '全部类型', value: '' },
  ...kinds.map(({ filter, title, value }) => ({ name: filter ?? title, value })),
]
