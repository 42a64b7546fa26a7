import { errCodes, setTypes, timeBases, type ApiReply, type CommissionQuery, type Id } from '@contract'
import { computed, shallowRef } from 'vue'
import { longToast } from '@/common/feedback'
import { useLoad, type LoadState } from '@/common/load'
import type { Dates } from '@/common/period'
import { dataOf, sendGet, sendPost } from '@/common/request'
import { useSession } from '@/store/session'
import { displayOf, type Display } from './display'
import type { MonthPay } from './figures'

/**
 * What the user's own statements depend on: the start of the business day, the time by which bills count, the salary.
 */
export function ownTerms() {
  const { setTime, storeInfo, staffAppletUser } = useSession()
  return {
    setTime,
    timeType: Math.trunc(Number(storeInfo.timeType)) || timeBases.checkout,
    salary: Number(staffAppletUser?.staffPO?.salary) || 0,
  }
}

/**
 * What the commission pages show: by the user's own settings, or by those of the employee whom an owner looks at. A
 * store that has never decided it leaves it to its staff.
 */
export async function loadCommissionSet(staffId?: Id) {
  const set = await dataOf(sendGet('/api/staffAppletCommission/getCommissionSet', { staffId }))
  return { ...set, setType: set.setType ?? setTypes.own }
}

/**
 * The display settings, for several loads that need them. `read` asks for them once, and again only after a failure or
 * after `expire`.
 */
export function useDisplay(staffId?: Id) {
  const display = shallowRef<Display>()
  let reading: Promise<Display> | undefined
  const expire = () => (reading = undefined)

  async function readAnew() {
    try {
      return (display.value = displayOf(await loadCommissionSet(staffId)))
    } catch (error) {
      expire()
      throw error
    }
  }
  return { display, read: () => (reading ??= readAnew()), expire }
}

/** The query for all kinds of commission in a period. */
export const queryFor = ({ first, last }: Dates, timeType: number): CommissionQuery => ({
  type: 0,
  timeType,
  timeStart: first,
  timeEnd: last,
  startTime: first,
  endTime: last,
})

export const askSum = (query: CommissionQuery) =>
  sendPost('/api/staffCommission/getCommissionDetailSum', query)

/** Like `dataOf`, but a refusal also shows a toast. */
export async function dataOrRefusalToast<Data>(call: Promise<ApiReply<Data>>) {
  const { errCode, errMsg } = await call
  if (errCode !== errCodes.success) longToast(errMsg)
  return dataOf(call)
}

async function loadClockLadder(query: CommissionQuery) {
  const call = sendPost('/api/staffAppletCommission/calculateTieredCommissionHeader', query)
  return (await dataOf(call)).clockStepCommission ?? 0
}

const loadCardLadder = (query: CommissionQuery) =>
  dataOf(sendPost('/api/staffAppletCommission/getStepDetailSum', query))

/** A ladder that isn't shown isn't asked for. */
export async function loadMonthPay(
  query: CommissionQuery,
  display: Display,
  salary: number,
): Promise<MonthPay> {
  const [cardLadder, clockLadder] = await Promise.all([
    display.cardStepShow ? loadCardLadder(query) : undefined,
    display.clockStepShow ? loadClockLadder(query) : undefined,
  ])
  return { cardLadder, clockLadder, salary: display.baseShow ? salary : undefined }
}

/** A load that has no data after a failure: the user would take the old wages for the present ones. */
export const withoutOldWages = <T, More>(state: LoadState<T> & More) => ({
  ...state,
  data: computed(() => (state.failed.value ? undefined : state.data.value)),
})

export const useWages = <T, Question>(load: (question: Question) => Promise<T>, question: () => Question) =>
  withoutOldWages(useLoad(load, question))
