import { same, type CareLabel } from '@contract'

export const NOT_FOUND = '暂未查到会员信息!'

export const memberLabel = (name: string, phone?: string | null) => (phone ? `${name} ${phone}` : name)

export function careLabelText({
  labelName,
  gradeId,
  gradeType,
  gradeNumberName,
  unit,
  gradeDetailName,
}: CareLabel) {
  const grade = same(gradeType, 2) ? [gradeNumberName, unit] : [gradeDetailName]
  return [labelName, ...(gradeId ? grade : [])].join('')
}

/** When a coupon or a voucher takes effect. */
export const effectText = (nextDay: boolean) => `生效时间：${nextDay ? '次日生效' : '立即生效'}`

/** By a card's `status`. */
export const cardStateNames = ['正常', '挂失', '作废', '冻结', '过期']

/** By a member's `sourceType`. */
export const sourceTypeList = [
  '线下-其他人推荐',
  '线下-部长推荐',
  '线下-技师推荐',
  '线下-服务员推荐',
  '线下-收银员推荐',
  '线下-会员导入',
  '线下-自来客',
  '线上-商家小程序',
]
