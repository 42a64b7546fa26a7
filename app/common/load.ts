import { computed, nextTick, shallowRef } from 'vue'
import { latest, onPullDown, onReachBottom, usePage } from '@/frame'
import { reasonOf } from './request'

/** A load with its state. It never rejects; a reply that a newer load has overtaken is dropped. */
function loader<Args extends unknown[], T>(
  load: (...args: Args) => Promise<T>,
  arrived: (reply: T, ...args: Args) => void,
) {
  const failed = shallowRef('')
  const loading = shallowRef(false)
  const run = latest(
    async (...args: Args): Promise<{ reply: T } | { reason: string }> => {
      loading.value = true
      try {
        return { reply: await load(...args) }
      } catch (error) {
        return { reason: reasonOf(error, '加载失败') }
      }
    },
    (outcome, ...args) => {
      loading.value = false
      failed.value = 'reason' in outcome ? outcome.reason : ''
      if ('reply' in outcome) arrived(outcome.reply, ...args)
    },
  )
  return { failed, loading, run }
}

/** Data that a page shows, with the state of its loading. */
export function useLoad<T>(load: () => Promise<T>) {
  const data = shallowRef<T>()
  const { run, ...state } = loader(load, (reply) => (data.value = reply))
  return { data, ...state, reload: () => run() }
}

export interface ListPage<T> {
  items: T[]
  /** There are more entries behind these. */
  more: boolean
}

/**
 * A list that grows as its end is reached and starts anew when the page is pulled down. The next page is asked for only
 * after the last one has arrived.
 */
export function usePagedList<T>(fetchPage: (pageNumber: number) => Promise<ListPage<T>>) {
  const { hasRoom } = usePage()
  const items = shallowRef<T[]>([])
  const more = shallowRef(true)
  let pageNumber = 0

  const { run, loading, failed } = loader(fetchPage, (page, number) => {
    items.value = number === 1 ? page.items : [...items.value, ...page.items]
    more.value = page.more
    pageNumber = number
    // A screen that isn't full can't be scrolled to the end of the list.
    if (page.items.length) void nextTick(() => void (hasRoom() && loadMore()))
  })
  const reload = () => run(1)
  const loadMore = async () => {
    if (!loading.value && more.value) await run(pageNumber + 1)
  }
  onPullDown(reload)
  onReachBottom(loadMore)
  return { items, more, loading, failed, reload, loadMore, empty: computed(() => !items.value.length) }
}
