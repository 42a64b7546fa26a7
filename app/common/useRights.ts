import type { MenuRights, TopRight } from '@contract'
import { prefixed } from './feedback'
import { useLoad } from './load'
import { loadMenu } from './loadMenu'
import { hasRight, rightsBelow } from './menu'

/** For `useRights`: the usual toast about a permission menu that can't be read. */
export const MENU_UNREAD = { ...prefixed('获取所有权限菜单按钮失败'), duration: 2000 }

/**
 * What the user may do: nothing until `menu` is loaded, which it doesn't do by itself. With `failure`, a failure shows a
 * toast with these texts.
 */
export function useRights(failure?: Parameters<typeof loadMenu>[0]) {
  const menu = useLoad(() => loadMenu(failure))
  const nodes = () => menu.data.value ?? []
  return {
    menu,
    hasRight: <Top extends TopRight>(top: Top, right?: MenuRights[Top]) => hasRight(nodes(), top, right),
    rightsBelow: (top: TopRight) => rightsBelow(nodes(), top),
  }
}
