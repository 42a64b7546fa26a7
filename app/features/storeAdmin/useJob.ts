import { errCodes, type ApiReply, type JobProgress } from '@contract'
import { shallowRef } from 'vue'
import { msg, usePage } from '@/frame'

const PAUSE = 1000

export interface JobQuestion {
  /** Asks the backend how far the job has come. */
  ask: () => Promise<ApiReply<JobProgress | null>>
  /** How far it is known to have come, in per cent. Without this the dialog opens only at the first reply. */
  schedule?: number
  /** Whether a reply with this code ends the job; any other leaves it as it was. */
  isEnd: (errCode: number) => boolean
  /** Is called when a question brought no reply. The next question follows nevertheless. */
  onError?: (error: unknown) => void
}

/** A job that was `left` goes on in the backend. */
export type JobEnd = 'done' | 'failed' | 'left'

/**
 * Follows a job of the backend for `JobDialog`, until the page is left. There is only one job at a time, and one
 * question about it at a time. So a late reply can neither reopen a closed dialog nor end another job.
 */
export function useJob() {
  const { pause } = usePage()
  /** In per cent; undefined while there is nothing to show. */
  const schedule = shallowRef<number>()
  let followed = 0

  function leave() {
    followed++
    schedule.value = undefined
  }

  /** Resolves once the job needs no more watching. The user has been told of a failure. */
  async function follow({ ask, schedule: known, isEnd, onError }: JobQuestion): Promise<JobEnd> {
    const mine = ++followed
    schedule.value = known
    for (;;) {
      await pause(PAUSE)
      if (mine !== followed) return 'left'
      const reply = await ask().catch((error: unknown) => void (mine === followed && onError?.(error)))
      if (mine !== followed) return 'left'
      if (!reply) continue
      if (reply.errCode === errCodes.success) {
        const done = Number(reply.data?.schedule) || 0
        if (done < 100) schedule.value = done
        else {
          leave()
          return 'done'
        }
      } else if (isEnd(reply.errCode)) {
        leave()
        msg(reply.errMsg || '处理失败')
        return 'failed'
      }
    }
  }

  return { schedule, follow, leave }
}
