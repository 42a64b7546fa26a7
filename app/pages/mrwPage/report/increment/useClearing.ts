import { errCodes, JOB_FAILED, type StoreTotal } from '@contract'
import { ref, shallowRef } from 'vue'
import { ownDoubts } from '@/common/doubts'
import { formatDateTime } from '@/common/formats'
import { NoAnswer, reasonOf, sendGet } from '@/common/request'
import { readStored, writeStored } from '@/common/storage'
import { useJob } from '@/features/storeAdmin/useJob'
import { useStoreChoice } from '@/features/storeAdmin/useStoreChoice'
import { msg, openLayer, showModal, waitFor } from '@/frame'
import { daysOf, sendClearing, type Clearing } from './clearing'
import ConfirmClearing from './ConfirmClearing.vue'

const KEY = 'incremenCheckFlag'
const doubtAbout = ({ id }: StoreTotal) => `clear store ${id}`

export function useClearing() {
  const choice = useStoreChoice()
  const startTime = ref('')
  const endTime = ref('')
  const checkFlag = ref(readStored<unknown>(KEY) === true)
  const job = useJob()
  /** From the tap to the end of the request or of its job. */
  const busy = shallowRef(false)
  /** What this page has cleared last. */
  const cleared = shallowRef<Clearing>()
  /** The clearings of which the owner hasn't been told yet how they ended. */
  const doubts = ownDoubts()

  async function clearLog(clearing: Clearing, jobId: string | number) {
    const end = await job.follow({
      ask: () => sendGet('/api/saas/store/getClearLog/:jobId', { jobId }),
      isEnd: (errCode) => errCode === JOB_FAILED,
      onError: (error) => msg(`清除错误：${reasonOf(error)}`),
    })
    busy.value = false
    doubts.forget(doubtAbout(clearing.store))
    if (end !== 'done') return
    cleared.value = clearing
    msg('清除数据成功！')
  }

  /** Nothing shows whether a request without a reply has begun, and a second one would take later bills too. */
  const tellOfDoubt = ({ store }: Clearing) =>
    showModal({
      title: '提示',
      content: `没有收到答复，${store.name}的数据可能已经开始清除。\n请先查看该门店的报表，确认没有清除后再重新操作。`,
      confirmText: '知道了',
      showCancel: false,
    })

  async function confirmTips(clearing: Clearing) {
    if (busy.value) return false
    busy.value = true
    cleared.value = undefined
    const key = doubtAbout(clearing.store)
    const former = doubts.find(key)
    doubts.keep({ key, order: daysOf(clearing), seen: undefined, sentAt: Date.now() })
    function refused(reason: string) {
      busy.value = false
      // If a former clearing was in doubt, it still is. It may even be the reason of this refusal.
      if (former) doubts.keep(former)
      else doubts.forget(key)
      msg(reason)
      void choice.stores.reload()
    }
    try {
      const { errCode, errMsg, data } = await waitFor(sendClearing(clearing))
      if (errCode !== errCodes.success) refused(errMsg || '清除失败')
      else {
        writeStored(KEY, clearing.memberFlows)
        void clearLog(clearing, data)
      }
    } catch (error) {
      if (!(error instanceof NoAnswer)) refused(reasonOf(error))
      else {
        busy.value = false
        void tellOfDoubt(clearing)
      }
    }
    return true
  }

  /** If nobody knows how the store's last clearing ended, this asks whether to clear it nevertheless. */
  function isMeant(store: StoreTotal) {
    const doubt = doubts.find(doubtAbout(store))
    if (!doubt) return true
    const content = [
      `${formatDateTime(doubt.sentAt).slice(5, 16)}提交的清除结果未知：`,
      `${store.name}，${doubt.order as string}`,
      '再次清除会删除此后产生的数据，请先查看该门店的报表。',
    ].join('\n')
    return showModal({ title: '提示', content, nevertheless: '仍要清除' })
  }

  async function clearData() {
    const store = choice.store.value
    if (!store) return msg('请选择门店!')
    if (!endTime.value) return msg('请选择数据清除结束时间!')
    const clearing: Clearing = {
      store,
      startTime: startTime.value,
      endTime: endTime.value,
      memberFlows: checkFlag.value,
    }
    if (await isMeant(store))
      void openLayer(ConfirmClearing, { clearing, submit: () => confirmTips(clearing) })
  }

  return { choice, startTime, endTime, checkFlag, job, busy, cleared, clearData }
}
