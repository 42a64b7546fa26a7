import { roomStates, timeBases, workStates } from '@contract'
import { total } from '../../core/amounts'
import { grouped } from '../../core/grouped'
import type { Random } from '../../core/random'
import { MINUTE } from '../../core/time'
import type { Line } from '../../ledger/records'
import { callTask } from '../../rules/calls'
import { CLEANING_PAY } from '../../rules/cleaning'
import { may } from '../../rules/rights'
import { ofStore, type Room, type Staff } from '../../world'
import { groupOf, hasTags, isTechnician } from '../../world/derive'
import { tiles } from '../../world/workbench'
import { people } from '../people'
import { checkOut } from './cashDesk'
import { momentsOf, type Chapter, type Happening } from './days'
import { Pool } from './pool'

const LONGEST_VISIT = 200 * MINUTE
/** How many days ago two technicians left the store. */
const LEFT = 25
/** A night guest arrives at half past five and pays after breakfast, which is on the next business day. */
const [NIGHT_GUEST_COMES, NIGHT_GUEST_PAYS] = [(24 + 5.5) * 60 * MINUTE, (24 + 8.75) * 60 * MINUTE]

type Service = Pick<Line, 'itemId' | 'price' | 'handId' | 'staffId' | 'clockType' | 'overtime' | 'first'> & {
  startedAt: number
  endedAt: number
}
type Place = Pick<Line, 'roomId' | 'saleId' | 'receptionId'>

/** Lists every field: a store has ten thousand lines, and a spread would take many times as long. */
const lineOf = (id: number, place: Place, service: Service): Line => ({
  id,
  roomId: place.roomId,
  saleId: place.saleId,
  receptionId: place.receptionId,
  itemId: service.itemId,
  number: 1,
  price: service.price,
  createdAt: service.startedAt,
  handId: service.handId,
  staffId: service.staffId,
  clockType: service.clockType,
  startedAt: service.startedAt,
  endedAt: service.endedAt,
  overtime: service.overtime,
  first: service.first,
})

const idsOf = (list: { id: number }[]) => list.map((one) => one.id)

export const wasServing = (staff: Staff) => isTechnician(staff) && staff.workStatus !== workStates.onLeave

