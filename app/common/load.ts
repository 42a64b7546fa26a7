import { computed, nextTick, shallowRef } from 'vue'
import { onPullDown, onReachBottom, usePage } from '@/frame'
import { reasonOf } from './request'

/** Data that a page shows, with the state of its loading. `reload` never rejects; a reply that a newer load has overtaken is dropped. */
export function useLoad<T>(load: () => Promise<T>) {
  const data = shallowRef<T>()
  const failed = shallowRef('')
  const loading = shallowRef(false)
  let newest = 0

  async function reload() {
    const mine = ++newest
    loading.value = true
    try {
      const fresh = await load()
      if (mine !== newest) return
      data.value = fresh
      failed.value = ''
    } catch (error) {
      if (mine === newest) failed.value = reasonOf(error, '加载失败')
    }
    if (mine === newest) loading.value = false
  }
  return { data, failed, loading, reload }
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
  const loading = shallowRef(false)
  const failed = shallowRef('')
  let pageNumber = 0
  let newest = 0

  async function fetch(next: number) {
    const mine = ++newest
    loading.value = true
    try {
      const page = await fetchPage(next)
      if (mine !== newest) return
      items.value = next === 1 ? page.items : [...items.value, ...page.items]
      more.value = page.more
      pageNumber = next
      failed.value = ''
      // A screen that isn't full can't be scrolled to the end of the list.
      if (page.items.length) void nextTick(() => void (hasRoom() && loadMore()))
    } catch (error) {
      if (mine === newest) failed.value = reasonOf(error, '加载失败')
    }
    if (mine === newest) loading.value = false
  }
  const reload = () => fetch(1)
  const loadMore = async () => {
    if (!loading.value && more.value) await fetch(pageNumber + 1)
  }
  onPullDown(reload)
  onReachBottom(loadMore)
  return { items, more, loading, failed, reload, loadMore, empty: computed(() => !items.value.length) }
}
