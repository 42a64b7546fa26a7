import {
  ALL_GIFTS,
  ruleConditions,
  same,
  tierStates,
  type GiftItem,
  type ReductionRule,
  type ReductionTier,
} from '@contract'

/** Has the backend confirm one change. Resolves with the rules as they are after it. */
export type Confirm = (
  allRuleList: ReductionRule[],
  confirmItem: ReductionTier,
  confirmType: 0 | 1,
) => Promise<ReductionRule[]>

/** Whether two lists offer the same, whatever is marked in them. */
export const offerTheSame = (one: ReductionRule[], other: ReductionRule[]) =>
  offersIn(one) === offersIn(other)
const offersIn = (rules: ReductionRule[]) =>
  JSON.stringify(
    rules.map(({ id, itemList }) => [
      id,
      itemList.map((tier) => [tier.id, tier.maxNumber, tier.giveItemList.map((gift) => gift.id)]),
    ]),
  )

/** What was tapped: a tier, or a gift of it. */
export interface Tap {
  ruleId: number
  tierId: number
  giftId?: number
}

const [CHOOSE, RELEASE] = [0, 1] as const

function tierAt(rules: ReductionRule[], { ruleId, tierId }: Tap) {
  const rule = rules.find(({ id }) => id === ruleId)
  const tier = rule?.itemList.find(({ id }) => id === tierId)
  if (!rule || !tier) throw new Error('此减免规则不可选择！')
  return { rule, tier: { ...tier, exemptionType: rule.exemptionType } }
}

const withTier = (rules: ReductionRule[], { ruleId }: Tap, tier: ReductionTier) =>
  rules.map((rule) =>
    rule.id === ruleId
      ? { ...rule, itemList: rule.itemList.map((one) => (one.id === tier.id ? tier : one)) }
      : rule,
  )

const marked = (tier: ReductionTier, isActive: (gift: GiftItem) => boolean): ReductionTier => ({
  ...tier,
  giveItemList: tier.giveItemList.map((gift) => ({ ...gift, active: isActive(gift) })),
})
/** The backend takes a change for one of the gifts alone if the tier names no items as its condition. */
const giftsOnly = (tier: ReductionTier): ReductionTier => ({ ...tier, includeItemList: [] })
const canBeChosen = ({ giveType }: GiftItem) => giveType === 0

function toggleTier(rules: ReductionRule[], tap: Tap, confirm: Confirm) {
  const { rule, tier } = tierAt(rules, tap)
  if (tier.useType === tierStates.chosen) {
    const released = { ...marked(tier, () => false), useType: tierStates.free }
    return confirm(withTier(rules, tap, released), tier, RELEASE)
  }
  if (tier.useType !== tierStates.free) throw new Error('此减免规则不可选择！')
  const tapped = tier.giveItemList.find(({ id }) => id === tap.giftId)
  const takesAll = same(rule.reductionContent, ALL_GIFTS)
  if (tapped && !takesAll && !canBeChosen(tapped)) throw new Error('此减免项目不可选择！')
  const only = tapped ?? tier.giveItemList.find(canBeChosen)
  const chosen = {
    ...marked(tier, takesAll ? canBeChosen : (gift) => gift === only),
    useType: tierStates.chosen,
  }
  return confirm(withTier(rules, tap, chosen), chosen, CHOOSE)
}

async function toggleGift(rules: ReductionRule[], tap: Tap, confirm: Confirm) {
  const { rule, tier } = tierAt(rules, tap)
  const tapped = tier.giveItemList.find(({ id }) => id === tap.giftId)
  if (!tapped || !canBeChosen(tapped)) throw new Error('此减免项目不可选择！')

  const takesPlaceOfAnother =
    !tapped.active &&
    !same(rule.reductionContent, ALL_GIFTS) &&
    tier.giveItemList.some(({ active }) => active)
  if (takesPlaceOfAnother) {
    const emptied = marked(tier, () => false)
    const released = await confirm(withTier(rules, tap, emptied), giftsOnly(tier), RELEASE)
    const next = marked(tierAt(released, tap).tier, ({ id, active }) => active || id === tapped.id)
    const chosen = same(rule.exemptionType, ruleConditions.items) ? giftsOnly(next) : next
    return confirm(withTier(released, tap, chosen), chosen, CHOOSE)
  }
  const toggled = marked(tier, (gift) => (gift === tapped ? !gift.active : gift.active))
  const changed = withTier(rules, tap, toggled)
  await confirm(changed, giftsOnly(tapped.active ? tier : toggled), tapped.active ? RELEASE : CHOOSE)
  return changed
}

/** Resolves with the rules after a tap, once the backend has confirmed it. Rejects with the text for the cashier. */
export async function afterTap(rules: ReductionRule[], tap: Tap, confirm: Confirm) {
  const { useType } = tierAt(rules, tap).tier
  if (useType === tierStates.excluded) return rules
  const isOnGift = tap.giftId !== undefined && useType === tierStates.chosen
  return isOnGift ? toggleGift(rules, tap, confirm) : toggleTier(rules, tap, confirm)
}
