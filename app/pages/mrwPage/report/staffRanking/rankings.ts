import { cardSellerRankings, staffRankings as by, type Api, type ApiReply, type StaffFigure } from '@contract'
import { sendPost } from '@/common/request'
import type { Column } from './figures'

export interface RankingTab {
  name: string
  /** What the backend sorts by. */
  value: number
  /** The figure that stands beside the commission, and its caption. It needn't be the one that is sorted by. */
  figure: Column
  head: string
}

type Summary = Api['POST /api/homeAppletCommission/commissionSummaryPage']
type RankingQuery = Omit<Summary['params'], 'billState'>

export interface StaffRanking {
  title: string
  commission: StaffFigure
  commissionHead: string
  /** Stands for a figure that the backend leaves empty. */
  noFigure: '' | 0
  tabs: RankingTab[]
  ask: (query: RankingQuery) => Promise<ApiReply<Summary['data']>>
}

const tab = (name: string, value: number, figure: Column, head: string): RankingTab => ({
  name,
  value,
  figure,
  head,
})
const ofBills = { billState: 1 } as const
const path = '/api/homeAppletCommission'

/** The rankings of a store's staff, by their pages. */
export const rankings = {
  'pages/mrwPage/report/techComSummary': {
    title: '员工提成排名',
    commission: 'totalCommission',
    commissionHead: '总提成',
    noFigure: '',
    tabs: [
      tab('总提成', by.totalCommission, 'zhuClock', '主项'),
      tab('总钟数排名', by.totalClock, 'totalClock', '总钟数'),
      tab('主项点约加', by.chosenClocks, 'chosenClocks', '主项点约加'),
      tab('办卡充值实收', by.cardMoney, 'cardMoney', '办卡充值实收'),
    ],
    ask: (query) => sendPost(`${path}/commissionSummaryPage`, { ...query, ...ofBills }),
  },
  'pages/mrwPage/report/staffClockCommission': {
    title: '技师上钟排名',
    commission: 'clockCommission',
    commissionHead: '提成',
    noFigure: 0,
    tabs: [
      tab('提成排名', by.clockCommission, 'clockMoney', '折后业绩'),
      tab('总钟数排名', by.totalClock, 'totalClock', '总钟数'),
      tab('主项排名', by.zhuClock, 'zhuClock', '主项'),
      tab('点约加排名', by.chosenClocks, 'chosenClocks', '点约加'),
      tab('折前业绩排名', by.clockAchievement, 'clockAchievement', '折前业绩'),
      tab('折后业绩排名', by.clockMoney, 'clockMoney', '折后业绩'),
    ],
    ask: (query) => sendPost(`${path}/staffClockCommissionPage`, { ...query, ...ofBills, isStaff: 1 }),
  },
  'pages/mrwPage/report/staffReception': {
    title: '员工接待排名',
    commission: 'receptCommission',
    commissionHead: '提成',
    noFigure: 0,
    tabs: [
      tab('提成排名', by.receptCommission, 'receptMoney', '折后业绩'),
      tab('折前业绩排名', by.receptAchievement, 'receptAchievement', '折前业绩'),
      tab('折后业绩排名', by.receptMoney, 'receptMoney', '折后业绩'),
    ],
    ask: (query) => sendPost(`${path}/staffReceptionPage`, { ...query, ...ofBills }),
  },
  'pages/mrwPage/report/staffSale': {
    title: '员工销售提成',
    commission: 'saleCommission',
    commissionHead: '提成',
    noFigure: 0,
    tabs: [
      tab('提成排名', by.saleCommission, 'saleMoney', '折后业绩'),
      tab('折前业绩排名', by.saleAchievement, 'saleAchievement', '折前业绩'),
      tab('折后业绩排名', by.saleMoney, 'saleMoney', '折后业绩'),
    ],
    ask: (query) => sendPost(`${path}/staffSalePage`, { ...query, ...ofBills }),
  },
  'pages/mrwPage/report/employeeCard': {
    title: '员工充卡排名',
    commission: 'royaltyMoney',
    commissionHead: '提成',
    noFigure: '',
    tabs: [
      tab('提成排名', cardSellerRankings.royaltyMoney, 'totalMoney', '办卡充值实收'),
      tab('数量排名', cardSellerRankings.number, 'number', '数量'),
      tab('办卡实收排名', cardSellerRankings.applyCardMoney, 'applyCardMoney', '办卡实收'),
      tab('充值实收排名', cardSellerRankings.rechargeMoney, 'rechargeMoney', '充值实收'),
      tab('办卡充值实收', cardSellerRankings.totalMoney, 'totalMoney', '办卡充值实收'),
    ],
    ask: (query) =>
      sendPost(`${path}/pushCardPage`, { ...query, cardTypeId: '', companyId: '', deptId: '', staffId: '' }),
  },
} satisfies Record<string, StaffRanking>
