import {
  errCodes,
  same,
  wineActions,
  type WineAction,
  type WineHistoryQuery,
  type WineStorageRecord,
} from '@contract'
import { newTraces, sendOnce } from '@/common/answers'
import { attempt, dataOf, sendPost } from '@/common/request'
import { useFarewell } from '@/features/workbench/useFarewell'
import { switchTab } from '@/frame'
import { useSession } from '@/store/session'
import { cardOf, memberIdOf, nameOf, type WineHolder } from './holder'

export const actionName = (action: number) => (same(action, wineActions.deposit) ? '存酒' : '取酒')

export const getPageList = (query: WineHistoryQuery, offset: number, size: number) =>
  dataOf(sendPost('/api/staffStorage/pageList', { ...query, offset, size }, 'JSON'))

/**
 * Books a deposit or a withdrawal, and then leaves for the workbench. What it returns answers `true` for a success.
 * `outdated` is told when the bottles are no longer what the page shows.
 */
export function useSaving(type: WineAction, holder: WineHolder, outdated?: () => unknown) {
  const { staffId = '' } = useSession().userInfo
  const farewell = useFarewell(() => switchTab('pages/studio'))
  const userId = memberIdOf(holder)

  function send(records: WineStorageRecord[]) {
    const request = { type, records, userId, cardNo: cardOf(holder)?.cardNo, cardId: holder.id }
    // The history begins with the newest entries; a request leaves one for each of its records.
    const own = { goodsIds: records.map(({ goodsId }) => goodsId), searchStr: holder.phone, staffId }
    const { before, since } = newTraces(async () => (await getPageList(own, 1, records.length)).list)
    return sendOnce({
      key: `wine ${type} ${userId}`,
      before,
      async send() {
        const reply = await sendPost('/api/staffStorage/add', request, 'JSON')
        if (reply.errCode === errCodes.operationRefused) outdated?.()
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
    const done = !!(await attempt(send(records)))
    if (done) farewell(`${actionName(type)}成功！`)
    return done
  }
}
