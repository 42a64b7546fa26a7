/**
 * Returns a copy of the record with these fields as numbers. A backend may send them as text, and "1" neither equals
 * 1 nor adds up with it. Absent fields stay absent.
 */
export function withNumbers<T extends object>(record: T, ...fields: (keyof T)[]): T {
  const copy = { ...record }
  for (const field of fields) {
    const value: unknown = record[field]
    if (value != null && value !== '') copy[field] = Number(value) as T[typeof field]
  }
  return copy
}
