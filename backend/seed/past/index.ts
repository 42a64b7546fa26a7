import { workStates } from '@contract'
import { randomFrom, type Random } from '../../core/random'
import { MINUTE } from '../../core/time'
import type { Books } from '../../ledger/books'
import { businessDay } from '../../ledger/period'
import type { Line, Task } from '../../ledger/records'
import { ofStore } from '../../world'
import { groupOf, hasTags, isTechnician } from '../../world/derive'
import { CashDesk } from './cashDesk'

const DAY = 24 * 60 * MINUTE
/** So long guests come each day. */
const OPEN = 18 * 60 * MINUTE
const DAYS = 130
const LONGEST_VISIT = 200 * MINUTE
/** So many days ago two technicians left the store. */
const LEFT = 25

/** Rooms, tags or technicians: each serves one guest at a time. */
class Pool {
  private readonly busyUntil = new Map<number, number>()

  constructor(
    private readonly ids: number[],
    /** From then on they belong to the guests who are here now. */
    private readonly takenSince: Map<number, number | undefined>,
  ) {}

  take(random: Random, from: number, until: number, fits = (_id: number) => true) {
    const { ids, busyUntil, takenSince } = this
    const first = random.int(0, ids.length)
    for (let i = 0; i < ids.length; i++) {
      const id = ids[(first + i) % ids.length]!
      if (!fits(id)) continue
      if ((busyUntil.get(id) ?? 0) > from || (takenSince.get(id) ?? Infinity) < until) continue
      busyUntil.set(id, until)
      return id
    }
    return undefined
  }
  remove(ids: number[]) {
    for (const id of ids) this.busyUntil.set(id, Infinity)
  }
}

