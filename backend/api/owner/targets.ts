import { incomeTypes, same } from '@contract'
import { roundToCent } from '../../core/amounts'
import { recordsOf, textOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import type { OwnerContext, ParamsOf } from '../../endpoints'
import { storeForOwner } from '../../rules/owners'
import type { Store } from '../../world'

/** No store earns more in a month. A larger amount was probably typed without its decimal point. */
const HIGHEST_TARGET = 1_000_000_000

function amountFrom(sent: unknown, { name }: Store) {
  const text = textOf(sent).trim()
  if (!text) return 0
  const amount = /^\d+(\.\d*)?$|^\.\d+$/.test(text) ? Number(text) : NaN
  return amount <= HIGHEST_TARGET ? roundToCent(amount) : refuse(`${name}的目标金额有误`)
}

/** Sets the targets of several stores of one company, or none of them. */
export function setTargets(
  { world, owner }: OwnerContext,
  { companyId, incomeType, storeList }: ParamsOf<'POST /api/homeAppletStoreManage/setTargetMoneyBatch'>,
) {
  const type = Object.values(incomeTypes).find((one) => same(one, incomeType)) ?? refuse('请选择统计类型')
  const rows = recordsOf(storeList as { storeId?: unknown; targetMoney?: unknown }[] | undefined)
  if (!rows.length) refuse('请选择门店')
  const targets = rows.map(({ storeId, targetMoney }) => {
    const store = storeForOwner(world, owner, textOf(storeId))
    if (!same(store.companyId, companyId)) refuse(`${store.name}不属于该企业`)
    return { store, targetMoney: amountFrom(targetMoney, store) }
  })
  for (const { store, targetMoney } of targets) Object.assign(store, { targetMoney, incomeType: type })
}
