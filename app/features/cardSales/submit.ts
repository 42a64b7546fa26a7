import {
  cardKinds,
  countFlows,
  moneyFlows,
  pick,
  same,
  type CardSale,
  type Id,
  type MemberCard,
  type MemberCardDTO,
} from '@contract'
import { ownDoubts } from '@/common/doubts'
import { findSent, newRows, seenBefore, sendOnce, type Trail } from '@/common/sendOnce'
import { dataOf, sendPost } from '@/common/request'
import { ifPermitted } from '@/common/seen'
import { getConsumptionList, getMemberCardFlowPage, getUserDetail } from '@/features/members/requests'

/** What the user has chosen. Two orders that agree in it count as the same order. */
const essenceOf = ({ typeId, realMoney, giveType, giveMoney, staffId, itemList }: MemberCardDTO) => ({
  typeId,
  realMoney,
  giveType,
  giveMoney,
  staffId,
  gifts: itemList.map(({ type, id, number, validityDay }) => [type, id, number, validityDay]),
})
type Essence = ReturnType<typeof essenceOf>

/**
 * How an order is sent, and how the app finds out whether it has arrived. A card sale has no bill that could be read,
 * so its trace is the new card, or the new line in the card's history. A scanned payment is kept under the same `key`:
 * the member's money still counts when they decide for another card.
 */
interface Way<Order extends Essence, Seen> extends Trail<Order, Seen> {
  path: '/api/staffApplet/member/createCard' | '/api/staffApplet/member/createRecharge'
  before: () => Promise<Seen>
  /** Finds what another till has sold to the member since: the user has to know of it before the next try. */
  traceOthers?: Trail<Order, Seen>['trace']
}

type KnownCard = Pick<MemberCard, 'id' | 'cardNo' | 'typeName'>
/** `cardNo` is the number that was sent: if the store gives the number, a later try may have another one. */
interface Opening {
  cardNo: string
  /** Undefined if the seller may not read them. */
  former?: KnownCard[]
}

function opening(order: MemberCardDTO, givenNo?: () => string): Way<Essence & { cardNo?: string }, Opening> {
  async function cards(): Promise<KnownCard[]> {
    const { cardList } = await dataOf(getUserDetail(order.userId))
    return (cardList ?? []).map(pick('id', 'cardNo', 'typeName'))
  }
  const gained = async ({ former }: Opening) => newRows(await cards(), seenBefore(former), ({ id }) => id)
  const told = (card?: KnownCard) => card && `${card.typeName}${card.cardNo}已办理`
  return {
    key: `open card ${order.userId}`,
    order: { ...essenceOf(order), cardNo: givenNo ? undefined : order.cardNo },
    path: '/api/staffApplet/member/createCard',
    before: async () => ({ cardNo: givenNo?.() ?? order.cardNo, former: await ifPermitted(cards()) }),
    trace: async ({ seen }) => told((await gained(seen)).find(({ cardNo }) => same(cardNo, seen.cardNo))),
    traceOthers: async ({ seen }) => told((await gained(seen))[0]),
    certain: 'atFirst',
    lasting: true,
  }
}

/** The recharges of a card with this principal, by all that its history says of them. */
async function moneyGained(userId: Id, cardId: Id, principal: number) {
  const { list } = await dataOf(getMemberCardFlowPage({ userId, cardId }))
  return list
    .filter(
      ({ type, changeRealMoney }) =>
        same(type, moneyFlows.recharged) && Number(changeRealMoney) === principal,
    )
    .map(pick('createTime', 'changeGiveMoney', 'finalTotalMoney'))
}

/** The uses that were put on a count card. Its price doesn't become a balance, so its money history doesn't show it. */
async function usesGained(userId: Id, cardId: Id) {
  const { list } = await dataOf(getConsumptionList({ userId, cardId }))
  return list
    .filter(
      ({ sourceType, consumeTimes }) =>
        Number(consumeTimes) > 0 &&
        !same(sourceType, countFlows.reopened) &&
        !same(sourceType, countFlows.extended),
    )
    .map(pick('createTime', 'itemName', 'consumeTimes'))
}

type Gain = { createTime: string }

function recharging(order: MemberCardDTO): Way<Essence, Gain[] | undefined> {
  const { userId, id: cardId = '', cardNo, type } = order
  const read = ({ realMoney }: Pick<Essence, 'realMoney'>): Promise<Gain[]> =>
    same(type, cardKinds.count) ? usesGained(userId, cardId) : moneyGained(userId, cardId, Number(realMoney))
  return {
    key: `recharge card ${cardId}`,
    order: essenceOf(order),
    path: '/api/staffApplet/member/createRecharge',
    before: () => ifPermitted(read(order)),
    async trace({ order: sent, seen }) {
      const [found] = newRows(await read(sent), seenBefore(seen))
      return found && `会员卡${cardNo}已充值${sent.realMoney}元（${found.createTime}）`
    },
    certain: 'atFirst',
    lasting: true,
  }
}

function submissionBy<Order extends Essence, Seen>({
  path,
  before,
  traceOthers,
  ...trail
}: Way<Order, Seen>) {
  let seen: { rows: Seen } | undefined
  return {
    key: trail.key,
    /** Whether a former try got no reply, and hasn't been looked up since. */
    isOpen: () => !!ownDoubts(true).find(trail.key),
    /**
     * Whether a former try, whose reply got lost, has arrived after all. `found` is called if it has, even if it was
     * another order. This also reads what `sendOnce` needs to know before it sends: once a guest has paid, only the
     * order itself may still fail.
     */
    async hasArrived(found: () => void) {
      async function trace(sent: Parameters<typeof trail.trace>[0]) {
        const text = await trail.trace(sent)
        if (text) found()
        return text || traceOthers?.(sent)
      }
      if (await findSent({ ...trail, trace })) return true
      seen = { rows: await before() }
      return false
    },
    send: (sale: CardSale) =>
      sendOnce({
        ...trail,
        before: async () => (seen ? seen.rows : before()),
        send: () => sendPost(path, sale),
      }),
  }
}

/** `givenNo` returns the present number of a new card that the store numbers by itself. */
export const submissionOf = (order: MemberCardDTO, recharge: boolean, givenNo?: () => string) =>
  recharge ? submissionBy(recharging(order)) : submissionBy(opening(order, givenNo))
