import { refuse } from './refusal'

/*
 * Parameters come from a phone: any of them may be missing or of another type. These functions turn them into what
 * rules expect.
 */

export const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/** Returns a whole number, or NaN for anything else. Every rule refuses NaN. */
export function wholeOf(value: unknown) {
  const number = textOf(value).trim() ? Number(value) : NaN
  return Number.isSafeInteger(number) ? number : NaN
}

/**
 * Returns the items of a list without duplicates. A JSON body sends an array, a query or a form one text with
 * separators.
 */
export const listOf = (value: unknown, separator = ','): string[] => [
  ...new Set(
    (Array.isArray(value) ? value : textOf(value).split(separator))
      .map((one) => textOf(one).trim())
      .filter(Boolean),
  ),
]

/** Parses JSON text that must be an object or an array. */
export function parseJson(text: string): object {
  try {
    // Leave out a field like "toString": it would hide the method that every object has.
    const parsed: unknown = JSON.parse(text, (name, value) => (name in Object.prototype ? undefined : value))
    if (parsed && typeof parsed === 'object') return parsed
  } catch {
    // refused below
  }
  return refuse('参数有误')
}

/** True if any text contains the search; an empty search matches all. */
export const matchesSearch = (search: unknown, ...texts: string[]) =>
  texts.some((text) => text.includes(textOf(search)))

/** Returns the objects of a list that a phone has sent, and leaves out everything else in it. */
export const recordsOf = <T extends object>(list: T[] | undefined): T[] =>
  (Array.isArray(list) ? list : []).filter((one) => one && typeof one === 'object')

/** One page of a list; `offset` counts pages from 1. */
export function pageOf<T>(all: T[], { offset = 1, size = 10 }: { offset?: unknown; size?: unknown }) {
  const [page, length] = [wholeOf(offset), wholeOf(size)]
  if (!(page > 0 && length > 0)) refuse('分页参数有误')
  return { list: all.slice((page - 1) * length, page * length), total: all.length }
}

/** The same without `total`, for replies that don't say how long the list is. */
export const listPageOf = <T>(...args: Parameters<typeof pageOf<T>>) => ({ list: pageOf<T>(...args).list })

/** Parameters before they are checked: each may be missing or of any type. */
export type Received<Params> = { [K in keyof Params]?: unknown }
