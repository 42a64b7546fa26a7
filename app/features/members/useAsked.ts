import { shallowRef } from 'vue'

/**
 * Keeps the text that was last searched for, as the question of a `useLoad`: the search field may hold another text by
 * now. `turn` makes every search a new question, so that searching for the same text again also reloads the list.
 */
export function useAsked() {
  const asked = shallowRef<{ text: string; turn: number }>()
  let turns = 0
  return { asked, askFor: (text: string) => void (asked.value = { text, turn: ++turns }) }
}
