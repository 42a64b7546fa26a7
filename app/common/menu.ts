import { same, type MenuNode } from '@contract'

/** A right: its name, or the number of its operation. */
type Right = string | number

/** The nodes of this right; a menu can hold the same one twice. */
export const nodesFor = (nodes: MenuNode[], right: Right) =>
  nodes.filter(({ nameCn, sort }) => (typeof right === 'string' ? nameCn === right : same(sort, right)))

/** The operations under one top node of the permission menu. */
export const operationsOf = (menu: MenuNode[], top: string) => nodesFor(menu, top)[0]?.children ?? []

/** True if the nodes include this right and, if `child` is given, that right below it. */
export function hasRight(nodes: MenuNode[], right: Right, child?: Right): boolean {
  const [node] = nodesFor(nodes, right)
  return !!node && (child === undefined || hasRight(node.children ?? [], child))
}
