import { isOn, type Id } from '@contract'
import { hasCode } from '@/common/formats'
import { useLoad } from '@/common/load'
import { dataOf, NoAnswer, sendGet, sendPost } from '@/common/request'
import { readStored, writeStored } from '@/common/storage'
import { useSession } from '@/store/session'

/**
 * Reads the two settings that decide whether the cash flow counts reservation orders. They are those of the owner's
 * default store; the owner's first page reads them for the reports. A setting that can't be read stays as it was.
 */
export function loadReservationSettings(storeId: Id) {
  const store = dataOf(sendPost('/api/homeApplet/room/getByStore', { storeId }))
  const merchant = dataOf(sendGet('/api/homeApplet/room/getMerchantConfigInfo', { storeId }))
  return Promise.all([
    store.then(({ isCashFlow }) => writeStored('isCashFlow', isCashFlow ?? null)),
    merchant.then(({ jumpUrlSet }) => writeStored('jumpUrlSet', jumpUrlSet ?? null)),
  ])
}

const settings = () => [readStored<unknown>('isCashFlow'), readStored<unknown>('jumpUrlSet')]

/** Whether the cash flow counts reservation orders. If the owner's first page hasn't read the settings, this does. */
export function useReservationIncome() {
  const { defaultStore } = useSession()
  const shown = useLoad(async () => {
    if (defaultStore && settings().includes(undefined))
      // Settings that are refused count as off. Without an answer the load fails, and the user can try again.
      await loadReservationSettings(defaultStore).catch((error: unknown) => {
        if (error instanceof NoAnswer) throw error
      })
    const [isCashFlow, jumpUrlSet] = settings()
    return isOn(isCashFlow) && (hasCode(jumpUrlSet, '7') || hasCode(jumpUrlSet, '8'))
  })
  void shown.reload()
  return shown
}
