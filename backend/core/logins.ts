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
  /** By phone number. */
  private readonly codes: Codes
  /** By card: these let it pay, and sign nobody in. */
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
    // The phone offers another one after 59 seconds by its own clock.
    this.cardCodes = new Codes(time, deliver, CODE_PAUSE - 5000)
  }

  /** False while the number's last code is too young for another. */
  sendCode = (phone: string) => this.codes.send(phone, phone)

  /** A code serves once. */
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
