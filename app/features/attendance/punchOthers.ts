import { pick, same, type Id, type PunchType, type StaffEntry } from '@contract'
import { dataOf, sendPost } from '@/common/request'
import { ifPermitted } from '@/common/seen'
import { seenBefore, sendOnce, Untraceable } from '@/common/sendOnce'
import { getStaffList } from '@/common/staffList'
import { punchedText } from './batchProgress'

async function statesOf(ids: Id[]) {
  const staff = (await dataOf(getStaffList())).filter(({ id }) => ids.some((one) => same(one, id)))
  return staff.map(pick('id', 'cardNo', 'status'))
}

/** Punches staff in or out on their behalf. It goes through `sendOnce`, because a second punch could undo the first. */
export const punchOthers = (staff: StaffEntry[], recordIds: Id[], type: PunchType) =>
  sendOnce({
    key: 'punch others',
    order: { recordIds, type },
    before: () => ifPermitted(statesOf(recordIds)),
    send: () =>
      sendPost('/api/staffAttendanceRecord/createRecord', {
        cardTime: '',
        groupId: '',
        staffId: '',
        staffNo: '',
        name: '',
        type,
        recordIds,
        recordList: staff.map(({ id, cardNo, name, groupId }) => ({
          staffId: id,
          staffNo: cardNo,
          name,
          groupId,
        })),
      }),
    async trace({ order, seen }) {
      const changed = (await statesOf(order.recordIds)).filter(({ id, status }) =>
        seenBefore(seen).some((one) => same(one.id, id) && !same(one.status, status)),
      )
      // No change proves nothing: the backend may still be at it, or have refused every punch.
      if (!changed.length) throw new Untraceable()
      return punchedText(
        changed.map(({ cardNo }) => cardNo),
        order.type,
      )
    },
    certain: 'atFirst',
  })
