import type { AppVersion } from '@contract'
import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'

/** What lasts as long as the app runs, and no longer. */
export const useLive = defineStore('live', () => {
  /** A requested voice prompt, 1 to 13; the app takes it and sets it back to -1. */
  const audioPlaybackIndex = ref(-1)
  /** Takes a new value with every push message. */
  const msgChange = ref<string | number>(0)
  /** A message arrived that the messages tab hasn't shown yet. */
  const unreadPush = ref(false)
  /** 1 until the app update has been handled in this run, then 2. */
  const showNum = ref(1)
  /** The update that is on offer, whichever page has found it. */
  const newerVersion = shallowRef<AppVersion>()
  return { audioPlaybackIndex, msgChange, unreadPush, showNum, newerVersion }
})
