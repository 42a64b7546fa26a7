import type { MenuNode } from '@contract'
import { dataOrToast } from './feedback'
import { useSession } from '@/store/session'
import { hasRight } from './menu'
import { dataOf, sendPost } from './request'

/**
 * Reads the permission menu of the login, and stores whether it lets the user change the discount plan. With
 * `failure`, a failure shows a toast with these texts.
 */
export async function loadMenu(failure?: Parameters<typeof dataOrToast>[1]): Promise<MenuNode[]> {
  const session = useSession()
  const { token } = session
  const call = sendPost('/api/appletMenu/getMenuList')
  const menu = await (failure ? dataOrToast(call, failure) : dataOf(call))
  if (session.token === token) session.canChangeDiscount = hasRight(menu, '手牌管理', '结账切换折扣方案')
  return menu
}
