import type { MenuNode } from '@contract'

/** The children of a top node of the permission menu. */
export const operationsOf = (menu: MenuNode[], top: string) =>
  menu.find((node) => node.nameCn === top)?.children ?? []

/** Whether the user holds a right: a top node by its name, or one of its children. */
export function hasRight(menu: MenuNode[], top: string, child?: string) {
  if (child === undefined) return menu.some((node) => node.nameCn === top)
  return operationsOf(menu, top).some((node) => node.nameCn === child)
}
