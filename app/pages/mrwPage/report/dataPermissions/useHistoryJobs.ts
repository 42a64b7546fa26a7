import { errCodes, same, type HistoryProgress, type Id } from '@contract'
import { ref, shallowRef, watch } from 'vue'
import { useLoad } from '@/common/load'
import { NoAnswer, sendGet } from '@/common/request'
import { useJob } from '@/features/storeAdmin/useJob'
import { msg } from '@/frame'

const askProgress = (subject: Id) => sendGet('/api/homeAppletUser/getProgressBar/:subject', { subject })

/** The jobs that apply a data share to past bills: the latest one of each store, and the one whose dialog is open. */
export function useHistoryJobs(storeIds: () => Id[]) {
  const allHostoryProgressList = ref<HistoryProgress[]>([])
  const job = useJob()
  const followed = shallowRef<{ storeId: Id; logNo: Id }>()
  const removeRow = (storeId: Id) =>
    (allHostoryProgressList.value = allHostoryProgressList.value.filter((one) => !same(one.storeId, storeId)))

  /** Shows how a store's latest job stands. Rejects without an answer: its row then stays as it is. */
  async function showLatest(storeId: Id) {
    const reply = await askProgress(storeId).catch((error: unknown) => {
      if (error instanceof NoAnswer) throw error
    })
    if (reply?.errCode !== errCodes.success) return
    const row = allHostoryProgressList.value.find((one) => same(one.storeId, storeId))
    if (!reply.data) removeRow(storeId)
    else if (row) Object.assign(row, reply.data)
    else allHostoryProgressList.value.push(reply.data)
  }
  const latest = useLoad((ids) => Promise.all(ids.map(showLatest)), storeIds)
  const readLatest = (storeId: Id) => latest.ask(async () => [await showLatest(storeId)])

  /** The owner has seen the end of a store's job: its row goes, now and on the next visit. */
  async function setRead(storeId: Id) {
    const reply = await askProgress(`${storeId}read`).catch(() => undefined)
    if (reply?.errCode === errCodes.success) removeRow(storeId)
  }

  /** Shows the progress in the job's row. It may have none: a store's row can be about another job. */
  function updateRow(schedule: number) {
    const row = allHostoryProgressList.value.find((one) => same(one.logNo, followed.value?.logNo))
    if (row) row.schedule = schedule
  }
  watch(job.schedule, (schedule) => schedule !== undefined && updateRow(schedule))

  async function follow(storeId: Id, logNo: Id, schedule: number) {
    followed.value = { storeId, logNo }
    const end = await job.follow({ ask: () => askProgress(logNo), schedule, isEnd: () => true })
    if (end === 'left') return
    if (end === 'failed') return readLatest(storeId)
    updateRow(100)
    void setRead(storeId)
    msg('处理历史数据成功！')
  }

  function showHistory({ storeId, logNo, schedule }: HistoryProgress) {
    if (Number(schedule) < 100) void follow(storeId, logNo, Number(schedule))
  }
  /** Closes the dialog. The job goes on, and its row shows how far it has come. */
  function beGone() {
    if (followed.value) void readLatest(followed.value.storeId)
    job.leave()
  }

  return { allHostoryProgressList, latest, schedule: job.schedule, setRead, follow, showHistory, beGone }
}
