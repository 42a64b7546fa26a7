import {
  moneyFlows,
  same,
  type CardFlowEntry,
  type CountFlowEntry,
  type Holder,
  type Id,
  type PointsEntry,
} from '@contract'
import {
  PhArrowCounterClockwise,
  PhArrowsClockwise,
  PhArrowsLeftRight,
  PhCalendarPlus,
  PhCalendarX,
  PhCoins,
  PhDownloadSimple,
  PhGift,
  PhHandCoins,
  PhMinusCircle,
  PhReceipt,
  PhWallet,
} from '@phosphor-icons/vue?duotone'
import Big from 'big.js'
import type { Component } from 'vue'
import { dataOf } from '@/common/request'
import { getConsumptionList, getMemberCardFlowPage, getRedemptionRecord } from '../requests'

/** A change of money, uses or points, as it is drawn. */
export interface HistoryRow {
  name: string
  icon?: Component
  /** It happened in another store than the card's. */
  elsewhere: boolean
  change: string
  /** The colour of the change, where it has one. */
  tone?: 'warn' | 'bad' | 'brand'
  time: string
  detail: string
}

type Kinds = Record<number, [name: string, icon: Component]>

const typeList: Kinds = {
  1: ['办卡', PhWallet],
  2: ['消费', PhReceipt],
  3: ['充值', PhWallet],
  4: ['转出', PhArrowsLeftRight],
  5: ['转入', PhArrowsLeftRight],
  6: ['赠送', PhGift],
  7: ['消费-反结账', PhArrowCounterClockwise],
  8: ['换卡', PhArrowsClockwise],
  9: ['冲减', PhMinusCircle],
  10: ['挂账还款', PhHandCoins],
  11: ['导入', PhDownloadSimple],
  12: ['退卡', PhArrowsClockwise],
  13: ['积分兑换', PhCoins],
}

const jctypeList: Kinds = {
  1: ['办卡', PhWallet],
  2: ['赠送', PhGift],
  3: ['消费', PhReceipt],
  4: ['失效', PhCalendarX],
  5: ['反结账', PhArrowCounterClockwise],
  6: ['冲减', PhMinusCircle],
  7: ['延期', PhCalendarPlus],
  8: ['退卡', PhArrowsClockwise],
}

/** The report's rows are plainer: no icon and no mark of another store. */
function kindOf(
  kind: Kinds[number] | undefined,
  stores: { cardStoreId?: Id; storeId?: Id },
  report: boolean,
) {
  const [name = '', icon] = kind ?? []
  const { cardStoreId, storeId } = stores
  const elsewhere = (cardStoreId != null || storeId != null) && !same(cardStoreId, storeId)
  return report ? { name, elsewhere: false } : { name, icon, elsewhere }
}

function changeOf(amount: Big, report: boolean, plus = '+'): Pick<HistoryRow, 'change' | 'tone'> {
  if (amount.lte(0)) return { change: amount.toFixed() }
  return { change: plus + amount.toFixed(), tone: report ? 'bad' : 'warn' }
}

export const moneyRow = (entry: CardFlowEntry, report: boolean): HistoryRow => ({
  ...kindOf(typeList[Number(entry.type)], entry, report),
  ...changeOf(new Big(entry.changeRealMoney || 0).plus(entry.changeGiveMoney || 0), report),
  time: entry.createTime,
  detail: `余额：${entry.finalTotalMoney}`,
})

export const countRow = (entry: CountFlowEntry, report: boolean): HistoryRow => ({
  ...kindOf(jctypeList[Number(entry.sourceType)], entry, report),
  ...changeOf(new Big(entry.consumeTimes || 0), report, report ? '+' : ''),
  time: entry.createTime,
  detail: entry.itemName,
})

export const pointsRow = (
  { changeIntegral, createTime, commodityName }: PointsEntry,
  report: boolean,
): HistoryRow => ({
  ...kindOf(typeList[moneyFlows.pointsExchanged], {}, report),
  ...changeOf(new Big(changeIntegral || 0), report),
  ...(changeIntegral < 0 && !report && { tone: 'brand' }),
  time: createTime,
  detail: commodityName,
})

export const histories = {
  async money(holder: Holder, report: boolean) {
    const leftOut = report ? undefined : [String(moneyFlows.pointsExchanged)]
    const { list } = await dataOf(getMemberCardFlowPage(holder, leftOut))
    return list.map((entry) => moneyRow(entry, report))
  },
  async counts(holder: Holder, report: boolean) {
    const { list } = await dataOf(getConsumptionList(holder))
    return list.map((entry) => countRow(entry, report))
  },
  async points(holder: Holder, report: boolean) {
    const { list } = await dataOf(getRedemptionRecord(holder))
    return list.map((entry) => pointsRow(entry, report))
  },
}
export type HistoryKind = keyof typeof histories
