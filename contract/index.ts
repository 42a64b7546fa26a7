import type { AccountApi } from './account'
import type { BusinessApi } from './business'
import type { GuestsApi } from './guests'
import type { RemindersApi } from './reminders'
import type { RoomsApi } from './rooms'
import type { TechniciansApi } from './technicians'
import type { WorkbenchApi } from './workbench'

/** The envelope of every reply; `errCode` 0 is success. */
export interface ApiReply<Data = unknown> {
  errCode: number
  errMsg: string
  data: Data
}

/** One endpoint: what is sent, what comes back as `data`. */
export interface Call<Params, Data> {
  params: Params
  data: Data
}

/** Ids and codes come as numbers or as text, by endpoint: compare them with `same`. */
export type Id = number | string

/** A switch of the backend: a truth value, or 1 and 0 as number or text. */
export type Flag = boolean | number | string

/** Every endpoint that the app calls, as "METHOD path". */
export interface Api
  extends AccountApi, BusinessApi, WorkbenchApi, RoomsApi, TechniciansApi, GuestsApi, RemindersApi {}

export type Endpoint = keyof Api
export type PathOf<Method extends string> = Endpoint extends infer E
  ? E extends `${Method} ${infer Path}`
    ? Path
    : never
  : never

/** Whether two ids or codes are the same one, whatever their form. An absent one equals nothing. */
export const same = (a: unknown, b: unknown) =>
  a != null && b != null && a !== '' && b !== '' && String(a) === String(b)

export * from './account'
export * from './business'
export * from './codes'
export * from './guests'
export * from './push'
export * from './reminders'
export * from './rooms'
export * from './technicians'
export * from './workbench'
