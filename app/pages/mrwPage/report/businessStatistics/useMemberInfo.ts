import { cardScopes, type Id } from '@contract'
import { toastIfThrown } from '@/common/feedback'
import { computed, shallowRef } from 'vue'
import { useLoad } from '@/common/load'
import { dataOf, sendGet, sendPost } from '@/common/request'
import type { Report, ReportQuery } from '@/features/reports/useReport'
import { useReportLoad } from '@/features/reports/useReportLoad'
import { operationLines, sumCardChanges, sumCoupons } from './cardChanges'

/** Whose cards are looked at, and where they were used. The first of each is the one to begin with. */
export const scopes = [
  {
    name: '本店会员卡净值变动',
    value: 1,
    filters: [
      { name: '所有', value: cardScopes.own },
      { name: '本店卡在本店', value: cardScopes.ownHere },
      { name: '本店卡跨店', value: cardScopes.ownElsewhere },
    ],
  },
  {
    name: '在本店交易的所有卡变动',
    value: 2,
    filters: [
      { name: '所有', value: cardScopes.allHere },
      { name: '本店卡在本店', value: cardScopes.ownHere },
      { name: '外店在本店', value: cardScopes.othersHere },
    ],
  },
]

/** What a store's members did in a period, and the loads behind it. */
export function useMemberInfo(report: Report) {
  const scope = shallowRef(scopes[0]!)
  const filter = shallowRef<number>(scope.value.filters[0]!.value)

  const chain = useLoad(
    (storeId: Id | undefined) =>
      dataOf(sendGet('/api/homeAppleMemberCard/getChain', { storeId: storeId ?? '' })),
    () => report.query.value?.storeId,
  )
  report.onChoice(chain.reload)
  void chain.reload()
  /** The store's cards can be used in other stores, too. Without that there is nothing to filter. */
  const isChainCard = computed(() => Number(chain.data.value) > 0)

  const terms = useLoad(
    (companyId) => dataOf(sendGet('/api/cicCompany/getByConfig', { companyId: companyId ?? '' })),
    () => report.store.value?.companyId,
  )
  report.onChoice(terms.reload)
  void terms.reload()

  const path = '/api/homeAppleMemberCard'
  type MemberQuery = ReportQuery & { timeStart: string; timeEnd: string; queryType: number }
  const load = <T>(fetch: (query: MemberQuery) => Promise<T>) =>
    useReportLoad(
      report,
      (query: ReportQuery & { queryType: number }) =>
        fetch({ ...query, timeStart: query.startTime, timeEnd: query.endTime }),
      () => ({ queryType: isChainCard.value ? filter.value : cardScopes.own }),
    )

  const changes = load(async (query) =>
    sumCardChanges(await dataOf(sendPost(`${path}/getUserSumByType`, query))),
  )
  const settlement = load(async (query) => {
    const [sum] = await dataOf(sendPost(`${path}/getCrossStorePage`, query))
    return sum ?? {}
  })
  const operations = load(async (query) => operationLines(await dataOf(sendPost(`${path}/getByType`, query))))
  const points = load((query) =>
    dataOf(
      toastIfThrown(
        sendPost(`${path}/getIntegralSumByType`, query),
        (reason) => `获取会员积分数据失败：${reason}`,
      ),
    ),
  )
  const pending = load(async (query) => {
    const { timerMoney } = await dataOf(sendPost(`${path}/getTimerMoney`, query))
    return Number(timerMoney ?? 0)
  })
  const coupons = load(async (query) =>
    sumCoupons(
      await dataOf(
        toastIfThrown(
          sendPost(`${path}/getQuanSumByType`, query),
          (reason) => `获取会员券数据失败：${reason}`,
        ),
      ),
    ),
  )

  const filtered = [changes, terms, settlement, operations, points, pending, coupons]
  /** A tap on the filter that is marked already loads the figures anew. */
  function chooseFilter(value: number) {
    filter.value = value
    for (const { reload } of filtered) void reload()
  }
  function chooseScope(value: number) {
    scope.value = scopes.find((one) => one.value === value)!
    chooseFilter(scope.value.filters[0]!.value)
  }

  return {
    scope,
    filter,
    chooseFilter,
    chooseScope,
    isChainCard,
    changes,
    settlement,
    terms,
    operations,
    points,
    pending,
    coupons,
    states: [chain, ...filtered],
  }
}
