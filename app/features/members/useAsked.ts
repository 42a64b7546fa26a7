import { shallowRef } from 'vue'

/**
 * The search that a list belongs to, whatever is typed by now, as the question of its load. Every search is a question
 * of its own, also one for the same text.
 */
export function useAsked() {
  const asked = shallowRef<{ text: string; turn: number }>()
  let turns = 0
  return { asked, askFor: (text: string) => void (asked.value = { text, turn: ++turns }) }
}
