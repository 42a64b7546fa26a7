import { reportCodes, type ReportCode, type StoreTotal } from '@contract'
import {
  PhCalendarBlank,
  PhCardholder,
  PhChartPieSlice,
  PhClockCountdown,
  PhCrown,
  PhEraser,
  PhFootprints,
  PhHandshake,
  PhListChecks,
  PhMedal,
  PhPackage,
  PhPiggyBank,
  PhShieldCheck,
  PhShieldWarning,
  PhShoppingCartSimple,
  PhStorefront,
  PhTrendUp,
  PhTrophy,
} from '@phosphor-icons/vue?duotone'
import { toArray } from '@/common/formats'
import { lookOf, type Look } from '@/components/operationLooks'
import { openPage } from '@/frame'

export interface Report {
  /** What the menu calls it. */
  name: string
  /** What the members' permissions call it, where that differs. */
  grantName?: string
  look?: Look
  /** Opens its page for the chosen store. The room test has none. */
  open?: (store: StoreTotal) => unknown
}

const code = reportCodes

/** Everything that an owner's account can be permitted, with the page behind it. */
export const reports: Record<ReportCode, Report> = {
  [code.businessStatistics]: {
    name: '营业统计',
    look: { icon: PhChartPieSlice, tone: 'brand' },
    open: () => openPage('pages/mrwPage/report/businessStatistics'),
  },
  [code.dailySummary]: {
    name: '营业日汇总表',
    look: { icon: PhCalendarBlank, tone: 'good' },
    open: () => openPage('pages/mrwPage/report/businessDaySummary'),
  },
  [code.salesTable]: {
    name: '销量统计表',
    grantName: '销售统计表',
    look: { icon: PhPackage, tone: 'warn' },
    open: () => openPage('pages/mrwPage/report/salesStatisticsTable'),
  },
  [code.clocksOfStaff]: {
    name: '上钟统计表',
    look: { icon: PhClockCountdown, tone: 'violet' },
    open: () => openPage('pages/mrwPage/report/clockStatistics', { type: 1 }),
  },
  [code.commissionRanking]: {
    name: '员工提成排名',
    look: { icon: PhTrophy, tone: 'warn' },
    open: () => openPage('pages/mrwPage/report/techComSummary'),
  },
  [code.clockRanking]: {
    name: '技师上钟排名',
    look: { icon: PhMedal, tone: 'brand' },
    open: () => openPage('pages/mrwPage/report/staffClockCommission'),
  },
  [code.receptionRanking]: {
    name: '员工接待排名',
    look: { icon: PhHandshake, tone: 'good' },
    open: () => openPage('pages/mrwPage/report/staffReception'),
  },
  [code.salesRanking]: {
    name: '员工销售排名',
    look: { icon: PhShoppingCartSimple, tone: 'violet' },
    open: () => openPage('pages/mrwPage/report/staffSale'),
  },
  [code.cardSalesRanking]: {
    name: '员工充卡排名',
    look: { icon: PhCardholder, tone: 'bad' },
    open: () => openPage('pages/mrwPage/report/employeeCard'),
  },
  [code.cardNetWorth]: {
    name: '会员卡净值',
    look: { icon: PhPiggyBank, tone: 'violet' },
    open: () => openPage('pages/mrwPage/report/memberCardNetWorth'),
  },
  [code.cardNetWorthTrend]: {
    name: '会员净值趋势',
    grantName: '会员卡净值趋势',
    look: { icon: PhTrendUp, tone: 'good' },
    open: () => openPage('pages/mrwPage/report/memberCardtrend'),
  },
  [code.clocksOfItems]: {
    name: '项目统计',
    grantName: '项目钟数统计',
    look: { icon: PhListChecks, tone: 'brand' },
    open: () => openPage('pages/mrwPage/report/clockStatistics', { type: 2 }),
  },
  [code.closeStore]: {
    name: '关闭门店',
    look: { icon: PhStorefront, tone: 'grey' },
    open: () => openPage('pages/mrwPage/report/closeStore'),
  },
  [code.clearData]: {
    name: '清除数据',
    look: { icon: PhEraser, tone: 'bad' },
    open: () => openPage('pages/mrwPage/report/increment', { type: 2 }),
  },
  [code.memberRanking]: {
    name: '会员排名',
    look: { icon: PhCrown, tone: 'warn' },
    open: () => openPage('pages/mrwPage/report/memberRanking'),
  },
  [code.sensitiveLog]: {
    name: '异常操作记录',
    look: { icon: PhShieldWarning, tone: 'bad' },
    open: () => openPage('pages/mrwPage/report/sensitiveLog'),
  },
  [code.dataShare]: {
    name: '数据权限',
    look: { icon: PhShieldCheck, tone: 'brand' },
    open: () => openPage('pages/mrwPage/report/dataPermissions'),
  },
  [code.memberSearch]: {
    name: '会员查询',
    look: lookOf('会员查询'),
    open: () => openPage('pages/memberQuery/index'),
  },
  [code.roomTest]: { name: '房间测试', look: lookOf('房间测试') },
  [code.boards]: {
    name: '房态技师',
    look: lookOf('房态技师'),
    open: ({ setTime }) => openPage('pages/mrwPage/store/home', { from: 1, setTime }),
  },
  [code.handTags]: {
    name: '手牌管理',
    look: lookOf('手牌管理'),
    open: () => openPage('pages/storeOperations/handManagement', { from: 'boss' }),
  },
  [code.passengerFlow]: {
    name: '时段客流',
    look: { icon: PhFootprints, tone: 'good' },
    open: () => openPage('pages/mrwPage/report/passengerFlow', { from: 'boss' }),
  },
}

