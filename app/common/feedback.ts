import { errCodes, type ApiReply } from '@contract'
import { msg, topPage, waitFor } from '@/frame'
import { hasOwnText, reasonOf, Refusal } from './request'

/* What the user learns about a request: toasts, and the loading sign for a slow one. */

/** For the failure of a page's load: on another page nobody could know what the toast is about. */
function toastHere() {
  const page = topPage()
  return (...toast: Parameters<typeof msg>) => topPage() === page && msg(...toast)
}

/** For a page's load: shows a toast if the request throws, and throws on. A refusal shows none. */
export function toastIfThrown<Data>(call: Promise<ApiReply<Data>>, text = (reason: string) => reason) {
  const tell = toastHere()
  return call.catch((error: unknown) => {
    tell(text(reasonOf(error)))
    throw error
  })
}

/** A fixed text for a failure, or one made from its reason and, if there was a reply, its code. */
type Text = string | ((reason: string, errCode?: number) => string)
/** `refused` is for a reply with an error code, `thrown` for a request that threw. */
export interface FailureTexts {
  refused?: Text
  thrown?: Text
}
const worded = (text: Text | undefined, reason: string, errCode?: number) =>
  typeof text === 'function' ? text(reason, errCode) : (text ?? reason)

/**
 * For a request behind a tap; a slow one shows the loading sign. Returns the reply if it succeeded. Otherwise shows a
 * toast with the reason, or with the text given for it, and returns `undefined`.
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
    msg(hasOwnText(error) ? error.message : worded(texts.thrown, reasonOf(error)), texts.duration)
  }
  return undefined
}

/**
 * Returns the data for a page's load. On a failure it shows the same toast as `replyOrToast`, and throws its text, or
 * the reason if the toast is left out.
 */
export async function dataOrToast<Data>(
  call: Promise<ApiReply<Data>>,
  texts: FailureTexts & { duration?: number },
): Promise<Data> {
  const tell = toastHere()
  let reason: string
  let told: string
  try {
    const reply = await call
    if (reply.errCode === errCodes.success) return reply.data
    reason = reply.errMsg || '加载失败'
    told = worded(texts.refused, reason, reply.errCode)
  } catch (error) {
    reason = reasonOf(error)
    told = worded(texts.thrown, reason)
  }
  tell(told, texts.duration)
  throw new Error(told || reason)
}

/* Toasts about an operation stay a little longer than others. */

const TOAST = 2000
export const longToast = (text: string) => msg(text, TOAST)
/** For `catch`: shows the reason of a failure and returns `undefined`. */
export const toastReason = (error: unknown) => void longToast(reasonOf(error))
/** `replyOrToast` with a longer toast. */
export const replyOrLongToast = <Reply extends ApiReply>(
  call: Promise<Reply>,
  texts: FailureTexts & { duration?: number } = {},
) => replyOrToast(call, { duration: TOAST, ...texts })
/** Puts these words before the reason of every failure. */
export function prefixed(words: string): FailureTexts {
  const text = (reason: string) => words + reason
  return { refused: text, thrown: text }
}
/** Puts these words before the reason of a refusal. A request that threw shows the words alone, or `thrown`. */
export const failing = (words: string, thrown: FailureTexts['thrown'] = words): FailureTexts => ({
  refused: (reason) => words + reason,
  thrown,
})
/** A refusal shows its reason alone; if the request threw, these words stand before it. */
export const thrownAs = (words: string): FailureTexts => ({ thrown: (reason) => `${words}：${reason}` })
/** Puts these words before every reason, with a colon if the request threw. */
export const withReason = (words: string) => failing(words, (reason) => `${words}：${reason}`)
/** True if the request threw this kind of error; for errors that the user has been told of already. */
export const failedBy = (call: Promise<unknown>, kind: new (...args: never[]) => Error) =>
  call.then(
    () => false,
    (error: unknown) => error instanceof kind,
  )
/** True if the backend has replied: what it was asked to change may be different from what the page shows. */
export const wasAnswered = (call: Promise<unknown>) =>
  call.then(
    () => true,
    (error: unknown) => error instanceof Refusal,
  )
/** Shows `done` if the request succeeded, else the reason. Returns true on success. */
export async function toastOutcome(call: Promise<ApiReply>, done: string, texts?: FailureTexts) {
  const reply = await replyOrLongToast(call, texts)
  if (reply) longToast(done)
  return !!reply
}
