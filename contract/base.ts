/** The envelope of every reply; `errCode` 0 is success. */
export interface ApiReply<Data = unknown> {
  errCode: number
  errMsg: string
  data: Data
}

/** An endpoint: the parameters, the reply's `data`, and the fields that its envelope has beside `data`. */
export interface Call<Params, Data, Extra = object> {
  params: Params
  data: Data
  extra: Extra
}

/** An id or a code. Some endpoints send it as a number, others as text: compare with `same`. */
export type Id = number | string

/** A switch: a boolean, or 1 and 0 as number or text. Read it with `isOn`. */
export type Flag = boolean | number | string

/** True if two ids or codes are equal, as numbers or as text. An absent one isn't equal to anything. */
export const same = (a: unknown, b: unknown) =>
  a != null && b != null && a !== '' && b !== '' && String(a) === String(b)

export const isMobileNumber = (phone: string) => /^1[3-9]\d{9}$/.test(phone)
