import { cardKinds, moneyFlows, same, type CardSale, type Id, type MemberCardDTO } from '@contract'
import { findSent, newRows, sendOnce, type Trail } from '@/common/sendOnce'
import { dataOf, sendPost } from '@/common/request'
import { getMemberCardFlowPage, getUserDetail } from '@/features/members/requests'

/** What tells one order from another. */
const essenceOf = ({ cardNo, realMoney, giveMoney, staffId, itemList }: MemberCardDTO) => ({
  cardNo: cardNo.trim(),
  realMoney,
  giveMoney,
  staffId,
  gifts: itemList.map(({ type, id, number }) => [type, id, number]),
})
type Essence = ReturnType<typeof essenceOf>

/**
 * How an order reaches the backend. A card sale has no bill that could be read again, so it is known by what it leaves.
 * Its key, under which a paid scan is kept too, has no card number: one that is taken gets corrected.
 */
interface Way<Seen> extends Trail<Essence, Seen> {
  path: '/api/staffApplet/member/createCard' | '/api/staffApplet/member/createRecharge'
  before: () => Promise<Seen>
}

const opening = (order: MemberCardDTO): Way<undefined> => ({
  key: `open card ${order.userId} ${order.typeId}`,
  order: essenceOf(order),
  path: '/api/staffApplet/member/createCard',
  before: () => Promise.resolve(undefined),
  async trace({ order: { cardNo } }) {
    const { cardList } = await dataOf(getUserDetail(order.userId))
    return cardList.some((card) => same(card.cardNo, cardNo)) && `会员卡${cardNo}已办理`
  },
  certain: true,
  lasting: true,
})

/** The recharges of a card with this principal, by all that its history says of them. */
async function rechargesOf(userId: Id, cardId: Id, principal: number) {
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
type Recharges = Awaited<ReturnType<typeof rechargesOf>>

function recharging(order: MemberCardDTO): Way<Recharges> {
  const { userId, id: cardId = '', type } = order
  // The price of a count card is no balance.
  const read = ({ realMoney }: Pick<Essence, 'realMoney'>) =>
    rechargesOf(userId, cardId, same(type, cardKinds.count) ? 0 : Number(realMoney))
  return {
    key: `recharge card ${cardId}`,
    order: essenceOf(order),
    path: '/api/staffApplet/member/createRecharge',
    before: () => read(order),
    async trace({ order: sent, seen }) {
      const [found] = newRows(await read(sent), seen)
      return found && `会员卡${sent.cardNo}已充值${sent.realMoney}元（${found.createTime}）`
    },
    certain: 'atFirst',
    lasting: true,
  }
}

function submissionBy<Seen>({ path, before, ...trail }: Way<Seen>) {
  let seen: { rows: Seen } | undefined
  return {
    key: trail.key,
    /**
     * Whether a former try, whose reply got lost, has arrived after all. It also takes the last look before the order is
     * sent: once a guest has paid, nothing but the order itself may fail. `found` is called for another order, too.
     */
    async hasArrived(found: () => void) {
      async function trace(sent: Parameters<typeof trail.trace>[0]) {
        const text = await trail.trace(sent)
        if (text) found()
        return text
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

export const submissionOf = (order: MemberCardDTO, recharge: boolean) =>
  recharge ? submissionBy(recharging(order)) : submissionBy(opening(order))
