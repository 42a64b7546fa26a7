import {
  cancels,
  cardStates,
  fromNextDay,
  handleTypes,
  isOn,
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
import { dataOf, NoAnswer, reasonOf, Refusal, sendGet, sendPost } from '@/common/request'
import { readLines } from '@/features/bills/readLines'
import type { CardChoice } from '@/features/members'
import { getCardInfoPage } from '@/features/members/requests'
import { cardTerms, figuresOf, hasSameFunds } from './amounts'
import { isOfOtherGuests, isSameBill, linesWithChoices, NO_COUPON, withoutSpent } from './carryOver'
import { NO_CARD, NO_PLAN, unpriced, type Payers, type Priced, type VoucherUse } from './priced'

/*
 * The app never computes prices: after each choice it sends the whole bill to the backend. Each step below turns one
 * priced bill into the next, with as many requests as that takes, and doesn't change the old one. So if a request
 * fails, the old bill is still valid.
 */

export type Step = (bill: Priced) => Promise<Priced>
export type GroupBuyWish = Required<
  Pick<Repricing, 'tuanItemId' | 'tuanNumber' | 'tuanDiscountId' | 'tuanRepairDiscountId' | 'receiptCode'>
>

/** Nobody knows whether a platform has verified a voucher's code, and so whether it still takes it. */
export class CodeInDoubt extends Error {
  constructor(failure: unknown) {
    super(
      `${reasonOf(failure)}。\n此券码的核销没有收到答复，可能已经生效。请再次提交；如提示已核销，请清空券码后提交。`,
    )
  }
}

/** The gifts that are marked in the rules, in the order of the rules. */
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

/** Has the backend price the bill's lines, gifts and count vouchers. `more` adds to these or replaces them. */
async function reprice(bill: Priced, more: Partial<Repricing>) {
  const asked = { detailList: bill.lines, giveItemList: bill.gifts, itemNumberList: countedIn(bill), ...more }
  const reply = sendPost('/api/staffApplet/room/updateDetailListByNumber', asked)
  const lines = await dataOf(reply)
  if (!lines) throw new Error('获取房间账单失败')
  return { lines: readLines(lines), coupons: (await reply).data2 ?? [] }
}

/** The fields to send when a price doesn't follow from a change of coupons or vouchers. */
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

const chosenAmong = (offered: DiscountPlan[], { chosenPlans }: Priced) =>
  chosenPlans.flatMap((chosen) => offered.find(({ id }) => String(id) === String(chosen.id)) ?? [])[0]

const itemsOf = ({ lines }: Priced) => ({
  itemCodes: lines.map(({ itemCode }) => itemCode),
  itemIds: lines.map(({ itemId }) => itemId),
})

/**
 * Loads the member's coupons anew after a price, because a gift or a voucher may have replaced one. If that fails,
 * the bill is still valid and the cashier can try again. `fromTomorrow` also offers coupons that are valid only from
 * the next day, as is done after a choice.
 */
async function withCoupons(bill: Priced, { fromTomorrow = false } = {}): Promise<Priced> {
  if (!bill.choice) return bill
  const { card, isPhone } = bill.choice
  const asked = { cardId: card.id, userId: card.userId, isPhone, ...itemsOf(bill) }
  try {
    const allCoupons = await dataOf(
      sendPost('/api/staffApplet/room/getCouponListByItems', {
        ...asked,
        itemNumberList: countedIn(bill),
        detailList: bill.lines,
      }),
    )
    return {
      ...bill,
      allCoupons,
      coupons: allCoupons.filter(({ status }) => fromTomorrow || !same(status, fromNextDay.coupon)),
      unread: { ...bill.unread, coupons: undefined },
    }
  } catch (error) {
    return { ...bill, unread: { ...bill.unread, coupons: `获取优惠券失败：${reasonOf(error)}` } }
  }
}

/**
 * The line without its discounts. A voucher that its platform has already verified stays, since it can't be taken
 * back.
 */
function cleared(line: BillLine): BillLine {
  const hadGroupBuy = line.tuanNumber > 0 && !line.dealId
  const byGroupBuy = hadGroupBuy ? handleTypes.groupBuy : ''
  return {
    ...line,
    ...(!line.dealId && { tuanNumber: 0, tuanDiscountId: '', tuanRepairDiscountId: '' }),
    ...NO_COUPON,
    quanNumber: 0,
    quanMoney: 0,
    ruleGiveNumber: 0,
    ruleGiveMoney: 0,
    handleType: line.quanNumber > 0 || line.couponNumber > 0 ? handleTypes.coupon : byGroupBuy,
  }
}

/** The steps for the bill of these rooms or hand tags; `read` loads its lines as they are stored. */
export function pricingFor(
  payers: Payers,
  settings: () => Partial<StoreSettings>,
  read: () => Promise<BillLine[]>,
) {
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
    const rules = await dataOf(sendPost('/api/staffApplet/room/getRuleList', asked))
    if (!rules.length) return { ...bill, rules, markedRules: [], gifts: [] }
    return { ...bill, rules, gifts: isOn(settings().clockSetting?.autoRule) ? giftsIn(rules) : bill.gifts }
  }

  /** Applies a plan, and removes it again if the card doesn't hold enough for it. */
  async function withPlanIfCovered(bill: Priced, plan?: DiscountPlan): Promise<Priced> {
    const priced = await withPlan({ ...bill, isShort: false }, plan)
    if (!termsOf(priced)?.losesPlan) return priced
    return { ...(plan ? await withPlan(priced) : priced), isShort: true }
  }

  /** Applies the plan that the cashier has chosen if it is on offer, else the usual one. */
  async function withRightPlan(bill: Priced): Promise<Priced> {
    if (!bill.choice) {
      const usual = (isOn(settings().isUseDiscount) && bill.generalPlans[1]) || NO_PLAN
      return withPlan(bill, chosenAmong(bill.generalPlans, bill) ?? usual)
    }
    const asked = { cardId: bill.choice.card.typeId, schemeType: 0 } as const
    const cardPlans = await dataOf(sendGet('/api/staffApplet/room/getDiscountPlan', asked))
    const chosen = chosenAmong(cardPlans, bill)
    const wasChosenForShort = bill.isShort && bill.plan
    return chosen && wasChosenForShort
      ? withPlan({ ...bill, cardPlans }, chosen)
      : withPlanIfCovered({ ...bill, cardPlans }, chosen ?? cardPlans[0])
  }

  /**
   * To be done after every change of the lines: loads the rules anew and applies the plan. Both are asked for at once;
   * only if the rules lead to other gifts is the bill priced again.
   */
  async function settleDown(bill: Priced, ruleLines = bill.lines): Promise<Priced> {
    const priced = withRightPlan(bill)
    // If the gifts change, nobody needs this price.
    priced.catch(() => {})
    const ruled = await withRules(bill, ruleLines)
    const { rules, markedRules, gifts } = ruled
    if (JSON.stringify(gifts) !== JSON.stringify(bill.gifts)) return withRightPlan(ruled)
    return { ...(await priced), rules, markedRules }
  }

  async function withVouchers(bill: Priced): Promise<Priced> {
    if (!bill.choice) return bill
    const { id, userId } = bill.choice.card
    const cardId = isOn(settings().isUseDifferentCardTicket) ? '' : id
    const asked = { cardId, userId, ...itemsOf(bill) }
    try {
      const vouchers = await dataOf(sendPost('/api/staffApplet/room/getCountListByItems', asked))
      return { ...bill, vouchers, unread: { ...bill.unread, vouchers: undefined } }
    } catch (error) {
      return { ...bill, unread: { ...bill.unread, vouchers: `获取抵扣券失败：${reasonOf(error)}` } }
    }
  }

  async function withHoldings(bill: Priced): Promise<Priced> {
    const [withTheirs, { vouchers, unread }] = await Promise.all([withCoupons(bill), withVouchers(bill)])
    return { ...withTheirs, vouchers, unread: { ...withTheirs.unread, vouchers: unread.vouchers } }
  }

  /**
   * The chosen card as it is now: another till may have spent its money. `undefined` if it can't pay any more. Where it
   * can't be read, it stays as it was; the backend decides.
   */
  async function presentChoice({ choice }: Priced): Promise<CardChoice | undefined> {
    if (!choice) return undefined
    const { id, cardNo, phone } = choice.card
    const found = await dataOf(getCardInfoPage(cardNo, 1)).catch(() => undefined)
    const card = found?.list.find((one) => same(one.id, id))
    if (!card) return choice
    return same(card.status, cardStates.normal) ? { ...choice, card: { ...card, phone } } : undefined
  }

  /** Applies the choices of the former bill to the same bill as just loaded. */
  async function carriedOver(former: Priced, bare: Priced): Promise<Priced> {
    const { stored, generalPlans } = bare
    const lines = linesWithChoices(bare.lines, former.lines)
    const next = withoutSpent(await withHoldings({ ...former, stored, generalPlans, lines }))
    const priced = await reprice(next, asChosen(next))
    return settleDown({ ...next, lines: priced.lines })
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

  /**
   * Starts with lines as just loaded. Earlier choices are kept, unless the backend refuses them for changed lines. If the
   * lines are the same, the backend may just be busy: then this rejects, and the old bill stays.
   */
  const start =
    (lines: BillLine[], generalPlans: DiscountPlan[]): Step =>
    async (former) => {
      const bare = { ...unpriced, stored: lines, lines, generalPlans }
      if (isOfOtherGuests(lines, former.lines)) return settleDown(bare)
      const { chosenPlans } = former
      const choice = await presentChoice(former)
      const begunAnew = () => settleDown({ ...bare, choice, chosenPlans })
      if (former.choice && !choice) return begunAnew()
      const priced = await carriedOver({ ...former, choice }, bare).catch((error: unknown) => {
        if (error instanceof Refusal && !isSameBill(lines, former)) return begunAnew()
        throw error
      })
      return withHoldings(priced)
    }

  /** The codes that were sent to their platform without a reply. */
  const unansweredCodes = new Set<string>()
  /**
   * A platform verifies a code only once, and may have done so although the request has failed. Then the stored bill
   * has the voucher.
   */
  async function verified(bill: Priced, code: string, error: unknown): Promise<Priced> {
    if (error instanceof NoAnswer) unansweredCodes.add(code)
    const lines = await read().catch(() => [])
    const isOnBill = lines.some((line) => line.dealId && same(line.couponCode, code))
    if (isOnBill) return start(lines, bill.generalPlans)(bill)
    throw unansweredCodes.has(code) ? new CodeInDoubt(error) : error
  }

  return {
    termsOf,

    start,

    /** Asks for the price of the same choices once more, and what the card holds now. */
    async priceAgain(bill: Priced): Promise<Priced> {
      const [choice, priced] = await Promise.all([presentChoice(bill), withPlan(bill, bill.plan)])
      return { ...priced, choice }
    },

    /** Loads the member's coupons and vouchers again after a failure. */
    readHoldings: (): Step => withHoldings,

    /** If the card's plan was removed because the card didn't hold enough, the cashier's own choice is final. */
    choosePlan:
      (plan: DiscountPlan): Step =>
      (bill) => {
        const next = { ...bill, chosenPlans: [plan, ...bill.chosenPlans] }
        return bill.isShort ? withPlan(next, plan) : withPlanIfCovered(next, plan)
      },

    chooseCard:
      (choice: CardChoice): Step =>
      async (bill) => {
        const former = bill.choice?.card
        if (hasSameFunds(former, choice.card)) return withHoldings({ ...bill, choice })
        const isOther = former && !same(former.id, choice.card.id)
        const bare = isOther ? await withoutCard(bill) : bill
        return withHoldings(await withRightPlan({ ...bare, choice }))
      },

    clearCard: (): Step => async (bill) => withRightPlan(await withoutCard(bill)),

    /**
     * Removes a line's discounts. Gifts and count vouchers belong to the whole bill, so if this line has any, all of
     * them are removed.
     */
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
        return withCoupons(await settleDown({ ...next, ...priced }, bill.lines), { fromTomorrow: true })
      },

    applyGroupBuy:
      (wish: GroupBuyWish): Step =>
      async (bill) => {
        const apply = async () => {
          const priced = await reprice(bill, {
            ...memberOf(bill),
            ...wish,
            handleType: handleTypes.groupBuy,
            giveItemList: [],
            allCouponList: bill.allCoupons,
          })
          return withCoupons(await settleDown({ ...bill, ...priced }), { fromTomorrow: true })
        }
        const code = wish.receiptCode
        const isNew = code && !bill.lines.some(({ couponCode }) => same(couponCode, code))
        return isNew ? apply().catch((error: unknown) => verified(bill, code, error)) : apply()
      },

    /** Applies a coupon, or removes it if it is applied already. */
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
        return withCoupons(await settleDown({ ...bill, ...priced }), { fromTomorrow: true })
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
