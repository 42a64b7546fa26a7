import { storeModels, type MenuNode } from '@contract'
import { computed } from 'vue'
import { failing } from '@/common/feedback'
import { loadMenu } from '@/common/loadMenu'
import { useStoreSettings } from '@/store/settings'
import { clockRights, operationsFor, type Offer } from './operations'
import { useOwnState } from './state'

export const loadRights = () => loadMenu(failing('获取权限按钮失败', ''))

/**
 * The operations that a screen offers in the technician's present state. `menu` is the permission menu, once loaded.
 */
export function useOperations(offer: Offer, menu: () => MenuNode[] | undefined) {
  const own = useOwnState()
  const settings = useStoreSettings()
  return computed(() =>
    operationsFor(
      offer,
      own.workData?.lineUpPO,
      settings.storeModel === storeModels.handTags,
      clockRights(menu()),
    ),
  )
}
