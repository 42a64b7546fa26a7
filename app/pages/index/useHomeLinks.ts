import type { StoreTotal } from '@contract'
import { useStoreLinks } from '@/features/owner/storeLinks'
import { openPage } from '@/frame'

/** What the home opens for a store: its boards, its figures and its hand tags. */
export function useHomeLinks() {
  const open = useStoreLinks()
  return {
    toHome: (store: StoreTotal, clickType: 'home' | 'tech') =>
      open(
        store,
        () => openPage('pages/mrwPage/store/home', { from: 1, setTime: store.setTime, clickType }),
        { guarded: true },
      ),
    toReport: (store: StoreTotal) =>
      open(store, () => openPage('pages/mrwPage/report/businessStatistics'), { guarded: true }),
    toHand: (store: StoreTotal) =>
      open(store, () => openPage('pages/storeOperations/handManagement', { from: 'boss' })),
    toBusiness: (store: StoreTotal) =>
      open(store, () =>
        openPage('pages/storeOperations/realData', {
          from: 'boss',
          storeModel: store.storeModel,
          companyId: store.companyId,
          storeId: store.id,
          setTime: store.setTime,
        }),
      ),
  }
}

/** Only a store with hand tags has a page for them. */
export const hasHandTags = ({ storeModel }: StoreTotal) => storeModel === '0'
