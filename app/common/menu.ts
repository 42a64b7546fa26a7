import { same, type MenuNode } from '@contract'

/** A right, by its name or by the number of its operation. */
type Right = string | number

/** The nodes that give a right; a menu can hold one twice. */
export const nodesFor = (nodes: MenuNode[], right: Right) =>
  nodes.filter(({ nameCn, sort }) => (typeof right === 'string' ? nameCn === right : same(sort, right)))

/** The children of a top node of the permission menu. */
export const operationsOf = (menu: MenuNode[], top: string) => nodesFor(menu, top)[0]?.children ?? []

/** Whether the user holds a right: one of these nodes, or, where `child` is given, that child of it. */
export function hasRight(nodes: MenuNode[], right: Right, child?: Right): boolean {
  const [node] = nodesFor(nodes, right)
  return !!node && (child === undefined || hasRight(node.children ?? [], child))
}
