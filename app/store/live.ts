import { same, type AppVersion } from '@contract'
import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'

/** State that lasts only as long as the app runs. */
export const useLive = defineStore('live', () => {
  /** A message arrived that the messages tab hasn't shown yet. */
  const unreadPush = ref(false)
  /** 1 until the app update has been handled in this run, then 2. */
  const showNum = ref(1)
  /** The newer version on offer, whichever page found it. */
  const newerVersion = shallowRef<AppVersion>()
  /** It can't be put off. */
  const mustUpdate = computed(() => same(newerVersion.value?.updateType, 2))
  return { unreadPush, showNum, newerVersion, mustUpdate }
})
