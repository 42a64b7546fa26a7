import { same, type Id } from '@contract'
import { reactive } from 'vue'

/** For so many milliseconds the input is kept. Later it would be for other guests. */
const KEPT_FOR = 10 * 60_000

/**
 * For a dialog that can be left by a tap beside it: its input is there again when it opens for the same room or tag.
 * Returns a function that gives the dialog its form.
 */
export function useLeftInput<Form extends object>(blank: Form) {
  let left: { id: Id; form: Form; at?: number } | undefined

  return function formFor(id: Id) {
    const isKept = left && same(left.id, id) && Date.now() - (left.at ?? 0) <= KEPT_FOR
    if (!isKept) left = { id, form: reactive({ ...blank }) as Form }
    const mine = left!
    return {
      form: mine.form,
      /** For when the dialog has closed. */
      keep: () => void (mine.at = Date.now()),
      /** For input that was sent or cancelled. */
      forget: () => void (left === mine && (left = undefined)),
    }
  }
}
