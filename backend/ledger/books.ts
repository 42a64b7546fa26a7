import { divide, moneyOf, roundToCent } from '../core/amounts'
import { ofStore, type Order, type ServiceClock, type Staff, type Store, type World } from '../world'
import { linesFrom } from './lines'
import { within, type Period } from './period'
import {
  costOf,
  type Bill,
  type Line,
  type Records,
  type Reduction,
  type Settlement,
  type TagUse,
} from './records'

/** A line to be paid, and what is taken off it. */
export interface Charge {
  line: Line
  reductions?: Reduction[]
}

/** What is left of a line after its own reductions. */
export const dueOf = ({ line, reductions = [] }: Charge) => roundToCent(costOf(line) - moneyOf(reductions))

/** Business days that an owner has cleared. Records settled after `at` stay. */
export interface Clearing extends Period {
  at: number
  /** The days are also removed from the members' histories. */
  histories: boolean
}

/**
 * By a record's kind, the moment that decides whether it was cleared. Kinds that are missing here are never cleared:
 * members and what they hold.
 */
const momentOf: { [Kind in keyof Records]?: (record: Records[Kind]) => number } = {
  lines: ({ bill, createdAt }) => bill?.paidAt ?? createdAt,
  refunds: ({ createdAt }) => createdAt,
  bills: ({ paidAt }) => paidAt,
  corrections: ({ at }) => at,
  tags: ({ issuedAt, returnedAt = issuedAt }) => returnedAt,
  tasks: ({ doneAt }) => doneAt,
  abnormal: ({ at }) => at,
  cardOperations: ({ at }) => at,
}

/**
 * What a store has sold, earned and paid, for the last months up to now. Lines of what happens while the demo runs
 * aren't stored: they follow from the world's clocks and orders, and the books only keep which of them are paid.
 */
export class Books {
  private records = new Map<keyof Records, Map<number, Records[keyof Records]>>()
  /** How clocks and orders were paid, by their id. */
  private readonly settlements = new Map<number, Settlement>()
  private writePast?: () => void
  private readonly clearings: Clearing[] = []

  constructor(
    readonly world: World,
    readonly store: Store,
  ) {}

  /**
   * Sets how the past is generated. That takes long and the boards don't need it, so it happens when `all` or `kept` is
   * first called.
   */
  beginWith(writePast: () => void) {
    this.writePast = writePast
  }

  /** Adds records. One with a known id replaces the former one. */
  enter<Kind extends keyof Records>(kind: Kind, ...records: Records[Kind][]) {
    const known = this.records.get(kind) ?? new Map()
    for (const record of records) known.set(record.id, record)
    this.records.set(kind, known)
  }

  /** Returns a record without having the past generated. One of the past is found only once that has happened. */
  entered<Kind extends keyof Records>(kind: Kind, id: number) {
    return this.records.get(kind)?.get(id) as Records[Kind] | undefined
  }

  /**
   * Takes days out of every report. Their records stay in the books, because what is on the members' cards follows from
   * them.
   */
  clear(clearing: Clearing) {
    this.clearings.push(clearing)
  }

  /** True if reports leave out what counts for this moment. What was settled only after the clearing stays. */
  isCleared = (moment: number, settledAt = moment) =>
    this.clearings.some((clearing) => within(clearing, moment) && settledAt <= clearing.at)

  /** True if the members' own histories leave out this moment, too. */
  isForgotten = (moment: number) =>
    this.clearings.some((one) => one.histories && within(one, moment) && moment <= one.at)

  /** The entered records of a kind that count in reports. */
  all<Kind extends keyof Records>(kind: Kind): Records[Kind][] {
    const moment = momentOf[kind]
    const kept = this.kept(kind)
    return moment && this.clearings.length ? kept.filter((record) => !this.isCleared(moment(record))) : kept
  }

  /**
   * All entered records of a kind, those of the past first and the cleared ones included. These are the stored objects,
   * not copies: a correction changes them.
   */
  kept<Kind extends keyof Records>(kind: Kind): Records[Kind][] {
    const { writePast, records: since } = this
    if (writePast) {
      this.writePast = undefined
      this.records = new Map()
      writePast()
      for (const [later, records] of since) this.enter(later, ...records.values())
    }
    return [...(this.records.get(kind)?.values() ?? [])] as Records[Kind][]
  }

  /**
   * Books the payment of lines. The receipt's own reductions are taken off the whole bill; the lines share them in
   * proportion to what is due for each. Nothing is checked here: see `settle` in `rules/bills.ts`.
   */
  settle(charges: Charge[], receipt: Omit<Bill, 'kind'>): Bill {
    const offLines = charges.flatMap(({ reductions = [] }) => reductions)
    const bill: Bill = { kind: 'consumption', ...receipt }
    bill.reductions = offLines.concat(receipt.reductions)
    const shares = divide(moneyOf(bill.payments), charges.map(dueOf))
    charges.forEach(({ line, reductions = [] }, i) => {
      const settlement = { bill, paid: shares[i]!, reductions }
      const entered = this.records.get('lines')?.get(line.id)
      if (entered) Object.assign(entered, settlement)
      else this.settlements.set(line.id, settlement)
    })
    this.enter('bills', bill)
    return bill
  }

  /** Whether a clock or an order is paid. */
  isPaid = ({ id }: ServiceClock | Order) => this.settlements.has(id)

  /** The lines of these clocks and orders, with how they were paid. */
  linesOf(clocks: ServiceClock[], orders: Order[]): Line[] {
    return linesFrom(this.world, clocks, orders).map((line) => ({
      ...line,
      ...this.settlements.get(line.id),
    }))
  }

  /** Everything that guests have consumed, without what was cleared. */
  get lines(): Line[] {
    const { world, store } = this
    const [clocks, orders] = [ofStore(world.clocks, store), ofStore(world.orders, store)]
    const lines = this.linesOf(clocks, orders)
    if (!this.clearings.length) return this.all('lines').concat(lines)
    // Clearing never removes what present guests still have to pay.
    const left = new Set([...clocks, ...orders].filter(({ closedAt }) => closedAt).map(({ id }) => id))
    const isOver = ({ id, bill }: Line) => !!bill || left.has(id)
    return this.all('lines').concat(
      lines.filter((line) => !isOver(line) || !this.isCleared(momentOf.lines!(line))),
    )
  }

  /** All uses of hand tags, including those that are in use now. */
  get tags(): TagUse[] {
    const inUse = ofStore(this.world.handTags, this.store).filter((tag) => tag.issuedAt)
    return [
      ...this.all('tags'),
      ...inUse.map((tag) => ({ id: tag.id, handId: tag.id, issuedAt: tag.issuedAt!, consumed: true })),
    ]
  }
}

const shelf = new WeakMap<Store, Books>()

/** A store's books. */
export function booksOf(world: World, store: Store): Books {
  const books = shelf.get(store) ?? new Books(world, store)
  shelf.set(store, books)
  return books
}

/** Generates the past of every store now, so that nobody has to wait for it later. */
export function writePast(world: World) {
  for (const store of world.stores) booksOf(world, store).kept('bills')
}

/** Everybody who works for the company, and those who have left this store: past records name them, too. */
export const staffOfAllTimes = (world: World, store: Store): Staff[] => [
  ...world.staff,
  ...booksOf(world, store).all('formerStaff'),
]
