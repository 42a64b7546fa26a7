import { computed } from 'vue'
import { readStored, stored } from '@/common/storage'

const KEPT = 10

/** The texts that were last searched for on this phone, the newest first, kept under this key. */
export function useSearchHistory(key: string) {
  const kept = stored<string[] | null>(key, null)
  const texts = computed(() => kept.value ?? [])
  return {
    texts,
    add(text: string) {
      // Another search page may have lain over this one, and stored texts of its own.
      const former = readStored<string[] | null>(key) ?? []
      kept.value = [text, ...former.filter((one) => one !== text)].slice(0, KEPT)
    },
    clear() {
      kept.value = null
    },
  }
}
