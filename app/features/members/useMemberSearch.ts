import { errCodes, type MemberUser } from '@contract'
import { computed, ref, shallowRef } from 'vue'
import { usePagedList, type LoadState } from '@/common/load'
import { dataOf, reasonOf, Refusal } from '@/common/request'
import { msg, usePage } from '@/frame'
import { CARDS_A_PAGE, getCardInfoPage, getUserByParam } from './requests'
import { useAsked } from './useAsked'
import { useSearchHistory } from './useSearchHistory'

const PHONE_LENGTH = 11
/** How long the first cards wait for the member, to appear together. After that a free place is kept for the member. */
const CARDS_WAIT = 1000

/** The result of looking for a member by phone number. Without either field there is no such member. */
interface Profile {
  member?: MemberUser
  failed?: string
}

const profileOf = (phone: string): Promise<Profile> =>
  dataOf(getUserByParam(phone)).then(
    ([member]) => ({ member }),
    (error: unknown) => ({ failed: reasonOf(error, '加载失败') }),
  )

/** The cards that fit a text, and for a whole phone number its member. */
export function useMemberSearch(initial = '') {
  const history = useSearchHistory('queryHistory')
  const typed = ref(initial)
  const { asked, askFor } = useAsked()
  const { pause, listen } = usePage()
  /** True once a search has ended, whether it succeeded or failed. */
  const hasSearch = ref(false)

  async function pageOf(offset: number, text: string) {
    const reply = await getCardInfoPage(text, offset)
    if (offset === 1) history.add(text)
    if (reply.errCode === errCodes.memberRefused) msg(reply.errMsg)
    if (reply.errCode !== errCodes.success) throw new Refusal(reply)
    const profile = shallowRef<Profile>()
    const asksForMember = offset === 1 && text.length === PHONE_LENGTH
    if (asksForMember) {
      const arrived = profileOf(text).then((found) => (profile.value = found))
      await Promise.race([arrived, pause(CARDS_WAIT)])
    }
    return {
      items: reply.data.list,
      more: offset * CARDS_A_PAGE < reply.data.total,
      profile,
      asksForMember,
    }
  }

  const cards = usePagedList(
    async (offset, question: typeof asked.value) =>
      question
        ? pageOf(offset, question.text).finally(() => (hasSearch.value = true))
        : { items: [], more: false, profile: undefined, asksForMember: false },
    () => asked.value,
    ({ id }) => id,
  )
  const profile = computed(() => cards.firstPage.value?.profile?.value)
  const awaitsMember = computed(() => !!cards.firstPage.value?.asksForMember && !profile.value)
  const profileState: LoadState = {
    ...cards,
    failed: computed(() => profile.value?.failed ?? ''),
    moreFailed: undefined,
  }

  function search(text = typed.value) {
    typed.value = text
    if (text) return askFor(text.trim())
    asked.value = undefined
    msg('请输入手机号')
  }
  if (initial) search()
  listen('memberChanged', ({ cards: cardsChanged }) => {
    if (asked.value && (cardsChanged || profile.value?.member)) askFor(asked.value.text)
  })

  return {
    history,
    typed,
    asked,
    hasSearch,
    search,
    cards,
    profile,
    profileState,
    /** The cards are there, but not yet the member with this phone number. */
    awaitsMember,
    /** Everything has been answered, and the field still holds the text that it was asked for. */
    settled: computed(
      () =>
        !!cards.data.value &&
        !awaitsMember.value &&
        !profile.value?.failed &&
        typed.value.trim() === asked.value?.text,
    ),
  }
}
