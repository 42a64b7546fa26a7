import { createHash, randomInt } from 'node:crypto'
import { MINUTE, type Time } from './time'

const VALID_FOR = 5 * MINUTE
/** Wrong tries that a code allows: with four digits it would soon be guessed. */
export const TRIES = 5
/** The shortest time between two codes, because each new one brings new tries. */
export const CODE_PAUSE = MINUTE

/** SMS codes for one purpose. `name` says what a code opens: a phone number's account, or a card. */
export class Codes {
  private readonly sent = new Map<string, { code: string; sentAt: number; tries: number }>()

  constructor(
    private readonly time: Time,
    private readonly deliver: (phone: string, code: string) => void,
    private readonly pause = CODE_PAUSE,
  ) {}

  /** Sends a new code. Returns false if the last one was sent less than `pause` ago. */
  send(name: string, phone: string) {
    const now = this.time.now()
    const last = this.sent.get(name)
    if (last && now < last.sentAt + this.pause) return false
    const code = String(randomInt(10_000)).padStart(4, '0')
    this.sent.set(name, { code, sentAt: now, tries: 0 })
    this.deliver(phone, code)
    return true
  }

  /** True if the code is right and still valid. A wrong one uses up a try. */
  fits(name: string, code: string) {
    const sent = this.sent.get(name)
    if (!sent || sent.sentAt + VALID_FOR < this.time.now() || sent.tries >= TRIES) return false
    if (sent.code !== code) sent.tries++
    return sent.code === code
  }

  spend = (name: string) => this.sent.delete(name)
}

/** The hash that is stored in place of a card's password. */
export const digestOf = (cardId: number, secret: string) =>
  createHash('sha256').update(`${cardId} ${secret}`).digest('hex')
