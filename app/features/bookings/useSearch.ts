import { ref, watch } from 'vue'
import { useLoad } from '@/common/load'
import { onPullDown, onShow } from '@/frame'

interface Options {
  /** What else the list depends on. Whoever changes it calls `search`, which also takes the text as typed by now. */
  scope?: () => unknown
  /** The whole list comes back as soon as the text is deleted, without the search key. */
  whenEmptied?: boolean
}

/** A list below a search field. Typing alone loads nothing; every load takes the text as it then stands. */
export function useSearch<Entry>(
  load: (text: string | null) => Promise<Entry[]>,
  { scope, whenEmptied }: Options = {},
) {
  const text = ref<string | null>(null)
  const searched = ref(text.value)
  const list = useLoad(
    () => load(searched.value),
    () => [searched.value ?? '', scope?.()],
  )
  function search() {
    searched.value = text.value
    return list.reload()
  }
  onPullDown(search)
  // A night may have passed: yesterday's guests would pass for today's.
  onShow((woken) => woken && void list.reload())
  if (whenEmptied) watch(text, (typed) => typed === '' && searched.value !== '' && search())
  return { text, list, search }
}
