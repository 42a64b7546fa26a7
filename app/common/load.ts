import { computed, inject, shallowRef, watch, type Ref } from 'vue'
import { latest, onPullDown } from '@/frame'
import { pageKey } from '@/frame/page'
import { notePlaces } from '@/frame/places'
import { onNewDay } from './newDay'
import { reasonOf } from './request'

/** What `ListView` needs to know of a load. */
export interface LoadState<T = unknown> {
  /** Undefined until a reply to the present question has succeeded. */
  data: Readonly<Ref<T | undefined>>
  loading: Readonly<Ref<boolean>>
  /** Why the last load failed, else "". */
  failed: Readonly<Ref<string>>
  reload: () => unknown
  /** Only paged lists have these. */
  more?: Readonly<Ref<boolean>>
  moreFailed?: Readonly<Ref<boolean>>
  loadMore?: () => unknown
}

/**
 * Data that a page shows, and the state of its loading. It doesn't load by itself: the page calls `reload`, first and
 * whenever it wants fresh data. `reload` never rejects, and a reply that a newer load has overtaken is dropped.
 *
 * `question` returns all that the reply depends on, as plain values. When it changes, the old data go at once and the
 * new data are loaded.
 */
export function useLoad<T, Question = undefined>(
  load: (question: Question) => Promise<T>,
  question: () => Question = () => undefined as Question,
) {
  const data = shallowRef<T>()
  const failed = shallowRef('')
  const loading = shallowRef(false)
  const questionText = () => JSON.stringify(question())
  let asked: string | undefined

  const ask = latest(
    async (fetch: typeof load): Promise<{ reply: T } | { reason: string }> => {
      if (asked !== questionText()) {
        asked = questionText()
        data.value = undefined
        failed.value = ''
      }
      loading.value = true
      try {
        return { reply: await fetch(question()) }
      } catch (error) {
        return { reason: reasonOf(error, '加载失败') }
      }
    },
    (outcome) => {
      loading.value = false
      failed.value = 'reason' in outcome ? outcome.reason : ''
      if (!('reply' in outcome)) return
      if (data.value !== undefined) void notePlaces()
      data.value = outcome.reply
    },
  )
  const reload = () => ask(load)
  watch(questionText, (text) => text !== asked && reload())
  // A question may hold today's date. Loads that the whole app shares belong to no page, and ask for no date.
  if (inject(pageKey, undefined))
    onNewDay(() => asked !== undefined && questionText() !== asked && void reload())
  return { data, loading, failed, reload, /** Loads by another function than `load`. */ ask }
}

export interface ListPage<T> {
  items: T[]
  /** There are more rows after these. */
  more: boolean
}

/**
 * A list that loads its next page when `ListView` reaches its end, and starts again when its question changes. Pages
 * are fetched one after the other. With `idOf`, a row that comes twice is shown once.
 */
export function useGrowingList<Page extends ListPage<unknown>, Question = undefined>(
  fetchPage: (pageNumber: number, question: Question) => Promise<Page>,
  question?: () => Question,
  idOf?: (item: Page['items'][number]) => unknown,
) {
  /** True if the last load was for a further page, false if it was for the first. */
  const appending = shallowRef(false)
  const {
    data: pages,
    ask,
    ...state
  } = useLoad(async (asked: Question) => {
    appending.value = false
    return [await fetchPage(1, asked)]
  }, question)

  const data = computed(() => {
    const rows: Page['items'] | undefined = pages.value?.flatMap((page) => page.items)
    return rows && idOf ? ([...new Map(rows.map((row) => [idOf(row), row])).values()] as Page['items']) : rows
  })
  /** The first and the last page that were loaded, for what they hold besides rows. */
  const firstPage = computed(() => pages.value?.[0])
  const lastPage = computed(() => pages.value?.at(-1))
  const more = computed(() => !!lastPage.value?.more && lastPage.value.items.length > 0)

  async function loadMore() {
    if (state.loading.value || !more.value) return
    await ask(async (asked) => {
      const former = pages.value ?? []
      appending.value = former.length > 0
      return [...former, await fetchPage(former.length + 1, asked)]
    })
  }

  /** Reads all pages anew that are shown. For changes that come while the user is reading: the list keeps its length. */
  const refresh = () =>
    ask((asked) => {
      appending.value = false
      return Promise.all((pages.value ?? [0]).map((_, i) => fetchPage(i + 1, asked)))
    })

  const moreFailed = computed(() => appending.value && !!state.failed.value)
  return { ...state, data, firstPage, lastPage, more, moreFailed, loadMore, refresh }
}

/**
 * `useGrowingList` for a page that is little else than this list: pulling it down reloads the list. The page also
 * needs `pullDown: true` in the page table.
 */
export function usePagedList<Page extends ListPage<unknown>, Question = undefined>(
  ...args: Parameters<typeof useGrowingList<Page, Question>>
) {
  const list = useGrowingList(...args)
  onPullDown(list.reload)
  return list
}