/** Writes a store's last months. Each day has its own seed, so it comes out alike whenever the backend starts. */
export function writeHistory(books: Books, now: number) {
  const { world, store } = books
  const idsOf = (list: { id: number }[]) => list.map((one) => one.id)

  const staff = ofStore(world.staff, store)
  const front = idsOf(staff.filter((one) => !isTechnician(one)))
  const waiter = staff.find((one) => one.staffType === '3')!.id
  const serving = staff.filter((one) => isTechnician(one) && one.workStatus !== workStates.onLeave)
  const former = ['罗强', '何小芳'].map((name, i) => ({
    ...serving[i]!,
    id: world.newId(),
    cardNo: `3${i + 1}`,
    name,
  }))
  /** Who has left could do what their successor does. */
  const successors = new Map(former.map(({ id }, i) => [id, serving[i]!.id]))
  const performing = (itemId: number) => (staffId: number) =>
    groupOf(world, itemId)!.seats.includes(successors.get(staffId) ?? staffId)
  const sellers = [...front, ...idsOf(serving)]
  const technicians = new Pool(
    idsOf([...serving, ...former]),
    new Map(world.clocks.map((clock): [number, number] => [clock.staffId, clock.createdAt]).reverse()),
  )
  const rooms = new Pool(
    idsOf(ofStore(world.rooms, store)),
    new Map(world.rooms.map((room) => [room.id, room.openTime ?? room.since])),
  )
  const tags = new Pool(
    hasTags(store) ? idsOf(ofStore(world.handTags, store)) : [],
    new Map(world.handTags.map((tag) => [tag.id, tag.issuedAt])),
  )
  const mains = ofStore(world.items, store).filter((item) => !item.small)
  const smalls = ofStore(world.items, store).filter((item) => item.small)
  const goods = ofStore(world.goods, store)
  const desk = new CashDesk(books, front, sellers)

  function work(kind: Task['kind'], staffId: number, doneAt: number, money: number, roomId?: number) {
    books.enter('tasks', { id: world.newId(), kind, staffId, doneAt, money, roomId })
  }
  function returnTag(handId: number | undefined, issuedAt: number, returnedAt: number, consumed: boolean) {
    if (handId) books.enter('tags', { id: world.newId(), handId, issuedAt, returnedAt, consumed })
  }

  /** What one guest is served, by one technician each: a main item, perhaps more of it; perhaps a small one. */
  function order(random: Random) {
    const { id, minutes, price, plusMinutes, plusPrice } = random.pick(mains)
    const main = [{ id, minutes, price, clockType: random.pick([6, 6, 6, 1, 1, 3]) }]
    if (random.chance(0.15)) main.push({ id, minutes: plusMinutes, price: plusPrice, clockType: 2 })
    const small = random.chance(0.2) && random.pick(smalls)
    return small
      ? [main, [{ id: small.id, minutes: small.minutes, price: small.price, clockType: 6 }]]
      : [main]
  }

  /** Guests come, are served, pay and leave. */
  function visit(random: Random, at: number, pays: boolean) {
    const roomId = rooms.take(random, at, at + LONGEST_VISIT)
    if (!roomId) return
    const [saleId, receptionId] = [random.pick(front), random.pick(front)]
    const lines: Line[] = []
    const handIds: (number | undefined)[] = []
    let leaving = at
    for (let guest = random.int(1, 2); guest > 0; guest--) {
      const handId = tags.take(random, at, at + LONGEST_VISIT)
      let startedAt = at
      for (const services of order(random)) {
        const minutes = services.reduce((sum, service) => sum + service.minutes, 0)
        const until = startedAt + minutes * MINUTE
        const staffId = technicians.take(random, startedAt, until, performing(services[0]!.id))
        if (!staffId) break
        const overtime = random.chance(0.04)
        for (const { id: itemId, price, clockType, minutes } of services) {
          const endedAt = startedAt + minutes * MINUTE
          lines.push({
            id: world.newId(),
            itemId,
            number: 1,
            price,
            createdAt: startedAt,
            roomId,
            handId,
            saleId,
            receptionId,
            staffId,
            clockType,
            startedAt,
            endedAt,
            overtime,
            first: startedAt === at,
          })
          startedAt = endedAt
        }
      }
      if (startedAt === at) continue
      handIds.push(handId)
      leaving = Math.max(leaving, startedAt + 10 * MINUTE)
    }
    if (!lines.length || leaving > now) return
    if (random.chance(0.35)) {
      const { id: goodsId, price } = random.pick(goods)
      lines.push({
        id: world.newId(),
        goodsId,
        number: random.int(1, 3),
        price,
        createdAt: at,
        roomId,
        handId: handIds[0],
        saleId: random.pick(sellers),
        receptionId,
      })
    }
    for (const handId of handIds) returnTag(handId, at, leaving, true)
    if (pays) desk.checkOut(random, lines, leaving)
    else books.enter('lines', ...lines)
    work('cleaning', waiter, leaving, 5, roomId)
    if (random.chance(0.1)) work('call', waiter, at, 2, roomId)
  }

  function writeDay(from: number, ago: number) {
    const random = randomFrom(store.id * 100_000 + Math.round(from / DAY))
    /** Moments of the day that have passed, in their order; the last hours before a new day are quiet. */
    const moments = (count: number) =>
      Array.from({ length: count }, () => from + random.next() * OPEN)
        .filter((at) => at < now)
        .sort((a, b) => a - b)

    // Now and then a regular guest pays another time.
    const credit = ago > 0 && ago < 15 ? 0.005 : 0
    for (const at of moments(random.int(28, 42))) visit(random, at, !random.chance(credit))
    for (const at of moments(random.int(0, 3))) {
      const back = at + 10 * MINUTE
      if (back < now) returnTag(tags.take(random, at, back), at, back, false)
    }
    for (const at of moments(random.int(6, 12))) desk.topUp(random, at)
    for (const at of moments(random.int(0, 3))) {
      desk.take(random, 'reservation', at, random.pick([100, 200]))
      work('booking', random.pick(front), at, 10)
    }
    for (const at of moments(random.chance(0.2) ? 1 : 0)) desk.take(random, 'reservation', at, -100)
    for (const at of moments(random.chance(0.1) ? 1 : 0)) work('reward', random.pick(sellers), at, 50)
    for (const at of moments(random.chance(0.1) ? 1 : 0)) work('punishment', random.pick(sellers), at, 20)
  }

  books.enter('formerStaff', ...former)
  desk.openFirstCards(randomFrom(store.id), now - DAYS * DAY)
  const today = businessDay(now, store.setTime).from
  for (let ago = DAYS; ago >= 0; ago--) {
    if (ago === LEFT) technicians.remove(idsOf(former))
    writeDay(today - ago * DAY, ago)
  }
}
