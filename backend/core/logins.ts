import { randomBytes } from 'node:crypto'
import type { AdminType, Id } from '@contract'
import { Codes, CODE_PAUSE } from './codes'
import type { Time } from './time'

export interface Login {
  token: string
  adminType: AdminType
  /** The staff record or the owner account. */
  id: Id
}

interface Sms {
  phone: string
  code: string
}

/** Who is signed in, and the SMS codes on their way. */
export class Logins {
  private readonly logins = new Map<string, Login>()
  /** Sign-in codes by phone number. */
  private readonly codes: Codes
  /** Codes by card: they confirm a payment with the card, and nobody can sign in with them. */
  readonly cardCodes: Codes
  /** All messages sent, the newest last. */
  readonly outbox: Sms[] = []
  onSms?: (sms: Sms) => void

  constructor(time: Time) {
    const deliver = (phone: string, code: string) => {
      this.outbox.push({ phone, code })
      this.onSms?.({ phone, code })
    }
    this.codes = new Codes(time, deliver)
    // The phone lets its user ask for another code after 59 seconds of its own clock, so this pause is a
    // little shorter.
    this.cardCodes = new Codes(time, deliver, CODE_PAUSE - 5000)
  }

  /** Sends a sign-in code. Returns false if the last one is too recent. */
  sendCode = (phone: string) => this.codes.send(phone, phone)

  /** Checks a sign-in code. The right one works only once. */
  takeCode = (phone: string, code: string) => this.codes.fits(phone, code) && this.codes.spend(phone)

  start(adminType: AdminType, id: Id): Login {
    const login = { token: randomBytes(24).toString('hex'), adminType, id }
    this.logins.set(login.token, login)
    return login
  }

  find = (token: string) => this.logins.get(token)
  end = (token: string) => this.logins.delete(token)
  holds = (adminType: AdminType, id: Id) =>
    [...this.logins.values()].some(
      (login) => login.adminType === adminType && String(login.id) === String(id),
    )
}
