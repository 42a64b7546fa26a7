import { inject, shallowRef, watch, type InjectionKey, type Ref } from 'vue'
import { useLoad } from '@/common/load'

/** Changes whenever the workbench wants its cards to load their figures again. */
export const cardRefresh: InjectionKey<Ref<number>> = Symbol('cardRefresh')

/** The figures of a workbench card: loaded when it appears, and again with every refresh of the workbench. */
export function useCard<T, Question = undefined>(
  load: (question: Question) => Promise<T>,
  question?: () => Question,
) {
  const state = useLoad(load, question)
  void state.reload()
  // The card has its new settings by then.
  watch(inject(cardRefresh, shallowRef(0)), state.reload, { flush: 'post' })
  return state
}
