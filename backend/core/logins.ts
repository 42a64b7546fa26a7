import { randomBytes, randomInt } from 'node:crypto'
import type { AdminType, Id } from '@contract'
import { MINUTE, type Time } from './time'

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

const VALID_FOR = 5 * MINUTE
/** So few digits would soon be guessed. */
const TRIES = 5
/** Every new code brings new tries. */
const PAUSE = MINUTE

/** Who is signed in, and the SMS codes on their way. */
export class Logins {
  private readonly logins = new Map<string, Login>()
  private readonly codes = new Map<string, { code: string; sentAt: number; tries: number }>()
  /** All messages sent, the newest last. */
  readonly outbox: Sms[] = []
  onSms?: (sms: Sms) => void

  constructor(private readonly time: Time) {}

  /** False while the number's last code is too young for another. */
  sendCode(phone: string) {
    const now = this.time.now()
    const last = this.codes.get(phone)
    if (last && now < last.sentAt + PAUSE) return false
    const code = String(randomInt(10_000)).padStart(4, '0')
    this.codes.set(phone, { code, sentAt: now, tries: 0 })
    this.outbox.push({ phone, code })
    this.onSms?.({ phone, code })
    return true
  }

  /** A code serves once. */
  takeCode(phone: string, code: string) {
    const sent = this.codes.get(phone)
    if (!sent || sent.sentAt + VALID_FOR < this.time.now()) return false
    if (++sent.tries > TRIES || sent.code !== code) return false
    return this.codes.delete(phone)
  }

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
