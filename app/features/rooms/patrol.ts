import { storeModels, type Id, type RoomTile } from '@contract'
import { sendPost } from '@/common/request'
import { ask } from '@/common/answers'
import { here, openPage } from '@/frame'
import { tagLists } from './operations'

/** An owner looks into a room of their store; there is nothing to see in a free one. */
export async function lookInto({ id, code, status }: RoomTile, storeId: Id, storeModel: number) {
  if (status === '0') return
  const room = { roomId: id, roomCode: code, canCheckOut: false, from: 'boss' }
  if (storeModel !== storeModels.handTags) return openPage('pages/homeTach/roomDetail', room)
  const call = sendPost('/api/homeApplet/room/getRoomInfo', { roomId: id, storeId })
  const info = await here(ask(call, { thrown: '获取房间详情失败！' }))
  if (info) await openPage('pages/homeTach/roomDetail', { ...room, ...tagLists(info.data.handList) })
}
