import { boardOperations } from '@contract'
import { expect, it } from 'vitest'
import { lookOf, operationLooks } from './operationLooks'

it('gives every icon and every name one meaning', () => {
  const twice = (all: unknown[]) => all.filter((one, index) => all.indexOf(one) !== index)
  expect(twice(operationLooks.map(([icon]) => icon))).toEqual([])
  expect(twice(operationLooks.flatMap(([_icon, _tone, ...names]) => names))).toEqual([])
})

it('knows every operation of the boards', () => {
  expect(Object.values(boardOperations).filter((name) => !lookOf(name))).toEqual([])
})
