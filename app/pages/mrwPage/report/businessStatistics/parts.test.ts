import type { BusinessDetail } from '@contract'
import { expect, it } from 'vitest'
import { billParts } from './parts'

it('a part of the bills keeps its colour in a period that lacks others', () => {
  const coloursIn = (detail: Partial<BusinessDetail>) =>
    new Map(billParts(detail as BusinessDetail).map(({ name, colour }) => [name, colour]))
  const all = coloursIn({ freeMoney: 1, discountMoney: 2, turnoverBusinessMoney: 30 })
  const few = coloursIn({ freeMoney: 0, discountMoney: 2, turnoverBusinessMoney: 30 })
  expect(few).toEqual(new Map([...all].slice(1)))
  expect(new Set(all.values()).size).toBe(3)
})
