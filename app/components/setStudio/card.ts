import type { Id } from '@contract'
import { inject, shallowRef, watch, type InjectionKey, type Ref } from 'vue'
import { useLoad } from '@/common/load'
import { attempt, sendPost } from '@/common/request'
import { msg } from '@/frame'

/** Changes whenever the workbench wants its cards to load their figures again. */
export const cardRefresh: InjectionKey<Ref<number>> = Symbol('cardRefresh')

/** The figures of a workbench card: loaded when it appears, and again with every refresh of the workbench. */
export function useCard<T>(load: () => Promise<T>) {
  const state = useLoad(load)
  void state.reload()
  // The card has its new settings by then.
  watch(inject(cardRefresh, shallowRef(0)), state.reload, { flush: 'post' })
  return state
}

/** Saves what a card's settings page has changed. */
export async function saveCardSettings(id: Id, settings: object): Promise<boolean> {
  const saved = await attempt(
    sendPost('/api/homepage/updateSetting', { id, extData: JSON.stringify(settings) }, 'JSON'),
  )
  if (saved) msg('保存成功!')
  return !!saved
}
