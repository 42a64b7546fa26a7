import type { Id } from '@contract'
import { longToast, replyOrToast } from '@/common/feedback'
import { replacingLogin, sendPost } from '@/common/request'
import { freeOpenCheckouts } from '@/features/bills/checkoutLock'
import { useSession } from '@/store/session'

/** Moves the login to another of the user's stores and lets the live pages know. False, with a toast, when refused. */
export async function switchStore(storeId: Id): Promise<boolean> {
  const session = useSession()
  // A till may lie open below the message that leads to the other store. Its lock can't be freed from there.
  if (!(await freeOpenCheckouts())) {
    longToast('解锁房间失败，请稍后再切换门店')
    return false
  }
  const call = sendPost('/api/staffAppletCommon/switchStore', { storeId })
  const reply = await replyOrToast(replacingLogin(call, '切换门店时网络中断，请重新登录'), {
    thrown: '切换门店失败',
  })
  if (!reply) return false
  session.applyStoreSwitch(reply.data)
  return true
}
