import { computed } from 'vue'
import { prefixed } from '@/common/feedback'
import { useLoad } from '@/common/load'
import { loadMenu } from '@/common/loadMenu'
import { hasRight, operationsOf } from '@/common/menu'

const BOARDS = '房态技师'

/** The user's rights for rooms and technicians; none until `menu` is loaded. If that fails, `failure` heads the reason. */
export function useBoardRights(failure = '') {
  const menu = useLoad(() => loadMenu({ ...prefixed(failure), duration: 2000 }))
  return {
    menu,
    rights: computed(() => operationsOf(menu.data.value ?? [], BOARDS)),
    mayLook: computed(() => hasRight(menu.data.value ?? [], BOARDS)),
  }
}
