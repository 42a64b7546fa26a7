/**
 * A copy of a record in which these fields are numbers: a backend may send them as text, and "1" is neither equal to 1
 * nor added to it. What is absent stays so.
 */
export function withNumbers<T extends object>(record: T, ...fields: (keyof T)[]): T {
  const copy = { ...record }
  for (const field of fields) {
    const value: unknown = record[field]
    if (value != null && value !== '') copy[field] = Number(value) as T[typeof field]
  }
  return copy
}
