import type { Id } from '@contract'
import { toastOutcome } from '@/common/feedback'
import { useLoad } from '@/common/load'
import { shownOnBoards } from '@/common/ownChange'
import { sendPost } from '@/common/request'
import { openCalls } from '@/features/calls/calls'
import { oncePer, showModal } from '@/frame'

/** A room's open calls, a hundred at most. */
export function useRoomCalls(roomCode: string) {
  const calls = useLoad(() => openCalls(roomCode))

  const handleCall = oncePer(
    (ids: Id[]) => ids.join(),
    async (ids) => {
      const call = shownOnBoards(sendPost('/api/staffApplet/call/handle', { ids }))
      await toastOutcome(call, '处理呼叫成功！')
      await calls.reload()
    },
  )

  /** Handles only the calls that the user has seen. One that came later stays open. */
  async function handleAllCall() {
    const ids = calls.data.value!.map(({ id }) => id)
    if (await showModal({ title: '提示', content: '确认要处理全部呼叫?' })) await handleCall(ids)
  }

  return { calls, handleCall, handleAllCall }
}
