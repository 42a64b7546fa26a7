import { same, todoTypes, type Id } from '@contract'

/** A request without a bill: its heading, and the word with which its labels begin. */
export const wordsFor = (type?: Id) =>
  same(type, todoTypes.reward) ? { heading: '员工奖惩', word: '奖惩' } : { heading: '门店收支', word: '收支' }

/** The addresses in a text that has a ";" after each of them, or only between them. */
export const picturesIn = (text?: string | null) => (text ?? '').split(';').filter(Boolean)
