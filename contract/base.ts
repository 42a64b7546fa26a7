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
 * - `clock`: a technician's clock.
 * - `booking`: which booking a technician has next.
 * - `calls`: which of a room's calls are open.
 * - `record`: a record goes back whole, with fields that the user hasn't changed.
 */
export type Ground = 'room' | 'tags' | 'clock' | 'booking' | 'calls' | 'record'

/** An endpoint. Only `form` and `list` exist when the app runs; the type check knows the rest. */
export interface Call<Params, Data, Extra = object, Grounds = 'nothing'> {
  form: Form
  /** Where the reply has a list, which a backend may leave out when it is empty: `data` itself, or `data.list`. */
  list?: 'data' | 'data.list'
  params: Params
  data: Data
  /** The fields that the envelope has beside `data`. */
  extra: Extra
  grounds: Grounds
}

/** The type check asks for the place of a reply's list. */
type ListOf<Data> = [Data] extends [readonly unknown[]]
  ? [list: 'data']
  : 'list' extends keyof Data
    ? [list: 'data.list']
    : []

/** An endpoint that changes nothing. */
export const read = <Params, Data, Extra = object>(form: Form, ...[list]: ListOf<Data>) =>
  ({ form, list }) as Call<Params, Data, Extra>

/**
 * An endpoint that changes something, and what its requests take for granted: one ground, a list of several, or
 * 'nothing'. The app can send it only together with a look at each of them.
 */
export const write = <Grounds extends Ground | Ground[] | 'nothing', Params, Data, Extra = object>(
  form: Form,
  ...[list]: ListOf<Data>
) => ({ form, list }) as Call<Params, Data, Extra, Grounds>

/** An id or a code. Some endpoints send it as a number, others as text: compare with `same`. */
export type Id = number | string

/** A switch: a boolean, or 1 and 0 as number or text. Read it with `isOn`. */
export type Flag = boolean | number | string

/** True if two ids or codes are equal, as numbers or as text. An absent one isn't equal to anything. */
export const same = (a: unknown, b: unknown) =>
  a != null && b != null && a !== '' && b !== '' && String(a) === String(b)

export const isMobileNumber = (phone: string) => /^1[3-9]\d{9}$/.test(phone)
