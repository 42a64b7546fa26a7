import { rankBy, timeBases, type Id } from '@contract'
import { toastIfThrown } from '@/common/feedback'
import { dataOf, sendPost } from '@/common/request'

/** A store and one of its business days. */
interface Asked {
  storeId: Id
  startTime: string
  endTime: string
}

export const salesHeads = ['员工', '数量', '实时销售额']

/** Loads who has sold and worked the most in a store on a business day: so many people of each ranking. */
export function rankings(
  salesPath: '/api/staffCommission/getPage' | '/api/homeAppletCommission/getPage',
  size: number,
) {
  const page = { order: 1, offset: 1, size }
  const bySales =
    (orderType: number, failure: string) =>
    async ({ storeId, startTime: timeStart, endTime: timeEnd }: Asked) => {
      const params = { ...page, orderType, timeType: timeBases.checkout, storeId, timeStart, timeEnd }
      const request = sendPost(salesPath, params)
      return (await dataOf(toastIfThrown(request, (reason) => `${failure}：${reason}`))).list
    }
  return {
    cards: bySales(rankBy.cards, '获取办卡充值排名'),
    sales: bySales(rankBy.sales, '获取销售排名'),
    async clocks({ storeId, startTime, endTime }: Asked) {
      const params = { ...page, orderType: 1, selectType: '0', storeId, startTime, endTime }
      const request = sendPost('/api/homeAppletCommission/getPageStaffStatistics', params)
      return (await dataOf(toastIfThrown(request, (reason) => `获取技师排名：${reason}`))).list
    },
  }
}
