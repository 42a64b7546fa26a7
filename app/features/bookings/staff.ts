import { same, type BookedStaff, type Id, type StaffEntry } from '@contract'
import { longToast } from '@/common/feedback'
import { staffLabel } from '@/common/formats'
import { useLoad } from '@/common/load'
import { dataOf } from '@/common/request'
import { getStaffList } from '@/common/staffList'
import { ifStillHere } from '@/frame'
import { useSession } from '@/store/session'

/** What the user has chosen in a row of a form, and the text that stands there. */
export interface Picked {
  id: Id
  name: string
}

export const pickedStaff = (staff: Pick<StaffEntry, 'id' | 'cardNo' | 'name'>): Picked => ({
  id: staff.id,
  name: staffLabel(staff),
})

/** Who is signed in. */
export function oneself() {
  const { staffId = '', staffPO } = useSession().userInfo
  return pickedStaff({ id: staffId, cardNo: staffPO?.cardNo ?? '', name: staffPO?.name ?? '' })
}

export const bookedStaff = ({ id, cardNo, name, storeId }: StaffEntry): BookedStaff => ({
  staffCode: cardNo,
  staffId: id,
  staffName: name,
  storeId,
})

/** The staff list, in which a form looks up the people who were chosen. */
export function useStaffList(staffType?: Id) {
  const list = useLoad(() => dataOf(getStaffList(staffType)))
  void list.reload()

  /**
   * Whether the list is there: a form can't be sent without it. If not, it is loaded again; a toast says if that fails.
   */
  async function hasCome() {
    if (list.data.value) return true
    const stillHere = await ifStillHere(list.reload().then(() => true))
    if (stillHere && !list.data.value) longToast(`获取员工列表失败：${list.failed.value}`)
    return !!stillHere && !!list.data.value
  }
  /** The entry with this id as a list: empty when there is none. */
  const entriesOf = (id?: Id) => list.data.value?.filter((staff) => same(staff.id, id)) ?? []
  return { data: list.data, hasCome, entriesOf }
}
