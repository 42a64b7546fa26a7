/*
 * Decides whether the punch may be sent, and words the line that tells the user why. The store's
 * settings choose between two proofs, position or Wi-Fi network, and the computed result follows
 * whatever was loaded last. `reload` has to fetch the settings first, since they decide what is
 * then asked of the phone.
 */
import { punchProofs, same } from '@contract'
import { toastIfThrown } from '@/common/feedback'
import { computed } from 'vue'
import { toArray } from '@/common/formats'
import { useLoad } from '@/common/load'
import { dataOf } from '@/common/request'
import { device } from '@/device'
import { fullBssid } from '@/features/attendance/bssid'
import { useStoreSettings } from '@/store/settings'
import { isInRange, spansTheGlobe } from './distance'

/**
 * Whether the phone is where its store lets staff punch. If its position or network can't be read, the last one counts.
 */
export function useProof() {
  const storeSettings = useStoreSettings()
  const settings = useLoad(() =>
    dataOf(toastIfThrown(storeSettings.load(), (reason) => `获取门店配置信息：${reason}`)),
  )
  const position = useLoad(() => device().position())
  const network = useLoad(() => device().wifi.connected())

  const proof = computed(() => {
    const place = settings.data.value
    // Without settings there is no proof, and `usePunch` then sends nothing.
    if (!place) return undefined
    if (same(place.isPunch, punchProofs.position)) {
      const canClock = isInRange(place, position.data.value)
      const line = `${canClock ? '已' : '未'}进入打卡范围：${toArray(place.mapAddress)[1] ?? ''}`
      return { byPosition: true, canClock, line, hindrance: '不在打卡范围' }
    }
    const canClock = same(fullBssid(network.data.value?.BSSID ?? ''), fullBssid(place.bssId ?? ''))
    const line = `${canClock ? '已' : '未'}连接指定WIFI：${place.wifiName ?? ''}`
    return { byPosition: false, canClock, line, hindrance: '未连接指定WIFI' }
  })

  /** Reads the store's settings, then the phone's network or position, whichever the store asks for. */
  async function reload() {
    await settings.reload()
    const place = settings.data.value
    if (!place || settings.failed.value) return
    // `proof` is computed from the settings just loaded, so `byPosition` already reflects the
    // present choice.
    if (!proof.value?.byPosition) await network.reload()
    else if (!spansTheGlobe(place)) await position.reload()
  }

  // `failed` speaks for the settings alone; a failed reading of the position or network doesn't
  // show in it.
  return {
    data: proof,
    loading: computed(() => [settings, position, network].some(({ loading }) => loading.value)),
    failed: settings.failed,
    reload,
  }
}
