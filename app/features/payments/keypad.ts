import { centsOf, inYuan } from '@/common/cents'

export const DELETE = '删除'
export const keys = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '.', '0', DELETE]

/** The amount on the keypad. */
export interface Entry {
  /** In yuan, as typed so far: "0", "12.", "12.5". */
  text: string
  /** The last key would have exceeded the allowed amount, so the entry was cut down to it. */
  cut?: boolean
}

export const entryOf = (cents: number): Entry => ({ text: String(inYuan(cents)) })

/**
 * Returns the entry after a key press: without leading zeros, with at most two decimal places, and no more than
 * `most` cents.
 */
export function press(entry: Entry, key: string, most: number): Entry {
  const { text } = entry
  if (most <= 0) return { text: '0', cut: true }
  if (key === DELETE) return { text: text.slice(0, -1) || '0' }
  if (/\.\d\d$/.test(text) || (key === '.' && text.includes('.'))) return entry
  const typed = text === '0' && key !== '.' ? key : text + key
  return centsOf(typed) > most ? { ...entryOf(most), cut: true } : { text: typed }
}

/** The most that one kind may take. If the others already cover the bill, its amount can only be lowered. */
export const roomFor = (due: number, others: number, own: number) => (due > others ? due - others : own)
