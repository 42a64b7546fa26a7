import { bookingStates, same } from '@contract'
import dayjs from 'dayjs'
import { textOf } from '../core/params'
import { refuse } from '../core/refusal'
import { dateOf, type Time } from '../core/time'
import { booksOf } from '../ledger/books'
import { periodOf, type Period } from '../ledger/period'
import type { Store, World } from '../world'
import { bookingState } from '../world/derive'

interface Place {
  world: World
  time: Time
  store: Store
}

function dateFrom(value: unknown) {
  const text = textOf(value)
  const date = dayjs(text)
  // A day that the month doesn't have, such as 31 April, would be read as one of the next month.
  return /^\d{4}-\d\d-\d\d$/.test(text) && date.isValid() && dateOf(date) === text ? text : refuse('日期有误')
}

/**
 * The whole business days to clear, both ends included. Without a first date, everything since the store opened: only a
 * missing or empty one means that, never one that can't be read.
 */
export function daysToClear({ setTime }: Store, first: unknown, last: unknown): Period {
  const endTime = dateFrom(last)
  const startTime = first == null || first === '' ? '' : dateFrom(first)
  if (startTime > endTime) refuse('开始时间不能大于结束时间')
  const period = periodOf({ startTime: startTime || endTime, endTime }, setTime)
  return startTime ? period : { ...period, from: -Infinity }
}

/**
 * Takes days out of a store's reports and lists. Present guests, bookings to come and all that members hold stay as
 * they are.
 */
export function clearDays({ world, time, store }: Place, days: Period, histories: boolean) {
  const books = booksOf(world, store)
  const now = time.now()
  books.clear({ ...days, at: now, histories })

  const isKept = ({ storeId }: { storeId: number }, isOver: boolean, moment: number) =>
    storeId !== store.id || !isOver || !books.isCleared(moment)
  world.calls = world.calls.filter((call) => isKept(call, !!call.handledAt, call.createdAt))
  world.waiting = world.waiting.filter((wait) => isKept(wait, !!wait.doneAt, wait.createdAt))
  world.reservations = world.reservations.filter((booking) =>
    isKept(booking, bookingState(booking, now) !== bookingStates.expected, booking.comingAt),
  )

  // A request about a cleared bill can't be decided any more, so drop it with its messages.
  const bills = new Map(books.kept('bills').map((bill) => [bill.id, bill]))
  const pointless = world.approvals.filter(
    (request) =>
      request.storeId === store.id &&
      'billId' in request &&
      books.isCleared(bills.get(request.billId)!.paidAt),
  )
  world.approvals = world.approvals.filter((request) => !pointless.includes(request))
  world.messages = world.messages.filter(({ dataId }) => !pointless.some(({ id }) => same(id, dataId)))
}
