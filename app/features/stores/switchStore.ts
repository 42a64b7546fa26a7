import type { Id } from '@contract'
import { attempt, replacingLogin, sendPost } from '@/common/request'
import { useSession } from '@/store/session'

/** Moves the login to another of the user's stores and lets the live pages know. False, with a toast, when refused. */
export async function switchStore(storeId: Id): Promise<boolean> {
  const session = useSession()
  const call = sendPost('/api/staffAppletCommon/switchStore', { storeId }, 'FORM')
  const reply = await attempt(replacingLogin(call, '切换门店时网络中断，请重新登录'), {
    thrown: '切换门店失败',
  })
  if (!reply) return false
  session.applyStoreSwitch(reply.data)
  return true
}
