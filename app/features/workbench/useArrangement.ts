import { same, type HomeElement } from '@contract'
import { shallowRef, watch, type Ref } from 'vue'

/** Chosen elements in the user's order, and those among them that a search leaves to be seen. */
export function useArrangement(search: Ref<string>) {
  const chosen = shallowRef<HomeElement[]>([])
  const shown = shallowRef<HomeElement[]>([])
  watch(
    [chosen, search],
    () => (shown.value = chosen.value.filter(({ elementName }) => elementName.includes(search.value))),
  )

  return {
    chosen,
    shown,
    /** An order among some of them lasts only as long as the search. */
    sort(elements: HomeElement[]) {
      if (elements.length === chosen.value.length) chosen.value = elements
      else shown.value = elements
    },
    has: (element: HomeElement) => chosen.value.some(({ id }) => same(id, element.id)),
    add: (element: HomeElement) => (chosen.value = [...chosen.value, element]),
    remove: (element: HomeElement) => (chosen.value = chosen.value.filter(({ id }) => !same(id, element.id))),
  }
}
