import {
  errCodes,
  pick,
  same,
  type DataRatioSetting,
  type DataRatioUser,
  type Id,
  type StoreTotal,
} from '@contract'
import { computed, ref, shallowRef, watch } from 'vue'
import { useLoad } from '@/common/load'
import { dataOf, reasonOf, sendGet } from '@/common/request'
import { amend, sendSeen } from '@/common/seen'
import { byCompany, useOwnersStores } from '@/features/owner/stores'
import { msg, openLayer, openPage, waitFor } from '@/frame'
import ConfirmShare from './ConfirmShare.vue'
import { useHistoryJobs } from './useHistoryJobs'

const ALL = 100
const readSetting = (storeId: Id) => dataOf(sendGet('/api/homeAppletUser/getDataRatio', { storeId }))
const ratioOf = ({ ratio }: DataRatioSetting) => Math.trunc(Number(ratio)) || ALL
const idsOf = (accounts: DataRatioUser[]) => ({ ids: accounts.map(({ userId }) => String(userId)) })

/**
 * How much of a store's bills its accounts see. Only a form that was filled with the store's own setting can be saved.
 */
export function useDataShare() {
  const stores = useOwnersStores()
  const storeList = computed(() => byCompany(stores.data.value?.storeTotal ?? []))
  const jobs = useHistoryJobs(() => (stores.data.value?.storeTotal ?? []).map(({ id }) => id))
  void stores.reload()

  const store = shallowRef<StoreTotal>()
  /**
   * Counts how often a store was chosen. Each choice, even of the same store, reads the setting anew and drops what
   * wasn't saved.
   */
  const choices = shallowRef(0)
  const percentage = ref(ALL)
  const chooseAccountList = shallowRef<DataRatioUser[]>([])
  /** The accounts as they were read or last saved. */
  let known = idsOf([])
  const handleHistory = ref(true)
  /** What is stored for the store; undefined without a setting. */
  const oldPercentage = shallowRef<number>()

  const setting = useLoad(
    async ({ storeId }) => ({ stored: await readSetting(storeId) }),
    () => ({ storeId: store.value?.id ?? '', choice: choices.value }),
  )
  function fill(stored?: DataRatioSetting | null) {
    percentage.value = stored ? ratioOf(stored) : ALL
    oldPercentage.value = stored ? ratioOf(stored) : undefined
    chooseAccountList.value = stored?.dataRatioUserList ?? []
    known = idsOf(chooseAccountList.value)
    handleHistory.value = !stored
  }
  watch(setting.data, (reply) => fill(reply?.stored))
  /** Whether the form holds the store's own setting. Before a store is chosen it holds the first values. */
  const isKnown = computed(() => !store.value || !!setting.data.value)

  async function handleSaleClickRes() {
    const chosen = await openPage('pages/mrwPage/report/chooseStore', {
      storeList: storeList.value,
      chosen: store.value?.id,
    })
    if (!chosen) return
    store.value = chosen
    choices.value++
  }

  async function addAccount() {
    if (!store.value) return msg('请选择门店!')
    const { id: storeId } = store.value
    const accounts = await openPage('pages/mrwPage/report/chooseAccount', {
      storeId,
      chooseAccountList: chooseAccountList.value,
    })
    if (accounts) chooseAccountList.value = accounts
  }
  const remove = (index: number) =>
    (chooseAccountList.value = chooseAccountList.value.filter((_, place) => place !== index))

  const busy = shallowRef(false)
  /** Returns true if the dialog can close. */
  async function updateData(storeId: Id) {
    if (busy.value) return false
    busy.value = true
    const ratio = percentage.value
    const chosen = chooseAccountList.value
    let now = chosen
    let saved = chosen
    // The dialog has named the share, so it is saved as it is. The accounts are merged: whatever either administrator
    // has added or taken out stays so.
    const call = amend({
      shown: known,
      change: idsOf(chosen),
      async read() {
        now = (await readSetting(storeId))?.dataRatioUserList ?? []
        return idsOf(now)
      },
      rival: () => '',
      save({ ids }, seen) {
        saved = ids.map((id) => [...chosen, ...now].find(({ userId }) => same(userId, id))!)
        const dataRatioUserList = saved.map(pick('userId', 'userName', 'userPhone'))
        const share = { storeId, ratio, dataRatioUserList, handleHistory: handleHistory.value }
        return sendSeen('POST /api/homeAppletUser/updateDataRatio', share, seen)
      },
    })
    try {
      const reply = await waitFor(call)
      if (reply.errCode !== errCodes.success) msg(reply.errMsg || '保存失败')
      else {
        if (store.value?.id === storeId) {
          chooseAccountList.value = saved
          known = idsOf(saved)
        }
        if (reply.data) void jobs.follow(storeId, reply.data, 0)
        else msg('权限占比保存成功!')
      }
      return true
    } catch (error) {
      msg(reasonOf(error))
      // A job may have begun, although the reply with its number got lost.
      void jobs.latest.reload()
      return false
    } finally {
      busy.value = false
    }
  }

  function updateDataBefore() {
    if (!store.value) return msg('请选择门店!')
    if (!isKnown.value) return
    const { id: storeId } = store.value
    // Somebody else may have changed the share meanwhile: the dialog then names theirs.
    readSetting(storeId).then(
      (stored) => {
        if (store.value?.id === storeId) oldPercentage.value = stored ? ratioOf(stored) : undefined
      },
      () => {},
    )
    void openLayer(ConfirmShare, {
      percentage,
      oldPercentage,
      handleHistory,
      submit: () => updateData(storeId),
    })
  }

  return {
    stores,
    store,
    setting,
    isKnown,
    percentage,
    chooseAccountList,
    jobs,
    busy,
    handleSaleClickRes,
    addAccount,
    remove,
    updateDataBefore,
  }
}
