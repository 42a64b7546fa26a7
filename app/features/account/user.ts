import { errCodes, type ApiReply } from '@contract'
import { sendPost } from '@/common/request'
import { msg } from '@/frame'
import { useSession } from '@/store/session'

let newest = 0

/** Takes over the signed-in owner, or the staff member and their store, as the backend knows them now. */
export async function refreshUser({ quiet = false } = {}) {
  const session = useSession()
  const { token } = session
  const mine = ++newest

  async function takeOver<User>(call: Promise<ApiReply<User>>, apply: (user: User) => void) {
    const { errCode, data } = await call
    if (errCode === errCodes.success && mine === newest && session.token === token) apply(data)
  }

  try {
    if (session.isOwner)
      await takeOver(sendPost('/api/homeAppletUser/get', { storeId: '' }), session.applyOwner)
    else await takeOver(sendPost('/api/staffAppletUser/get'), session.applyUser)
  } catch {
    if (!quiet) msg('获取员工信息失败')
  }
}
