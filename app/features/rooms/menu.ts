import { boardOperations, storeModels, type MenuNode, type RoomTile } from '@contract'
import type { BoardOperation } from '@/features/boards/operations'

/** The menu offers the new states themselves in the place of "修改房态". */
const CHANGE_STATE = 3
export const stateChanges = [
  { id: 3330, name: '改空闲房', state: 0, from: ['2', '3', '4'] },
  { id: 3332, name: '改为脏房', state: 2, from: ['0', '4'] },
  { id: 3334, name: '改维修房', state: 4, from: ['0', '2', '3'] },
]

/** What fits a room's state, in the order of the menu. */
function fitting({ status, isOpen, guestRest }: RoomTile, storeModel: number, longPress: boolean): number[] {
  const handTags = storeModel === storeModels.handTags
  if (status === '0') return handTags && !longPress ? [1, 2, 44, 3] : [1, 2, 11, 44, 3]
  if (['2', '3', '4'].includes(status)) return [3]
  if (status === '5') return longPress ? [1, 2, 46, 45] : [1, 2, 45, 46]
  if (!['1', '6'].includes(status)) return []
  if (isOpen !== '0') return handTags ? [12, 15] : [12]
  const rest = guestRest === 0 ? 9 : 10
  return [2, 11, 16, 17, 18, 13, 6, 7, 8, rest, ...(handTags ? [4, 5, 15] : [])]
}

/** The operations of a room: what fits it and is permitted. A tap and a long press differ a little. */
export const roomMenu = (room: RoomTile, storeModel: number, rights: MenuNode[], longPress: boolean) =>
  fitting(room, storeModel, longPress)
    .filter((id) => rights.some(({ sort }) => sort === id))
    .flatMap((id): BoardOperation[] =>
      id === CHANGE_STATE
        ? stateChanges.filter(({ from }) => from.includes(room.status))
        : [{ id, name: boardOperations[id]! }],
    )
