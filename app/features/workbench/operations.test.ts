import { expect, it, vi } from 'vitest'
import { lookOf } from '@/components/operationLooks'

// The module reads the app's address as soon as it is loaded.
vi.stubGlobal('location', { origin: 'https://app.example' })
const { operations } = await import('./operations')

it('has an icon for every operation of the workbench', () => {
  expect(Object.keys(operations).filter((name) => !lookOf(name))).toEqual([])
})
