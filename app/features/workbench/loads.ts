import { dataOf, sendGet } from '@/common/request'
import { toastIfThrown } from '@/common/feedback'
import { useStoreSettings } from '@/store/settings'

export const loadSettings = () =>
  toastIfThrown(useStoreSettings().load(), (reason) => `获取房间配置信息：${reason}`)

const layoutFailed = (reason: string) => `获取首页配置信息：${reason}`

/** The user's own layout: search, grid of operations, cards. */
export const loadLayout = () =>
  dataOf(toastIfThrown(sendGet('/api/homepage/getHomepageStaffConfig'), layoutFailed))

/** Everything that the user may place; its grid holds groups of operations. */
export const loadElements = () =>
  dataOf(toastIfThrown(sendGet('/api/homepage/getAllHomepageElement'), layoutFailed))
