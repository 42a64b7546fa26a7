import type { BusinessStatement, Id } from '@contract'
import { businessDay } from '@/common/businessDay'
import { sendPost } from '@/common/request'
import { useSession } from '@/store/session'

/** A store, and the time of day at which its business day begins. */
export interface StoreDay {
  id: Id
  setTime: string
}

/** The store of the login. */
export function ownStore(): StoreDay {
  const { id = '', setTime = '' } = useSession().storeInfo
  return { id, setTime }
}

/**
 * The question for `useCard`: the figures of another store disappear when its next business day begins. For the store
 * of the login they stay until they are loaded again.
 */
export const dayOf = (store?: StoreDay) => store && [store.id, businessDay(Date.now(), store.setTime).date]

/** The statement of the current business day. */
export function askStatement({ id, setTime }: StoreDay) {
  const { startTime, endTime } = businessDay(Date.now(), setTime)
  const params = { storeId: id, startTime, endTime, setTime }
  return sendPost('/api/reportForm/getBusinessStatement', params)
}

/** Income and settled clocks of the current business day. */
export function askDetail({ id, setTime }: StoreDay) {
  const { startTime, endTime } = businessDay(Date.now(), setTime)
  const params = { storeId: id, timeStart: startTime, timeEnd: endTime }
  return sendPost('/api/businessStatistics/getDetailCombine', params)
}

/** The guests of the day; if the store counts by tags, the tags given out less those returned without consumption. */
export const guestsIn = ({
  showCardCount,
  sendCardCount,
  refundCardCount,
  passengerFlow,
}: BusinessStatement) => (Number(showCardCount) === 1 ? sendCardCount - refundCardCount : passengerFlow)
