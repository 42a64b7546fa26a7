import { expect, it } from 'vitest'
import { typedNumber, type NumberRules } from './typedNumber'

const amount = { places: 2 }
const count = { places: 0 }

it.each<[string, NumberRules, string | undefined]>([
  ['465。5', amount, '465.5'],
  ['４６５．５', amount, '465.5'],
  ['1,200.05', amount, '1200.05'],
  ['.5', amount, '0.5'],
  ['007', amount, '7'],
  ['', amount, ''],
  ['12.345', amount, undefined],
  ['1e30', amount, undefined],
  ['-5', amount, undefined],
  ['-5', { places: 2, mayBeNegative: true }, '-5'],
  // The point stays, so that the next digit isn't taken for part of the count.
  ['1.5', count, '1.'],
  ['123456789', count, undefined],
])('"%s" under %o reads "%s"', (entered, rules, text) => expect(typedNumber(entered, rules)).toBe(text))
