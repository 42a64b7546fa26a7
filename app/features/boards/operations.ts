import { boardOperations, type MenuNode } from '@contract'

export interface BoardOperation {
  id: number
  name: string
}

/** Operations that a menu calls "常用"; the others stand under "操作". */
const frequent = [1, 2, 6, 7, 11, 13, 16, 17, 32, 33, 37, 38, 39, 41, 42, 44, 45, 46, 48]

/** Those of the operations that the user may use, in their order; `rights` are the children of the menu "房态技师". */
export const permitted = (ids: number[], rights: MenuNode[]): BoardOperation[] =>
  ids.flatMap((id) =>
    rights.filter((right) => right.sort === id).map(() => ({ id, name: boardOperations[id]! })),
  )

/** The two sections of an operation menu; one without operations is left out. */
export const sections = (operations: BoardOperation[]) =>
  [
    { title: '常用', operations: operations.filter(({ id }) => frequent.includes(id)) },
    { title: '操作', operations: operations.filter(({ id }) => !frequent.includes(id)) },
  ].filter((section) => section.operations.length)
