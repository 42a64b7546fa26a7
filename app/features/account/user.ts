import { errCodes, type ApiReply, type Id } from '@contract'
import { sendPost } from '@/common/request'
import { msg } from '@/frame'
import { useSession } from '@/store/session'

const UNKNOWN = '获取员工信息失败'

let newest = 0
let reading: Promise<void> | undefined

/** Reads the signed-in user's record anew: that of the owner, or of the staff member and their store. */
export const refreshUser = ({ quiet = false } = {}) => (reading = read(quiet))

async function read(quiet: boolean) {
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
    if (!quiet) msg(UNKNOWN)
  }
}

/**
 * The signed-in staff member's id. A login doesn't bring it, so the phone may not know it yet. Then this asks for it,
 * and rejects if it can't be had.
 */
export async function ownStaffId(): Promise<Id> {
  const session = useSession()
  if (session.userInfo.staffId === undefined) await reading
  if (session.userInfo.staffId === undefined) await refreshUser({ quiet: true })
  if (session.userInfo.staffId === undefined) throw new Error(UNKNOWN)
  return session.userInfo.staffId
}
