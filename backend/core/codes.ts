import { createHash, randomInt } from 'node:crypto'
import { MINUTE, type Time } from './time'

const VALID_FOR = 5 * MINUTE
/** So few digits would soon be guessed. */
export const TRIES = 5
/** Every new code brings new tries. */
export const CODE_PAUSE = MINUTE

/** The SMS codes for one purpose, each under the name of what it opens. */
export class Codes {
  private readonly sent = new Map<string, { code: string; sentAt: number; tries: number }>()

  constructor(
    private readonly time: Time,
    private readonly deliver: (phone: string, code: string) => void,
    private readonly pause = CODE_PAUSE,
  ) {}

  /** False while the last code is too young for another. */
  send(name: string, phone: string) {
    const now = this.time.now()
    const last = this.sent.get(name)
    if (last && now < last.sentAt + this.pause) return false
    const code = String(randomInt(10_000)).padStart(4, '0')
    this.sent.set(name, { code, sentAt: now, tries: 0 })
    this.deliver(phone, code)
    return true
  }

  /** Whether this is the code; a wrong one costs a try. */
  fits(name: string, code: string) {
    const sent = this.sent.get(name)
    if (!sent || sent.sentAt + VALID_FOR < this.time.now() || sent.tries >= TRIES) return false
    if (sent.code !== code) sent.tries++
    return sent.code === code
  }

  spend = (name: string) => this.sent.delete(name)
}

/** What is kept of a card's password or code. */
export const digestOf = (cardId: number, secret: string) =>
  createHash('sha256').update(`${cardId} ${secret}`).digest('hex')
