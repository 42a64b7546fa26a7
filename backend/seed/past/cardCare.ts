/*
 * Plays a round of staff operations on members' cards in the simulated past. A table pairs each
 * kind of operation with a function that picks the cards and tells the details; the chapter gives
 * each a time of day and books what it is told. The purses are shared with the rest of the past,
 * so a function that moves money changes them as well as describing the operation.
 */
import { cardOperations } from '@contract'
import { roundToCent } from '../../core/amounts'
import type { Random } from '../../core/random'
import { MINUTE } from '../../core/time'
import { giftShare } from '../../ledger/accounts'
import { bookCardOperation } from '../../ledger/cardBills'
import type { CardOperation, Purse } from '../../ledger/memberRecords'
import type { Chapter, Past } from './days'

type Told = Partial<CardOperation> & Pick<CardOperation, 'cardId'>
/**
 * Undefined means that there is nothing to do, and then nothing is booked.
 */
type Tell = (past: Past, random: Random, at: number) => Told | undefined

/** Takes an amount off a card, from principal and gift in proportion. */
function spend(purse: Purse, money: number): Purse {
  // This changes the purse itself and returns the parts taken. The principal is the remainder, so
  // both parts add up to the money.
  const gift = giftShare(money, purse)
  const principal = roundToCent(money - gift)
  purse.principal = roundToCent(purse.principal - principal)
  purse.gift = roundToCent(purse.gift - gift)
  return { principal, gift }
}

const cardIn = ({ purses }: Past, random: Random) => random.pick(purses).card
/**
 * Callers take at most 200, so a principal of 300 or more can't fall below zero.
 */
const richIn = ({ purses }: Past, random: Random) =>
  random.pick(purses.filter(({ principal }) => principal >= 300))

const replace: Tell = (past, random) => ({ cardId: cardIn(past, random).id, remark: '原卡遗失，补办新卡' })

function handOver(past: Past, random: Random) {
  const { id: cardId, memberId } = cardIn(past, random)
  // Leaving out all cards of the same member makes sure that the card really changes hands.
  const others = past.purses.filter(({ card }) => card.memberId !== memberId)
  return { cardId, toMemberId: random.pick(others).card.memberId, remark: '转给家人使用' }
}

function transfer(past: Past, random: Random) {
  const from = richIn(past, random)
  const to = random.pick(past.purses.filter((purse) => purse !== from))
  // Between 50 and 200 moves in steps of 50. The other purse receives the same two parts, so
  // principal stays principal and gift stays gift.
  const moved = spend(from, random.int(1, 4) * 50)
  to.principal = roundToCent(to.principal + moved.principal)
  to.gift = roundToCent(to.gift + moved.gift)
  return { cardId: from.card.id, toCardId: to.card.id, ...moved, remark: '两张卡合并使用' }
}

function writeOff(past: Past, random: Random) {
  const purse = richIn(past, random)
  return { cardId: purse.card.id, ...spend(purse, random.int(2, 9) * 10), remark: '补扣漏结的茶点' }
}

/** Adds or takes points. It only picks cards that were bought here: buying one gives more points than are taken. */
function changePoints({ purses }: Past, random: Random) {
  const { id: cardId } = random.pick(purses.filter(({ card }) => !card.imported)).card
  return random.chance(0.5)
    ? { cardId, points: 50, remark: '补记活动积分' }
    : { cardId, points: -20, remark: '到店兑换小礼品' }
}

function writeVoucherOff({ holdings }: Past, _: Random, at: number) {
  // The holdings may have no voucher to take at this time; the operation is then skipped.
  const voucher = holdings.takeVoucher(at)?.voucher
  return voucher && { cardId: voucher.cardId, voucherId: voucher.id, number: 1, remark: '已线下使用' }
}

const stories: [kind: number, tell: Tell][] = [
  [cardOperations.replaced, replace],
  [cardOperations.handedOver, handOver],
  [cardOperations.transferred, transfer],
  [cardOperations.writtenOff, writeOff],
  [cardOperations.points, changePoints],
  [cardOperations.vouchers, writeVoucherOff],
]
const AFTERNOON = 15 * 60 * MINUTE

/** Once a week, and also yesterday, staff do to members' cards everything that can be done to them. */
export const cardCare: Chapter = (past) => (day) =>
  day.ago % 7 === 1
    ? stories.map(([kind, tell], i) => {
        // The first story happens at 15:00 and the others follow nine minutes apart, so the last
        // is at 15:45.
        const at = day.midnight + AFTERNOON + i * 9 * MINUTE
        return {
          at,
          // Cards are picked only when this runs, not when the day is planned, so the choice rests
          // on the purses as they are by then.
          write(random) {
            const told = tell(past, random, at)
            if (!told) return
            const done = { id: past.newSideId(), kind, at, by: random.pick(past.front) }
            bookCardOperation(past.books, { ...done, ...told })
          },
        }
      })
    : []
