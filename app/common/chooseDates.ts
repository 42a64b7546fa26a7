import { openPage, type ParamsOf } from '@/frame'
import { getTime } from './formats'
import type { Dates } from './period'

/** Lets the user choose two business dates, starting from these. Returns `undefined` if they choose none. */
export async function chooseDates(
  { first, last }: Dates,
  asking: Pick<ParamsOf<'pages/common/chooseTime'>, 'typeIndex' | 'fromType'>,
): Promise<Dates | undefined> {
  const choice = await openPage('pages/common/chooseTime', {
    ...asking,
    customStartTime: first,
    customEndTime: last,
  })
  return choice && { first: getTime(choice.startTime), last: getTime(choice.endTime) }
}
