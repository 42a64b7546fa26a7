import {
  cardKinds,
  countFlows,
  moneyFlows,
  same,
  type CardSale,
  type Id,
  type MemberCard,
  type MemberCardDTO,
} from '@contract'
import { ownDoubts } from '@/common/doubts'
import { findSent, newRows, sendOnce, type Trail } from '@/common/sendOnce'
import { dataOf, sendPost } from '@/common/request'
import { getConsumptionList, getMemberCardFlowPage, getUserDetail } from '@/features/members/requests'

/** What tells one order from another: only what the user has chosen. */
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
 * How an order reaches the backend. A card sale has no bill that could be read again, so it is known by what it leaves.
 * A paid scan is kept under the key, too: it stays the member's money when they decide for another card.
 */
interface Way<Order extends Essence, Seen> extends Trail<Order, Seen> {
  path: '/api/staffApplet/member/createCard' | '/api/staffApplet/member/createRecharge'
  before: () => Promise<Seen>
  /** What the member may have got at another till since: before the next try the user has to know. */
  traceOthers?: Trail<Order, Seen>['trace']
}

type KnownCard = Pick<MemberCard, 'id' | 'cardNo' | 'typeName'>
/** `cardNo` is typed, or else given by the store: a later try may then have another one. */
interface Opening {
  cardNo: string
  former: KnownCard[]
}

function opening(order: MemberCardDTO, givenNo?: () => string): Way<Essence & { cardNo?: string }, Opening> {
  async function cards(): Promise<KnownCard[]> {
    const { cardList } = await dataOf(getUserDetail(order.userId))
    return (cardList ?? []).map(({ id, cardNo, typeName }) => ({ id, cardNo, typeName }))
  }
  const gained = async ({ former }: Opening) => newRows(await cards(), former, ({ id }) => id)
  const told = (card?: KnownCard) => card && `${card.typeName}${card.cardNo}已办理`
  return {
    key: `open card ${order.userId}`,
    order: { ...essenceOf(order), cardNo: givenNo ? undefined : order.cardNo },
    path: '/api/staffApplet/member/createCard',
    before: async () => ({ cardNo: givenNo?.() ?? order.cardNo, former: await cards() }),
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
    .map(({ createTime, changeGiveMoney, finalTotalMoney }) => ({
      createTime,
      changeGiveMoney,
      finalTotalMoney,
    }))
}

/** The uses that a count card was given. Its price is no balance, so the history of its money says nothing. */
async function usesGained(userId: Id, cardId: Id) {
  const { list } = await dataOf(getConsumptionList({ userId, cardId }))
  return list
    .filter(
      ({ sourceType, consumeTimes }) =>
        Number(consumeTimes) > 0 &&
        !same(sourceType, countFlows.reopened) &&
        !same(sourceType, countFlows.extended),
    )
    .map(({ createTime, itemName, consumeTimes }) => ({ createTime, itemName, consumeTimes }))
}

type Gain = { createTime: string }

function recharging(order: MemberCardDTO): Way<Essence, Gain[]> {
  const { userId, id: cardId = '', cardNo, type } = order
  const read = ({ realMoney }: Pick<Essence, 'realMoney'>): Promise<Gain[]> =>
    same(type, cardKinds.count) ? usesGained(userId, cardId) : moneyGained(userId, cardId, Number(realMoney))
  return {
    key: `recharge card ${cardId}`,
    order: essenceOf(order),
    path: '/api/staffApplet/member/createRecharge',
    before: () => read(order),
    async trace({ order: sent, seen }) {
      const [found] = newRows(await read(sent), seen)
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
    /** Whether the fate of a former try is open, and can still be looked up. */
    isOpen: () => !!ownDoubts(true).find(trail.key),
    /**
     * Whether a former try, whose reply got lost, has arrived after all. It also takes the last look before the order is
     * sent: once a guest has paid, nothing but the order itself may fail. `found` is called for another order, too.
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
