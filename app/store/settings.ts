import type { StoreSettings } from '@contract'
import { defineStore } from 'pinia'
import { computed } from 'vue'
import { hasCode } from '@/common/formats'
import { stored } from '@/common/storage'

/** The switches of the current store, as last read. Pages take them from here without asking the backend again. */
export const useStoreSettings = defineStore('settings', () => {
  const record = stored<Partial<StoreSettings>>('storeSettings', {})
  return {
    record,
    /** 0 hand-tag store, 1 rooms only, 2 rooms with room cards. */
    storeModel: computed(() => Number(record.value.storeModel ?? 1)),
    /** Rooms are named by their code instead of their name. */
    showCode: computed(
      () => record.value.showRoomType !== undefined && !hasCode(record.value.showRoomType, '1'),
    ),
    /** Phone numbers of members are masked. */
    isPhoneEncryption: computed(() => hasCode(record.value.clockSetting?.phoneEncryption, '5')),
  }
})
