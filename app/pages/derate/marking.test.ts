import type { ReductionRule, ReductionTier } from '@contract'
import { expect, it } from 'vitest'
import { afterTap } from './marking'

/** One tier with the gifts 1 to 3; the first can't be chosen. */
function ruleOf(reductionContent: string, useType: number, active: number[]) {
  const giveItemList = [1, 2, 3].map((id) => ({
    id,
    giveType: id === 1 ? 1 : 0,
    active: active.includes(id),
  }))
  const itemList = [{ id: 1, useType, includeItemList: [], giveItemList }]
  return { id: 1, exemptionType: '3', reductionContent, itemList } as unknown as ReductionRule
}
const marks = ({ giveItemList }: ReductionTier) =>
  giveItemList.flatMap(({ id, active }) => (active ? id : [])).join('')
const [ALL, ONE] = ['1', '2']

it.each<[string, ReductionRule, number | undefined, string[], string]>([
  ['a tier takes its first gift that can be chosen', ruleOf(ONE, 0, []), undefined, ['+2'], '2'],
  ['or the one that was tapped', ruleOf(ONE, 0, []), 3, ['+3'], '3'],
  ['or all of them', ruleOf(ALL, 0, []), 3, ['+23'], '23'],
  ['a chosen tier is released as it was', ruleOf(ALL, 1, [2, 3]), undefined, ['-23'], ''],
  ['one gift is released', ruleOf(ALL, 1, [2, 3]), 2, ['-23'], '3'],
  ['one gift is added', ruleOf(ALL, 1, [2]), 3, ['+23'], '23'],
  ['one gift takes the place of another', ruleOf(ONE, 1, [2]), 3, ['-2', '+3'], '3'],
  ['an excluded tier ignores it', ruleOf(ONE, 2, []), 2, [], ''],
])('%s', async (_, rule, giftId, confirmations, after) => {
  const sent: string[] = []
  const [changed] = await afterTap([rule], { ruleId: 1, tierId: 1, giftId }, async (rules, tier, type) => {
    sent.push((type ? '-' : '+') + marks(tier))
    return rules
  })
  expect([sent, marks(changed!.itemList[0]!)]).toEqual([confirmations, after])
})

it('a gift that can’t be chosen is never sent', async () => {
  for (const useType of [0, 1]) {
    const tapped = afterTap(
      [ruleOf(ONE, useType, [])],
      { ruleId: 1, tierId: 1, giftId: 1 },
      async (rules) => rules,
    )
    await expect(tapped).rejects.toThrow('此减免项目不可选择！')
  }
})
