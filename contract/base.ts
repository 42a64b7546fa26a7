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

/** An endpoint. Only its first four fields exist when the app runs; the type check knows the rest. */
export interface Call<Params, Data, Extra = object, Grounds = 'nothing'> {
  form: Form
  /** Set if the endpoint changes nothing, so that it can be asked again. */
  isRead?: true
  /** What the data have even when they are empty. */
  empty?: Empty[string]
  /** Set if data that are missing are empty, see `readOrEmpty`. */
  orEmpty?: true
  params: Params
  data: Data
  /** The fields that the envelope has beside `data`. */
  extra: Extra
  grounds: Grounds
}

/**
 * A record as it looks when it is empty, with its lists and its sums. If the entries of a list have lists of their own,
 * it shows one of them: `{ list: [{ children: [] }] }`.
 */
export interface Empty {
  [field: string]: [] | [Empty] | Empty | 0
}

/** How lists, and records with lists, look when they are empty. With `Sum` as 0, sums count too. */
type EmptyOf<T, Sum = never> = [T] extends [never]
  ? never
  : [T] extends [readonly (infer Row)[]]
    ? [EmptyOf<Row>] extends [never]
      ? []
      : [EmptyOf<Row>]
    : [number, T] extends [T, number | string]
      ? Sum
      : [T] extends [object]
        ? [KnownFields<T, Sum>] extends [never]
          ? never
          : { [F in KnownFields<T, Sum>]: EmptyOf<T[F], Sum> }
        : never
/** The fields that a record has even when it is empty. */
type KnownFields<T, Sum, Fields extends keyof T = keyof T> = {
  [F in Fields]-?: [EmptyOf<T[F], Sum>] extends [never] ? never : F
}[Fields]

/**
 * The type check asks for `empty` where there is something to say, because a backend may leave out what is empty: the
 * request client fills it in.
 */
type Asked<Empty> = [Empty] extends [never] ? [] : [empty: Empty]

/** An endpoint that changes nothing. */
export const read = <Params, Data, Extra = object>(
  form: Form,
  ...[empty]: [Data] extends [{ list: unknown } | number]
    ? ['This may be missing: use readOrEmpty']
    : Asked<EmptyOf<NonNullable<Data>>>
) => ({ form, empty, isRead: true }) as Call<Params, Data, Extra>

/**
 * The same for what a young store may not have yet: sums, settings, a catalogue, a page of a list. When the backend has
 * no record, the request client gives an empty one. Its sums are 0, and the type check asks what its other fields mean
 * when they are missing. Where it says something that there is no record (no such member, no booking), `read` is right:
 * it gives null.
 */
export const readOrEmpty = <Params, Data, Extra = object>(form: Form, ...[empty]: Asked<EmptyOf<Data, 0>>) =>
  ({ form, empty: empty ?? {}, orEmpty: true, isRead: true }) as Call<Params, Data, Extra> & { orEmpty: true }

/** What `readOrEmpty` gives. */
export type OrEmpty<Data> = Data extends object ? Partial<Data> & Pick<Data, KnownFields<Data, 0>> : Data

/** The sums of a record, from how it looks when it is empty. */
export type Sums<Empty> = { -readonly [F in keyof Empty]: Empty[F] extends 0 ? number : Sums<Empty[F]> }

/**
 * An endpoint that changes something, and what its requests take for granted: one ground, a list of several, or
 * 'nothing'. The app can send it only together with a look at each of them.
 */
export const write = <Grounds extends Ground | Ground[] | 'nothing', Params, Data, Extra = object>(
  form: Form,
  ...[empty]: Asked<EmptyOf<NonNullable<Data>>>
) => ({ form, empty }) as Call<Params, Data, Extra, Grounds>

/** An id or a code. Some endpoints send it as a number, others as text: compare with `same`. */
export type Id = number | string

/** A switch: a boolean, or 1 and 0 as number or text. Read it with `isOn`. */
export type Flag = boolean | number | string

/** True if two ids or codes are equal, as numbers or as text. An absent one isn't equal to anything. */
export const same = (a: unknown, b: unknown) =>
  a != null && b != null && a !== '' && b !== '' && String(a) === String(b)

/** Reads a switch. One that is absent or empty is off. */
export const isOn = (flag: unknown) => same(flag, true) || same(flag, 1)

/** For `map`: takes only these fields of each record. */
export const pick =
  <Field extends string>(...fields: Field[]) =>
  <Row extends { [F in Field]?: unknown }>(row: Row) =>
    Object.fromEntries<unknown>(fields.map((field) => [field, row[field]])) as Pick<Row, Field & keyof Row>

export const isMobileNumber = (phone: string) => /^1[3-9]\d{9}$/.test(phone)
