/*
 * Pins the rules that turn the dispatch form into a request: which problem is told first, which
 * clock field receives the card numbers, and how a shortage is worded. The form cases start from
 * an empty wish and override just what they test, so the defaults of `emptyWish` take part in the
 * results. Texts are compared whole, punctuation included.
 */
import { describe, expect, it } from 'vitest'
import { emptyWish, problemOf, shortageOf, wishOf, type WishForm } from './wish'

/**
 * 901 is the group and 801 the item. `changes` is spread last, so it wins over the defaults.
 */
const form = (changes: Partial<WishForm>): WishForm => ({ ...emptyWish(901, 801), ...changes })
const room = { id: 7, code: '801' }

describe('a wish for technicians', () => {
  it.each<[Partial<WishForm>, string | undefined]>([
    [{}, '请选择调派至少一位技师'],
    [{ women: 2, clockType: '1' }, '请填写工号'],
    [{ cardNo: '12,15', clockType: '1' }, '请先输入正确的工号'],
    [{ cardNo: '12/15', women: 2 }, '请选择钟类型'],
    [{ either: 1 }, undefined],
    [{ cardNo: '12/15', clockType: '2' }, undefined],
  ])('%o: %s', (changes, problem) => expect(problemOf(form(changes))).toBe(problem))

  it('names technicians in the field of their kind of clock only', () => {
    const wish = wishOf(form({ cardNo: '12/15', clockType: '2', women: 2, either: 1 }), room, [])
    expect(wish).toMatchObject({
      addClock: '12/15',
      chooseClock: '',
      appointmentClock: '',
      firstClock: '',
      falseRoll: '',
      turnsClock: '2,0,1',
    })
  })

  it('books overtime only outside the rotation, where the box can be seen', () => {
    const overtime = (clockType: string) =>
      wishOf(form({ cardNo: '12', overtime: true, clockType }), room, []).isOvertime
    expect([overtime('5'), overtime('1')]).toEqual([1, 0])
  })
})

describe('a shortage', () => {
  const busy = (cardNo: string, sex: string, isPreReservation = 0) => ({ cardNo, sex, isPreReservation })
  const nobody = { woman: 0, man: 0, unlimited: 0, staffPOS: [], estimateWait: 0 }

  // In the second case the man is 1 - 1 = 0 and drops out, while 2 - 0 women remain. In the third,
  // 1 - 2 = -1 women drops out too, and a wait of 0 prints as "-".
  it.each([
    ['nobody is missing', nobody, undefined],
    [
      'a busy man is counted as missing already',
      { ...nobody, woman: 2, man: 1, staffPOS: [busy('12', '1')], estimateWait: 25 },
      '技师【12】正在上钟，当前缺轮钟技师：女2人，预计等25分钟，是否加入等待?',
    ],
    [
      'some are booked ahead; no wait is known',
      { ...nobody, woman: 1, unlimited: 1, staffPOS: [busy('03', '0', 1), busy('05', '0')] },
      '技师【03】【05】正在上钟，且【03】已被预预约，当前缺轮钟技师：不限1人，预计等-分钟，是否加入等待?',
    ],
  ])('%s', (_, check, text) => expect(shortageOf(check)).toBe(text))
})
