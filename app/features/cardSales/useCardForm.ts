import { isOn, same, type GiftKind, type Id, type IncludedEntry } from '@contract'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { staffLabel } from '@/common/formats'
import { useLoad } from '@/common/load'
import { toastIfThrown } from '@/common/feedback'
import { dataOf } from '@/common/request'
import { see } from '@/common/seen'
import { emit, msg, openPage, usePage, type ParamsOf } from '@/frame'
import { useSession } from '@/store/session'
import { useStoreSettings } from '@/store/settings'
import { kindNames, kinds, offerOf, type ByKind, type ExtraLine } from './gifts'
import { valueOf, type Sale, type Terms } from './order'
import { getRuleById, getTypeById } from './requests'

/** Tells all terms apart: a rule and a card type may have the same id. */
export const keyOf = (terms?: Terms) => terms && `${terms.isType ? 'type' : 'rule'} ${terms.id}`

const readTerms = ({ id, isType }: Terms, unpack?: typeof dataOf): Promise<Terms> =>
  isType ? getTypeById(id, unpack) : getRuleById(id, unpack)

/** The store may change its terms while the buyer is paying; the order would then be refused. */
const seeTerms = (terms: Terms) =>
  see('record', {
    name: '规则',
    shown: terms,
    read: () => readTerms(terms, dataOf),
    // The order is made of these terms, so it stays refused.
    change: (_, now) => valueOf(terms) !== valueOf(now) && '规则已变更，请返回重新选择',
  })

interface Host {
  /** The terms from which the user chooses one. */
  entries: () => Terms[]
  /** The store's switch for extra gifts on this form. */
  extrasSwitch: 'incomeItem' | 'rechargeItem'
  /** If the card type's own terms are the only entry, they hold even when the user unmarks them. */
  keepsOnlyEntry?: boolean
  /** For an owner: the store in which the sale is made. */
  storeId?: () => Id | undefined
}

/** The marked entry, its terms, and what the buyer takes of the gifts that they include. */
function useTerms({ entries, keepsOnlyEntry }: Host) {
  const markedKey = shallowRef<string>()
  const isMarked = (entry: Terms) => keyOf(entry) === markedKey.value
  const inForce = () => {
    const all = entries()
    return keepsOnlyEntry && all.length === 1 && all[0]!.isType ? all[0] : all.find(isMarked)
  }
  // When the marked entry leaves the list, its mark goes too: it must not be back with the entry.
  watch(entries, (all) => all.some(isMarked) || (markedKey.value = undefined))

  // The entry is the question, not just its id: when the store changes a marked rule, its terms are read anew.
  const load = useLoad(async (entry?: Terms) => entry && readTerms(entry), inForce)
  const terms = load.data

  const takenIds = reactive<ByKind<Id[]>>({ item: [], goods: [] })
  const forgetTaken = () => kinds.forEach((kind) => (takenIds[kind] = []))
  watch(() => keyOf(inForce()), forgetTaken, { flush: 'sync' })
  function takenOf(kind: GiftKind) {
    if (!terms.value) return []
    const { entries: offered, all } = offerOf(terms.value, kind)
    return offered.filter(({ id }) => all || takenIds[kind].includes(id))
  }

  return {
    termsLoad: load,
    terms,
    isMarked,
    toggle: (entry: Terms) => void (markedKey.value = isMarked(entry) ? undefined : keyOf(entry)),
    /** Marks an entry whose terms are complete already, so that nothing has to be loaded. */
    markLoaded(entry: Terms) {
      markedKey.value = keyOf(entry)
      void load.ask(async () => entry)
    },
    included: computed(() => ({ item: takenOf('item'), goods: takenOf('goods') })),
    toggleGift(kind: GiftKind, { id }: IncludedEntry) {
      const { all, choose = Infinity } = offerOf(terms.value!, kind)
      const taken = takenOf(kind).map((entry) => entry.id)
      if (all) return
      if (taken.includes(id)) takenIds[kind] = taken.filter((one) => one !== id)
      else if (taken.length < choose) takenIds[kind] = [...taken, id]
      else msg(`最多选择${choose}个${kindNames[kind]}`)
    },
  }
}

/** What opening a card and recharging one have in common: terms, gifts, the seller, and the way to the payment. */
export function useCardForm(host: Host) {
  const page = usePage()
  const session = useSession()
  const settings = useStoreSettings()
  const storeId = () => host.storeId?.()
  const chosen = useTerms(host)

  const seller = shallowRef<{ id: Id; name: string }>()
  const extras = ref<ByKind<ExtraLine[]>>({ item: [], goods: [] })
  /** What the seller has last set for all lines of a kind. */
  const allDays = reactive<Partial<ByKind<number>>>({})
  const defaultDays = computed(() => Number(settings.record.validityDay ?? 1))
  const offersExtras = computed(() => isOn(settings.record[host.extrasSwitch]))

  /**
   * Begins anew when an owner changes the store, because each store has its own staff and catalogue. The owner is the
   * seller only in the store where they have last worked as staff.
   */
  function begin(store?: Id) {
    const { staffId, staffPO } = session.userInfo
    const worksHere = !store || same(store, session.storeInfo.id)
    seller.value = worksHere && staffId && staffPO ? { id: staffId, name: staffLabel(staffPO) } : undefined
    extras.value = { item: [], goods: [] }
    toastIfThrown(settings.load(store)).catch(() => {})
  }
  watch(storeId, begin, { immediate: true })

  async function chooseSeller() {
    const asked = { chosen: seller.value?.id, storeId: storeId() }
    const staff = await openPage('pages/storeOperations/searchStaff', asked)
    if (staff) seller.value = { id: staff.id, name: staffLabel(staff) }
  }

  async function chooseExtras() {
    const asked = { lines: extras.value, validityDay: defaultDays.value, storeId: storeId() }
    extras.value = (await openPage('pages/storeOperations/extraGive', asked)) ?? extras.value
  }

  return {
    ...chosen,
    entries: computed(host.entries),
    seller,
    chooseSeller,
    needsSeller: computed(() => isOn(settings.record.clockSetting?.isMustSales)),
    extras,
    offersExtras,
    chooseExtras,
    allDaysOf: (kind: GiftKind) => allDays[kind] ?? defaultDays.value,
    setAllDays(kind: GiftKind, days: number) {
      allDays[kind] = days
      for (const line of extras.value[kind]) line.validityDay = days
    },
    saleOn: (terms: Terms): Sale => ({
      terms,
      included: chosen.included.value,
      extras: offersExtras.value ? extras.value : { item: [], goods: [] },
      staffId: seller.value?.id ?? '',
      isCardSms: Number(settings.record.clockSetting?.isCardSms ?? 0),
      now: Date.now(),
    }),
    /** Opens the payment. Once that is done the form closes: submitting it again would sell the card twice. */
    async checkOut(sale: Omit<ParamsOf<'pages/storeOperations/rechargeCardOrCardCheckout'>, 'terms'>) {
      const terms = seeTerms(chosen.terms.value!)
      if (!(await openPage('pages/storeOperations/rechargeCardOrCardCheckout', { ...sale, terms }))) return
      emit('memberChanged', { cards: true })
      page.closePage()
    },
  }
}
export type CardForm = ReturnType<typeof useCardForm>
