import { same, type Id, type TechQueueEntry } from '@contract'
import { computed, ref } from 'vue'
import { useLoad } from '@/common/load'
import { dataOf, sendGet } from '@/common/request'
import { MENU_UNREAD, useRights } from '@/common/useRights'
import { queueOf } from '@/features/technicians/requests'
import { onHide, onShow } from '@/frame'

/**
 * A technician of a queue group, read anew at every show. Staff may only see one if they have the right to, so theirs
 * are read first.
 */
export function useStaffDetail(opened: { groupId: Id; staff: TechQueueEntry }, forOwner: boolean) {
  const { groupId, staff: onBoard } = opened
  const { menu, hasRight, rightsBelow } = useRights(MENU_UNREAD)
  let rightsAreDue = false
  /**
   * Counts what may have changed the technician: each visit to another page, each operation on this one, and each sleep.
   */
  const changes = ref(0)

  async function getButtonPower() {
    await menu.reload()
    rightsAreDue = !!menu.failed.value
    if (rightsAreDue) throw new Error('获取所有权限菜单按钮失败')
  }
  const inQueue = async () => (await queueOf(groupId)).find(({ id }) => same(id, onBoard.id))

  const state = useLoad(async () => {
    const seen = changes.value
    if (rightsAreDue) await getButtonPower()
    if (!forOwner && !hasRight('房态技师')) return undefined
    let now = outdated.value ? await inQueue() : staff.value
    const detail = await dataOf(sendGet('/api/staffApplet/room/getDetail', { staffId: onBoard.id, groupId }))
    // If the two differ, the record from the board was too old.
    if (!forOwner && !same(detail.detail.status, now?.status)) now = await inQueue()
    return { ...detail, now, seen }
  })
  /** The technician's place in the queue and their clock. */
  const staff = computed((): TechQueueEntry | undefined =>
    state.data.value ? state.data.value.now : onBoard,
  )
  /** True until the technician has been read after the last change: no operation can be chosen before that. */
  const outdated = computed((): boolean => changes.value !== (state.data.value?.seen ?? 0))

  onShow((woken) => {
    rightsAreDue = !forOwner
    if (woken && !forOwner) changes.value++
    void state.reload()
  })
  onHide(() => {
    if (!forOwner) changes.value++
  })

  function refresh() {
    changes.value++
    return state.reload()
  }
  return { state, staff, outdated, rights: computed(() => rightsBelow('房态技师')), refresh, inQueue }
}
