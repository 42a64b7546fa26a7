import { errCodes, same, type HomeElement, type StockTakeWarehouse } from '@contract'
import { toastIfThrown } from '@/common/feedback'
import { computed, provide, shallowRef, watch } from 'vue'
import { useLoad, type LoadState } from '@/common/load'
import { dataOf, sendGet } from '@/common/request'
import { useRights } from '@/common/useRights'
import { cardRefresh } from '@/components/setStudio/card'
import type { OnSiteRights } from '@/components/setStudio/onSite'
import { ownStaffId, refreshUser } from '@/features/account/user'
import { useOwnState } from '@/features/ownClock/state'
import { useOtherStores } from '@/features/stores/storeList'
import { fetchAhead, onHide, onPullDown, onShow, usePage, type Route } from '@/frame'
import { useSession } from '@/store/session'
import { cardOf, showsOwnState } from './cards'
import { cardsOf, settingsOf, tilesOf } from './layout'
import { loadLayout, loadSettings } from './loads'
import { routesOf } from './operations'

const REFRESH = 120_000
const PULLED = 500
/** The pages that can be opened from every workbench, whatever its tiles. */
const alwaysOffered: Route[] = [
  'pages/data/index',
  'pages/needWork/index',
  'pages/mineIndex/userIndex',
  'pages/setStudio/allMenu',
  'pages/setStudio/index',
]

/** What the workbench shows, and when it loads. */
export function useWorkbench() {
  const page = usePage()
  const session = useSession()

  const { menu, hasRight } = useRights()
  const stores = useOtherStores()
  const layout = useLoad(async () => {
    await dataOf(loadSettings())
    // Cards and operations ask for what is the user's own: without an id they would show everybody's.
    await ownStaffId()
    return loadLayout()
  })
  const tasks = useLoad(async (): Promise<StockTakeWarehouse[]> => {
    const { errCode, data } = await toastIfThrown(sendGet('/api/stockTakeOrder/getTaskWarehouseList'))
    return errCode === errCodes.success ? data : (tasks.data.value ?? [])
  })
  const own = useOwnState()

  /** Loads everything anew, but waits only for the user's record. The rest shows when it arrives. */
  async function updateStudio() {
    void menu.reload()
    void tasks.reload()
    if (!session.isStaff) return
    void layout.reload()
    void stores.reload()
    await refreshUser()
  }

  const refresh = shallowRef(0)
  provide(cardRefresh, refresh)
  const now = shallowRef(Date.now())
  let cancelRefresh = () => {}
  function awaitRefresh() {
    cancelRefresh()
    cancelRefresh = page.later(REFRESH, refreshCards)
  }
  function refreshCards() {
    if (!page.active.value) return
    refresh.value++
    if (haveCard.value.some(showsOwnState)) void own.reload()
    for (const load of [menu, layout, tasks]) if (load.failed.value) void load.reload()
    now.value = Date.now()
    awaitRefresh()
  }
  watch(layout.data, (elements) => {
    if (!elements) return
    // The user's rights decide what is shown instead of an empty layout.
    if (!elements.length) void menu.reload()
    refreshCards()
    const tiles = tilesOf(elements).map(({ elementName }) => elementName)
    void fetchAhead([...routesOf(tiles), ...alwaysOffered])
  })

  onShow(() => {
    // Cards stay fresh even where the layout can't be loaded again.
    awaitRefresh()
    void updateStudio()
    void own.reload()
  })
  onHide(() => cancelRefresh())
  onPullDown(() => Promise.race([updateStudio(), page.pause(PULLED)]))
  page.listen('updateStudio', () => page.active.value && void updateStudio())
  watch(
    // The same id comes as a number from one endpoint, as text from another.
    () => String(session.storeInfo.id),
    () => {
      // Nothing of the former store may stand under the new one's name.
      for (const { data } of [menu, layout, tasks]) data.value = undefined
    },
  )

  const rights: LoadState<OnSiteRights> = {
    ...menu,
    data: computed(
      () =>
        menu.data.value && {
          ftBtn: hasRight('房态技师', '房态页面'),
          jsBtn: hasRight('房态技师', '技师页面'),
          spBtn: hasRight('手牌管理'),
        },
    ),
  }
  /** The props of a card besides `card` and `settings`. */
  const extrasFor = ({ id }: HomeElement) => (same(id, 5) ? { rights } : {})
  const haveCard = computed(() => cardsOf(layout.data.value ?? []))
  const shownCards = computed(() =>
    haveCard.value.flatMap((card) => {
      const component = cardOf(card)
      return component
        ? [{ id: card.id, component, props: { card, settings: settingsOf(card), ...extrasFor(card) } }]
        : []
    }),
  )

  /** For the loading sign or the failure, while there is nothing else to show. */
  const pending: LoadState = {
    data: shallowRef(),
    loading: computed(() => menu.loading.value || layout.loading.value || tasks.loading.value),
    failed: computed(() => layout.failed.value || menu.failed.value || tasks.failed.value),
    reload: updateStudio,
  }

  return {
    pending,
    now,
    stores,
    menu,
    layout,
    menuList: computed(() => tilesOf(layout.data.value ?? [])),
    tasks,
    haveCard,
    shownCards,
  }
}
