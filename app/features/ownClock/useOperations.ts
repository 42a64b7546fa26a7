import { storeModels, type MenuNode } from '@contract'
import { computed } from 'vue'
import { failing } from '@/common/feedback'
import { loadMenu } from '@/common/loadMenu'
import { useStoreSettings } from '@/store/settings'
import { clockRights, operationsFor, type Offer } from './operations'
import { useOwnState } from './state'

export const loadRights = () => loadMenu(failing('获取权限按钮失败', ''))

/** What a screen offers in the present state, by the menu that it has loaded. */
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
