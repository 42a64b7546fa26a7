/** A list as it arrives: in a JSON body as such, in a query or a form joined by commas. */
export const listOf = (value: unknown): string[] =>
  (Array.isArray(value) ? value : value == null ? [] : String(value).split(','))
    .map((one) => String(one).trim())
    .filter(Boolean)
