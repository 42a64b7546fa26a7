import {
  ALL_GIFTS,
  ruleConditions,
  ruleScopes,
  same,
  tierStates,
  type GiftItem,
  type ReductionRule,
  type ReductionTier,
} from '@contract'
import { recordsOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import type { StaffContext } from '../../endpoints'
import { termsOf } from '../../ledger/lines'
import { find, findIn, ofStore, type Gift, type GiftRule, type Tier, type World } from '../../world'
import { hasTags } from '../../world/derive'
import { selling, spread } from './choices'
import { cents, freeUnits, soldIdOf, type Choice } from './price'

/**
 * A tier of a gift rule whose condition the bill meets, how many times it does, and which of its gifts are on the bill.
 */
interface Earned {
  tier: Tier
  times: number
  gifts: Gift[]
}

/** Units that guests pay for here. Those paid by vouchers don't count for a gift rule. */
const paidUnits = ({ line, groupBuy, counted }: Choice) => line.number - (groupBuy?.number ?? 0) - counted

function timesMet(world: World, rule: GiftRule, { itemIds = [], money }: Tier, choices: Choice[]) {
  if (!money) return Number(itemIds.every((id) => selling(choices, id).some(paidUnits)))
  const spent = choices
    .filter(({ line }) => line.itemId && !termsOf(world, line).isMinor)
    .reduce((sum, choice) => sum + cents(choice.line.price) * paidUnits(choice), 0)
  const times = Math.floor(spent / cents(money))
  return rule.condition === ruleConditions.everyAmount ? times : Math.min(times, 1)
}

const payersOf = (choices: Choice[]) => new Set(choices.map(({ line }) => line.handId ?? line.roomId))

function earnedBy({ world, store }: StaffContext, choices: Choice[]) {
  const isOnBill = ({ soldId }: Gift) =>
    selling(choices, soldId).some((choice) => freeUnits(choice) + choice.given > 0)
  return ofStore(world.giftRules, store)
    .filter((rule) => !rule.single || payersOf(choices).size === 1)
    .map((rule) => ({
      rule,
      tiers: rule.tiers
        .map((tier) => ({
          tier,
          times: timesMet(world, rule, tier, choices),
          gifts: tier.gifts.filter(isOnBill),
        }))
        .filter(({ times, gifts }) => times && gifts.length),
    }))
    .filter(({ tiers }) => tiers.length)
}

/**
 * Those of the wanted gifts that a rule gives together: gifts of one tier only, and one or all of them, as the rule
 * says.
 */
function granted(
  { allGifts }: GiftRule,
  tiers: Earned[],
  isWanted: (gift: Gift) => boolean,
): Earned | undefined {
  const chosen = tiers.findLast(({ gifts }) => gifts.some(isWanted))
  return chosen && { ...chosen, gifts: chosen.gifts.filter(isWanted).slice(0, allGifts ? undefined : 1) }
}

/** Returns a check whether a gift is in the list that a phone has sent. */
export const among = (giveItemList: unknown) => (gift: Gift) =>
  recordsOf(giveItemList as GiftItem[]).some(({ id }) => same(id, gift.id))

/** Sets the wanted gifts on their lines. Those that the bill no longer earns are left out. */
export function giveGifts(context: StaffContext, choices: Choice[], isWanted: (gift: Gift) => boolean) {
  for (const choice of choices) choice.given = 0
  for (const { rule, tiers } of earnedBy(context, choices)) {
    const { gifts = [], times = 0 } = granted(rule, tiers, isWanted) ?? {}
    for (const { soldId, number } of gifts)
      spread(selling(choices, soldId), number * times, (choice, units) => (choice.given += units))
  }
}

/**
 * Checks the gifts of a checkout. It sends only the number of free units, so look for any permitted choice of tiers
 * that covers them.
 */
export function checkGifts(context: StaffContext, choices: Choice[]) {
  let ways: Gift[][] = [[]]
  for (const { rule, tiers } of earnedBy(context, choices)) {
    const options = tiers.flatMap(({ gifts, times }) => {
      const all = gifts.map((gift) => ({ ...gift, number: gift.number * times }))
      return rule.allGifts ? [all] : all.map((gift) => [gift])
    })
    ways = ways.flatMap((way) => options.map((option) => [...way, ...option]))
  }
  const covers = (way: Gift[], soldId: number) =>
    way.reduce((sum, gift) => sum + (gift.soldId === soldId ? gift.number : 0), 0) >=
    selling(choices, soldId).reduce((sum, { given }) => sum + given, 0)
  if (!ways.some((way) => choices.every((choice) => covers(way, soldIdOf(choice)))))
    refuse('减免不符合规则，请重新选择')
}

const namesOf = (world: World, { itemIds = [] }: Tier) =>
  itemIds.map((id) => ({ itemName: find(world.items, id, '项目').name }))

/** Only one tier of a rule can be chosen. */
const stateOf = (tierId: unknown, chosenId: unknown) => {
  if (chosenId === undefined) return tierStates.free
  return tierId === chosenId ? tierStates.chosen : tierStates.excluded
}

function tierShape(world: World, { tier, times, gifts }: Earned, chosen?: Earned): ReductionTier {
  return {
    id: tier.id,
    useType: stateOf(tier.id, chosen?.tier.id),
    active: true,
    useMoney: tier.money ?? 0,
    useNumber: times,
    maxNumber: times,
    includeItemList: namesOf(world, tier),
    giveItemList: tier.gifts.map((gift) => {
      const item = world.items.find(({ id }) => id === gift.soldId)
      const { name, price, picture } = item ?? find(world.goods, gift.soldId, '商品')
      return {
        id: gift.id,
        itemName: name,
        mainPicture: picture ?? null,
        itemType: item ? 1 : 2,
        price,
        round: item?.minutes ?? null,
        number: gift.number,
        giveType: gifts.includes(gift) ? 0 : 1,
        active: !!chosen?.gifts.includes(gift),
      }
    }),
  }
}

/** The rules that give something on this bill, with the wanted gifts marked. */
export function ruleList(context: StaffContext, choices: Choice[], isWanted: (gift: Gift) => boolean) {
  const { world, store } = context
  const [payerId] = payersOf(choices)
  const codeIn = (list: { id: number; code: string }[]) => list.find(({ id }) => id === payerId)?.code
  const single = hasTags(store)
    ? { exemptionRules: [ruleScopes.tag], handCode: codeIn(world.handTags) }
    : { exemptionRules: [ruleScopes.room], roomCode: codeIn(world.rooms) }
  return earnedBy(context, choices).map(({ rule, tiers }): ReductionRule => ({
    id: rule.id,
    rulesName: rule.name,
    ...(rule.single ? single : { exemptionRules: [ruleScopes.anywhere] }),
    exemptionType: rule.condition,
    reductionContent: rule.allGifts ? ALL_GIFTS : '2',
    itemList: tiers.map((earned) => tierShape(world, earned, granted(rule, tiers, isWanted))),
  }))
}

/** The rules after a change on the phone, with other tiers excluded or free again. Pricing checks them once more. */
export function confirmed({ world, store }: StaffContext, allRuleList: unknown): ReductionRule[] {
  return recordsOf(allRuleList as ReductionRule[]).map((sent) => {
    const rule = findIn(world.giftRules, store, sent.id, '减免规则')
    const tiers = recordsOf(sent.itemList)
    const chosen = tiers.filter(({ useType }) => useType === tierStates.chosen)
    if (chosen.length > 1) refuse('与已选方案互斥，不可叠加使用')
    const itemList = tiers.map((tier) => ({
      ...tier,
      useType: stateOf(tier.id, chosen[0]?.id),
      includeItemList: namesOf(world, find(rule.tiers, tier.id, '减免规则')),
    }))
    return { ...sent, itemList }
  })
}
