import { fillInStates, isOn, same, type Id, type StaffCount } from '@contract'
import { computed, ref, shallowRef } from 'vue'
import { failing, dataOrToast } from '@/common/feedback'
import { useLoad, usePagedList } from '@/common/load'
import { sendGet } from '@/common/request'
import { stored } from '@/common/storage'
import { getDetailPage, getStaffCount } from '@/features/stockTaking/requests'
import { onPullDown, onShow } from '@/frame'

/** The lines of a task, what narrows them, and how far the task has come. */
export function useTaskList({ warehouseId, serialCode }: { warehouseId: Id; serialCode: Id }) {
  /**
   * The text in the search field. It has an effect when the list begins anew, not when only its next page is loaded.
   */
  const typed = ref('')
  const searchStr = shallowRef('')
  const itemTypeId = shallowRef<Id>('')
  /** One switch for all warehouses. */
  const fillInStatus = stored<Id>('fillInStatus', '')

  const takeTyped = () => (searchStr.value = typed.value)
  onPullDown(takeTyped)
  const lines = usePagedList(getDetailPage, () => ({
    warehouseId,
    serialCode,
    searchStr: searchStr.value,
    itemTypeId: itemTypeId.value,
    fillInStatus: fillInStatus.value,
  }))
  function search() {
    takeTyped()
    void lines.reload()
  }
  function selectGroup(id: Id) {
    itemTypeId.value = id
    search()
  }
  const onlyUncounted = computed({
    get: () => same(fillInStatus.value, fillInStates.uncounted),
    set(on) {
      fillInStatus.value = on ? fillInStates.uncounted : ''
      search()
    },
  })

  const categories = useLoad(() =>
    dataOrToast(
      sendGet('/api/staffApplet/room/getTreeByType', { enableStorage: true }),
      failing('获取商品列表失败', '获取商品列表取消'),
    ),
  )
  const goodGroup = computed(() => [
    { name: '全部', value: '' },
    ...(categories.data.value?.itemTreeByType ?? []).map(({ id, label }) => ({ name: label, value: id })),
  ])

  const task = useLoad(async (): Promise<StaffCount | undefined> => {
    const told = await dataOrToast(
      getStaffCount(warehouseId),
      failing('获取员工盘点任务信息失败', '获取员工盘点任务信息'),
    )
    return told ?? task.data.value
  })
  /** The task, once all of it is counted and it can be handed in. */
  const doneTask = computed(() => {
    const state = task.data.value
    return isOn(state?.checkStatus) && same(state?.cnt, 0) ? state : undefined
  })

  onShow(() => {
    void categories.reload()
    takeTyped()
    // The list stays where it was, because the user may come back from another page or a locked phone.
    void lines.refresh()
    void task.reload()
  })

  return {
    typed,
    search,
    itemTypeId,
    selectGroup,
    onlyUncounted,
    lines,
    categories,
    goodGroup,
    task,
    doneTask,
  }
}
