import type { MemberCard } from '@contract'
import type { BindPlace } from '@/features/guests/place'

/** What the member search is opened for; it decides what a tap on a member or a card does. */
export type Purpose =
  | { kind: 'browse' }
  | { kind: 'pay' }
  | { kind: 'recharge' }
  | ({ kind: 'bind' } & BindPlace)
  | { kind: 'deposit' }
  | { kind: 'withdraw' }

/** A chosen card, and how its holder proved the right to pay with it. */
export interface CardChoice {
  card: MemberCard
  /** The text that found it, for the next search. */
  search: string
  /** 1: that text was the holder's phone number. */
  isPhone: 0 | 1
  /** "1" checked by an SMS code; "0" by password, or not at all. */
  codeType: '0' | '1'
  checkOutPassword: string
  phoneCode: string
}
