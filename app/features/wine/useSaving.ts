import {
  errCodes,
  same,
  wineActions,
  type WineAction,
  type WineHistoryQuery,
  type WineStorageRecord,
} from '@contract'
import { newTraces, say, sendOnce } from '@/common/answers'
import { attempt, dataOf, sendPost } from '@/common/request'
import { useFarewell } from '@/features/workbench/useFarewell'
import { switchTab } from '@/frame'
import { useSession } from '@/store/session'
import { cardOf, memberIdOf, nameOf, type WineHolder } from './holder'

export const actionName = (action: number) => (same(action, wineActions.deposit) ? '存酒' : '取酒')

export const getPageList = (query: WineHistoryQuery, offset: number, size: number) =>
  dataOf(sendPost('/api/staffStorage/pageList', { ...query, offset, size }, 'JSON'))

interface Form {
  /** Forgets what was chosen. */
  clear: () => void
  /** For when the member's bottles are no longer those that the page shows. */
  reload?: () => unknown
}

/** Books a deposit or a withdrawal, and then leaves for the workbench. What it returns answers `true` for a success. */
export function useSaving(type: WineAction, holder: WineHolder, { clear, reload }: Form) {
  const { staffId = '' } = useSession().userInfo
  const farewell = useFarewell(() => switchTab('pages/studio'))
  const userId = memberIdOf(holder)
  let lastSent: string | undefined

  function send(records: WineStorageRecord[]) {
    const request = { type, records, userId, cardNo: cardOf(holder)?.cardNo, cardId: holder.id }
    // The history begins with the newest entries; a request leaves one for each of its records.
    const own = { goodsIds: records.map(({ goodsId }) => goodsId), searchStr: holder.phone, staffId }
    const { before, since } = newTraces(async () => (await getPageList(own, 1, records.length)).list)
    return sendOnce({
      key: `wine ${type} ${userId}`,
      before,
      async send() {
        lastSent = JSON.stringify(records)
        const reply = await sendPost('/api/staffStorage/add', request, 'JSON')
        if (reply.errCode === errCodes.operationRefused) reload?.()
        return reply
      },
      async trace() {
        const booked = (await since()).filter(({ action }) => actionName(action) === actionName(type))
        const bottles = booked.map(({ goodsName, number }) => `${goodsName}×${number}`).join('、')
        return booked.length === records.length && `${nameOf(holder)}已${actionName(type)}：${bottles}`
      },
      certain: true,
    })
  }

  return async (records: WineStorageRecord[]) => {
    if (!(await attempt(send(records)))) return false
    // What has arrived after all is a former try, and the user has chosen something else since.
    if (lastSent && lastSent !== JSON.stringify(records)) {
      clear()
      reload?.()
      say('之后的改动未保存，如有需要请重新选择')
      return false
    }
    farewell(`${actionName(type)}成功！`)
    return true
  }
}
