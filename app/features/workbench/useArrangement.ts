import { same, type HomeElement } from '@contract'
import { shallowRef, watch, type Ref } from 'vue'

/** The elements that the user has chosen, in their order, and those of them that match the search. */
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
    /** While a search hides some of the elements, the new order holds only until the search changes. */
    sort(elements: HomeElement[]) {
      if (elements.length === chosen.value.length) chosen.value = elements
      else shown.value = elements
    },
    has: (element: HomeElement) => chosen.value.some(({ id }) => same(id, element.id)),
    add: (element: HomeElement) => (chosen.value = [...chosen.value, element]),
    remove: (element: HomeElement) => (chosen.value = chosen.value.filter(({ id }) => !same(id, element.id))),
  }
}
