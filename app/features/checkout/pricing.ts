import {
  cancels,
  fromNextDay,
  handleTypes,
  ruleConditions,
  same,
  type BillLine,
  type Coupon,
  type DiscountPlan,
  type GiftItem,
  type Id,
  type ReductionRule,
  type Repricing,
  type StoreSettings,
} from '@contract'
import { isOn } from '@/common/formats'
import { dataOf, sendGet, sendPost } from '@/common/request'
import type { CardChoice } from '@/features/members'
import { cardTerms, figuresOf } from './amounts'
import { NO_CARD, NO_PLAN, unpriced, type Payers, type Priced, type VoucherUse } from './priced'

/*
 * The phone prices nothing: after every choice the whole bill goes to the backend. Each step here leads from one priced
 * bill to the next, by as many requests as it takes, and changes nothing on its way. When one of them fails, the bill
 * that it began with still stands.
 */

export type Step = (bill: Priced) => Promise<Priced>
export type GroupBuyWish = Required<
  Pick<Repricing, 'tuanItemId' | 'tuanNumber' | 'tuanDiscountId' | 'tuanRepairDiscountId' | 'receiptCode'>
>

/** The marked gifts, in the order of the rules. */
const giftsIn = (rules: ReductionRule[]): GiftItem[] =>
  rules.flatMap(({ itemList, exemptionType }) =>
    itemList.flatMap(({ giveItemList, useNumber }) =>
      giveItemList
        .filter(({ active }) => active)
        .map((gift) => (same(exemptionType, ruleConditions.everyAmount) ? { ...gift, useNumber } : gift)),
    ),
  )

const countedIn = ({ voucherUses }: Priced) => voucherUses.map(({ id: _id, ...counted }) => counted)
const memberOf = ({ choice }: Priced) => ({ cardId: choice?.card.id, userId: choice?.card.userId })

/** Sends the lines, the gifts and the count vouchers, with whatever the step adds or puts in their place. */
async function reprice(bill: Priced, more: Partial<Repricing>) {
  const asked = { detailList: bill.lines, giveItemList: bill.gifts, itemNumberList: countedIn(bill), ...more }
  const reply = sendPost('/api/staffApplet/room/updateDetailListByNumber', asked, 'JSON')
  const lines = await dataOf(reply)
  if (!lines) throw new Error('获取房间账单失败')
  return { lines, coupons: (await reply).data2 ?? [] }
}

/** What goes with a price that the page itself asks for. */
const asChosen = (bill: Priced) =>
  ({
    ...memberOf(bill),
    handleType: '',
    allCouponList: bill.coupons,
    isPhone: bill.choice?.isPhone ?? 0,
  }) as const

async function withPlan(bill: Priced, plan?: DiscountPlan): Promise<Priced> {
  const discountId = plan?.id ?? ''
  const detailList = bill.lines.map((line) => (isOn(line.isDiscount) ? { ...line, discountId } : line))
  const { lines } = await reprice(bill, { ...asChosen(bill), detailList })
  return { ...bill, lines, plan }
}

const itemsOf = ({ lines }: Priced) => ({
  itemCodes: lines.map(({ itemCode }) => itemCode),
  itemIds: lines.map(({ itemId }) => itemId),
})

async function withCoupons(bill: Priced): Promise<Priced> {
  if (!bill.choice) return bill
  const { card, isPhone } = bill.choice
  const asked = { cardId: card.id, userId: card.userId, isPhone, ...itemsOf(bill) }
  const allCoupons = await dataOf(
    sendPost(
      '/api/staffApplet/room/getCouponListByItems',
      { ...asked, itemNumberList: countedIn(bill), detailList: bill.lines },
      'JSON',
    ),
  )
  return {
    ...bill,
    allCoupons,
    coupons: allCoupons.filter(({ status }) => !same(status, fromNextDay.coupon)),
  }
}

/** A line without what can be taken back. A voucher that its platform has verified can't. */
function cleared(line: BillLine): BillLine {
  const hadGroupBuy = line.tuanNumber > 0 && !line.dealId
  const byGroupBuy = hadGroupBuy ? handleTypes.groupBuy : ''
  return {
    ...line,
    ...(!line.dealId && { tuanNumber: 0, tuanDiscountId: '', tuanRepairDiscountId: '' }),
    couponId: '',
    couponName: '',
    couponMoney: 0,
    couponNumber: 0,
    quanNumber: 0,
    quanMoney: 0,
    ruleGiveNumber: 0,
    ruleGiveMoney: 0,
    handleType: line.quanNumber > 0 || line.couponNumber > 0 ? handleTypes.coupon : byGroupBuy,
  }
}

