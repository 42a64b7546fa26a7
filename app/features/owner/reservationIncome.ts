import { isOn, type Id } from '@contract'
import { hasCode } from '@/common/formats'
import { useLoad } from '@/common/load'
import { dataOf, NoAnswer, sendGet, sendPost } from '@/common/request'
import { readStored, writeStored } from '@/common/storage'
import { useSession } from '@/store/session'

/**
 * Whether the cash flow counts reservation orders. Two settings of the owner's default store decide it; the home reads
 * them for the reports. One that can't be read stays as it was.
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

/** For the cash flow, which asks for them itself as long as the home has brought none. */
export function useReservationIncome() {
  const { defaultStore } = useSession()
  const shown = useLoad(async () => {
    if (defaultStore && settings().includes(undefined))
      await loadReservationSettings(defaultStore).catch((error: unknown) => {
        if (error instanceof NoAnswer) throw error
      })
    const [isCashFlow, jumpUrlSet] = settings()
    return isOn(isCashFlow) && (hasCode(jumpUrlSet, '7') || hasCode(jumpUrlSet, '8'))
  })
  void shown.reload()
  return shown
}
