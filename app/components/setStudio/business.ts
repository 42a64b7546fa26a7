import { isOn, type BusinessStatement, type Id } from '@contract'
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

/** A backend may send a figure as a text, which doesn't add up. */
const numbersIn = (value: unknown): unknown =>
  value !== null && typeof value === 'object'
    ? Object.fromEntries(Object.entries(value).map(([name, within]) => [name, numbersIn(within)]))
    : Number(value)

/** The statement of the current business day. */
export async function askStatement({ id, setTime }: StoreDay) {
  const { startTime, endTime } = businessDay(Date.now(), setTime)
  const params = { storeId: id, startTime, endTime, setTime }
  const reply = await sendPost('/api/reportForm/getBusinessStatement', params)
  return { ...reply, data: numbersIn(reply.data) as BusinessStatement }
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
}: BusinessStatement) => (isOn(showCardCount) ? sendCardCount - refundCardCount : passengerFlow)
