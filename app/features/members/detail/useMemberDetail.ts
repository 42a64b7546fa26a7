import { same, type Id, type MemberUser } from '@contract'
import { computed, onScopeDispose, reactive, watch } from 'vue'
import { useLoad } from '@/common/load'
import { dataOf } from '@/common/request'
import { readStored, writeStored } from '@/common/storage'
import { onShow } from '@/frame'
import { getUserDetail, getUserLabelList } from '../requests'
import type { HistoryKind } from './histories'
import { tabs, type Counts, type DetailForm, type Section } from './tabs'

const LAST_TAB = 'lastActiveTab'

/** A member with what they hold (with `cardId` only that card), and which of it is shown. */
export function useMemberDetail(form: DetailForm, memberId: Id, cardId?: Id) {
  const detail = useLoad(() => dataOf(getUserDetail(memberId)))
  const careLabels = useLoad(async () => (form === 'report' ? [] : dataOf(getUserLabelList(memberId))))
  const reload = () => Promise.all([detail.reload(), careLabels.reload()])
  // The user may come back from a recharge, which changes a card's balance.
  onShow(reload)

  const cards = computed(() =>
    (detail.data.value?.cardList ?? []).filter(({ id }) => !cardId || same(id, cardId)),
  )
  const counts = computed((): Counts => {
    const { number = 0, couponNumber = 0 } = detail.data.value ?? {}
    return detail.failed.value
      ? undefined
      : { cards: cards.value.length, vouchers: number, coupons: couponNumber }
  })

  /** `turn` counts the user's choices: each one shows its section anew. */
  const shown = reactive({ tab: tabs.profile as number, history: 'money' as HistoryKind, turn: 0 })
  const isShown = ({ tab, history = shown.history }: Section) =>
    tab === shown.tab && history === shown.history
  function show({ tab, history = shown.history }: Omit<Section, 'name'>) {
    Object.assign(shown, { tab, history, turn: shown.turn + 1 })
  }

  if (form === 'detail') {
    const remembered = Object.values(tabs).find((tab) => same(tab, readStored(LAST_TAB)))
    watch(detail.data, () => !shown.turn && remembered && show({ tab: remembered }), { once: true })
    onScopeDispose(() => writeStored(LAST_TAB, shown.tab))
  }

  function saved(user: MemberUser) {
    detail.data.value = { ...detail.data.value!, user }
  }

  return { detail: { ...detail, reload }, careLabels, cards, counts, shown, isShown, show, saved }
}
