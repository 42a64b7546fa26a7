import { computed } from 'vue'
import { prefixed } from '@/common/feedback'
import type { FailureTexts } from '@/common/feedback'
import { useLoad } from '@/common/load'
import { loadMenu } from '@/common/loadMenu'
import { hasRight, operationsOf } from '@/common/menu'

const NO_MENU = { ...prefixed('获取所有权限菜单按钮失败'), duration: 2000 }

/** What the user may do with tags; no rights until `menu` is loaded. */
export function useTagRights(failure: FailureTexts = NO_MENU) {
  const menu = useLoad(() => loadMenu(failure))
  const rights = computed(() => operationsOf(menu.data.value ?? [], '手牌管理'))
  return { menu, rights, canCheckOut: computed(() => hasRight(rights.value, '结账')) }
}
