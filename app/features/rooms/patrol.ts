import type { Id, RoomTile } from '@contract'
import { openPage } from '@/frame'

/** An owner looks into a room of their store; there is nothing to see in a free one. */
export async function lookInto({ id, code, status }: RoomTile, storeId: Id, storeModel: number) {
  if (status !== '0')
    await openPage('pages/homeTach/roomDetail', {
      roomId: id,
      roomCode: code,
      from: 'boss',
      storeId,
      storeModel,
    })
}
