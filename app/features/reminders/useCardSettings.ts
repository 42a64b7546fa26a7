import type { Id } from '@contract'
import { replyOrToast } from '@/common/feedback'
import { ref, type Ref } from 'vue'
import { sendPost } from '@/common/request'
import { emit, msg, useSubmitLock, usePage } from '@/frame'

/** A workbench card's settings while the user edits them; they count once they are saved. */
export function useCardSettings<Settings extends object>(id: Id, saved: Settings) {
  const page = usePage()
  const extData = ref(structuredClone(saved)) as Ref<Settings>
  const saveSet = useSubmitLock(async () => {
    const body = { id, extData: JSON.stringify(extData.value) }
    if (!(await replyOrToast(sendPost('/api/homepage/updateSetting', body)))) return
    msg('保存成功!')
    emit('updateStudio')
    page.closePage()
    return true
  })
  return { extData, saveSet }
}
