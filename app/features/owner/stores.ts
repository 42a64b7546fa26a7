import type { StoreTotal } from '@contract'
import { useLoad } from '@/common/load'
import { dataOf, sendPost } from '@/common/request'

export const askStores = () => sendPost('/api/reportForm/homeTotalIncome')

/** The owner's stores with what each has earned this month. The page calls `reload`. */
export const useOwnersStores = () => useLoad(() => dataOf(askStores()))

export interface CompanyStores<Store> {
  companyName: string
  store: Store[]
}

/** Companies in the order in which their first store stands, each with its stores in their order. */
export function byCompany<Store extends Pick<StoreTotal, 'companyName'>>(
  stores: readonly Store[],
): CompanyStores<Store>[] {
  const groups = new Map<string, Store[]>()
  for (const store of stores) {
    const group = groups.get(store.companyName)
    if (group) group.push(store)
    else groups.set(store.companyName, [store])
  }
  return [...groups].map(([companyName, store]) => ({ companyName, store }))
}
