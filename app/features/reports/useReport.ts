import { same, type Id, type StoreTotal } from '@contract'
import { computed, onScopeDispose, shallowRef } from 'vue'
import { chosenStore } from '@/common/chosenStore'
import { onNewDay } from '@/common/newDay'
import {
  businessMonths,
  businessWindow,
  periodNow,
  presets,
  type Period,
  type PeriodRule,
} from '@/common/period'
import { useOwnersStores } from '@/features/owner/stores'
import { msg, onPullDown, usePage } from '@/frame'

/** The least that is known of a report's store. */
export type ReportStore = Pick<StoreTotal, 'id' | 'setTime'> & Partial<StoreTotal>

/** All of them can be left out: the defaults are what most reports need. */
export interface ReportSettings {
  /**
   * The preset to begin with, by default "今日". Or the period of the report that leads here: its preset means the same
   * dates as there, whatever this page's `rule` says, until the user chooses another.
   */
  start?: number | Period
  /** The presets to choose from, by default the five from "昨日" to "自定义". An empty list leaves out their row. */
  offered?: number[]
  /** What the presets mean; by default days and months of the business date. */
  rule?: PeriodRule
  /** The requests take date-times, from the first second of the period to its last, in place of dates. */
  withTimes?: boolean
  /** The opener's store; by default the one that the owner has chosen for the next report. */
  storeId?: Id
  /** When the business day begins as long as the store isn't found among the owner's; by default at midnight. */
  setTime?: string
  /** The report is about this store alone: the owner's stores aren't loaded, and no other can be chosen. */
  onlyStore?: ReportStore
  /** Pulling the page down keeps the chosen preset. By default it goes back to the first one. */
  keepsPreset?: boolean
  /** Choosing another store leaves the dates as they are, even if its business day begins at another time. */
  keepsDates?: boolean
  /** Sends the store's id even if it isn't among the owner's stores. By default none is sent then. */
  asksForUnknown?: boolean
  /** Is passed on to the page where the dates of "自定义" are chosen. */
  fromType?: 'flow'
}

/** What every request of a report begins with: the store and both ends of the period. */
export interface ReportQuery {
  storeId: Id
  startTime: string
  endTime: string
}

const usualPresets: number[] = [
  presets.yesterday,
  presets.today,
  presets.lastMonth,
  presets.thisMonth,
  presets.custom,
]

const choiceOf = (start: number | Period): Period =>
  typeof start === 'object' ? start : { preset: start, first: '', last: '' }

export type Report = ReturnType<typeof useReport>

/**
 * The store and the period that a report shows, for `ReportFrame` and for the loads of `useReportLoad`. Until the
 * owner's stores are known there is no period, and nothing loads.
 */
export function useReport(settings: ReportSettings = {}) {
  const { start = presets.today, rule = businessMonths, offered = usualPresets, onlyStore } = settings
  const stores = useOwnersStores()
  const storeList = computed(() => stores.data.value?.storeTotal ?? [])
  const wantedStore = shallowRef(settings.storeId ?? chosenStore().storeId)
  const store = computed<ReportStore | undefined>(
    () => onlyStore ?? storeList.value.find(({ id }) => same(id, wantedStore.value)),
  )
  const setTime = computed(() => store.value?.setTime ?? settings.setTime ?? '')
  const isReady = () => !!onlyStore || !!stores.data.value

  /** The marked preset; "自定义" with its dates. */
  const choice = shallowRef(choiceOf(start))
  const period = shallowRef<Period>()
  const query = computed<ReportQuery | undefined>(() => {
    if (!period.value) return undefined
    const { first, last } = period.value
    const dates = settings.withTimes
      ? businessWindow(period.value, setTime.value)
      : { startTime: first, endTime: last }
    return { storeId: store.value?.id ?? (settings.asksForUnknown ? wantedStore.value : ''), ...dates }
  })

  const loads = new Set<() => unknown>()
  /** Repeats a load whenever the user chooses a store or a period, even the same one again. */
  function onChoice(load: () => unknown) {
    loads.add(load)
    onScopeDispose(() => loads.delete(load))
  }

  /** What the shown preset means: by which rule, and in a store whose business day begins when. */
  const meaning = { rule: typeof start === 'object' ? businessMonths : rule, setTime: '' }
  const datesNow = (shown: Period) => periodNow(shown, meaning.rule, Date.now(), meaning.setTime)
  onNewDay(() => (period.value &&= datesNow(period.value)))

  /** Shows the choice as it is now. */
  function show() {
    // Without the owner's stores nothing can load. If they have failed, this is another try.
    if (!isReady()) return stores.failed.value ? refresh() : undefined
    meaning.setTime = setTime.value
    period.value = datesNow(choice.value)
    return loadAll()
  }
  const loadAll = () => Promise.all([...loads].map((load) => load()))

  let choices = 0
  function choose(next: Period) {
    choices++
    choice.value = next
    meaning.rule = rule
    return show()
  }
  function chooseStore({ id }: ReportStore) {
    choices++
    wantedStore.value = id
    return settings.keepsDates ? loadAll() : show()
  }

  /** Reads the stores anew, then the figures. */
  async function refresh() {
    const before = choices
    if (!onlyStore) {
      await stores.reload()
      if (stores.loading.value) return
      if (stores.failed.value) {
        // The figures stay, and may have a failure of their own with a button for another try.
        if (stores.data.value) msg(stores.failed.value)
        return
      }
    }
    // If the user has chosen something while the stores were loading, that is newer than the first preset.
    const keepsChoice = !period.value || settings.keepsPreset || choices !== before
    if (!keepsChoice) choice.value = choiceOf(start)
    await show()
  }
  void refresh()
  onPullDown(refresh)
  if (offered.includes(presets.custom))
    usePage().listen('chooseTime2', (dates) => choose({ preset: presets.custom, ...dates }))

  return {
    /** The store of the figures; undefined when it isn't one of the owner's. */
    store,
    /** Both dates, and the preset that they come from. */
    period,
    query,
    /** Loads all figures anew, for the same store and period. */
    reload: loadAll,
    choose,
    chooseStore,
    onChoice,
    /* For the frame. */
    offered,
    rule,
    setTime,
    choice,
    /** None where there is only one store to see. */
    stores: onlyStore ? undefined : { ...stores, reload: refresh },
    storeList,
    fromType: settings.fromType,
  }
}
