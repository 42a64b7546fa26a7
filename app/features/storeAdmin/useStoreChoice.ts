import { same, type StoreTotal } from '@contract'
import { computed, shallowRef, watch } from 'vue'
import { useOwnersStores } from '@/features/owner/stores'

/**
 * The store that a page changes, for `StoreChoice`. The owner must choose it on the page itself, even if the menu they
 * came from was about one store. An owner's only store is chosen already.
 */
export function useStoreChoice() {
  const stores = useOwnersStores()
  const storeList = computed(() => stores.data.value?.storeTotal ?? [])
  const store = shallowRef<StoreTotal>()
  watch(storeList, (list) => {
    store.value = list.length === 1 ? list[0] : list.find(({ id }) => same(id, store.value?.id))
  })
  void stores.reload()
  return { stores, storeList, store }
}
