import type { StoreTotal } from '@contract'
import { replyOrToast } from '@/common/feedback'
import { onScopeDispose } from 'vue'
import { chooseStore } from '@/common/chosenStore'
import { sendPost } from '@/common/request'
import { ifStillHere, useSubmitLock } from '@/frame'

/** Asks the backend whether the owner may open the pages of a store. */
const mayEnter = () => ifStillHere(replyOrToast(sendPost('/api/homeAppletUser/addPushNum', { type: 999 })))

/** Opens the pages of a store, one at a time: a quick second tap on another store does nothing. */
export function useStoreLinks() {
  let gone = false
  onScopeDispose(() => (gone = true))

  return useSubmitLock(
    async ({ id }: Pick<StoreTotal, 'id'>, open: () => Promise<unknown>, { guarded = false } = {}) => {
      if ((guarded && !(await mayEnter())) || gone) return
      chooseStore(id)
      await open()
    },
  )
}
