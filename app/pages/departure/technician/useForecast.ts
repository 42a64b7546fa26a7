import type { Api } from '@contract'
import { computed } from 'vue'
import { useLoad } from '@/common/load'
import { dataOf, sendPost } from '@/common/request'

type Question = Api['POST /api/staffApplet/customerWait/getStaffLeaveGroup']['params']

/** When a party could be served, by queue group. `reload` asks anew, with the question as it stands then. */
export function useForecast(question: () => Question) {
  const { data, failed, loading, ...answer } = useLoad(async () => {
    const asked = question()
    const groups = await dataOf(sendPost('/api/staffApplet/customerWait/getStaffLeaveGroup', asked, 'JSON'))
    return { asked: JSON.stringify(asked), groups }
  })
  /** The last answer; after a failure only where it belongs to the present question. */
  const groups = computed(() =>
    failed.value && data.value?.asked !== JSON.stringify(question()) ? undefined : data.value?.groups,
  )
  /** While the number of guests is being typed anew, there is nothing to ask. */
  const reload = async () => {
    if (question().customerCount) await answer.reload()
  }
  void reload()
  return { groups, failed, loading, reload }
}
