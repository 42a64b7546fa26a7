import { errCodes, type ApiReply } from '@contract'
import { emit } from '@/frame'
import { NoAnswer } from './request'

/**
 * For a request that changes what the boards show. Their live link brings the change back also to the phone that has
 * made it: an open board then notices if it doesn't, and opens a new link.
 */
export function shownOnBoards<Reply extends ApiReply>(call: Promise<Reply>): Promise<Reply> {
  const sentAt = Date.now()
  call.then(
    ({ errCode }) => errCode === errCodes.success && emit('ownChange', sentAt),
    (error: unknown) => error instanceof NoAnswer && emit('ownChange', sentAt),
  )
  return call
}
