import {
  same,
  staffTypes,
  type BookedStaff,
  type CustomerIn,
  type GroupItem,
  type Id,
  type Reservation,
} from '@contract'
import { computed, reactive, ref } from 'vue'
import { dataOrToast, failedBy, longToast, thrownAs, toastOutcome } from '@/common/feedback'
import { useLoad } from '@/common/load'
import { dataOf, NoAnswer } from '@/common/request'
import { getStaffList } from '@/common/staffList'
import { roomsToTake, seeRoom, type SeenRoom } from '@/features/guests/seeRoom'
import { useSubmitLock } from '@/frame'
import { customerIn, hasGone } from './requests'
import { bookedStaff } from './staff'

interface Host {
  /** The items to choose from. */
  loadItems: (staffIds: Id[]) => Promise<GroupItem[]>
  /** The items depend on the marked technicians, and are loaded again when those change. */
  itemsByTechnician?: boolean
  /** Is called when the guests are in their room. */
  received: () => void
  /** Is called after a refusal if the booking has gone. */
  gone?: () => void
}

/**
 * Receives the guests of a booking. It keeps the ids that the user has chosen. An entry is marked if its id is among
 * them and it is in the list as loaded last; only marked entries are sent. The host calls `load`.
 */
export function useCheckIn(booking: Reservation, { loadItems, itemsByTechnician, received, gone }: Host) {
  const staffIds = ref(booking.staffs.map(({ staffId }) => staffId))
  const chosen = reactive({ itemId: booking.itemId ?? undefined, roomId: undefined as Id | undefined })

  const technicians = useLoad(async () => {
    const staff = await dataOrToast(getStaffList(), thrownAs('获取员工列表失败'))
    const listed = staff.filter(({ staffType }) => same(staffType, staffTypes.technician)).map(bookedStaff)
    const unlisted = booking.staffs.filter((one) => !listed.some(({ staffId }) => same(staffId, one.staffId)))
    return [...listed, ...unlisted]
  })
  const items = useLoad(loadItems, () => (itemsByTechnician ? staffIds.value : []))
  const rooms = useLoad(() => dataOrToast(roomsToTake(), thrownAs('获取房间列表失败')))
  const load = () => Promise.all([technicians, items, rooms].map((list) => list.reload()))

  const isMarked = ({ staffId }: BookedStaff) => staffIds.value.some((id) => same(id, staffId))
  function toggle(staff: BookedStaff) {
    const others = staffIds.value.filter((id) => !same(id, staff.staffId))
    staffIds.value = isMarked(staff) ? others : [...others, staff.staffId]
  }
  const staffs = computed(() => technicians.data.value?.filter(isMarked) ?? [])
  const item = computed(() => items.data.value?.find(({ id }) => same(id, chosen.itemId)))
  const room = computed(() => rooms.data.value?.find(({ id }) => same(id, chosen.roomId)))

  /** The room as it was when the user chose it: somebody may reserve or take it before the request is sent. */
  let seenRoom: SeenRoom | undefined

  const submit = useSubmitLock(async () => {
    if (!staffs.value.length) return longToast('请至少选择一个技师')
    if (!item.value) return longToast('请先选择一个项目')
    if (!room.value) return longToast('请先选择一个房间')
    const { id, peopleNum, receptionCode, receptionId, saleCode, saleId } = booking
    const form: CustomerIn = {
      id,
      peopleNum,
      receptionCode,
      receptionId,
      saleCode,
      saleId,
      staffs: staffs.value,
      itemId: item.value.id,
      roomId: room.value.id,
      roomCode: room.value.roomCode,
      handCodeString: '',
      roomCardCode: '',
    }
    const call = customerIn(form, seenRoom!)
    const done = await toastOutcome(call, '操作成功', thrownAs('操作失败'))
    if (done) received()
    // Without an answer these guests may be in the room already. Then the list stays, and with it the chosen room: the
    // next try looks for the guests there.
    if (done || (await failedBy(call, NoAnswer))) return done
    // Somebody may have taken the room, so the rooms are loaded again. If that fails, there is no second toast.
    void rooms.ask(() => dataOf(roomsToTake()))
    if (gone && (await hasGone(booking))) gone()
    return false
  })

  const chooseItem = (id: Id) => (chosen.itemId = id)
  function chooseRoom(id: Id) {
    chosen.roomId = id
    if (room.value) seenRoom = seeRoom({ ...room.value, code: room.value.roomCode })
  }
  return {
    booking,
    technicians,
    items,
    rooms,
    load,
    isMarked,
    toggle,
    item,
    chooseItem,
    room,
    chooseRoom,
    submit,
  }
}
export type CheckIn = ReturnType<typeof useCheckIn>
