import { same, type ApiReply, type Id } from '@contract'
import { computed, shallowRef } from 'vue'
import { useLoad } from '@/common/load'
import { dataOrToast } from '@/common/feedback'
import { msg } from '@/frame'
import { failingBriefly } from './submit'

/** A list to choose from, whose first entry is chosen until another is. It loads at once. For `question` see `useLoad`. */
export function useChoice<Entry extends { id: Id }>(load: () => Promise<Entry[]>, question?: () => unknown) {
  const list = useLoad(load, question)
  void list.reload()
  const tapped = shallowRef<Id>()
  const entries = computed(() => list.data.value ?? [])
  const chosen = computed(() => entries.value.find(({ id }) => same(id, tapped.value)) ?? entries.value[0])
  return { list, entries, chosen, choose: (id: Id) => void (tapped.value = id) }
}
export type Choice<Entry extends { id: Id }> = ReturnType<typeof useChoice<Entry>>

/** Loads a list that should never be empty. If it is, the user is told of a failure, too. */
export async function someOf<Entry>(call: Promise<ApiReply<Entry[]>>, failure: string) {
  const entries = await dataOrToast(call, failingBriefly(failure))
  if (!entries.length) msg(failure)
  return entries
}
