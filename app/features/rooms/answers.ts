import type { ApiReply } from '@contract'
import { attempt } from '@/common/request'
import { msg, topPage } from '@/frame'

const TOAST = 2000
export const say = (text: string) => msg(text, TOAST)
export const ask = <Data>(call: Promise<ApiReply<Data>>, texts: { refused?: string; thrown?: string } = {}) =>
  attempt(call, { ...texts, duration: TOAST })
/** An answer that opens something; nothing when the user has gone to another page meanwhile. */
export async function here<T>(answer: Promise<T>): Promise<T | undefined> {
  const page = topPage()
  const reply = await answer
  return page === topPage() ? reply : undefined
}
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
