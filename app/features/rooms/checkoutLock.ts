import { onScopeDispose } from 'vue'
import { sendGet, sendPost } from '@/common/request'
import type { Bill } from './operations'

/**
 * Nobody else changes a room (in hand-tag stores, its tags) while its bill is being settled. The lock belongs to the
 * page that settles it: whoever leaves without an accepted payment sets the room free again.
 */
export function useCheckoutLock({ roomIds, handCodes }: Pick<Bill, 'roomIds' | 'handCodes'>) {
  const handCodeList = handCodes?.join(',')
  const lock = (isOpen: boolean) =>
    handCodeList === undefined
      ? sendPost('/api/staffApplet/room/updateBatchStatus', { ids: roomIds, isOpen }, 'JSON')
      : sendGet(`/api/staffApplet/room/${isOpen ? 'lockHands' : 'unlockHands'}`, { handCodeList })
  let paid = false
  const locked = lock(true)
  onScopeDispose(() => {
    // A lock whose reply never came may hold all the same.
    if (!paid) void locked.catch(() => {}).then(() => lock(false).catch(() => {}))
  })
  return { locked, settled: () => void (paid = true) }
}
