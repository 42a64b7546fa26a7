import type { BusinessStatement, Id } from '@contract'
import { businessDay } from '@/common/businessDay'
import { sendPost } from '@/common/request'
import { useSession } from '@/store/session'

/** A store and the start of its business day. */
export interface StoreDay {
  id: Id
  setTime: string
}

/** The store of the login, as it is now. */
export function ownStore(): StoreDay {
  const { id = '', setTime = '' } = useSession().storeInfo
  return { id, setTime }
}

/** For `useCard`: the figures of another store than that of the login go as soon as its next business day has begun. */
export const dayOf = (store?: StoreDay) => store && [store.id, businessDay(Date.now(), store.setTime).date]

/** The statement of the current business day. */
export function askStatement({ id, setTime }: StoreDay) {
  const { startTime, endTime } = businessDay(Date.now(), setTime)
  const params = { storeId: id, startTime, endTime, setTime }
  return sendPost('/api/reportForm/getBusinessStatement', params, 'JSON')
}

/** Income and settled clocks of the current business day. */
export function askDetail({ id, setTime }: StoreDay) {
  const { startTime, endTime } = businessDay(Date.now(), setTime)
  const params = { storeId: id, timeStart: startTime, timeEnd: endTime }
  return sendPost('/api/businessStatistics/getDetailCombine', params, 'JSON')
}

/** Guests of the day: those who kept their hand tag, where the store counts by tags. */
export const guestsIn = ({
  showCardCount,
  sendCardCount,
  refundCardCount,
  passengerFlow,
}: BusinessStatement) => (Number(showCardCount) === 1 ? sendCardCount - refundCardCount : passengerFlow)
