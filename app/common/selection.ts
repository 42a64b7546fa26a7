import { shallowReactive, shallowRef } from 'vue'
import { showModal } from '@/frame'

export interface Choice<Entry> {
  key: number
  entry: Entry
  count: number
}

/** What somebody has chosen from a catalogue, in that order, and how many of each. */
export function useSelection<Entry>(isSame: (a: Entry, b: Entry) => boolean) {
  const chosen = shallowRef<Choice<Entry>[]>([])
  let lastKey = 0
  const choiceOf = (entry: Entry) => chosen.value.find((one) => isSame(one.entry, entry))

  /** Adds a new line, even if the entry has one already. */
  function add(entry: Entry, count: number) {
    chosen.value = [...chosen.value, shallowReactive({ key: ++lastKey, entry, count })]
  }

  function remove(choice?: Choice<Entry>) {
    chosen.value = chosen.value.filter((one) => one !== choice)
  }

  /** For the catalogue, where an entry has one line. At 0 the line goes without a question. */
  function setCount(entry: Entry, count: number) {
    const choice = choiceOf(entry)
    if (count < 1) remove(choice)
    else if (choice) choice.count = count
    else add(entry, count)
  }

  /** For the list of what is chosen. At 0 the user is asked: the line goes, or one piece stays. */
  async function change(choice: Choice<Entry>, count: number) {
    choice.count = count
    if (count) return
    if (await showModal({ title: '提示', content: '确定不要了吗?' })) remove(choice)
    else choice.count = 1
  }

  return {
    chosen,
    countOf: (entry: Entry) => choiceOf(entry)?.count ?? 0,
    add,
    setCount,
    change,
    clear: () => void (chosen.value = []),
  }
}
