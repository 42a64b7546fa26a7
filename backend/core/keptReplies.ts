import { MINUTE, type Time } from './time'

/**
 * The replies of the last minute. A browser sends a request a second time by itself when a connection ends without a
 * reply, and nobody hears of it: without this, one tap would recharge a card twice.
 */
export class KeptReplies {
  /** As text: a record that a reply was made of may change within that minute. */
  private readonly kept = new Map<string, { reply: string; at: number }>()

  constructor(private readonly time: Time) {}

  /** `mark` is all that a request consists of: no two requests of the app have the same. */
  once(mark: string, answer: () => object): string {
    const now = this.time.now()
    for (const [old, { at }] of this.kept) {
      if (now - at < MINUTE) break
      this.kept.delete(old)
    }
    const former = this.kept.get(mark)
    if (former) return former.reply
    const reply = JSON.stringify(answer())
    this.kept.set(mark, { reply, at: now })
    return reply
  }
}
