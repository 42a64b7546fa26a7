import type { Id } from '@contract'
import { ref, type Ref } from 'vue'
import { attempt, sendPost } from '@/common/request'
import { emit, msg, once, usePage } from '@/frame'

/** A workbench card's settings while the user edits them; they count once they are saved. */
export function useCardSettings<Settings extends object>(id: Id, saved: Settings) {
  const page = usePage()
  const extData = ref(structuredClone(saved)) as Ref<Settings>
  const saveSet = once(async () => {
    const body = { id, extData: JSON.stringify(extData.value) }
    if (!(await attempt(sendPost('/api/homepage/updateSetting', body, 'JSON')))) return
    msg('保存成功!')
    emit('updateStudio')
    page.closePage()
    return true
  })
  return { extData, saveSet }
}
