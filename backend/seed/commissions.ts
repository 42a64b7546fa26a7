import { displayFlags } from '@contract'
import { ofStore, type PayTerms } from '../world'
import { people } from './people'
import type { SeedContext } from './context'

const ladders = {
  clockLadder: [
    { from: 5, rate: 2 },
    { from: 20, rate: 5 },
    { from: 40, rate: 8 },
    { from: 60, rate: 12 },
  ],
  cardLadder: [
    { from: 500, rate: 0.005 },
    { from: 5000, rate: 0.01 },
    { from: 20000, rate: 0.015 },
  ],
}

const ownTerms: Record<number, Partial<PayTerms>> = {
  12: { payroll: { clockCommission: '8,10,12', otherCommission: '1,2,3,5,7', basicCommission: '1,2,3' } },
  13: { withholdsMonth: true },
}

/**
 * The first store lets its staff choose what they see of their pay, the second has a template, and the third hides the
 * sum of the current month.
 */
export function seedCommissions({ world, store }: SeedContext) {
  const terms = { storeId: store.id, ...ladders, ...ownTerms[store.id] }
  world.payTerms.push(terms)
  if (terms.payroll) return
  const manager = ofStore(world.staff, store).find(({ phone }) => phone === people.all.phone)!
  const on = displayFlags.filter((flag) => flag.endsWith('Show'))
  world.payViews.push({ id: world.newId(), staffId: manager.id, on })
}
