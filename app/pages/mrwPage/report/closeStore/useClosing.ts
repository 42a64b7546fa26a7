import { errCodes, same, type StoreTotal } from '@contract'
import { shallowRef } from 'vue'
import { sendOnce } from '@/common/sendOnce'
import { dataOf, reasonOf, sendPost } from '@/common/request'
import { refreshUser } from '@/features/account/user'
import { useStoreChoice } from '@/features/storeAdmin/useStoreChoice'
import { msg, openLayer, waitFor } from '@/frame'
import ConfirmClosing from './ConfirmClosing.vue'

/** When the reply gets lost, the list of the owner's stores shows whether the store is closed. */
const sendClosing = ({ id, name }: StoreTotal) =>
  sendOnce({
    key: `close store ${id}`,
    order: { id, name },
    send: () => sendPost('/api/homeAppletStoreManage/closeStore', { storeId: id, type: 0 }),
    async trace({ order }) {
      const { storeTotal } = await dataOf(sendPost('/api/reportForm/homeTotalIncome'))
      return !storeTotal.some((one) => same(one.id, order.id)) && `${order.name}已关闭`
    },
    certain: true,
  })

export function useClosing() {
  const choice = useStoreChoice()
  const { store, stores } = choice
  /** Keeps a second request from being sent: the back key can close the dialog while the first is under way. */
  const busy = shallowRef(false)

  function closed() {
    store.value = undefined
    msg('关闭成功')
    // The owner's default store may be another one now.
    void refreshUser({ quiet: true })
  }

  /** Returns true if the dialog can close. */
  async function confirmOne(chosen: StoreTotal) {
    if (busy.value) return false
    busy.value = true
    try {
      const { errCode, errMsg } = await waitFor(sendClosing(chosen))
      if (errCode === errCodes.success) closed()
      else msg(errMsg || '关闭失败')
      return true
    } catch (error) {
      msg(reasonOf(error))
      return false
    } finally {
      busy.value = false
      // After a refusal, too: the store may not be the owner's any more.
      void stores.reload()
    }
  }

  function closeStore() {
    const chosen = store.value
    if (!chosen) return msg('请选择门店!')
    void openLayer(ConfirmClosing, { storeName: chosen.name, submit: () => confirmOne(chosen) })
  }

  return { choice, closeStore, busy }
}
