/** True for a value with nothing in it to send or to open. The text "0" and an object aren't empty. */
export function isEmpty(value: unknown): boolean {
  if (value == null || value === '' || value === 'undefined' || value === 0 || value === false) return true
  if (Array.isArray(value) && value.length === 1) {
    const only: unknown = value[0]
    return only == null || only === '' || only === 'undefined' || (Array.isArray(only) && only.length === 0)
  }
  return (value as { length?: unknown }).length === 0
}
