import {
  giftKinds,
  giftSources,
  NO_EXPIRY,
  same,
  type CardBillDecision,
  type CorrectedGift,
  type CorrectedLine,
  type CorrectedMoneyGift,
  type Id,
  type SellerShare,
} from '@contract'
import dayjs from 'dayjs'
import { recordsOf, textOf, wholeOf, type Received } from '../../core/params'
import { refuse } from '../../core/refusal'
import { dateOf } from '../../core/time'
import type { EitherContext } from '../../endpoints'
import { endOfDays } from '../../ledger/cardBills'
import type { Voucher } from '../../ledger/memberRecords'
import type { Bill } from '../../ledger/records'
import { billOf, vouchersOf } from '../../rules/corrections'
import { amountOf } from '../../rules/payments'
import type { BillChange, BillRequest, TopUpChange, VoucherChange } from '../../world'
import { rowId } from './shapes'

/*
 * Turns an approver's decision into a change of the bill. Only the corrected values are read: what was settled comes
 * from the books, whatever the phone says.
 */

export type SentDecision = Received<CardBillDecision>
const MOST_GIFTS = 999
const MOST_POINTS = 99_999_999

/** The bill's own fields in a decision. */
export const headOf = ({ reduceDTO }: SentDecision): Received<CardBillDecision['reduceDTO']> =>
  reduceDTO && typeof reduceDTO === 'object' ? reduceDTO : refuse('参数有误')

/**
 * Splits rows into those with these ids, in this order, and added ones. Refuses it if an id is missing or appears
 * twice.
 */
function sorted<Row extends { id?: Id }>(sent: unknown, ids: Id[]) {
  const rows = recordsOf(sent as Row[])
  const settled = ids.map((id) => {
    const [row, twin] = rows.filter((one) => same(one.id, id))
    return row && !twin ? row : refuse('修改内容与账单不符，请重新打开')
  })
  return { settled, added: rows.filter((row) => !settled.includes(row)) }
}

function countOf(value: unknown, most: number, what: string) {
  const count = wholeOf(value)
  return count >= 0 && count <= most ? count : refuse(`${what}有误`)
}

/** A gift is valid until the end of the chosen day. */
function expiryOf({ changeExpiryTime }: CorrectedGift) {
  if (changeExpiryTime === NO_EXPIRY) return undefined
  const date = textOf(changeExpiryTime).slice(0, 10)
  const day = dayjs(date)
  return day.isValid() && dateOf(day) === date ? endOfDays(day.valueOf(), 0) : refuse('到期时间有误')
}

function voucherChange(row: CorrectedGift, settled?: Voucher): VoucherChange {
  const terms = {
    number: countOf(row.changeNumber, MOST_GIFTS, '赠送次数'),
    expiresAt: expiryOf(row),
  }
  if (settled) {
    const { id, itemId, goodsId, extra } = settled
    return { id, itemId, goodsId, extra, ...terms }
  }
  const subject = same(row.type, giftKinds.goods) ? 'goodsId' : 'itemId'
  return { [subject]: wholeOf(row.itemId), extra: same(row.giveItemType, giftSources.extra), ...terms }
}

/** Refuses a gift without an expiry date, unless it was settled or asked for like that. */
function checkEndless(corrected: VoucherChange[], known: VoucherChange[]) {
  const endless = (all: VoucherChange[]) =>
    all.filter(({ expiresAt }) => !expiresAt).map(({ id, itemId, goodsId }) => [id, itemId, goodsId].join())
  if (endless(corrected).some((gift) => !endless(known).includes(gift))) refuse('到期时间有误')
}

function topUpChange(context: EitherContext, bill: Bill, wish: TopUpChange, sent: SentDecision): TopUpChange {
  const vouchers = vouchersOf(context, bill)
  const { settled, added } = sorted<CorrectedGift>(
    sent.itemList,
    vouchers.map(({ id }) => id),
  )
  const corrected = [
    ...settled.map((row, i) => voucherChange(row, vouchers[i])),
    // A gift that the cashier wanted to add, and the approver has set to 0, is left out.
    ...added.map((row) => voucherChange(row)).filter(({ number }) => number > 0),
  ]
  checkEndless(corrected, [...vouchers, ...wish.vouchers])
  // A missing list must not be read as an empty one, which would take away the sellers' commissions.
  if (!Array.isArray(sent.saleList)) refuse('参数有误')
  const giftIds = bill.topUp!.gifts.map((_, place) => rowId(bill, place))
  return {
    gifts: sorted<CorrectedMoneyGift>(sent.giveMoneyList, giftIds).settled.map((row) =>
      amountOf(row.changeGiveMoney),
    ),
    points: countOf(headOf(sent).changeIntegralScore, MOST_POINTS, '积分'),
    vouchers: corrected,
    sellers: recordsOf(sent.saleList as SellerShare[])
      .filter(({ staffId }) => textOf(staffId))
      .map(({ staffId, billMoney }) => ({ staffId: wholeOf(staffId), money: amountOf(billMoney) })),
  }
}

/** The change of a bill that a decision asks for. */
export function changeFrom(context: EitherContext, request: BillRequest, sent: SentDecision): BillChange {
  const bill = billOf(context, request)
  const { topUp: wish } = request.wish
  const lineIds = bill.payments.map((_, place) => rowId(bill, place))
  const { settled, added } = sorted<CorrectedLine>(sent.cashierReduceList, lineIds)
  return {
    payments: [...settled, ...added].map((line) => ({
      methodId: wholeOf(line.changePaymentId),
      money: amountOf(line.changeReceiptsMoney),
    })),
    remark: textOf(headOf(sent).remark),
    topUp: wish && topUpChange(context, bill, wish, sent),
  }
}
