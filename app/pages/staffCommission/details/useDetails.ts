import { ref, shallowRef } from 'vue'
import { chooseDates } from '@/common/chooseDates'
import { inSteps } from '@/common/inSteps'
import { presets } from '@/common/period'
import { onBriefPullDown } from '@/common/pullDown'
import { dataOf, sendPost } from '@/common/request'
import { askSum, dataOrRefusalToast, ownTerms, useDisplay, useWages } from '@/features/commissions/requests'
import { onShow } from '@/frame'
import { queryOf, type Question } from './query'
import { rowsOf } from './rows'

/**
 * The entries that a question finds, and their sums. A pull-down goes back to the question that the page began with.
 */
export function useDetails(opening: Question, byName: boolean) {
  const question = shallowRef(opening)
  /** The text in the search field. It has an effect from the next load on. */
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
      const reply = await dataOrRefusalToast(sendPost('/api/staffCommission/getCommissionDetailList', query))
      return [reply ?? []].flat().flatMap((group) => rowsOf(group, { timeType: query.timeType, byName }))
    },
    () => queryOf(question.value),
  )

  /** Loads anew, even if nothing changes. */
  function ask(change: Partial<Question> = {}) {
    question.value = { ...question.value, searchName: typed.value, ...change }
    void sum.reload()
    void list.reload()
  }
  function askAfresh(change: Partial<Question>) {
    settings.expire()
    ask({ ...change, timeType: ownTerms().timeType })
  }
  /** What the user has chosen on another page. It is loaded when they come back from there. */
  let chosen: Partial<Question> = {}
  onShow((woken) => {
    // The phone was only asleep, and the user hasn't left the page: their choices stay.
    if (woken) return ask()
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

  // A month can have a thousand rows, and they all come in one reply.
  const rows = { ...inSteps(list), reload: () => ask() }
  return { question, typed, display: settings.display, sum, rows, ask, choosePeriod }
}
