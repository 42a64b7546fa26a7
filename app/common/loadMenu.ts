import type { MenuNode } from '@contract'
import { useSession } from '@/store/session'
import { hasRight } from './menu'
import { dataOf, sendPost } from './request'

/** The permission menu of the signed-in staff member, asked for anew by every page that offers operations. */
export async function loadMenu(): Promise<MenuNode[]> {
  const menu = await dataOf(sendPost('/api/appletMenu/getMenuList'))
  useSession().canChangeDiscount = hasRight(menu, '手牌管理', '结账切换折扣方案')
  return menu
}
