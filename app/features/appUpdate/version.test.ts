/*
 * Checks that parts compare as numbers, so 1.0.10 is newer than 1.0.9, and missing ones count as
 * 0.
 */
import { expect, it } from 'vitest'
import { compareVersion } from './version'

it.each([
  ['1.0.24', '1.0.25', -1],
  ['1.0.24', '1.1', -1],
  ['1.0.9', '1.0.10', -1],
  ['1.0', '1.0.1', -1],
  ['1.0.0', '1.0', 0],
  ['1.0.25', '1.0.24', 1],
  ['2', '1.9.9', 1],
])('version %s against %s', (installed, latest, older) => {
  expect(compareVersion(installed, latest)).toBe(older)
})
