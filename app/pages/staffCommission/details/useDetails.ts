import { computed, ref, shallowRef, watch } from 'vue'
import { chooseDates } from '@/common/chooseDates'
import { presets } from '@/common/period'
import { onBriefPullDown } from '@/common/pullDown'
import { dataOf, sendPost } from '@/common/request'
import { askSum, dataOrSay, ownTerms, useDisplay, useWages } from '@/features/commissions/requests'
import { onShow } from '@/frame'
import { queryOf, type Question } from './query'
import { rowsOf } from './rows'

/** A month has a thousand rows, and they all come at once. Drawn at once, they would freeze the phone. */
const ROWS_AT_A_TIME = 40

/** The rows that a question finds and their sums. A pull-down brings back the question that the page began with. */
export function useDetails(opening: Question, byName: boolean) {
  const question = shallowRef(opening)
  /** The search field; what stands in it counts from the next load on. */
  const typed = ref('')
  const settings = useDisplay()

  const sum = useWages(
    async (query) => {
      await settings.read()
      return dataOf(askSum(query))
    },
    () => queryOf(question.value),
  )
  const list = useWages(
    async (query) => {
      await settings.read()
      const reply = await dataOrSay(sendPost('/api/staffCommission/getCommissionDetailList', query, 'JSON'))
      return [reply ?? []].flat().flatMap((group) => rowsOf(group, { timeType: query.timeType, byName }))
    },
    () => queryOf(question.value),
  )

  /** Loads anew, also where nothing changes. */
  function ask(change: Partial<Question> = {}) {
    question.value = { ...question.value, searchName: typed.value, ...change }
    void sum.reload()
    void list.reload()
  }
  function askAfresh(change: Partial<Question>) {
    settings.expire()
    ask({ ...change, timeType: ownTerms().timeType })
  }
  /** Chosen on the page above: the return from there loads it. */
  let chosen: Partial<Question> = {}
  onShow(() => {
    askAfresh(chosen)
    chosen = {}
  })
  async function choosePeriod() {
    const dates = await chooseDates(question.value.period, { typeIndex: 1 })
    if (dates) chosen = { period: { ...dates, preset: presets.custom } }
  }
  onBriefPullDown(() => {
    typed.value = ''
    askAfresh(opening)
  })

  const drawn = ref(ROWS_AT_A_TIME)
  watch(list.data, () => (drawn.value = ROWS_AT_A_TIME))
  const rows = {
    ...list,
    data: computed(() => list.data.value?.slice(0, drawn.value)),
    reload: () => ask(),
    more: computed(() => drawn.value < (list.data.value?.length ?? 0)),
    loadMore: () => (drawn.value += ROWS_AT_A_TIME),
  }
  return { question, typed, display: settings.display, sum, rows, ask, choosePeriod }
}
