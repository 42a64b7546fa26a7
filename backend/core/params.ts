import { refuse } from './refusal'

/* A phone may send anything under any name, or nothing. Here it takes the form that a rule expects. */

export const textOf = (value: unknown) =>
  typeof value === 'string' || typeof value === 'number' ? String(value) : ''

/** A whole number, else NaN, which no rule accepts. */
export function wholeOf(value: unknown) {
  const number = textOf(value).trim() ? Number(value) : NaN
  return Number.isSafeInteger(number) ? number : NaN
}

/** The parts of a list, each once. It comes as such in a JSON body, in a query or a form as one text. */
export const listOf = (value: unknown, separator = ','): string[] => [
  ...new Set(
    (Array.isArray(value) ? value : textOf(value).split(separator))
      .map((one) => textOf(one).trim())
      .filter(Boolean),
  ),
]

/** A record or a list that comes as JSON text. */
export function parseJson(text: string): object {
  try {
    // A field with the name of a method that every record has would stand in its place.
    const parsed: unknown = JSON.parse(text, (name, value) => (name in Object.prototype ? undefined : value))
    if (parsed && typeof parsed === 'object') return parsed
  } catch {
    // refused below
  }
  return refuse('参数有误')
}

/** Whether one of the texts holds what is searched for; nothing is in all of them. */
export const matchesSearch = (search: unknown, ...texts: string[]) =>
  texts.some((text) => text.includes(textOf(search)))

/** The records of a list; what else stands in it counts for nothing. */
export const recordsOf = <T extends object>(list: T[] | undefined): T[] =>
  (Array.isArray(list) ? list : []).filter((one) => one && typeof one === 'object')

/** One page of a list; `offset` counts pages from 1. */
export function pageOf<T>(all: T[], { offset = 1, size = 10 }: { offset?: unknown; size?: unknown }) {
  const [page, length] = [wholeOf(offset), wholeOf(size)]
  if (!(page > 0 && length > 0)) refuse('分页参数有误')
  return { list: all.slice((page - 1) * length, page * length), total: all.length }
}

/** For the lists whose length nobody is told. */
export const listPageOf = <T>(...args: Parameters<typeof pageOf<T>>) => ({ list: pageOf<T>(...args).list })

/** Parameters as they arrive: what they hold is up to the phone. */
export type Received<Params> = { [K in keyof Params]?: unknown }
