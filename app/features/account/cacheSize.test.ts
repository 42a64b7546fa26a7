/*
 * Checks the unit chosen at its thresholds, and that fractions of a byte are dropped.
 */
import { expect, it } from 'vitest'
import { formatSize } from './cacheSize'

it.each([
  [0, '0B'],
  [1023.9, '1023B'],
  [1024, '1.00KB'],
  [1_048_575, '1024.00KB'],
  [1_572_864, '1.50MB'],
  [2 ** 30, '1.00GB'],
])('%d bytes read %s', (size, text) => expect(formatSize(size)).toBe(text))
