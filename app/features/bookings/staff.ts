import { same, type BookedStaff, type Id, type StaffEntry } from '@contract'
import { say } from '@/common/answers'
import { staffLabel } from '@/common/formats'
import { useLoad } from '@/common/load'
import { dataOf } from '@/common/request'
import { getStaffList } from '@/common/staffList'
import { useSession } from '@/store/session'

/** What a row of a form has chosen, and the text that it shows. */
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

/** The list in which a form looks up whom it has chosen. */
export function useStaffList(staffType?: Id) {
  const list = useLoad(() => dataOf(getStaffList(staffType)))
  void list.reload()

  /** The entries with this id. A list that hasn't come is asked for again; without it the user is told, and gets nothing. */
  async function lookUp(id: Id | undefined) {
    if (!list.data.value) await list.reload()
    if (!list.data.value) say(`获取员工列表失败：${list.failed.value}`)
    return list.data.value?.filter((staff) => same(staff.id, id))
  }
  return { ...list, lookUp }
}
