import { auditStates, pick, staffTypes } from '@contract'
import dayjs from 'dayjs'
import { DAY, MINUTE, stoppedAt } from '../core/time'
import { booksOf } from '../ledger/books'
import { bookCardSale, endOfDays, rulesOf } from '../ledger/cardBills'
import type { Card, Voucher } from '../ledger/memberRecords'
import { methodOf, type Bill, type Line, type Payment, type Reduction } from '../ledger/records'
import { decide, fileRequest } from '../rules/approvals'
import { storesWith } from '../rules/owners'
import { ofStore, type Approval, type BillChange, type MoneyRequest, type Store, type World } from '../world'
import { servedBefore } from './served'
import type { SeedContext } from './context'

/* Requests for trying the demo. Each bill has a member of its own, so that correcting it affects nobody else. */

type Desk = Pick<SeedContext, 'world' | 'time' | 'store'> & { newId: () => number }

/** Values that replace the sample's own. The amounts of a bill are always the same. */
export interface Particulars {
  money?: number
  remark?: string
}

const IMPORTED = 5
const names = ['沈佳宜', '顾明远', '方雅琴', '程立新', '苏晓彤']

const named = <T extends { storeId: number; name: string }>(list: T[], store: Store, name: string) =>
  ofStore(list, store).find((one) => one.name === name)!
const staffNo = ({ world, store }: Desk, cardNo: string) =>
  ofStore(world.staff, store).find((one) => one.cardNo === cardNo)!.id
const cashierOf = (desk: Desk) => staffNo(desk, '912')

export const ownersOf = (world: World, store: Store) =>
  world.owners.filter((owner) => storesWith(world, owner).includes(store))

/** A store's managers and its owners. */
export const approversOf = (world: World, store: Store) =>
  [
    ...ofStore(world.staff, store).filter(({ staffType }) => staffType === staffTypes.manager),
    ...ownersOf(world, store),
  ].map(({ id }) => id)

/** A new member with a gold card, whose number ends in 7701, 7702, … */
function goldCard({ world, store, newId }: Desk, openedAt: number, imported?: Card['imported']): Card {
  const count = ofStore(world.approvals, store).filter((request) => 'billId' in request).length
  const no = `${store.id}${7701 + count}`
  const member = {
    id: newId(),
    storeId: store.id,
    name: names[count % names.length]!,
    phone: `13500${no}`,
    sex: count % 2,
    source: imported ? IMPORTED : 1,
    isMessage: true,
    createdAt: openedAt,
  }
  const typeId = named(world.cardTypes, store, '金卡').id
  const card = { id: newId(), storeId: store.id, no, typeId, memberId: member.id, openedAt, imported }
  booksOf(world, store).enter('members', member)
  booksOf(world, store).enter('cards', card)
  return card
}

const paid = (method: string, money: number): Payment => ({ methodId: methodOf(method), money })
const scanned = ({ newId }: Desk, money: number): Payment => ({ ...paid('扫呗支付', money), scanId: newId() })
const asSettled = ({ payments }: Bill) => payments.map(pick('methodId', 'money'))

/** One guest had all these services, one after the other. */
function serve(desk: Desk, paidAt: number, had: [name: string, ...off: Reduction[]][], bill: Partial<Bill>) {
  const { world, store, newId } = desk
  const books = booksOf(world, store)
  const place = { roomId: ofStore(world.rooms, store)[1]?.id, handId: ofStore(world.handTags, store)[6]?.id }
  // A bill that only vouchers pay has another technician than that of the party on the same evening.
  const second = had.every(([, off]) => off?.kind === 'count')
  let from = paidAt
  const lines = had.map(([name]): Line => {
    const sold = named([...world.items, ...world.goods], store, name)
    const ordered = { id: newId(), number: 1, price: sold.price, createdAt: paidAt, ...place }
    if (!('minutes' in sold)) return { ...ordered, goodsId: sold.id }
    const service = servedBefore(world, store, sold.id, from, second)
    from = service.startedAt
    return { ...ordered, ...service, itemId: sold.id, first: false }
  })
  // Lines are listed backwards in time, so the last service was the guest's first.
  lines.findLast(({ itemId }) => itemId)!.first = true
  books.enter('lines', ...lines)
  const charges = lines.map((line, i) => {
    const [, ...reductions] = had[i]!
    return { line, reductions }
  })
  const receipt = { id: newId(), paidAt, cashierId: cashierOf(desk), payments: [], reductions: [], ...bill }
  return books.settle(charges, receipt)
}

/** A party's bill that uses every payment method; a part of its cash was really a transfer. */
function splitBill(desk: Desk, paidAt: number) {
  const card = goldCard(desk, paidAt - 200 * DAY, { principal: 1000, gift: 250 })
  const plan = (money: number): Reduction => ({ kind: 'discount', money, name: '金卡八八折', rate: 0.88 })
  const groupBuy: Reduction = {
    kind: 'groupBuy',
    money: 40,
    number: 1,
    name: '平台团购',
    voucher: { paid: 158 },
  }
  const bill = serve(
    desk,
    paidAt,
    [['精油SPA', plan(47.76)], ['草本足疗', plan(30.96)], ['经典足疗', groupBuy], ['水果拼盘']],
    {
      cardId: card.id,
      reductions: [{ kind: 'rounding', money: 0.28 }],
      payments: [
        { ...paid('会员卡', 200), cardId: card.id, gift: 40 },
        scanned(desk, 150),
        scanned(desk, 100),
        paid('现金', 100),
        paid('现金', 85),
        paid('平台团购', 158),
      ],
    },
  )
  const wish: BillChange = { payments: asSettled(bill).with(4, paid('微信', 85)) }
  return { billId: bill.id, wish, remark: '其中85元是微信收款，结账时误选了现金' }
}

