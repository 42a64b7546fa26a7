import { errCodes, isOn, roomNaming, same, storeModels, type Id, type StoreSettings } from '@contract'
import { defineStore } from 'pinia'
import { computed } from 'vue'
import { hasCode } from '@/common/formats'
import { sendGet } from '@/common/request'
import { stored } from '@/common/storage'
import { useSession } from './session'

/** The settings of the current store, as last read. Pages take them from here instead of asking the backend again. */
export const useStoreSettings = defineStore('settings', () => {
  const session = useSession()
  const kept = stored<{ storeId?: Id; settings?: Partial<StoreSettings> }>('storeSettings', {})
  /**
   * Until this store's settings have been read once, it has only the store's mode, which comes with the login, and
   * calls technicians by their names.
   */
  const record = computed((): Partial<StoreSettings> => {
    const { storeId, settings } = kept.value
    const isOfThisStore = session.isOwner || same(storeId, session.storeInfo.id)
    const known = (isOfThisStore && settings) || { staffShowNameOrCode: 1 }
    return { storeModel: session.storeInfo.storeModel, ...known }
  })

  /**
   * Reads the settings of the login's store, or of the one that an owner names. If the backend refuses, the old ones
   * stay.
   */
  async function load(storeId?: Id) {
    const { token } = session
    const reply = await sendGet('/api/staffApplet/room/getByStore', { storeId })
    // The user may have switched the store meanwhile.
    if (reply.errCode === errCodes.success && session.token === token)
      kept.value = { storeId: storeId ?? session.storeInfo.id, settings: reply.data }
    return reply
  }

  return {
    record,
    load,
    /** See `storeModels`. */
    storeModel: computed(() => Number(record.value.storeModel ?? storeModels.rooms)),
    /** Rooms are shown by their code instead of their name. */
    showCode: computed(
      () => record.value.showRoomType !== undefined && !hasCode(record.value.showRoomType, roomNaming.byName),
    ),
    /** Every payment with a member card needs an SMS code. */
    isConsumeSms: computed(() => isOn(record.value.isConsumeSms)),
    /** A card can be recharged even if its type is off sale. */
    isRecharge: computed(() => !!Number(record.value.clockSetting?.isRecharge)),
    /** Phone numbers of members are masked. */
    isPhoneEncryption: computed(() => hasCode(record.value.clockSetting?.phoneEncryption, '5')),
    /** Staff may punch in and out on their phones. */
    canPunchByPhone: computed(() => isOn(record.value.isPunchByPhone) && isOn(record.value.isSignin)),
  }
})
