import { computed } from 'vue'
import { askAgain } from '@/common/askAgain'
import { useLoad } from '@/common/load'
import { dataOf, sendPost } from '@/common/request'
import { openPage } from '@/frame'
import { useSession } from '@/store/session'

/** The stores that the signed-in staff member works in. */
export const getStoreList = () => sendPost('/api/staffAppletCommon/getAppletUserStoreList')

/** Whether the user works in several stores, and the way to another one. */
export function useOtherStores() {
  const stores = useLoad(() => dataOf(getStoreList()))
  askAgain(stores)
  const { data: storeList, reload } = stores
  const severalStores = computed(() => (storeList.value?.length ?? 0) > 1)
  const changeStore = () =>
    severalStores.value && openPage('pages/mine/changeStore', { name: useSession().storeInfo.name })
  return { severalStores, changeStore, reload }
}
