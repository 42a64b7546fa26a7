import { roomStates, same, type Id, type RoomTile } from '@contract'
import { openPage } from '@/frame'

/** Opens a room's page for an owner. Free rooms have nothing to show. */
export async function lookInto({ id, code, status }: RoomTile, storeId: Id, storeModel: number) {
  if (!same(status, roomStates.free))
    await openPage('pages/homeTach/roomDetail', {
      roomId: id,
      roomCode: code,
      from: 'boss',
      storeId,
      storeModel,
    })
}
