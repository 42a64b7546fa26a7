import type { Id } from '@contract'
import { ref, type Ref } from 'vue'
import { saveCardSettings } from '@/components/setStudio/card'
import { once, usePage } from '@/frame'

/** A workbench card's settings while the user edits them; they count once they are saved. */
export function useCardSettings<Settings extends object>(id: Id, saved: Settings) {
  const page = usePage()
  const extData = ref(structuredClone(saved)) as Ref<Settings>
  const saveSet = once(async () => {
    if (!(await saveCardSettings(id, extData.value))) return
    page.closePage()
    return true
  })
  return { extData, saveSet }
}