/**
 * A card sale with instalments and gifts, two of which are used. To be corrected: its scans took too much, and one gift
 * should be valid longer.
 */
function cardBill(desk: Desk, paidAt: number) {
  const { world, store, newId } = desk
  const books = booksOf(world, store)
  const card = goldCard(desk, paidAt)
  const rule = rulesOf(world, named(world.cardTypes, store, '金卡')).find(({ items }) => items)!
  const footBath = named(world.items, store, '经典足疗')
  const sellers = [{ staffId: staffNo(desk, '911'), money: rule.price }]
  const voucherIds: number[] = []
  const nextVoucherId = () => voucherIds[voucherIds.push(newId()) - 1]!
  const bill = bookCardSale(books, nextVoucherId, {
    card,
    rule,
    sellers,
    vouchers: [
      ...rule.items!.gifts,
      ...rule.goods!.gifts.slice(0, rule.goods!.choose),
      { itemId: footBath.id, number: 5, days: 180, extra: true },
    ],
    receipt: {
      id: newId(),
      kind: 'card',
      paidAt,
      cashierId: cashierOf(desk),
      reductions: [],
      payments: [scanned(desk, 2000), scanned(desk, 600), paid('现金', rule.price - 2600)],
    },
  })
  const vouchers = voucherIds.map((id): Voucher => books.entered('vouchers', id)!)
  const used: Reduction = { kind: 'count', sourceId: voucherIds.at(-1), number: 1, money: footBath.price }
  serve(desk, paidAt, Array(2).fill([footBath.name, used]), { cardId: card.id })

  const wish: BillChange = {
    payments: [paid('扫呗支付', 1960), paid('扫呗支付', 575), paid('现金', rule.price - 2535)],
    topUp: {
      gifts: bill.topUp!.gifts.map(({ money }) => money),
      points: bill.topUp!.points!,
      sellers,
      vouchers: vouchers.map(({ id, itemId, goodsId, extra, number, expiresAt }, i) => ({
        id,
        itemId,
        goodsId,
        extra,
        number,
        expiresAt: i ? expiresAt : endOfDays(paidAt, 120),
      })),
    },
  }
  return { billId: bill.id, wish, remark: '顾客多付了65元现金，扫码多收的请退回；采耳券答应延长一个月' }
}

type MoneySample = Pick<MoneyRequest, 'name' | 'category' | 'money' | 'remark'> & {
  cardNo: string
  pictures?: string[]
}
const moneySamples: Record<MoneyRequest['kind'], MoneySample> = {
  income: { name: '废品回收', money: 120, cardNo: '911', remark: '纸箱和空瓶' },
  expense: {
    name: '采购耗材',
    money: 386.5,
    cardNo: '911',
    remark: '一次性拖鞋和毛巾',
    pictures: ['/media/receipt.svg', '/media/desk.svg'],
  },
  reward: { name: '顾客表扬', category: '服务', money: 50, cardNo: '08', remark: '顾客点名表扬服务细致' },
  punishment: { name: '迟到', category: '考勤', money: 20, cardNo: '08', remark: '晚班迟到25分钟' },
}

/** A sample request of this kind, not filed yet. Its bill is already in the books, paid at `paidAt`. */
export function sampleRequest(
  desk: Desk,
  kind: Approval['kind'],
  paidAt: number,
  given: Particulars,
): Approval {
  const { world, store, time } = desk
  const filed = {
    id: world.newId(),
    storeId: store.id,
    filedAt: time.now(),
    filedBy: cashierOf(desk),
    approverIds: approversOf(world, store),
  }
  if (kind === 'bill' || kind === 'cardBill') {
    const { remark, ...asked } = (kind === 'bill' ? splitBill : cardBill)(desk, paidAt)
    return { ...filed, ...asked, kind, remark: given.remark ?? remark, pictures: ['/media/desk.svg'] }
  }
  const { cardNo, name, category, money, remark, pictures = [] } = moneySamples[kind]
  return {
    ...filed,
    kind,
    name,
    category,
    staffId: staffNo(desk, cardNo),
    pictures,
    money: given.money ?? money,
    remark: given.remark ?? remark,
  }
}

const { approved, rejected } = auditStates
const decided = [
  ['expense', approved],
  ['reward', approved],
  ['punishment', rejected],
  ['bill', approved],
  ['cardBill', rejected],
] as const
const pending = ['cardBill', 'bill', 'punishment', 'reward', 'income', 'expense'] as const

/** Two stores get requests of every kind: some decided days ago, the others still waiting. */
export function seedApprovals({ world, time, store }: SeedContext) {
  if (store.id === 12) return
  let lastId = store.id * 1_000_000 + 20_000
  const evening = (daysAgo: number) =>
    dayjs(time.now()).subtract(daysAgo, 'day').startOf('day').add(1215, 'minute').valueOf()
  function file(kind: Approval['kind'], paidAt: number, filedAt: number) {
    const desk = { world, time: stoppedAt(filedAt), store, newId: () => ++lastId }
    const request = sampleRequest(desk, kind, paidAt, {})
    return { request, messages: fileRequest(world, request) }
  }

  decided.forEach(([kind, verdict], i) => {
    const at = evening(decided.length + 1 - i)
    const { request, messages } = file(kind, at, at + 30 * MINUTE)
    decide({ world, time: stoppedAt(at + 50 * MINUTE) }, request, verdict, request.approverIds[0]!)
    for (const message of messages) message.read = true
  })
  pending.forEach((kind, i) => file(kind, evening(1), time.now() - (pending.length - i) * 17 * MINUTE))
}
