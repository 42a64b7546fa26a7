import type { Id } from '@contract'
import { hasCode, isOn } from '@/common/formats'
import { dataOf, sendGet, sendPost } from '@/common/request'
import { readStored, writeStored } from '@/common/storage'

/**
 * Whether the cash flow counts reservation orders. Two settings of the owner's default store decide it; the home reads
 * them, and the reports find them here. A setting that can't be read stays as it was.
 */
export const showsReservationIncome = () => {
  const jumpUrlSet = readStored<unknown>('jumpUrlSet')
  return isOn(readStored('isCashFlow')) && (hasCode(jumpUrlSet, '7') || hasCode(jumpUrlSet, '8'))
}

export function loadReservationSettings(storeId: Id) {
  const store = dataOf(sendPost('/api/homeApplet/room/getByStore', { storeId }))
  store.then(({ isCashFlow }) => writeStored('isCashFlow', isCashFlow)).catch(() => {})
  const merchant = dataOf(sendGet('/api/homeApplet/room/getMerchantConfigInfo', { storeId }))
  merchant.then(({ jumpUrlSet }) => writeStored('jumpUrlSet', jumpUrlSet)).catch(() => {})
}
