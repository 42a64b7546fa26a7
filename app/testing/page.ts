import { createApp, effectScope } from 'vue'
import type { pages } from '@/pages'
import { pageKey } from '@/frame/page'
import { installPages, openPage, relaunch, stack, tellPages } from '@/frame/stack'
import { page } from '@/frame/table'

const [home, other] = ['pages/studio', 'pages/mine/changeStore'] as const
const blank = page(async () => ({ default: {} }))

/** For tests without a browser: runs `setup` as that of the only open page. */
export async function onPage<T>(setup: () => T): Promise<T> {
  installPages({ [home]: blank, [other]: blank } as unknown as typeof pages)
  await relaunch(home)
  const entry = stack[0]!
  const made = createApp({})
    .provide(pageKey, entry)
    .runWithContext(() => effectScope().run(setup)!)
  entry.mounted = true
  tellPages()
  return made
}

/** Lets everything happen that waits for nothing. */
export const settled = () => new Promise((resolve) => setTimeout(resolve))

/** Opens another page over it. */
export async function cover() {
  void openPage(other)
  await settled()
}

/** Requests that are answered when the test says so, in any order. */
export function heldRequests<Reply, Args extends unknown[] = []>() {
  const sent: {
    args: Args
    answer: (reply: Reply) => Promise<unknown>
    fail: (error: Error) => Promise<unknown>
  }[] = []
  const request = (...args: Args) =>
    new Promise<Reply>((resolve, reject) => {
      sent.push({
        args,
        answer(reply) {
          resolve(reply)
          return settled()
        },
        fail(error) {
          reject(error)
          return settled()
        },
      })
    })
  return { sent, request }
}
