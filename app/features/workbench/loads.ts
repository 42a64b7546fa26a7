import { errCodes } from '@contract'
import { dataOf, sendGet, sendPost, telling } from '@/common/request'
import { useSession } from '@/store/session'
import { useStoreSettings } from '@/store/settings'

export const loadSettings = () =>
  telling(useStoreSettings().load(), (reason) => `获取房间配置信息：${reason}`)

const layoutFailed = (reason: string) => `获取首页配置信息：${reason}`

/** The user's own layout: search, grid of operations, cards. */
export const loadLayout = () =>
  dataOf(telling(sendGet('/api/homepage/getHomepageStaffConfig', {}, 'JSON'), layoutFailed))

/** Everything that the user may place; its grid holds groups of operations. */
export const loadElements = () =>
  dataOf(telling(sendGet('/api/homepage/getAllHomepageElement', {}, 'JSON'), layoutFailed))

/** Takes over the signed-in staff member and their store as the backend knows them now. */
export async function refreshUser() {
  const session = useSession()
  const { token } = session
  try {
    const reply = await telling(sendPost('/api/staffAppletUser/get'), () => '获取员工信息失败')
    if (reply.errCode === errCodes.success && session.token === token) session.applyUser(reply.data)
  } catch {
    // The user has been told.
  }
}
