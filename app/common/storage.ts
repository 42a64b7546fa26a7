import { customRef, type Ref } from 'vue'

/** Reads a value from the phone's storage, where each is kept as JSON text. */
export function readStored<T>(key: string): T | undefined {
  const text = localStorage.getItem(key)
  if (text === null) return undefined
  try {
    return JSON.parse(text) as T
  } catch {
    return undefined
  }
}

/** Stores a value; `undefined` removes it. */
export function writeStored(key: string, value: unknown) {
  if (value === undefined) localStorage.removeItem(key)
  else localStorage.setItem(key, JSON.stringify(value))
}

/**
 * A ref that starts with the stored value and stores every change. Setting `undefined` removes the value and restores
 * `initial`.
 */
export function stored<T>(key: string, initial: T): Ref<T, T | undefined> {
  let value = readStored<T>(key) ?? initial
  return customRef((track, trigger) => ({
    get() {
      track()
      return value
    },
    set(next: T | undefined) {
      value = next ?? initial
      writeStored(key, next)
      trigger()
    },
  }))
}
