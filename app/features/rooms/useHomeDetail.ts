import { boardOps as op, same, type Id, type RoomTile } from '@contract'
import { computed, reactive, ref, watch } from 'vue'
import { dataOrToast, prefixed } from '@/common/feedback'
import { useLoad } from '@/common/load'
import { dataOf } from '@/common/request'
import { stillHolds } from '@/common/seen'
import { useRights } from '@/common/useRights'
import { onColleaguesRelease, onLockRelease } from '@/features/bills/checkoutLock'
import { roomInfo } from '@/features/guests/seeRoom'
import { roomMenu, stateChanges } from '@/features/rooms/menu'
import { knownRoom, membersOf } from '@/features/rooms/operations'
import { NO_TAGS_READ } from '@/features/rooms/tags'
import { roomSettings } from '@/features/rooms/tile'
import { useRoomOperations } from '@/features/rooms/useRoomOperations'
import { ifStillHere, oncePer, onShow, usePage, waitFor } from '@/frame'
import { useStoreSettings } from '@/store/settings'

/** These operations check by themselves who is in the room. */
const readTheRoom: number[] = [op.roomDetail, op.checkOut, op.vacate, op.consume]
/** These open neither a form nor a page, so they go on when the user leaves. */
const unseen: number[] = [
  op.callWaiter,
  op.rest,
  op.endRest,
  op.unlockRoom,
  op.unlockTags,
  ...stateChanges.map(({ id }) => id),
]

/**
 * A room with its members and operations. Loads whenever the page is shown, after the user's rights, and after every
 * attempt to change the room.
 */
export function useHomeDetail(home: Pick<RoomTile, 'id' | 'name'>) {
  const page = usePage()
  const store = useStoreSettings()
  const settings = computed(() => roomSettings(store.record))
  const { menu, hasRight, rightsBelow } = useRights({
    ...prefixed('获取所有权限菜单按钮失败！'),
    duration: 2000,
  })
  const rights = computed(() => rightsBelow('房态技师'))

  const state = useLoad(() => dataOf(roomInfo(home.id)))
  const room = computed(() => state.data.value && knownRoom(state.data.value, home.name))
  /** They belong to the guests, so they go with them, even where those of the next guests can't be loaded. */
  const members = useLoad(
    () => membersOf(room.value!, store.storeModel),
    () => state.data.value?.openTime,
  )
  // At once, so that the change of guests isn't a second reason to load them.
  watch(room, members.reload, { flush: 'sync' })
  page.listen('memberBound', () => room.value && members.reload())

  const reload = () => hasRight('房态技师') && state.reload()
  async function rightsAndRoom() {
    await menu.reload()
    await reload()
  }
  onShow(() => {
    dataOrToast(store.load(), { ...prefixed('获取房间配置信息失败！'), duration: 2000 }).catch(() => {})
    const loaded = rightsAndRoom()
    // Until there is something to see, the page has to say that it is loading.
    if (!room.value) void waitFor(loaded)
  })
  onLockRelease(reload)
  const isBeingSettled = ({ isOpen }: { isOpen: Id }) => same(isOpen, 1)
  onColleaguesRelease({
    isShown: () => !!room.value && isBeingSettled(room.value),
    isGone: async () => !isBeingSettled(await dataOf(roomInfo(home.id))),
    reload,
  })

  /** The guests have left, and the page closes in a moment. */
  const leaving = ref(false)
  function follows(operation: number, done: boolean) {
    if (done && operation === op.changeRoom) return page.closePage()
    if (done && operation === op.vacate) {
      leaving.value = true
      page.later(1000, page.closePage)
    }
    void reload()
  }
  const run = useRoomOperations(
    reactive({ settings, allButtonPower: rights, follows, tagsUnread: NO_TAGS_READ }),
  )

  const offered = computed(() =>
    room.value ? roomMenu(room.value, store.storeModel, rights.value, 'page') : [],
  )
  const offers = (id: number) => offered.value.some((one) => one.id === id)

  /** True if the room still has the guests whom the page shows: while it lay open, others may have come. */
  const isCurrent = () => stillHolds(room.value!.guests.check())
  const choose = oncePer(String, async (id: number) => {
    const shown = room.value!
    const wait = unseen.includes(id) ? waitFor : ifStillHere
    if (readTheRoom.includes(id) || (await wait(isCurrent()))) await run(id, shown)
  })

  return {
    info: state.data,
    guests: computed(() => room.value?.guests),
    /** For `LoadFailure`. */
    loads: [{ ...menu, reload: rightsAndRoom }, state],
    members: members.data,
    hasRight,
    leaving,
    offered,
    offers,
    choose,
    isCurrent,
  }
}
