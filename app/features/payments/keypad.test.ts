import { expect, it } from 'vitest'
import { DELETE, entryOf, press } from './keypad'

it.each([
  ['1000', 0, 10000, '100', true],
  ['007', 0, 10000, '7', false],
  ['.555', 0, 10000, '0.55', false],
  ['1..5', 0, 10000, '1.5', false],
  ['<', 1250, 10000, '12.', false],
  ['<<<', 3000, 10000, '0', false],
  ['7<', 0, 660, '6.', false],
  ['66.7', 0, 6660, '66.6', true],
  ['5', 0, 0, '0', true],
])('"%s" typed on %d cents, of at most %d', (typed, start, most, text, cut) => {
  const entry = [...typed].reduce(
    (before, key) => press(before, key === '<' ? DELETE : key, most),
    entryOf(start),
  )
  expect({ cut: false, ...entry }).toEqual({ text, cut })
})
