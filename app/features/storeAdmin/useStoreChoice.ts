import { same, type StoreTotal } from '@contract'
import { computed, shallowRef, watch } from 'vue'
import { useOwnersStores } from '@/features/owner/stores'

/**
 * The store that something is done to, for `StoreChoice`. It must be chosen on the page itself, whichever the menu
 * stands on; an owner's only store is chosen already.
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
