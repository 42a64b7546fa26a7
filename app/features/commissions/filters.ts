import { clockTypes, payStates, timeBases } from '@contract'

/* What the lists of commissions can be narrowed by. */

export const bases = [
  { name: '结账时间', value: timeBases.checkout },
  { name: '录单时间', value: timeBases.entry },
]
export const basisName = (timeType: number) => bases[timeType === timeBases.checkout ? 0 : 1]!.name

/** How pages tell one another which bills are meant. */
export const statusCodes = { all: 5, settled: 1, unsettled: 0, refunded: 2 } as const

const { unpaid, settled, refunded, alsoUnpaid } = payStates
export const statuses = [
  { name: '全部', value: statusCodes.all, payStatus: [unpaid, settled, alsoUnpaid] },
  { name: '已结', value: statusCodes.settled, payStatus: [settled] },
  { name: '未结', value: statusCodes.unsettled, payStatus: [unpaid, alsoUnpaid] },
  { name: '退单', value: statusCodes.refunded, payStatus: [refunded] },
]
/** Any other code stands for all. */
export const statusOf = (code?: number) => statuses.find(({ value }) => value === code) ?? statuses[0]!

/** The kinds of clock that commissions tell apart. */
const clockChoices = [
  { name: '轮钟', value: String(clockTypes.rotation) },
  { name: '点钟', value: String(clockTypes.requested) },
  { name: '加钟', value: String(clockTypes.added) },
  { name: '约钟', value: String(clockTypes.booked) },
]
export const clockFilters = [{ name: '全部', value: '' }, ...clockChoices]
/** Nothing for any other kind. */
export const clockChoiceName = (clockType: unknown) =>
  clockChoices.find(({ value }) => value === String(clockType))?.name
