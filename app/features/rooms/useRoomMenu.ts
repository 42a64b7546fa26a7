import { hasGuests, type RoomTile } from '@contract'
import { seeRoom } from '@/features/guests/seeRoom'
import { openLayer, openPage } from '@/frame'
import { roomMenu, TO_FREE, type Way } from './menu'
import RoomMenu from './RoomMenu.vue'
import { useRoomOperations, type RoomHost } from './useRoomOperations'

/** A tile tells whether somebody has the room, but not who. */
const seeTile = ({ id, code, status }: RoomTile) => seeRoom({ id, code, status })

/** The menus of a board's rooms. An operation works on the room as it was when the menu opened. */
export function useRoomMenu(board: RoomHost) {
  const run = useRoomOperations(board)

  /** A tap on a room with guests opens its page instead of a menu. */
  function tap(room: RoomTile) {
    return hasGuests(room) ? openPage('pages/homeTach/homeDetail', { home: room }) : open(room, 'tap')
  }

  async function open(room: RoomTile, way: Way) {
    const { showHomeName, storeModel } = board.settings
    const known = { ...room, ...seeTile(room) }
    const id = await openLayer(RoomMenu, {
      title: `${showHomeName ? room.name : `${room.code}号`}房间操作`,
      operations: roomMenu(known, storeModel, board.allButtonPower, way),
    })
    if (id) await run(id, known)
  }

  const setFree = (room: RoomTile) => run(TO_FREE, { ...room, ...seeTile(room) })
  return { tap, open, setFree }
}
