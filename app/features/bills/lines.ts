import { clockKinds, clockTypes, isOn, payStates, same, type BillLine } from '@contract'
import { minus, multiplied, total } from '@/common/money'

export const isDue = ({ payStatus }: BillLine) =>
  same(payStatus, payStates.unpaid) || same(payStatus, payStates.alsoUnpaid)
export const isSettled = ({ payStatus }: BillLine) => same(payStatus, payStates.settled)
export const isRefunded = ({ payStatus }: BillLine) => same(payStatus, payStates.refunded)

/** What a bill comes to before anything is taken off, as texts with two places. Refunded lines don't count. */
export function billSums(lines: BillLine[]) {
  const costOf = (some: BillLine[]) =>
    total(some.flatMap(({ originalMoney, serviceMoney }) => [originalMoney, serviceMoney ?? 0]))
  const all = costOf(lines.filter((line) => !isRefunded(line)))
  const unpaid = costOf(lines.filter(isDue))
  return { total: all, unpaid, paid: minus(all, unpaid) }
}

/** The units that vouchers, coupons and gifts stand for. */
export const coveredUnits = (line: BillLine) =>
  line.tuanNumber + line.quanNumber + line.couponNumber + line.ruleGiveNumber

/** A badge on a line. */
export interface Mark {
  text: string
  tone: 'brand' | 'good' | 'warn' | 'bad' | 'violet' | 'grey'
}

const clockTones: Record<string, Mark['tone']> = {
  [clockTypes.requested]: 'warn',
  [clockTypes.added]: 'good',
  [clockTypes.booked]: 'bad',
  [clockTypes.priority]: 'good',
  [clockTypes.outside]: 'good',
}

export function clockMark({ clockType }: Pick<BillLine, 'clockType'>): Mark | undefined {
  const kind = clockKinds[String(clockType)]
  return kind && { text: kind.letter, tone: clockTones[String(clockType)] ?? 'brand' }
}

function groupBuyMark({ groupTypeName, tuanRealMoney }: BillLine): Mark {
  const platform = groupTypeName ?? ''
  return platform.includes('抖音')
    ? { text: `抖音${tuanRealMoney}`, tone: 'grey' }
    : { text: `${platform.slice(0, 2)}${tuanRealMoney}`, tone: 'warn' }
}

/** Where a line is shown: on a room's bill, on a hand tag's, or at the till with what is chosen there. */
export type BillPlace = 'room' | 'tag' | { hasPlan: boolean; hasCard: boolean }

/** The badges of a line, in their order. */
export function marksOf(line: BillLine, place: BillPlace): Mark[] {
  const { tuanNumber, quanNumber, couponMoney, freeMoney, discountRate } = line
  const till = typeof place === 'object' ? place : undefined
  // The till prices its lines anew, so what they were sent with is out of date there.
  const tenths = till ? discountRate && multiplied(discountRate, 10) : line.discounted
  const red = (text: string): Mark => ({ text, tone: 'bad' })
  const marks = [
    clockMark(line),
    tuanNumber > 0 && groupBuyMark(line),
    line.ruleGiveNumber > 0 && red('减'),
    till && couponMoney > 0 && red(`惠${couponMoney}`),
    quanNumber > 0 && red(quanNumber > 1 ? `券*${quanNumber}` : '券'),
    freeMoney > 0 && red(`免单${freeMoney}`),
  ]
  if (place !== 'tag' && !isDue(line) && Number(tenths)) marks.push(red(`${tenths}折`))
  else if (till) {
    const isCovered = tuanNumber > 0 || quanNumber > 0 || freeMoney > 0
    marks.push(
      till.hasPlan && !isOn(line.isDiscount) && !isCovered && red('不打折'),
      till.hasCard && !isOn(line.isIntegral) && { text: '不积分', tone: 'warn' },
      till.hasCard && !isOn(line.isCard) && { text: '不可卡付', tone: 'warn' },
    )
  }
  return marks.filter((mark) => !!mark)
}
