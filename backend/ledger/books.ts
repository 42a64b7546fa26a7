import { serviceStates } from '@contract'
import { toCents, total } from '../core/amounts'
import { ofStore, type ServiceClock, type Store, type World } from '../world'
import { payMethods, type Bill, type Line, type Records, type TagUse } from './records'

/**
 * What a store has sold, earned and paid, for the last months up to now. Guests who are still there belong to it too:
 * their services and tags are read from the world until they are entered here.
 */
export class Books {
  private readonly records = {
    lines: new Map<number, Line>(),
    bills: new Map<number, Bill>(),
    tags: new Map<number, TagUse>(),
    tasks: new Map<number, Records['tasks']>(),
    cards: new Map<number, Records['cards']>(),
    formerStaff: new Map<number, Records['formerStaff']>(),
  }

  constructor(
    readonly world: World,
    readonly store: Store,
  ) {}

  writePast?: (books: Books) => void
  beginWith(writePast: (books: Books) => void) {
    this.writePast = writePast
  }

  /** Writes down what has happened. A record with a known id takes the place of the former one. */
  enter<Kind extends keyof Records>(kind: Kind, ...records: Records[Kind][]) {
    const known = this.records[kind] as Map<number, Records[Kind]>
    for (const record of records) known.set(record.id, record)
  }

  /** Guests pay for what they had; each line gets its share of what was paid, by its price. */
  settle(lines: Line[], bill: Bill) {
    const paid = total(bill.payments, ({ money }) => money)
    const share = paid / (total(lines, ({ price, number }) => price * number) || 1)
    let left = paid
    for (const line of lines) {
      line.bill = bill
      line.paid = toCents(line.price * line.number * share)
      left -= line.paid
    }
    // What rounding has left over or taken too much.
    lines[0]!.paid = toCents(lines[0]!.paid! + left)
    this.enter('bills', bill)
    this.enter('lines', ...lines)
  }

  /** The services of present guests that nobody has entered yet. */
  private get running() {
    const { lines } = this.records
    const begun = ofStore(this.world.clocks, this.store).filter(
      (clock) => clock.serviceStatus !== serviceStates.notReported,
    )
    return begun.filter((clock) => !lines.has(clock.id)).map(lineOf)
  }

  /** Everything that guests consumed. */
  get lines(): Line[] {
    return [...this.records.lines.values(), ...this.running]
  }
  get bills(): Bill[] {
    return [...this.records.bills.values(), ...this.running.flatMap((line) => line.bill ?? [])]
  }

  /** All uses of hand tags, those of now included. */
  get tags(): TagUse[] {
    const inUse = ofStore(this.world.handTags, this.store).filter((tag) => tag.issuedAt)
    return [
      ...this.records.tags.values(),
      ...inUse.map((tag) => ({ id: tag.id, handId: tag.id, issuedAt: tag.issuedAt!, consumed: true })),
    ]
  }

  get tasks() {
    return [...this.records.tasks.values()]
  }
  get cards() {
    return [...this.records.cards.values()]
  }
  get formerStaff() {
    return [...this.records.formerStaff.values()]
  }
}

const shelves = new WeakMap<Store, Books>()

/** A store's books. They are written when somebody first asks for them. */
export function booksOf(world: World, store: Store): Books {
  const books = shelves.get(store) ?? new Books(world, store)
  shelves.set(store, books)
  const { writePast } = books
  books.writePast = undefined
  writePast?.(books)
  return books
}

/** The line of a service that a technician has begun. */
function lineOf(clock: ServiceClock): Line {
  const { id, itemId, price, createdAt, roomId, handId, saleId, paidAt } = clock
  const { staffId, clockType, clockType1, startedAt, endedAt, overtime, parentId } = clock
  const service = { staffId, clockType, clockType1, startedAt, endedAt, overtime, first: !parentId }
  const line = { id, itemId, number: 1, price, createdAt, roomId, handId, saleId, ...service }
  if (!paidAt) return line
  const payments = [{ methodId: payMethods[0]!.id, money: price }]
  const bill: Bill = { id, kind: 'consumption', paidAt, cashierId: saleId!, payments, reductions: [] }
  return { ...line, bill, paid: price }
}
