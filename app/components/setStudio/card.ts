import { inject, shallowRef, watch, type InjectionKey, type Ref } from 'vue'
import { useLoad } from '@/common/load'

/** Changes when the cards of the workbench are to load again. */
export const cardRefresh: InjectionKey<Ref<number>> = Symbol('cardRefresh')

/** The figures of a workbench card. Loads when the card appears, and whenever the workbench refreshes. */
export function useCard<T, Question = undefined>(
  load: (question: Question) => Promise<T>,
  question?: () => Question,
) {
  const state = useLoad(load, question)
  void state.reload()
  // `post`, because the card gets its new settings in the same update.
  watch(inject(cardRefresh, shallowRef(0)), state.reload, { flush: 'post' })
  return state
}
