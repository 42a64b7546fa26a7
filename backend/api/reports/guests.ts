import type { GroupBuyType, IntervalFlow } from '@contract'
import { settledIn } from '../business/figures'
import { DAY, MINUTE } from '../../core/time'
import { booksOf } from '../../ledger/books'
import { businessDay, within, type Period } from '../../ledger/period'
import { payMethods, type Bill } from '../../ledger/records'
import type { Store, World } from '../../world'
import { hasTags } from '../../world/derive'

const HOUR = 60 * MINUTE
const HOURS = DAY / HOUR

const platforms = payMethods.filter(({ groupBuy }) => groupBuy)
/** The platforms through which guests can pay beforehand. */
export const groupBuyTypes = (): GroupBuyType[] => platforms.map(({ id, name }) => ({ id, typeName: name }))

/** The platform that paid at least a part of a bill. */
const platformOf = ({ payments }: Bill) =>
  platforms.find(({ id }) => payments.some(({ methodId }) => methodId === id))

/**
 * How a bill's guests are counted. If a platform has paid, they count as its guests, even if they also used a member's
 * card or voucher.
 */
export function guestKindOf(bill: Bill): 'member' | 'groupBuy' | 'walkIn' {
  if (platformOf(bill)) return 'groupBuy'
  const byCard = bill.payments.some(({ cardId }) => cardId)
  return byCard || bill.reductions.some(({ kind }) => kind === 'count') ? 'member' : 'walkIn'
}

/**
 * The guests who paid in a period, by the hour of the business day in which they were first served. Guests who were
 * served before the period began count in its first hour, since their own hour may not have come yet today. The hours
 * run from the first that had a guest or gave out a tag to the last one.
 */
export function hourlyGuests(world: World, store: Store, period: Period): IntervalFlow[] {
  const { from } = businessDay(period.from, store.setTime)
  const hourOf = (at: number) => Math.floor(((((at - from) % DAY) + DAY) % DAY) / HOUR)
  const [, minute = '00'] = store.setTime.split(':')
  const firstHour = Number(store.setTime.split(':')[0]) || 0
  const hours = Array.from({ length: HOURS }, (_, i) => {
    const types = new Map(platforms.map(({ id }) => [id, 0]))
    const interval = `${String((firstHour + i) % HOURS).padStart(2, '0')}:${minute}`
    return { interval, hands: 0, member: 0, groupBuy: 0, walkIn: 0, types }
  })

  for (const { first, bill, startedAt, createdAt } of settledIn(world, store, period).lines) {
    if (!first) continue
    const hour = hours[hourOf(Math.max(startedAt ?? createdAt, period.from))]!
    hour[guestKindOf(bill!)]++
    const platform = platformOf(bill!)
    if (platform) hour.types.set(platform.id, hour.types.get(platform.id)! + 1)
  }
  if (hasTags(store))
    for (const { issuedAt } of booksOf(world, store).tags)
      if (within(period, issuedAt)) hours[hourOf(issuedAt)]!.hands++

  const isBusy = ({ hands, member, groupBuy, walkIn }: (typeof hours)[number]) =>
    hands + member + groupBuy + walkIn > 0
  return hours
    .slice(Math.max(0, hours.findIndex(isBusy)), hours.findLastIndex(isBusy) + 1)
    .map(({ interval, hands, member, groupBuy, walkIn, types }) => {
      const guests = member + groupBuy + walkIn
      return {
        interval,
        handCounts: hands,
        firstClockCounts: guests,
        sanCounts: walkIn,
        tuanCounts: groupBuy,
        huiCounts: member,
        totalCounts: guests,
        groupTypeList: platforms
          .filter(({ id }) => types.get(id))
          .map(({ id, name }) => ({ groupTypeId: id, groupTypeName: name, number: types.get(id)! })),
      }
    })
}