export interface ReportGroup {
  title: string
  codes: readonly ReportCode[]
}

/** The menu of reports, in its order. */
const menuGroups: ReportGroup[] = [
  { title: '门店管理', codes: [code.roomTest, code.boards, code.handTags] },
  {
    title: '营业统计',
    codes: [
      code.businessStatistics,
      code.dailySummary,
      code.salesTable,
      code.clocksOfStaff,
      code.cardNetWorth,
      code.cardNetWorthTrend,
      code.clocksOfItems,
      code.memberRanking,
      code.passengerFlow,
      code.clearData,
      code.memberSearch,
    ],
  },
  {
    title: '提成统计',
    codes: [
      code.commissionRanking,
      code.clockRanking,
      code.receptionRanking,
      code.salesRanking,
      code.cardSalesRanking,
    ],
  },
  { title: '增值服务', codes: [code.closeStore, code.sensitiveLog, code.dataShare] },
]

/** The codes of an account may repeat, and then the menu does too. Only these two never stand there twice. */
const listedOnce: number[] = [code.clearData, code.memberSearch]

/** The menu of an account that holds these codes, which come joined by commas. Groups without an entry are left out. */
export function menuOf(reportFormType?: string | null) {
  const held = toArray(reportFormType).map((text) => parseInt(text))
  return menuGroups
    .map(({ title, codes }) => ({
      title,
      reports: codes.flatMap((one) => {
        const times = held.filter((other) => other === one).slice(0, listedOnce.includes(one) ? 1 : undefined)
        return times.map(() => reports[one])
      }),
    }))
    .filter((group) => group.reports.length)
}

/** What an administrator can permit to a member, in the order of that page. */
export const grantGroups: ReportGroup[] = [
  {
    title: '营业报表',
    codes: [
      code.businessStatistics,
      code.dailySummary,
      code.salesTable,
      code.clocksOfStaff,
      code.cardNetWorth,
      code.cardNetWorthTrend,
      code.memberRanking,
      code.clocksOfItems,
    ],
  },
  {
    title: '提成报表',
    codes: [
      code.commissionRanking,
      code.salesRanking,
      code.clockRanking,
      code.cardSalesRanking,
      code.receptionRanking,
    ],
  },
  { title: '增值服务', codes: [code.closeStore, code.sensitiveLog, code.clearData] },
]
