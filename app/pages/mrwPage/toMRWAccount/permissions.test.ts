import { expect, it } from 'vitest'
import { codesOf, grantableOf, hasAll, permissionsOf, toggle, toggleAll } from './permissions'

const ALL = '2,3,4,5,7,8,9,10,11,12,13,14,15,16,17,18'

type Step = 'all' | [group: number, ...codes: string[]]
function saved(held: string | null, admin: string, ...steps: Step[]) {
  const grantable = grantableOf(admin)
  let state = permissionsOf(held)
  for (const step of steps) {
    if (step === 'all') state = toggleAll(state, grantable)
    else for (const code of step.slice(1)) state = toggle(state, step[0], code as string, grantable)
  }
  return `${codesOf(state).join()}${hasAll(state, grantable) ? ' all' : ''}`
}

it('offers what the administrator holds, in the order of the page', () => {
  expect(grantableOf('2,7,15')).toEqual([['2'], ['7'], ['15']])
  expect(grantableOf('14,17,21,8,10')).toEqual([['17', '14'], ['10', '8'], []])
  expect(grantableOf(null)).toEqual([[], [], []])
})

it.each<[what: string, held: string | null, admin: string, steps: Step[], result: string]>([
  ['codes that the page can’t give stay', '2,21,3', ALL, [], '2,3,21'],
  ['nothing held', null, ALL, [], ''],
  [
    'a code that the administrator lacks stays while its group isn’t touched',
    '3,7',
    '2,8',
    [[1, '8']],
    '3,8',
  ],
  ['and goes with a change of its group', '3,7', '2,8', [[0, '2']], '2,7'],
  ['all of them adds to what is held', '3', '2,3', ['all'], '3,2 all'],
  ['and takes all away but what it can’t give', '3,2,24', '2,3', ['all'], '24'],
  ['other codes than the administrator’s don’t count as all', '3,7', '2,8', [], '3,7'],
  ['the last tick of what can be given', '2,15', '2,3,15,21', [[0, '3']], '2,3,15 all'],
  ['all can be given although a member has it already', '2,3', '2,3,15', ['all'], '2,3,15 all'],
])('%s', (_what, held, admin, steps, result) => expect(saved(held, admin, ...steps)).toBe(result))
