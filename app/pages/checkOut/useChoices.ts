import { isOn, type BillLine } from '@contract'
import { computed } from 'vue'
import { longToast } from '@/common/feedback'
import { reasonOf } from '@/common/request'
import { isDue } from '@/features/bills/lines'
import { groupBuyVouchers } from '@/features/checkout/groupBuy'
import type { Payers } from '@/features/checkout/priced'
import type { Checkout } from '@/features/checkout/useCheckout'
import { chooseCard } from '@/features/members'
import { loadBoundMembers } from '@/features/members/bindings'
import { chooseFrom, ifStillHere, openPage, showModal } from '@/frame'
import { useSession } from '@/store/session'

/** What the taps on the till's page do, apart from those on its payments. */
export function useChoices(checkout: Checkout, { handCodes, roomIds }: Payers) {
  const session = useSession()
  const { bill, steps, change, payments } = checkout

  const plans = computed(() => (bill.value.choice ? bill.value.cardPlans : bill.value.generalPlans))

  async function choosePlan() {
    const offered = plans.value
    const names = offered.map(({ name }) => name)
    const applied = offered.findIndex(({ id }) => String(id) === String(bill.value.plan?.id))
    const place = await chooseFrom(names, '折扣方案', applied)
    if (place === undefined) return
    const plan = offered[place]!
    await change(async (before) => {
      // Another card may have been chosen meanwhile, with other plans.
      if (!plans.value.some(({ id }) => id === plan.id)) throw new Error('会员卡已更换，请重新选择折扣方案')
      const priced = await steps.choosePlan(plan)(before)
      if (priced.choice)
        payments.lines.value = payments.lines.value.filter(({ name }) => payments.isSetToNothing(name))
      return priced
    })
  }

  async function pickCard() {
    const at = handCodes?.length ? { handCodeList: handCodes } : { roomIdList: roomIds }
    const reading = loadBoundMembers(at).catch((error: unknown) => {
      longToast(`获取绑定会员失败：${reasonOf(error)}`)
      return []
    })
    const members = await ifStillHere(reading)
    if (!members) return
    const choice = await chooseCard({ search: bill.value.choice?.search, members })
    if (choice) await change(steps.chooseCard(choice))
  }

  async function clearCard() {
    if (await showModal({ title: '提示', content: '是否清除选择的会员卡？' })) await change(steps.clearCard())
  }

  async function clearLine(line: BillLine) {
    if (!isDue(line)) return longToast('此消费已结或已退，不能清除！')
    const hasMore = line.freeMoney || line.couponNumber || line.quanNumber || line.ruleGiveNumber
    if (line.dealId && !hasMore) return longToast('在线核销的团购不允许清除！')
    await change(steps.clearLine(line.id))
  }

  async function toGroupBuy(line: BillLine) {
    if (!isDue(line)) return longToast('此消费已结或已退，不能选择团购！')
    if (line.number - line.couponNumber - line.quanNumber === 0)
      return longToast('可用数量为0，不能再使用团购啦~')
    if (isOn(line.isGive)) return longToast('此消费已免单，不能选择团购，请先取消免单！')
    try {
      const vouchers = await ifStillHere(groupBuyVouchers(line.itemId, ''))
      if (vouchers?.length) await openPage('pages/groupbuy/index', { checkout, line })
      else if (vouchers) longToast('该项目没有团购')
    } catch (error) {
      longToast(reasonOf(error))
    }
  }

  /** The rows that lead to a picker, each with the number of its offers. If the list has `failed`, a tap reloads it. */
  const pickers = computed(() => {
    const { rules, choice, coupons, vouchers, unread } = bill.value
    const tiers = rules.flatMap(({ itemList }) => itemList).length
    const all = [
      { name: '减免方案', route: 'pages/derate/index', offers: tiers, shown: tiers > 0, failed: false },
      {
        name: '优惠券',
        route: 'pages/coupon/index',
        offers: coupons.length,
        shown: !!choice,
        failed: !!unread.coupons,
      },
      {
        name: '可用抵扣券',
        route: 'pages/count/index',
        offers: vouchers.length,
        shown: !!choice,
        failed: !!unread.vouchers,
      },
    ] as const
    return all
      .filter(({ shown }) => shown)
      .map(({ name, route, offers, failed }) => ({
        name,
        offers,
        failed,
        open: () => (failed ? change(steps.readHoldings()) : openPage(route, { checkout })),
      }))
  })

  return {
    canChangePlan: computed(() => session.canChangeDiscount && plans.value.length > 0),
    choosePlan,
    pickCard,
    clearCard,
    clearLine,
    toGroupBuy,
    pickers,
  }
}
