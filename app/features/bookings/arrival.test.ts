import { expect, it } from 'vitest'
import { deskHalves, firstOpen, halfOf, ownHalves, upcoming } from './arrival'

const at = (time: string) => new Date(`${time.replace(' ', 'T')}+08:00`).getTime()

it.each([
  // now, at the desk, in a technician's own form
  ['03-05 10:00:00', '03-05 10:10', '03-05 10:10'],
  ['03-05 10:09:59', '03-05 10:10', '03-05 10:10'],
  ['03-05 17:25:00', '03-05 17:30', '03-05 17:30'],
  ['03-05 17:35:00', '03-05 17:40', '03-05 18:00'],
  ['03-05 17:45:00', '03-05 17:50', '03-05 18:00'],
  ['03-05 18:05:00', '03-05 18:10', '03-05 18:10'],
  ['03-05 22:55:00', '03-05 23:00', '03-05 23:00'],
  ['03-05 23:05:00', '03-05 23:10', '03-06 00:00'],
  ['03-05 23:50:00', '03-06 00:00', '03-06 00:00'],
  ['03-06 00:00:00', '03-06 00:10', '03-06 00:10'],
])('at %s the first open slots are %s and %s', (now, ...expected) => {
  const slots = [deskHalves, ownHalves].map((halves) => firstOpen(halves, at(`2026-${now}`)))
  expect(slots).toEqual(expected.map((slot) => `2026-${slot}:00`))
})

it('goes on into the new year', () => {
  expect(firstOpen(deskHalves, at('2026-12-31 23:55:00'))).toBe('2027-01-01 00:00:00')
})

it('keeps a time between two slots until it has passed', () => {
  const held = '2026-03-05 17:55:00'
  expect(halfOf(held, deskHalves)).toBe(0)
  expect(upcoming(held, deskHalves, at('2026-03-05 17:54:59'))).toBe(held)
  expect(upcoming(held, deskHalves, at(held))).toBe('2026-03-05 18:00:00')
})
