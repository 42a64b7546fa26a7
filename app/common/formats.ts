import { clockKinds, type Id } from '@contract'
import dayjs, { type ConfigType } from 'dayjs'

/** "2026-03-05" */
export const formatDate = (time: ConfigType) => dayjs(time).format('YYYY-MM-DD')

/** "2026-03-05 09:07:01", as the backend writes a moment. */
export const formatDateTime = (time: ConfigType) => dayjs(time).format('YYYY-MM-DD HH:mm:ss')

/** The date part of a date-time text. */
export const getTime = (text?: string | null) => (text ?? '').slice(0, 10)

/** Splits a text at its commas. */
export const toArray = (text?: string | null) => (text ? text.split(',') : [])

/** True if one of the comma-separated parts is exactly this one. */
export const getMax = (text: string | null | undefined, part: unknown) =>
  toArray(text).includes(part as string)

/** True if the text contains this one-character code, with or without commas between the codes. */
export const hasCode = (codes: unknown, code: string) => String(codes ?? '').includes(code)

/** Job number, blank, name: how pick lists and boards show staff. */
export const staffLabel = (staff: { cardNo: string; name: string }) => `${staff.cardNo} ${staff.name}`

/** The name of a kind of clock; an unknown kind counts as rotation. */
export const clockName = (kind: Id) => clockKinds[kind]?.name ?? '轮钟'

/** Hides the middle of a phone number, as in "137****0001". */
export function maskPhone(phone?: Id | null) {
  const digits = String(phone ?? '')
  return digits && `${digits.slice(0, 3)}****${digits.slice(7, 11)}`
}

/**
 * For the `input` event of a field that takes so many digits and nothing else: returns what it holds then. A `maxlength`
 * would count the blanks of a pasted text, and cut off its end.
 */
export function digitsOf({ target }: Event, length: number) {
  const field = target as HTMLInputElement
  return (field.value = field.value.replace(/\D/g, '').slice(0, length))
}

/** The same for a mobile number, also for one that is pasted with its country code and blanks: "+86 138 0013 8000". */
export function phoneOf(event: Event) {
  const field = event.target as HTMLInputElement
  field.value = field.value.trim().replace(/^(\+|00)86/, '')
  return digitsOf(event, 11)
}

/** A picture's full address. The backend leaves out the scheme of most of them. */
export const pictureAddress = (path: string) => (/^(https?:\/)?\//.test(path) ? path : `https://${path}`)
