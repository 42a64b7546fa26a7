import { same, type AppVersion } from '@contract'
import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'

/** State that lasts only as long as the app runs. */
export const useLive = defineStore('live', () => {
  /** The voice prompt to play, 1 to 13. The app plays it and sets this back to -1. */
  const audioPlaybackIndex = ref(-1)
  /** Changes with every push message. */
  const msgChange = ref<string | number>(0)
  /** A message arrived that the messages tab hasn't shown yet. */
  const unreadPush = ref(false)
  /** 1 until the app update has been handled in this run, then 2. */
  const showNum = ref(1)
  /** The newer version on offer, whichever page found it. */
  const newerVersion = shallowRef<AppVersion>()
  /** It can't be put off. */
  const mustUpdate = computed(() => same(newerVersion.value?.updateType, 2))
  return { audioPlaybackIndex, msgChange, unreadPush, showNum, newerVersion, mustUpdate }
})