/** Guests come, are served, pay and leave. A visit that would clash with the guests who are here now is left out. */
export const visits: Chapter = (past) => {
  const { world, store, books, newId, front, sellers } = past
  const staff = ofStore(world.staff, store)
  const serving = staff.filter(wasServing)
  const cleaners = staff.filter((one) => may({ staff: one, store }, tiles.打扫房间) && !one.leaveUntil)
  const former = ['罗强', '何小芳'].map((name, i) => ({
    ...serving[i]!,
    id: newId(),
    cardNo: `3${i + 1}`,
    name,
  }))
  /** A helper who stood in for a colleague yesterday, earned more than most, and left in the evening. */
  const standIn = { ...serving[2]!, id: past.newSideId(), cardNo: '33', name: '欧阳晓彤' }
  books.enter('formerStaff', ...former, standIn)
  /** The technician of the demo account: the helper never gets this one's services. */
  const inDemo = staff.find(({ phone }) => phone === people.technician.phone)?.id
  /** By the id of a technician who has left, the one whose services they could also do. */
  const successors = new Map(former.map(({ id }, i) => [id, serving[i]!.id]))
  const items = ofStore(world.items, store)
  const able = new Map(items.map(({ id }) => [id, new Set(groupOf(world, id)?.seats)]))
  const performing = (itemId: number) => (staffId: number) =>
    able.get(itemId)!.has(successors.get(staffId) ?? staffId)

  const technicians = new Pool(
    idsOf([...serving, ...former]),
    new Map(world.clocks.map((clock): [number, number] => [clock.staffId, clock.createdAt]).reverse()),
  )
  const takenSince = ({ status, openTime, since }: Room) =>
    status === roomStates.free ? undefined : (openTime ?? since)
  const rooms = new Pool(
    idsOf(ofStore(world.rooms, store)),
    new Map(world.rooms.map((room) => [room.id, takenSince(room)])),
  )
  const tags = new Pool(
    hasTags(store) ? idsOf(ofStore(world.handTags, store)) : [],
    new Map(world.handTags.map((tag) => [tag.id, tag.issuedAt])),
  )
  const mains = items.filter((item) => !item.small)
  const smalls = items.filter((item) => item.small)
  const callServices = ofStore(world.callServices, store)
  const goods = ofStore(world.goods, store).filter(({ price }) => price)

  /** The items that one guest orders: a main one, perhaps added clocks of it, perhaps a small one. */
  function order(random: Random) {
    const { id, minutes, price, plusMinutes, plusPrice } = random.pick(mains)
    const main = [{ id, minutes, price, clockType: random.pick([6, 6, 6, 1, 1, 3]) }]
    if (random.chance(0.15)) main.push({ id, minutes: plusMinutes, price: plusPrice, clockType: 2 })
    const small = random.chance(0.2) && random.pick(smalls)
    return small
      ? [main, [{ id: small.id, minutes: small.minutes, price: small.price, clockType: 6 }]]
      : [main]
  }

  /** One guest's services, as far as technicians are free for them. */
  function serve(random: Random, at: number): Service[] {
    const handId = tags.take(random, at, at + LONGEST_VISIT)
    const served: Service[] = []
    let startedAt = at
    for (const services of order(random)) {
      const until = startedAt + total(services, ({ minutes }) => minutes) * MINUTE
      const staffId = technicians.take(random, startedAt, until, performing(services[0]!.id))
      if (!staffId) break
      const overtime = random.chance(0.04)
      for (const { id: itemId, price, clockType, minutes } of services) {
        const endedAt = startedAt + minutes * MINUTE
        const first = startedAt === at
        served.push({ itemId, price, handId, staffId, clockType, startedAt, endedAt, overtime, first })
        startedAt = endedAt
      }
    }
    return served
  }

  /** The services of the day that is being planned. */
  let servicesOfDay: Service[] = []

  function visit(random: Random, at: number, pays: boolean, paidAt?: number): Happening[] {
    const roomId = rooms.take(random, at, at + LONGEST_VISIT)
    if (!roomId) return []
    const services = Array.from({ length: random.int(1, 2) }, () => serve(random, at)).flat()
    if (!services.length) return []
    const leaving = paidAt ?? Math.max(...services.map(({ endedAt }) => endedAt)) + 10 * MINUTE
    const clashes = ({ staffId, handId, endedAt }: Service) =>
      technicians.clashes(staffId, endedAt) || tags.clashes(handId, leaving)
    if (rooms.clashes(roomId, leaving) || services.some(clashes)) return []
    servicesOfDay.push(...services)

    function write(random: Random) {
      const place = { roomId, saleId: random.pick(front), receptionId: random.pick(front) }
      const lines = services.map((service) => lineOf(newId(), place, service))
      if (random.chance(0.35)) {
        const { id: goodsId, price } = random.pick(goods)
        const sold = { goodsId, price, number: random.int(1, 3), saleId: random.pick(sellers) }
        lines.push({ id: newId(), ...place, ...sold, createdAt: at, handId: services[0]!.handId })
      }
      books.enter('lines', ...lines)
      for (const { first, handId } of services) if (first) returnTag(handId, at, leaving, true)
      if (pays) checkOut(past, random, lines, leaving)
      const cleaner = cleaners[Math.floor(at / MINUTE) % cleaners.length]!
      books.enter('tasks', {
        id: newId(),
        kind: 'cleaning',
        staffId: cleaner.id,
        roomId,
        startedAt: leaving - 8 * MINUTE,
        doneAt: leaving,
        money: CLEANING_PAY,
      })
      if (random.chance(0.2)) {
        const call = { roomId: roomId!, text: random.pick(callServices).name, count: random.int(1, 2) }
        const [staffId, doneAt] = [random.pick(front), at + 15 * MINUTE]
        books.enter('tasks', { id: newId(), staffId, doneAt, ...callTask(world, store, call) })
      }
      // Sometimes a service was entered twice, and one of the two taken back.
      if (random.chance(0.06)) books.enter('refunds', lineOf(newId(), place, random.pick(services)))
    }
    return [{ at: leaving, write }]
  }

  /** A guest takes a tag, and returns it without having consumed anything. */
  function lookIn(random: Random, at: number): Happening[] {
    const back = at + 10 * MINUTE
    const handId = tags.take(random, at, back)
    return tags.clashes(handId, back) ? [] : [{ at: back, write: () => returnTag(handId, at, back, false) }]
  }

  function returnTag(handId: number | undefined, issuedAt: number, returnedAt: number, consumed: boolean) {
    if (handId) books.enter('tags', { id: newId(), handId, issuedAt, returnedAt, consumed })
  }

  /** Gives the services of the day's best-selling technician to the helper. */
  function standInForTheBest(services: Service[]) {
    const performers = grouped(services, ({ staffId }) => staffId).filter(([id]) => id !== inDemo)
    const sales = (own: Service[]) => total(own, ({ price }) => price)
    const [best] = performers.sort(([, a], [, b]) => sales(b) - sales(a))
    for (const service of best?.[1] ?? []) service.staffId = standIn.id
  }

  return (day) => {
    const { ago, midnight, random } = day
    if (ago === LEFT) technicians.remove(idsOf(former))
    // Sometimes a regular guest leaves without paying yet.
    const credit = ago > 0 && ago < 15 ? 0.005 : 0
    servicesOfDay = []
    const visits = momentsOf(day, random.int(30, 44)).flatMap((at) =>
      random.chance(0.04) ? lookIn(random, at) : visit(random, at, !random.chance(credit)),
    )
    if (ago !== 1) return visits
    standInForTheBest(servicesOfDay)
    // If commissions count by the time of entry, it matters when a guest pays.
    return store.settings.statisticsType === timeBases.entry
      ? visits.concat(visit(random, midnight + NIGHT_GUEST_COMES, true, midnight + NIGHT_GUEST_PAYS))
      : visits
  }
}
