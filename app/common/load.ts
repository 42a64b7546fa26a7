import { computed, shallowRef, watch, type Ref } from 'vue'
import { latest, onPullDown } from '@/frame'
import { reasonOf } from './request'

/** What `ListView` needs of a load. */
export interface LoadState<T = unknown> {
  /** Nothing before a good reply to the present question. */
  data: Readonly<Ref<T | undefined>>
  loading: Readonly<Ref<boolean>>
  /** The reason, when the last load failed. */
  failed: Readonly<Ref<string>>
  reload: () => unknown
  /** Only paged lists have these. */
  more?: Readonly<Ref<boolean>>
  moreFailed?: Readonly<Ref<boolean>>
  loadMore?: () => unknown
}

/**
 * Data that a page shows, with the state of its loading. The page says when it loads first, and when again: `reload`
 * never rejects, and a reply that a newer load has overtaken is dropped.
 *
 * `question` gives all that the answer depends on, as plain values. When it changes, the old answer goes at once and
 * the new one is asked for.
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
      if ('reply' in outcome) data.value = outcome.reply
    },
  )
  const reload = () => ask(load)
  watch(questionText, (text) => text !== asked && reload())
  return { data, loading, failed, reload, /** Loads in another way, under the same guard. */ ask }
}

export interface ListPage<T> {
  items: T[]
  /** There are more entries behind these. */
  more: boolean
}

/**
 * A list that grows while `ListView` shows its end, and starts anew when its question changes. The next page is asked for
 * only after the last one has arrived. With `idOf`, a row that the pages repeat stands once.
 */
export function useGrowingList<Page extends ListPage<unknown>, Question = undefined>(
  fetchPage: (pageNumber: number, question: Question) => Promise<Page>,
  question?: () => Question,
  idOf?: (item: Page['items'][number]) => unknown,
) {
  /** Which of the two loads ran last. */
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
  /** The pages that came first and last, for what they tell besides their rows. */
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

  const moreFailed = computed(() => appending.value && !!state.failed.value)
  return { ...state, data, firstPage, lastPage, more, moreFailed, loadMore }
}

/** The same for a page that shows little else: pulling it down starts the list anew. */
export function usePagedList<Page extends ListPage<unknown>, Question = undefined>(
  ...args: Parameters<typeof useGrowingList<Page, Question>>
) {
  const list = useGrowingList(...args)
  onPullDown(list.reload)
  return list
}
