import { abnormalKinds as kind, same, type AbnormalRecord } from '@contract'

/** What a record's kind is called, and what the filter calls it; a kind without a filter is found under "全部" alone. */
const kinds: { value: number; title: string; filter?: string }[] = [
  { value: kind.consumption, title: '消费异常', filter: '消费异常' },
  { value: kind.cardSale, title: '办卡充值异常', filter: '办卡充值异常' },
  { value: kind.transferIn, title: '转入异常', filter: '转入异常' },
  { value: kind.moneyGift, title: '赠送金额异常' },
  { value: kind.writeOff, title: '冲减异常', filter: '冲减异常' },
  { value: kind.voucherGift, title: '赠送券异常' },
  { value: kind.voucherWriteOff, title: '券冲减异常' },
  { value: kind.suddenConsumption, title: '突然消费', filter: '突然消费' },
  { value: kind.cardBillChanged, title: '修改办卡充值账单', filter: '修改办卡充值账单' },
  { value: kind.phoneChanged, title: '修改会员手机号', filter: '修改会员手机号' },
  { value: kind.consumptionSmsOff, title: '关闭会员消费短信', filter: '关闭会员消费短信' },
  { value: kind.cardSmsOff, title: '关闭会员卡通知短信', filter: '关闭会员卡通知短信' },
  { value: kind.checkSmsOff, title: '关闭会员卡消费验证短信', filter: '关闭会员卡消费验证短信' },
  { value: kind.passwordCleared, title: '清空会员卡消费密码', filter: '清空会员卡消费密码' },
  { value: kind.cardReturned, title: '退卡异常', filter: '退卡' },
  { value: kind.billChanged, title: '修改消费账单异常', filter: '修改消费账单' },
  { value: kind.billCommissionsChanged, title: '修改消费提成异常', filter: '修改消费提成' },
  { value: kind.cardCommissionsChanged, title: '修改办卡充值提成异常', filter: '修改办卡充值提成' },
  { value: kind.billDiscount, title: '整单折异常', filter: '整单折' },
  { value: kind.freeBill, title: '整单免异常', filter: '整单免' },
  { value: kind.freeItem, title: '单项免异常', filter: '单项免' },
]

/** Undefined for a kind that isn't in the table. */
export const titleOf = ({ exceptionType }: AbnormalRecord) =>
  kinds.find(({ value }) => same(value, exceptionType))?.title

export const cardTableTypeList: { text: string; value: number | '' }[] = [
  { text: '全部', value: '' },
  ...kinds.flatMap(({ filter, value }) => (filter ? [{ text: filter, value }] : [])),
]
