import { incomeTypes, type HomeTotalIncome, type StoreIncome, type StoreTotal } from '@contract'
import { detailCombine, paymentsOf, settledIn } from '../business/figures'
import { moneyOf, roundToCent, total } from '../../core/amounts'
import type { OwnerContext } from '../../endpoints'
import { businessMonth, periodOf, type Period } from '../../ledger/period'
import { storesWith } from '../../rules/owners'
import { find, type Store, type World } from '../../world'

/** A store's three incomes in a period, and the part that counts towards its target. */
function incomeIn(world: World, store: Store, period: Period) {
  const settled = settledIn(world, store, period)
  const { cashMoney, turnoverBusinessMoney, nonBusinessMoney } = detailCombine(world, store, period, settled)
  const cardBills = moneyOf(paymentsOf(settled.bills, 'card', 'recharge'))
  return {
    income: { cashMoney, turnoverBusinessMoney, nonBusinessMoney } satisfies StoreIncome,
    counted:
      store.incomeType === incomeTypes.cashFlow ? cashMoney : roundToCent(turnoverBusinessMoney + cardBills),
  }
}

/** A share in per cent with at most two decimals; null without a target. */
const shareOf = (money: number, target: number) => (target ? roundToCent((money / target) * 100) : null)

/**
 * All stores of the account with their income of this month. Each month begins and ends with the store's own business
 * day.
 */
export function monthOfStores({ world, time, owner }: OwnerContext): HomeTotalIncome {
  const months = storesWith(world, owner).map((store) => ({
    store,
    ...incomeIn(world, store, businessMonth(time.now(), store.setTime)),
  }))
  const storeTotal = months.map(({ store, income, counted }): StoreTotal => {
    const { id: companyId, name: companyName, code } = find(world.companies, store.companyId, '企业')
    const share = world.dataShares.find(({ storeId }) => storeId === store.id)
    return {
      id: store.id,
      name: store.name,
      companyId,
      companyName,
      companyCode: code,
      setTime: store.setTime,
      storeModel: String(store.storeModel),
      configPO: { statisticsType: store.settings.statisticsType! },
      incomeType: store.incomeType,
      targetMoney: store.targetMoney,
      percentage: shareOf(counted, store.targetMoney),
      dataRatioFlag: !!share && share.ratio < 100,
      isSync: store.isSync ? 1 : 0,
      ...income,
    }
  })
  // Only the income of stores with a target counts towards the targets' sum.
  const aiming = months.filter(({ store }) => store.targetMoney)
  const targetMoney = total(aiming, ({ store }) => store.targetMoney)
  return {
    storeTotal,
    total: {
      money: total(months, ({ counted }) => counted),
      targetMoney,
      percentage: shareOf(
        total(aiming, ({ counted }) => counted),
        targetMoney,
      ),
    },
    showAdmin: owner.memberships.some(({ isAdmin }) => isAdmin),
  }
}

/** The same stores with their income of one business day. */
export function dayOfStores({ world, owner }: OwnerContext, date: unknown) {
  const storeInfoVOS = storesWith(world, owner).map((store) => {
    const { id, name, setTime, companyId } = store
    const period = periodOf({ startTime: date, endTime: date }, setTime)
    const companyName = find(world.companies, companyId, '企业').name
    return { id, name, companyName, setTime, ...incomeIn(world, store, period).income }
  })
  return { storeInfoVOS, totalCashMoney: total(storeInfoVOS, ({ cashMoney }) => cashMoney) }
}
