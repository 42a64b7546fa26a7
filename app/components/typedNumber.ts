import { computed, ref, watch } from 'vue'

export interface NumberRules {
  /** How many digits may follow the point. */
  places: number
  mayBeNegative?: boolean
}

/**
 * What stands in the field after it was typed in or pasted into; undefined where that is no number, and the field stays as
 * it was. A count keeps the point itself until the field is left: without it "1.5" would become 15.
 */
export function typedNumber(entered: string, { places, mayBeNegative }: NumberRules): string | undefined {
  const text = entered
    .normalize('NFKC')
    .replaceAll('。', '.')
    .replace(/[,\s]/g, '')
    .replace(/^(-?)\./, '$10.')
    .replace(/^(-?)0+(?=\d)/, '$1')
  const kept = places ? text : text.replace(/(\d\.)\d+$/, '$1')
  const shape = new RegExp(`^${mayBeNegative ? '-?' : ''}(\\d{1,8}(\\.\\d{0,${places}})?)?$`)
  return shape.test(kept) ? kept : undefined
}

type Value = number | string | null | undefined
const isZero = (value: Value) => value !== '' && value != null && Number(value) === 0

/**
 * A field for a number. A 0 leaves it while it is used, so that what is typed replaces it wherever the caret stands. `take`
 * gets the number as text, "" for an emptied field, and returns what it made of it.
 */
export function useTypedNumber(value: () => Value, rules: () => NumberRules, take: (text: string) => Value) {
  /** Only while the field is used. */
  const text = ref<string>()
  let given: Value
  const shown = computed(() => text.value ?? String(value() ?? ''))

  // A number that changes otherwise, by a button beside the field, replaces what was typed.
  watch(value, (now) => {
    if (Number(now) !== Number(given)) text.value = undefined
  })

  function focus() {
    if (isZero(value())) text.value = ''
  }

  function input(event: Event) {
    if ((event as InputEvent).isComposing) return
    const field = event.target as HTMLInputElement
    const typed = typedNumber(field.value, rules())
    const next = typed ?? shown.value
    if (field.value !== next) {
      const behindCaret = field.value.length - (field.selectionEnd ?? field.value.length)
      field.value = next
      const caret = Math.max(next.length - behindCaret, 0)
      field.setSelectionRange(caret, caret)
    }
    if (typed === undefined) return
    text.value = typed
    given = take(typed.replace(/\.$|^-$/, ''))
  }

  function blur() {
    text.value = undefined
  }

  return {
    shown,
    /** The 0 that has left the field stands behind it. */
    placeholder: computed(() => (text.value === '' && isZero(value()) ? '0' : undefined)),
    isEmptied: () => text.value === '',
    on: { focus, input, compositionend: input, blur },
  }
}