/** The steps for one bill in one store. */
export function pricingFor(payers: Payers, settings: () => Partial<StoreSettings>) {
  const termsOf = ({ lines, choice }: Priced) =>
    choice && cardTerms(choice.card, figuresOf(lines, settings().isWipe), isOn(settings().isMiniReal))

  async function withRules(bill: Priced, detailList: BillLine[]): Promise<Priced> {
    const { roomIds, handIds = [] } = payers
    const asked = {
      detailList,
      giveItemList: bill.gifts,
      roomIds,
      handIds,
      cardTypeId: bill.choice?.card.typeId,
    }
    const rules = await dataOf(sendPost('/api/staffApplet/room/getRuleList', asked, 'JSON'))
    if (!rules.length) return { ...bill, rules, markedRules: [], gifts: [] }
    return { ...bill, rules, gifts: same(settings().clockSetting?.autoRule, 1) ? giftsIn(rules) : bill.gifts }
  }

  /** Prices with a plan, and again without it where the card is too short for it. */
  async function withPlanIfCovered(bill: Priced, plan?: DiscountPlan): Promise<Priced> {
    const priced = await withPlan({ ...bill, isShort: false }, plan)
    if (!termsOf(priced)?.losesPlan) return priced
    return { ...(plan ? await withPlan(priced) : priced), isShort: true }
  }

  async function withDefaultPlan(bill: Priced): Promise<Priced> {
    if (!bill.choice)
      return withPlan(bill, (isOn(settings().isUseDiscount) && bill.generalPlans[1]) || NO_PLAN)
    const asked = { cardId: bill.choice.card.typeId, schemeType: 0 } as const
    const cardPlans = await dataOf(sendGet('/api/staffApplet/room/getDiscountPlan', asked))
    return withPlanIfCovered({ ...bill, cardPlans }, cardPlans[0])
  }

  /** What follows every change of the lines: the rules are asked for anew, and the default plan is put on. */
  const settleDown = async (bill: Priced, ruleLines = bill.lines) =>
    withDefaultPlan(await withRules(bill, ruleLines))

  async function withHoldings(bill: Priced): Promise<Priced> {
    if (!bill.choice) return bill
    const { id, userId } = bill.choice.card
    const cardId = same(settings().isUseDifferentCardTicket, 1) ? '' : id
    const [withThem, vouchers] = await Promise.all([
      withCoupons(bill),
      dataOf(
        sendPost('/api/staffApplet/room/getCountListByItems', { cardId, userId, ...itemsOf(bill) }, 'JSON'),
      ),
    ])
    return { ...withThem, vouchers }
  }

  async function withoutCard(bill: Priced): Promise<Priced> {
    const { lines } = await reprice(bill, {
      giveItemList: [],
      itemNumberList: [],
      handleType: '',
      isCancel: cancels.card,
    })
    return { ...bill, ...NO_CARD, lines }
  }

  return {
    termsOf,

    /** Begins with lines as the backend keeps them. Of former choices the card stays. */
    start:
      (lines: BillLine[], generalPlans: DiscountPlan[]): Step =>
      async ({ choice }) =>
        withHoldings(await settleDown({ ...unpriced, lines, generalPlans, choice })),

    /** After a card's plan was dropped, the one that the cashier chooses stays. */
    choosePlan:
      (plan: DiscountPlan): Step =>
      (bill) =>
        bill.isShort ? withPlan(bill, plan) : withPlanIfCovered(bill, plan),

    chooseCard:
      (choice: CardChoice): Step =>
      async (bill) => {
        if (same(bill.choice?.card.id, choice.card.id)) return withHoldings({ ...bill, choice })
        const bare = bill.choice ? await withoutCard(bill) : bill
        return withHoldings(await withDefaultPlan({ ...bare, choice }))
      },

    clearCard: (): Step => async (bill) => withPlan(await withoutCard(bill), NO_PLAN),

    /** Gifts and count vouchers don't belong to one line: all of the bill's go with those on this one. */
    clearLine:
      (id: Id): Step =>
      async (bill) => {
        const line = bill.lines.find((one) => same(one.id, id))
        if (!line) return bill
        const bare = cleared(line)
        const next: Priced = {
          ...bill,
          ...(line.quanNumber > 0 && { voucherUses: [] }),
          ...(line.ruleGiveNumber > 0 && { gifts: [], markedRules: [] }),
          lines: bill.lines.map((one) => (one === line ? bare : one)),
        }
        const { lines } = await reprice(next, {
          ...asChosen(next),
          handleType: bare.handleType,
          ...(bare.handleType === handleTypes.coupon && {
            isCancel: cancels.line,
            couponDetailId: line.id,
            couponId: line.couponId,
          }),
        })
        return withHoldings(await settleDown({ ...next, lines }))
      },

    applyRules:
      (markedRules: ReductionRule[]): Step =>
      async (bill) => {
        const next = { ...bill, markedRules, gifts: giftsIn(markedRules) }
        const priced = await reprice(next, {
          ...memberOf(bill),
          handleType: '',
          allCouponList: bill.allCoupons,
        })
        return settleDown({ ...next, ...priced }, bill.lines)
      },

    applyGroupBuy:
      (wish: GroupBuyWish): Step =>
      async (bill) => {
        const priced = await reprice(bill, {
          ...memberOf(bill),
          ...wish,
          handleType: handleTypes.groupBuy,
          giveItemList: [],
          allCouponList: bill.allCoupons,
        })
        return settleDown({ ...bill, ...priced })
      },

    /** Applies a coupon, or takes it back when it is applied. */
    toggleCoupon:
      ({ id, isUse }: Coupon): Step =>
      async (bill) => {
        const priced = await reprice(bill, {
          ...asChosen(bill),
          handleType: handleTypes.coupon,
          giveItemList: [],
          isCancel: isUse,
          couponId: id,
        })
        return settleDown({ ...bill, ...priced })
      },

    useVouchers:
      (voucherUses: VoucherUse[]): Step =>
      async (bill) => {
        const next = { ...bill, voucherUses }
        const { lines } = await reprice(next, {})
        return withCoupons(await settleDown({ ...next, lines }))
      },
  }
}
