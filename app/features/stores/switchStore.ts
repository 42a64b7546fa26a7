import type { Id } from '@contract'
import { attempt, sendPost } from '@/common/request'
import { useSession } from '@/store/session'

/** Moves the login to another of the user's stores and lets the live pages know. False, with a toast, when refused. */
export async function switchStore(storeId: Id): Promise<boolean> {
  const session = useSession()
  const reply = await attempt(sendPost('/api/staffAppletCommon/switchStore', { storeId }, 'FORM'), {
    thrown: '切换门店失败',
  })
  if (!reply) return false
  session.applyLogin(reply.data)
  session.announceStoreSwitch()
  return true
}
