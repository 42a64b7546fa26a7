import type { MenuNode, MenuRights, SubRight, TopRight } from '@contract'

/** The nodes of this right, by its name or by the number of its operation. A menu can hold the same one twice. */
export const nodesFor = (nodes: MenuNode[], right: TopRight | SubRight | number) =>
  nodes.filter(({ nameCn, sort }) => (typeof right === 'string' ? nameCn === right : sort === right))

/** The rights below one top node of the permission menu. */
export const rightsBelow = (menu: MenuNode[], top: TopRight) => nodesFor(menu, top)[0]?.children ?? []

/** True if these rights, all from below one top node, include this one. */
export const includesRight = (rights: MenuNode[], right: SubRight | number) =>
  nodesFor(rights, right).length > 0

/** True if the permission menu has this top node and, if `right` is given, that right below it. */
export const hasRight = <Top extends TopRight>(menu: MenuNode[], top: Top, right?: MenuRights[Top]) =>
  right === undefined ? nodesFor(menu, top).length > 0 : includesRight(rightsBelow(menu, top), right)
