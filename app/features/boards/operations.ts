import { boardOperations, type MenuNode } from '@contract'

/** An operation as a menu offers it. */
export interface MenuEntry {
  id: number
  name: string
}

/** Operations that are wanted often; the others stand in a group of their own. */
const frequent = [1, 2, 6, 7, 11, 13, 16, 17, 32, 33, 37, 38, 39, 41, 42, 44, 45, 46, 48]

/** Those of the operations that the user may use; `rights` are the children of the menu "房态技师". */
export const permittedEntries = (ids: number[], rights: MenuNode[]): MenuEntry[] =>
  ids.flatMap((id) =>
    rights.filter((right) => right.sort === id).map(() => ({ id, name: boardOperations[id]! })),
  )

export const inGroups = (entries: MenuEntry[]) =>
  [
    { name: '常用', entries: entries.filter(({ id }) => frequent.includes(id)) },
    { name: '操作', entries: entries.filter(({ id }) => !frequent.includes(id)) },
  ].filter((group) => group.entries.length)
