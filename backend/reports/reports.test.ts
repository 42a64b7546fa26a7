import { expect, it } from 'vitest'
import { floorOf } from '../floor/testFloor'
import { people } from '../seed/people'
import { reportsAgreeOn } from './testAgreement'

const periods = [
  ['a day', '2026-03-04', '2026-03-04'],
  ['a month', '2026-02-01', '2026-02-28'],
  ['three months', '2025-12-05', '2026-03-05'],
] as const

it.each([11, 12, 13])(
  'two reports of store %i never tell different amounts',
  { timeout: 120_000 },
  async (id) => {
    const floor = floorOf(id)
    for (const [, from, to] of periods) {
      const found = await reportsAgreeOn({ ...floor, owner: floor.as(people.owner.phone) }, from, to)
      expect(found.cashMoney).toBeGreaterThan(0)
    }
  },
)
