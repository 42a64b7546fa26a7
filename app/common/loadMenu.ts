import type { MenuNode } from '@contract'
import { useSession } from '@/store/session'
import { hasRight } from './menu'
import { dataOf, sendPost } from './request'

/** Reads the permission menu of the login. Whoever reads it also settles whether the discount plan may be changed. */
export async function loadMenu(): Promise<MenuNode[]> {
  const session = useSession()
  const { token } = session
  const menu = await dataOf(sendPost('/api/appletMenu/getMenuList'))
  if (session.token === token) session.canChangeDiscount = hasRight(menu, '手牌管理', '结账切换折扣方案')
  return menu
}
