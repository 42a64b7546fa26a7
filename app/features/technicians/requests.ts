import type { GroupItem, Id, ItemCategory } from '@contract'
import { dataOf, sendGet, sendPost } from '@/common/request'
import { roomInfo } from '@/features/guests/seeRoom'

/* A technician's place in the queue, and what is looked up before an operation. */

export const nextBookingOf = (staffId: Id) =>
  sendPost('/api/staffApplet/reservation/getReservationByStaffId', { staffId })

export const queueSetting = () => sendPost('/api/staffApplet/room/getCompaneConfigInfo')
export const suspensionOf = (staffId: Id) => sendGet('/api/staffApplet/room/getCreateInfo', { staffId })

/** The technicians of a queue group in their order; `state` narrows them down, and owners name their store. */
export const queueOf = (groupId: Id, state: Id = '', storeId: Id = '') =>
  dataOf(
    sendPost('/api/staffApplet/room/getStaffListByGroupId', { id: state, groupId, roomTypeId: '', storeId }),
  )

/** Every clock of a room's present guests. */
export const clocksInRoom = async (roomId: Id) => (await dataOf(roomInfo(roomId))).staffListPOList

/** The hand tags that a clock in this room can be reported for. */
export const tagsForRoom = (roomId: Id) => sendPost('/api/staffApplet/room/getCurrentAndFreeHand', { roomId })

/** A backend that has no items may send nothing, and the contract can't know which form was asked for. */
async function itemsByConfig<Items>(none: Items, staffIdList: Id[], clockType: Id, model?: number) {
  const asked = { staffIdList, isOpen: true, clockType, model }
  const reply = await sendPost('/api/staffAppletCommon/getItemListByConfig', asked)
  return { ...reply, data: (reply.data as Items | null) ?? none }
}
/** What all of these technicians can do on a clock of this kind. */
export const itemsOf = (staffIds: Id[], clockType: Id) =>
  itemsByConfig<GroupItem[]>([], staffIds, clockType, 1)
/** The same for one technician, by category. */
export const itemTreeOf = (staffId: Id, clockType: Id) =>
  itemsByConfig<{ itemTreeByType: ItemCategory[] }>({ itemTreeByType: [] }, [staffId], clockType)
