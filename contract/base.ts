/** The envelope of every reply; `errCode` 0 is success. */
export interface ApiReply<Data = unknown> {
  errCode: number
  errMsg: string
  data: Data
}

/**
 * How a request carries its parameters: its content type, and "QUERY" if a POST has them in its address. A GET always
 * has them there.
 */
export type Form = 'FORM' | 'JSON' | 'FORM QUERY' | 'JSON QUERY'

/**
 * What a request can take for granted, because its user has seen it. By the time it is sent, a colleague may have
 * changed it:
 * - `room`: who is in a room, or for whom it is held.
 * - `tags`: which guests have these hand tags.
 * - `guests`: the guests of a room. Whoever has come into a free one is meant, too.
 * - `clock`: a technician's clock.
 * - `booking`: which booking a technician has next.
 * - `calls`: which of a room's calls are open.
 * - `cleaning`: whether a room waits to be cleaned, or is being cleaned.
 * - `record`: a record goes back whole, with fields that the user hasn't changed.
 */
export type Ground = 'room' | 'guests' | 'tags' | 'clock' | 'booking' | 'calls' | 'cleaning' | 'record'

/** An endpoint. Only `form` and `lists` exist when the app runs; the type check knows the rest. */
export interface Call<Params, Data, Extra = object, Grounds = 'nothing'> {
  form: Form
  lists?: EmptyLists[string]
  params: Params
  data: Data
  /** The fields that the envelope has beside `data`. */
  extra: Extra
  grounds: Grounds
}

/**
 * The lists that a record always has, as they look when they are empty. If the entries of a list have lists of their own,
 * it shows one of them: `{ list: [{ children: [] }] }`.
 */
export interface EmptyLists {
  [field: string]: [] | [EmptyLists] | EmptyLists
}

type ListsIn<T> = [T] extends [never]
  ? never
  : [T] extends [readonly (infer Row)[]]
    ? [ListsIn<Row>] extends [never]
      ? []
      : [ListsIn<Row>]
    : [FieldsWithLists<T, keyof T>] extends [never]
      ? never
      : { [F in FieldsWithLists<T, keyof T>]: ListsIn<T[F]> }
type FieldsWithLists<T, Fields extends keyof T> = {
  [F in Fields]-?: [T[F]] extends [object] ? ([ListsIn<T[F]>] extends [never] ? never : F) : never
}[Fields]

/** The type check asks for the lists, because a backend may leave out an empty one: the request client fills it in. */
type Lists<Data> = [ListsIn<NonNullable<Data>>] extends [never] ? [] : [lists: ListsIn<NonNullable<Data>>]

/** An endpoint that changes nothing. */
export const read = <Params, Data, Extra = object>(form: Form, ...[lists]: Lists<Data>) =>
  ({ form, lists }) as Call<Params, Data, Extra>

/**
 * An endpoint that changes something, and what its requests take for granted: one ground, a list of several, or
 * 'nothing'. The app can send it only together with a look at each of them.
 */
export const write = <Grounds extends Ground | Ground[] | 'nothing', Params, Data, Extra = object>(
  form: Form,
  ...[lists]: Lists<Data>
) => ({ form, lists }) as Call<Params, Data, Extra, Grounds>

/** An id or a code. Some endpoints send it as a number, others as text: compare with `same`. */
export type Id = number | string

/** A switch: a boolean, or 1 and 0 as number or text. Read it with `isOn`. */
export type Flag = boolean | number | string

/** True if two ids or codes are equal, as numbers or as text. An absent one isn't equal to anything. */
export const same = (a: unknown, b: unknown) =>
  a != null && b != null && a !== '' && b !== '' && String(a) === String(b)

/** Reads a switch. One that is absent or empty is off. */
export const isOn = (flag: unknown) => same(flag, true) || same(flag, 1)

export const isMobileNumber = (phone: string) => /^1[3-9]\d{9}$/.test(phone)
