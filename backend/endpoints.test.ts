/*
 * Checks how `envelopeOf` wraps plain and enveloped answers, and lets the compiler check `Answer`.
 */
import { expect, it } from 'vitest'
import { envelopeOf, withEnvelope, type Answer } from './endpoints'

it('wraps what a handler returns, with what it adds to the envelope', () => {
  const said: Answer<null, object> = withEnvelope(null, { errMsg: '打扫完成' })
  const beside: Answer<number[], { data2: number }> = withEnvelope([1], { data2: 2 })
  // @ts-expect-error What the contract puts beside `data` can't be left out.
  const bare: Answer<number[], { data2: number }> = [1]
  // `undefined` stands for a handler that returns nothing: its `data` becomes null. An `errMsg`
  // from `withEnvelope` replaces the empty default.
  expect([undefined, bare, said, beside].map(envelopeOf)).toEqual([
    { errCode: 0, errMsg: '', data: null },
    { errCode: 0, errMsg: '', data: [1] },
    { errCode: 0, errMsg: '打扫完成', data: null },
    { errCode: 0, errMsg: '', data: [1], data2: 2 },
  ])
})
