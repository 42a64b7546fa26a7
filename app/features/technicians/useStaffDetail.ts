import { same, type Id, type TechQueueEntry } from '@contract'
import { computed, ref } from 'vue'
import { useLoad } from '@/common/load'
import { dataOf, sendGet } from '@/common/request'
import { MENU_UNREAD, useRights } from '@/common/useRights'
import { queueOf } from '@/features/technicians/requests'
import { onHide, onShow } from '@/frame'

/** A technician of a queue group, read at every show; for staff after their rights, without which nothing is read. */
export function useStaffDetail(opened: { groupId: Id; staff: TechQueueEntry }, forOwner: boolean) {
  const { groupId, staff: onBoard } = opened
  const { menu, hasRight, rightsBelow } = useRights(MENU_UNREAD)
  let rightsAreDue = false
  /** How often something may have changed the technician: another page, an operation of this one. */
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
    // The board may have been behind.
    if (!forOwner && !same(detail.detail.status, now?.status)) now = await inQueue()
    return { ...detail, now, seen }
  })
  /** The technician's place in the queue and their clock. */
  const staff = computed((): TechQueueEntry | undefined =>
    state.data.value ? state.data.value.now : onBoard,
  )
  /** Nothing is done with the technician before they are known again. */
  const outdated = computed((): boolean => changes.value !== (state.data.value?.seen ?? 0))

  onShow(() => {
    rightsAreDue = !forOwner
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
