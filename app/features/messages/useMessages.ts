import {
  messageModules,
  officeCodes,
  readStates,
  same,
  type ApiReply,
  type DailyFigures,
  type Id,
  type StaffMessage,
} from '@contract'
import { replyOrToast, dataOrToast } from '@/common/feedback'
import { computed, reactive, ref, watch } from 'vue'
import { usePagedList } from '@/common/load'
import { sendGet, sendPost } from '@/common/request'
import { ownStaffId } from '@/features/account/user'
import { openApproval } from '@/features/approvals/open'
import { storeIdOf } from '@/features/approvals/requests'
import { openDailyReport } from '@/features/notices/tap'
import { ifStillHere, msg, oncePer } from '@/frame'
import { useSession } from '@/store/session'

const SIZE = 15

const queries = {
  all: { isCheck: 0, module: '' },
  urge: { isCheck: 0, module: messageModules.urge },
  unread: { isCheck: readStates.unread, module: '' },
}
export type MessageFilter = keyof typeof queries

export const isUnread = ({ isCheck }: StaffMessage) => same(isCheck, readStates.unread)
const isOfKnownKind = ({ module }: StaffMessage) =>
  Object.values(messageModules).some((one) => same(one, module))

/** A daily report whose figures can't be read shows none. */
export function figuresOf({ ext }: StaffMessage): Partial<DailyFigures> {
  try {
    return (JSON.parse(ext ?? '') as DailyFigures | null) ?? {}
  } catch {
    return {}
  }
}

/** The user's messages, and what can be done with them. The host loads them first. */
export function useMessages(showTodos: () => void) {
  const session = useSession()
  const filter = ref<MessageFilter>('all')
  const state = usePagedList(
    async (offset, query) => {
      // The id isn't part of the question: it disappears when the user signs out, and the list would load again.
      const staffId = session.isOwner ? '' : await ownStaffId()
      const params = { ...query, staffId, dataCode: '', offset, size: SIZE } as const
      const { list } = await dataOrToast(sendPost('/api/staffAppletUser/getStaffMsgPage', params), {
        thrown: '',
      })
      return { items: list, more: list.length >= SIZE }
    },
    () => ({ ...queries[filter.value], storeId: storeIdOf() }),
    ({ id }) => String(id),
  )
  const messages = computed(() => state.data.value?.filter(isOfKnownKind) ?? [])
  // More messages are loaded when the last row comes into sight. A page that shows no row needs this instead.
  watch(state.data, () => messages.value.length || state.loadMore())

  function show(wanted: MessageFilter) {
    filter.value = wanted
    void state.reload()
  }

  const selecting = ref(false)
  const ticked = reactive(new Set<Id>())
  // A message that leaves the list loses its tick, so that nobody deletes what they don't see.
  watch(messages, (list) => {
    for (const id of ticked) if (!list.some((one) => one.id === id)) ticked.delete(id)
  })
  const tick = ({ id }: StaffMessage) => ticked.delete(id) || ticked.add(id)
  const tickAll = () => messages.value.forEach(({ id }) => ticked.add(id))
  function endSelecting() {
    ticked.clear()
    selecting.value = false
  }

  /** Waits for a request that changes messages, and reloads them. The user keeps their place in the list. */
  async function change(call: Promise<ApiReply>, done?: string) {
    if (!(await replyOrToast(call))) return
    msg(done)
    await state.refresh()
  }

  function markRead({ id, isCheck }: StaffMessage) {
    if (same(isCheck, readStates.read)) return
    void change(sendGet('/api/staffAppletUser/updateMsgRead', { msgId: id }))
  }
  const markAllRead = () => change(sendGet('/api/staffAppletUser/updateStaffMsgRead'))
  function toggleRead(message: StaffMessage) {
    const params = { ids: message.id, isCheck: isUnread(message) ? readStates.read : readStates.unread }
    return change(sendPost('/api/staffAppletUser/updateMsgIsCheck', params), '标记成功')
  }
  function remove(some: StaffMessage[]) {
    const ids = some.map(({ id }) => id)
    return change(sendPost('/api/staffAppletUser/delMsg', ids), '删除成功')
  }
  function removeTicked() {
    const some = messages.value.filter(({ id }) => ticked.has(id))
    return some.length ? remove(some) : msg('请选择要删除的消息')
  }

  async function openReport(message: StaffMessage) {
    const { storeId } = message
    const store = await ifStillHere(
      replyOrToast(sendGet('/api/staffAppletCommon/getStoreById', { id: storeId })),
    )
    if (!store) return
    if (store.data.isOpen) await openDailyReport(storeId, figuresOf(message).businessDate)
    else msg('门店已被禁用')
  }

  const open = oncePer(
    ({ id }: StaffMessage) => String(id),
    (message) => {
      markRead(message)
      if (same(message.module, messageModules.dailyReport)) return openReport(message)
      if (!same(message.module, messageModules.approval)) return
      return same(message.dataCode, officeCodes.toDos) ? showTodos() : openApproval(message)
    },
  )

  return {
    filter,
    state,
    messages,
    show,
    open,
    selecting,
    ticked,
    tick,
    tickAll,
    endSelecting,
    markAllRead,
    toggleRead,
    remove,
    removeTicked,
  }
}

export type Messages = ReturnType<typeof useMessages>
