import { expect, it } from 'vitest'
import { lookOf, operationLooks } from './operationLooks'

it('gives every icon one meaning', () => {
  const icons = Object.values(operationLooks).flatMap((look) => (typeof look === 'string' ? [] : look[0]))
  expect(icons.filter((icon, index) => icons.indexOf(icon) !== index)).toEqual([])
})

it('shows an operation that the app doesn’t know without an icon', () => {
  expect(['房间消费', '泳池', 'constructor'].map((name) => !!lookOf(name))).toEqual([true, false, false])
})
