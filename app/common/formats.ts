import { clockKinds, type Id } from '@contract'
import dayjs, { type ConfigType } from 'dayjs'

/** "2026-03-05" */
export const formatDate = (time: ConfigType) => dayjs(time).format('YYYY-MM-DD')

/** "2026-03-05 09:07:01", as the backend writes a moment. */
export const formatDateTime = (time: ConfigType) => dayjs(time).format('YYYY-MM-DD HH:mm:ss')

/** The date of a date-time text. */
export const getTime = (text?: string | null) => (text ?? '').slice(0, 10)

/** The parts of a text joined by commas. */
export const toArray = (text?: string | null) => (text ? text.split(',') : [])

/** Whether one part of a text joined by commas is exactly this text. */
export const getMax = (text: string | null | undefined, part: unknown) =>
  toArray(text).includes(part as string)

/** Whether a text of codes holds a code; the codes come joined or not. */
export const hasCode = (codes: unknown, code: string) => String(codes ?? '').includes(code)

/** A switch of the backend, which comes as a truth value, a number or a text. */
export const isOn = (flag: unknown) => flag === true || String(flag) === '1' || flag === 'true'

/** A staff member as pick lists and boards show them: job number, blank, name. */
export const staffLabel = (staff: { cardNo: string; name: string }) => `${staff.cardNo} ${staff.name}`

/** A kind of clock by its name; a kind that isn't known passes for the rotation. */
export const clockName = (kind: Id) => clockKinds[kind]?.name ?? '轮钟'

/** "137****0001" */
export const maskPhone = (phone?: string | null) =>
  phone ? `${phone.slice(0, 3)}****${phone.slice(7, 11)}` : ''

/** For the `input` of a field that takes digits only: all else is taken out of it, and what is left is answered. */
export function digitsOf({ target }: Event) {
  const field = target as HTMLInputElement
  field.value = field.value.replace(/\D/g, '')
  return field.value
}

/** Where a picture lies. The backend names most of them without a scheme. */
export const pictureAddress = (path: string) => (/^(https?:\/)?\//.test(path) ? path : `https://${path}`)
