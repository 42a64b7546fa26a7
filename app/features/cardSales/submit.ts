import { cardKinds, moneyFlows, same, type CardSale, type Id, type MemberCardDTO } from '@contract'
import { findSent, newTraces, sendOnce } from '@/common/answers'
import { dataOf, sendPost } from '@/common/request'
import { getMemberCardFlowPage, getUserDetail } from '@/features/members/requests'

/** How an order reaches the backend. A card sale has no bill that could be read again, so it is known by what it leaves. */
interface Way {
  /** What a paid scan and an unanswered request are kept under. No card number: one that is taken gets corrected. */
  key: string
  path: '/api/staffApplet/member/createCard' | '/api/staffApplet/member/createRecharge'
  /** All that looks like its trace, whether it was there before or not. */
  marks: () => Promise<{ id: Id }[]>
  found: string
}

const opening = ({ userId, typeId, cardNo }: MemberCardDTO): Way => ({
  key: `open card ${userId} ${typeId}`,
  path: '/api/staffApplet/member/createCard',
  marks: async () =>
    (await dataOf(getUserDetail(userId))).cardList.filter((card) => card.cardNo === cardNo.trim()),
  found: `会员卡${cardNo}已办理`,
})

function recharging({ userId, id: cardId = '', cardNo, type, realMoney }: MemberCardDTO): Way {
  // The price of a count card is no balance.
  const principal = same(type, cardKinds.count) ? 0 : Number(realMoney)
  return {
    key: `recharge card ${cardId}`,
    path: '/api/staffApplet/member/createRecharge',
    marks: async () =>
      (await dataOf(getMemberCardFlowPage({ userId, cardId }))).list.filter(
        (entry) => same(entry.type, moneyFlows.recharged) && Number(entry.changeRealMoney) === principal,
      ),
    found: `会员卡${cardNo}已充值${realMoney}元`,
  }
}

export function submissionOf(order: MemberCardDTO, recharge: boolean) {
  const { key, path, marks, found } = recharge ? recharging(order) : opening(order)
  return {
    key,
    /** Whether a former try, whose reply got lost, has arrived after all. */
    hasArrived: async () => !!(await findSent(key)),
    send(sale: CardSale) {
      const { before, since } = newTraces(marks)
      const trace = async () => (await since()).length > 0 && found
      return sendOnce({ key, before, send: () => sendPost(path, sale, 'JSON'), trace, certain: true })
    },
  }
}
