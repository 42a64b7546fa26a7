import { shallowRef } from 'vue'
import { readStored, writeStored } from '@/common/storage'

const KEPT = 3

/** The last different remarks that were typed on this phone, the oldest first. */
export function useRemarkHistory(key: string) {
  function read() {
    const kept = readStored(key)
    return Array.isArray(kept) ? kept.map(String) : []
  }
  const remarks = shallowRef(read())

  /** A remark that is used again keeps its place. */
  function remember(remark: string) {
    const kept = read()
    remarks.value = remark && !kept.includes(remark) ? [...kept, remark].slice(-KEPT) : kept
    writeStored(key, remarks.value)
  }
  return { remarks, remember }
}
