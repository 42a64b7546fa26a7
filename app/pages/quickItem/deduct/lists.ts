import {
  cardBillKinds,
  commissionKinds,
  isOn,
  same,
  type CardRecord,
  type LineRecord,
  type RecordSum,
} from '@contract'
import { clockChoiceName } from '@/features/commissions/filters'

/**
 * What the summary hands to a list. Without `activeTimeIndex` the list begins with this month, by the time of checkout.
 */
export interface ListParams {
  /** Position in `bases`. */
  activeTimeIndex?: number
  /** The preset; only a custom one takes the two dates. */
  activeId?: number
  startTime?: string
  endTime?: string
}

export type DeductRecord = Partial<LineRecord & Omit<CardRecord, keyof LineRecord>> & Pick<LineRecord, 'id'>

/** How a record's own page numbers the kinds. */
export const recordTypes = { reception: 1, sale: 2, card: 3, clock: 4 } as const

export interface ListKind {
  /** As its title and its record's page name it. */
  name: string
  /** As its failures do. */
  failureName: string
  sumFailure: string
  code: number
  recordType: number
  pay: 'consumeRoyalty' | 'receptionRoyalty' | 'saleRoyalty' | 'royaltyMoney'
  /** The captions above the list, and their figures. */
  sums: Record<string, Exclude<keyof RecordSum, 'statisticalTime'>>
  badge: (record: DeductRecord) => string | undefined
}

export const listKinds = {
  clock: {
    name: '上钟',
    failureName: '上钟',
    sumFailure: '获取上钟明细统计失败：',
    code: commissionKinds.clock,
    recordType: recordTypes.clock,
    pay: 'consumeRoyalty',
    sums: {
      轮钟: 'lun',
      点钟: 'dian',
      加钟: 'jia',
      约钟: 'yue',
      加班: 'overtime',
      上钟业绩: 'clockMoney',
      上钟提成: 'consumeRoyalty',
      加班补助: 'overtimeRoyalty',
    },
    badge: ({ clockType }) => clockChoiceName(clockType)?.[0],
  },
  reception: {
    name: '接待',
    failureName: '接待',
    sumFailure: '获取接待明细统计失败：',
    code: commissionKinds.reception,
    recordType: recordTypes.reception,
    pay: 'receptionRoyalty',
    sums: { 开单数量: 'number', 接待业绩: 'money', 接待提成: 'receptionRoyalty' },
    badge: () => '接',
  },
  sale: {
    name: '销售',
    failureName: '销售',
    sumFailure: '获取销售明细统计失败：',
    code: commissionKinds.sale,
    recordType: recordTypes.sale,
    pay: 'saleRoyalty',
    sums: { 销售数量: 'number', 销售业绩: 'money', 销售提成: 'saleRoyalty' },
    badge: () => '销',
  },
  card: {
    name: '充卡',
    failureName: '售卡',
    sumFailure: '获取售卡统计失败：',
    code: commissionKinds.card,
    recordType: recordTypes.card,
    pay: 'royaltyMoney',
    sums: { 充卡数量: 'number', 实收业绩: 'money', 充卡提成: 'cardRoyalty' },
    badge: ({ checkOutType }) =>
      ({ [cardBillKinds.opening]: '办', [cardBillKinds.recharge]: '充' })[checkOutType!],
  },
} satisfies Record<string, ListKind>

export const isMoney = (field: string) => /money|royalty/i.test(field)

export const maskCardNo = (cardNo?: string | null) =>
  cardNo && cardNo.length > 4 ? `***${cardNo.slice(-4)}` : cardNo

export const cardBillName = ({ checkOutType }: DeductRecord) =>
  same(checkOutType, cardBillKinds.recharge) ? '充值' : '办卡'

/** The two lines of a record in its list. What isn't settled has only the time of its entry. */
export function textsOf(kind: ListKind, record: DeductRecord, byCheckout: boolean) {
  const { itemName, number, roomCode, handCode, payTime, createTime, clockType, overtimeRoyalty } = record
  if (kind === listKinds.card)
    return {
      title: `${cardBillName(record)}¥${record.billMoney}`,
      line: `${record.typeName}${record.cardNo ?? ''} | ${createTime}`,
    }
  const parts = [
    `房间${roomCode ?? ''}`,
    handCode && `手牌${handCode}`,
    (byCheckout && payTime) || createTime,
  ]
  const clock = clockChoiceName(clockType)
  const overtime = kind === listKinds.clock && isOn(record.isOvertime)
  return {
    title: `${itemName}*${number}`,
    line: parts.filter(Boolean).join(' | ') + (clock ? `|${clock}` : ''),
    overtime: overtime && `加班${Number(overtimeRoyalty) > 0 ? `补助${overtimeRoyalty}元` : ''}`,
  }
}
