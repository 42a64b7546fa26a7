import { expect, it } from 'vitest'
import { isOn } from '.'

it('reads a switch in each form in which it may come', () => {
  expect([true, 1, '1', 'true'].filter((flag) => !isOn(flag))).toEqual([])
  expect([false, 0, '0', 'false', '', null, undefined, 2].filter(isOn)).toEqual([])
})
