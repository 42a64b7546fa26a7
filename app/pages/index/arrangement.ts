import type { StoreTotal } from '@contract'
import { byCompany } from '@/features/owner/stores'

/** How the home lists its stores. */
export interface Arrangement {
  /** Sorts the stores within each company; without it they stand in the backend's order. */
  by?: 'cashMoney' | 'turnoverBusinessMoney' | 'nonBusinessMoney'
  /** The largest first. */
  descending?: boolean
  /** A part of the name, to the letter. */
  search?: string
}

export function arranged(stores: readonly StoreTotal[], { by, descending, search = '' }: Arrangement) {
  const companies = byCompany(stores.filter(({ name }) => name.includes(search)))
  if (!by) return companies
  const direction = descending ? -1 : 1
  return companies.map(({ companyName, store }) => ({
    companyName,
    store: [...store].sort((a, b) => direction * (Number(a[by]) - Number(b[by]))),
  }))
}
