import type { ApiReply } from '@contract'
import { attempt } from '@/common/request'
import { msg } from '@/frame'

/* What the boards, and the pages that belong to them, tell the user: it stays a little longer than elsewhere. */

const TOAST = 2000
export const say = (text: string) => msg(text, TOAST)
/** A request behind a tap; see `attempt`. */
export const ask = <Data>(call: Promise<ApiReply<Data>>, texts: { refused?: string; thrown?: string } = {}) =>
  attempt(call, { ...texts, duration: TOAST })
/** The same text for every failure. */
export const always = (text: string) => ({ refused: text, thrown: text })
/** Does what a tap asked for, and says so; `true` when it is done. */
export async function perform(
  call: Promise<ApiReply<unknown>>,
  done: string,
  texts?: Parameters<typeof ask>[1],
) {
  const reply = await ask(call, texts)
  if (reply) say(done)
  return !!reply
}
