import { errCodes, type ApiReply } from '@contract'
import { msg, waitFor } from '@/frame'
import { NotSent, reasonOf } from './request'

/* What the user is told of a request: by toasts, and by the loading sign of a slow one. */

/** Tells the user when a request brings no result at all; a refused one stays quiet. */
export const toastIfThrown = <Data>(call: Promise<ApiReply<Data>>, text = (reason: string) => reason) =>
  call.catch((error: unknown) => {
    msg(text(reasonOf(error)))
    throw error
  })

/** A fixed text for a failure, or one made of its reason and, where a reply came, its code. */
type Text = string | ((reason: string, errCode?: number) => string)
/** `refused` is for a reply with another code, `thrown` for a request that brought no result. */
export interface FailureTexts {
  refused?: Text
  thrown?: Text
}
const worded = (text: Text | undefined, reason: string, errCode?: number) =>
  typeof text === 'function' ? text(reason, errCode) : (text ?? reason)

/**
 * A request behind a tap; a slow one shows the loading sign. Answers with the reply when it succeeded; a failure shows
 * its reason, or the text given for it.
 */
export async function replyOrToast<Reply extends ApiReply>(
  call: Promise<Reply>,
  texts: FailureTexts & { duration?: number } = {},
): Promise<Reply | undefined> {
  try {
    const reply = await waitFor(call)
    if (reply.errCode === errCodes.success) return reply
    msg(worded(texts.refused, reply.errMsg || '操作失败', reply.errCode), texts.duration)
  } catch (error) {
    msg(error instanceof NotSent ? error.message : worded(texts.thrown, reasonOf(error)), texts.duration)
  }
  return undefined
}

/** The data for a page's load. A failure is told like that of `replyOrToast`, and rejects with the same words. */
export async function dataOrToast<Data>(
  call: Promise<ApiReply<Data>>,
  texts: FailureTexts & { duration?: number },
): Promise<Data> {
  let failure: string
  try {
    const reply = await call
    if (reply.errCode === errCodes.success) return reply.data
    failure = worded(texts.refused, reply.errMsg || '加载失败', reply.errCode)
  } catch (error) {
    failure = worded(texts.thrown, reasonOf(error))
  }
  msg(failure, texts.duration)
  throw new Error(failure)
}

/* What the user is told of an operation: it stays a little longer than other toasts. */

const TOAST = 2000
export const longToast = (text: string) => msg(text, TOAST)
/** For `catch`: tells the reason of a failure, and answers with nothing. */
export const toastReason = (error: unknown) => void longToast(reasonOf(error))
/** A request behind a tap; see `replyOrToast`. */
export const replyOrLongToast = <Reply extends ApiReply>(
  call: Promise<Reply>,
  texts: FailureTexts & { duration?: number } = {},
) => replyOrToast(call, { duration: TOAST, ...texts })
/** The same text for every failure. */
export const always = (text: FailureTexts['refused']): FailureTexts => ({ refused: text, thrown: text })
/** The reason of every failure, behind these words. */
export const prefixed = (words: string) => always((reason) => words + reason)
/** A refusal's reason stands behind these words. A request without a result is told by them alone, or by `thrown`. */
export const failing = (words: string, thrown: FailureTexts['thrown'] = words): FailureTexts => ({
  refused: (reason) => words + reason,
  thrown,
})
/** Like `prefixed`, with a colon before the reason of a request that brought no result. */
export const withReason = (words: string) => failing(words, (reason) => `${words}：${reason}`)
/** Whether a request has ended with this kind of error, where the user has been told of it already. */
export const failedBy = (call: Promise<unknown>, kind: new (...args: never[]) => Error) =>
  call.then(
    () => false,
    (error: unknown) => error instanceof kind,
  )
/** Does what a tap asked for, and says so; `true` when it is done. */
export async function toastOutcome(call: Promise<ApiReply>, done: string, texts?: FailureTexts) {
  const reply = await replyOrLongToast(call, texts)
  if (reply) longToast(done)
  return !!reply
}
