/*
 * Loads the data of the clock page and derives its shortcuts from the permission menu. Creating it
 * starts the menu load, which reads the store settings first and then, as far as the rights allow,
 * starts the two counts. Showing the page refreshes only the technician's own state, while a
 * pull-down refreshes that and the menu. `shortcuts` is computed, so it follows the menu, the
 * settings and the counts as they arrive.
 */
import { storeModels, type MenuNode, type TopRight } from '@contract'
import { computed } from 'vue'
import { askAgain } from '@/common/askAgain'
import { failing, dataOrToast } from '@/common/feedback'
import { useLoad } from '@/common/load'
import { hasRight } from '@/common/menu'
import { dataOf, sendGet } from '@/common/request'
import { useOwnState } from '@/features/ownClock/state'
import { loadRights } from '@/features/ownClock/useOperations'
import { queueSetting } from '@/features/technicians/requests'
import { onPullDown, onShow, usePage } from '@/frame'
import { useSession } from '@/store/session'
import { useStoreSettings } from '@/store/settings'

const refusedAs = (words: string) => failing(words, '')

/** What the clock page loads, and when. */
export function useClockPage() {
  const own = useOwnState()
  const session = useSession()
  const settings = useStoreSettings()

  const waits = useLoad(() => dataOf(sendGet('/api/staffApplet/customerWait/getStaffWaitCount')))
  const bookings = useLoad(() => dataOf(sendGet('/api/staffApplet/reservation/getStaffReservationCount')))
  askAgain(waits, bookings)

  function takeMenu(nodes: MenuNode[]) {
    // The rights that belong to the other store model. They are ignored below when deciding
    // whether the menu has an entry that resets the recharge flag; an empty menu leaves the flag
    // alone.
    const ofOtherStores: TopRight[] =
      settings.storeModel === storeModels.handTags ? ['房间联房'] : ['手牌联牌', '手牌管理']
    // From now on the member pages offer no recharge, until somebody opens "充值" on the workbench.
    if (nodes.some(({ nameCn }) => !ofOtherStores.some((name) => name === nameCn))) session.rechargeCard = 0
    // The counts are asked for only with the matching right, without awaiting them, so a slow
    // count doesn't hold up the menu.
    if (hasRight(nodes, '我的等待')) void waits.reload()
    if (hasRight(nodes, '我的预约')) void bookings.reload()
  }

  const menu = useLoad(async () => {
    // Has to come before `takeMenu`, which reads the store model from these settings.
    await dataOrToast(settings.load(), refusedAs('获取房间配置信息失败'))
    await dataOrToast(queueSetting(), refusedAs('获取排钟设置失败'))
    const nodes = await loadRights()
    takeMenu(nodes)
    return nodes
  })

  const reload = () => Promise.all([menu.reload(), own.reload()])
  void menu.reload()
  onShow(own.reload)
  onPullDown(reload)
  // `applyStoreSwitch` in the session store emits this event, as another store can grant other
  // rights.
  usePage().listen('FreshHome', menu.reload)

  const shortcuts = computed(() => {
    const has = (name: TopRight) => hasRight(menu.data.value ?? [], name)
    // Settings that haven't been read yet have no `isPunchByPhone`, so 打卡 stays hidden until they
    // arrive.
    const canPunch = settings.record.isPunchByPhone === 1 && settings.canPunchByPhone
    const all = [
      { name: '打卡', route: 'pages/quickItem/signIn/signIn', shown: canPunch && has('考勤打卡'), count: 0 },
      { name: '我的排班', route: 'pages/quickItem/mySchedule/schedule', shown: has('我的排班'), count: 0 },
      {
        name: '我的等待',
        route: 'pages/quickItem/myWaiting/waiting',
        shown: has('我的等待'),
        count: waits.data.value,
      },
      {
        name: '我的预约',
        route: 'pages/quickItem/myReservation/reservation',
        shown: has('我的预约'),
        count: bookings.data.value,
      },
    ] as const
    // A hidden entry becomes an empty array, which `flatMap` drops. The first entry has nothing
    // before it, so it is never separated.
    return all.flatMap((entry, at) => (entry.shown ? [{ ...entry, separated: !!all[at - 1]?.shown }] : []))
  })

  return { menu, shortcuts }
}
