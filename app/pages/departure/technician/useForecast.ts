import type { Api } from '@contract'
import { shallowRef } from 'vue'
import { useLoad } from '@/common/load'
import { dataOf, sendPost } from '@/common/request'

type Question = Api['POST /api/staffApplet/customerWait/getStaffLeaveGroup']['params']

/** When a party could be served, by queue group. `reload` asks anew, with the question as it stands then. */
export function useForecast(question: () => Question) {
  const asked = shallowRef(question())
  const forecast = useLoad(
    (party) => dataOf(sendPost('/api/staffApplet/customerWait/getStaffLeaveGroup', party)),
    () => asked.value,
  )
  /** Does nothing while the number of guests is empty, because somebody is typing it. */
  async function reload() {
    if (!question().customerCount) return
    asked.value = question()
    await forecast.reload()
  }
  void reload()
  return { ...forecast, reload }
}
