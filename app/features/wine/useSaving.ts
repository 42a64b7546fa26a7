import {
  errCodes,
  pick,
  same,
  wineActions,
  type Id,
  type WineAction,
  type WineHistoryQuery,
  type WineStorageRecord,
} from '@contract'
import { newRows, OtherOrderSent, seenBefore, sendOnce } from '@/common/sendOnce'
import { replyOrToast } from '@/common/feedback'
import { dataOf, sendPost } from '@/common/request'
import { ifPermitted } from '@/common/seen'
import { useFarewell } from '@/features/workbench/useFarewell'
import { switchTab } from '@/frame'
import { useSession } from '@/store/session'
import { cardOf, memberIdOf, nameOf, type WineHolder } from './holder'

export const actionName = (action: number) => (same(action, wineActions.deposit) ? '存酒' : '取酒')

export const getPageList = (query: WineHistoryQuery, offset: number, size: number) =>
  dataOf(sendPost('/api/staffStorage/pageList', { ...query, offset, size }))

/** A request whose reply got lost is looked for among so many of the latest entries. */
const RECENT = 50

interface Form {
  /** Forgets what was chosen. */
  clear: () => void
  /** Loads the member's bottles anew, because they are no longer those that the page shows. */
  reload?: () => unknown
}

/**
 * Returns a function that books a deposit or a withdrawal, and then goes to the workbench. It resolves with true if
 * that has worked.
 */
export function useSaving(type: WineAction, holder: WineHolder, { clear, reload }: Form) {
  const { staffId = '' } = useSession().userInfo
  const farewell = useFarewell(() => switchTab('pages/studio'))
  const userId = memberIdOf(holder)

  /**
   * The latest entries for these goods by whoever has sent the request. They hold only fields that later entries don't
   * change.
   */
  async function recentOf(bottles: Pick<WineStorageRecord, 'goodsId'>[], sender: Id) {
    const own = {
      goodsIds: bottles.map(({ goodsId }) => goodsId),
      searchStr: holder.phone ?? '',
      staffId: sender,
    }
    const { list } = await getPageList(own, 1, RECENT)
    return (
      list
        .filter(({ action }) => actionName(action) === actionName(type))
        // Without a phone number to search for, the list has every member's entries.
        .filter(({ userName }) => holder.phone || userName === nameOf(holder))
        .map(pick('createTime', 'goodsName', 'number'))
    )
  }

  function send(records: WineStorageRecord[]) {
    const card = cardOf(holder)
    const request = { type, records, userId, cardNo: card?.cardNo, cardId: holder.id }
    const bottles = records.map(pick('goodsId', 'number', 'warehouseId'))
    return sendOnce({
      key: `wine ${type} ${userId}`,
      order: { cardNo: card?.cardNo, bottles },
      before: async () => ({ sender: staffId, entries: await ifPermitted(recentOf(bottles, staffId)) }),
      async send() {
        const reply = await sendPost('/api/staffStorage/add', request)
        if (reply.errCode === errCodes.operationRefused) reload?.()
        return reply
      },
      async trace({ order, seen }) {
        const booked = newRows(await recentOf(order.bottles, seen.sender), seenBefore(seen.entries))
        // A request leaves one entry for each of its goods.
        if (booked.length < order.bottles.length) return false
        const texts = booked.map(({ goodsName, number }) => `${goodsName}×${number}`)
        return `${nameOf(holder)}已${actionName(type)}：${texts.join('、')}（${booked[0]!.createTime}）`
      },
      certain: 'atFirst',
      lasting: true,
    })
  }

  return async (records: WineStorageRecord[]) => {
    const call = send(records).catch((error: unknown) => {
      if (!(error instanceof OtherOrderSent)) throw error
      // The earlier choice was booked after all. Some of it may still be chosen now, so the user begins anew.
      clear()
      reload?.()
      throw new Error('之后的改动未保存，如有需要请重新选择')
    })
    if (!(await replyOrToast(call))) return false
    farewell(`${actionName(type)}成功！`)
    return true
  }
}
