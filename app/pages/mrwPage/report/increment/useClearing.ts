import { errCodes, JOB_FAILED } from '@contract'
import { ref, shallowRef } from 'vue'
import { NoAnswer, reasonOf, sendGet } from '@/common/request'
import { readStored, writeStored } from '@/common/storage'
import { useJob } from '@/features/storeAdmin/useJob'
import { useStoreChoice } from '@/features/storeAdmin/useStoreChoice'
import { msg, openLayer, showModal, waitFor } from '@/frame'
import { sendClearing, type Clearing } from './clearing'
import ConfirmClearing from './ConfirmClearing.vue'

const KEY = 'incremenCheckFlag'

export function useClearing() {
  const choice = useStoreChoice()
  const startTime = ref('')
  const endTime = ref('')
  const checkFlag = ref(readStored<unknown>(KEY) === true)
  const job = useJob()
  /** From the tap to the end of the request or of its job. */
  const busy = shallowRef(false)

  async function clearLog(jobId: string | number) {
    const end = await job.follow({
      ask: () => sendGet('/api/saas/store/getClearLog/:jobId', { jobId }),
      isEnd: (errCode) => errCode === JOB_FAILED,
      onError: (error) => msg(`清除错误：${reasonOf(error)}`),
    })
    busy.value = false
    if (end === 'done') msg('清除数据成功！')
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
    try {
      const { errCode, errMsg, data } = await waitFor(sendClearing(clearing))
      if (errCode === errCodes.success) {
        writeStored(KEY, clearing.memberFlows)
        void clearLog(data)
      } else {
        busy.value = false
        msg(errMsg || '清除失败')
      }
    } catch (error) {
      busy.value = false
      if (error instanceof NoAnswer) void tellOfDoubt(clearing)
      else msg(reasonOf(error))
    }
    return true
  }

  function clearData() {
    const store = choice.store.value
    if (!store) return msg('请选择门店!')
    if (!endTime.value) return msg('请选择数据清除结束时间!')
    const clearing: Clearing = {
      store,
      startTime: startTime.value,
      endTime: endTime.value,
      memberFlows: checkFlag.value,
    }
    void openLayer(ConfirmClearing, { clearing, submit: () => confirmTips(clearing) })
  }

  return { choice, startTime, endTime, checkFlag, job, busy, clearData }
}
