/** The envelope of every reply; `errCode` 0 is success. */
export interface ApiReply<Data = unknown> {
  errCode: number
  errMsg: string
  data: Data
}

/** One endpoint: what is sent, what comes back as `data`, and what stands beside `data` in the envelope. */
export interface Call<Params, Data, Extra = object> {
  params: Params
  data: Data
  extra: Extra
}

/** Ids and codes come as numbers or as text, by endpoint: compare them with `same`. */
export type Id = number | string

/** A switch of the backend: a truth value, or 1 and 0 as number or text. */
export type Flag = boolean | number | string

/** Whether two ids or codes are the same one, whatever their form. An absent one equals nothing. */
export const same = (a: unknown, b: unknown) =>
  a != null && b != null && a !== '' && b !== '' && String(a) === String(b)

export const isMobileNumber = (phone: string) => /^1[3-9]\d{9}$/.test(phone)
