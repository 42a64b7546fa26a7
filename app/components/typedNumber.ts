import { computed, ref, watch } from 'vue'

export interface NumberRules {
  /** How many digits may follow the decimal point. */
  places: number
  mayBeNegative?: boolean
}

/**
 * Corrects what the user has typed or pasted into a field for numbers. Returns `undefined` if it isn't a number; the
 * field then keeps its former text. For whole numbers the decimal point itself stays until the field is left: without
 * it, "1.5" would become 15.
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
 * For a number's field. The tap that enters it marks the whole number, so that typing replaces it; another tap sets the
 * caret. A 0 disappears while the field has the focus. `take` gets the typed number as a text, "" for an emptied field,
 * and what the number was before; it returns the value that it made of them.
 */
export function useTypedNumber(
  value: () => Value,
  rules: () => NumberRules,
  take: (text: string, former: Value) => Value,
) {
  /** What the user has typed; only set while the field has the focus. */
  const text = ref<string>()
  let given: Value
  /** What the number was when the field was entered, or when it last changed in another way than by typing. */
  let former: Value
  /** The field has the focus, but the tap that gave it isn't over, or there was none. */
  let isEntering = false
  const shown = computed(() => text.value ?? String(value() ?? ''))

  // If the number changes in another way, as by a button beside the field, the new number replaces what was typed.
  watch(value, (now) => {
    if (Number(now) === Number(given)) return
    text.value = undefined
    former = now
  })

  function focus() {
    isEntering = true
    former = value()
    if (isZero(former)) text.value = ''
  }

  function click(event: Event) {
    if (isEntering) (event.target as HTMLInputElement).select()
    isEntering = false
  }

  function input(event: Event) {
    isEntering = false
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
    given = take(typed.replace(/\.$|^-$/, ''), former)
  }

  function blur() {
    text.value = undefined
  }

  return {
    shown,
    /** The hidden 0 is shown as a placeholder. */
    placeholder: computed(() => (text.value === '' && isZero(value()) ? '0' : undefined)),
    isEmptied: () => text.value === '',
    on: { focus, click, input, compositionend: input, blur },
  }
}
