import { centsOf, inYuan } from '@/common/cents'

export const DELETE = '删除'
export const keys = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '.', '0', DELETE]

/** What stands on the keypad. */
export interface Entry {
  /** In yuan, as typed so far: "0", "12.", "12.5". */
  text: string
  /** The last key asked for more than may be taken. */
  cut?: boolean
}

export const entryOf = (cents: number): Entry => ({ text: String(inYuan(cents)) })

/** The entry after a key. It has no leading zero, at most two places, and is never more than `most` cents. */
export function press(entry: Entry, key: string, most: number): Entry {
  const { text } = entry
  if (most <= 0) return { text: '0', cut: true }
  if (key === DELETE) return { text: text.slice(0, -1) || '0' }
  if (/\.\d\d$/.test(text) || (key === '.' && text.includes('.'))) return entry
  const typed = text === '0' && key !== '.' ? key : text + key
  return centsOf(typed) > most ? { ...entryOf(most), cut: true } : { text: typed }
}

/** The most that one kind may take. Where the others cover the bill already, its line can only go down. */
export const roomFor = (due: number, others: number, own: number) => (due > others ? due - others : own)
