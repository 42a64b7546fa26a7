import {
  frameCodes,
  isTechnicianFrame,
  same,
  type Id,
  type QueueMove,
  type SocketFrame,
  type StateEntry,
} from '@contract'
import { computed, ref, shallowRef } from 'vue'
import { longToast } from '@/common/feedback'
import type { LoadState } from '@/common/load'
import { dataOf, sendPost } from '@/common/request'
import { boardAddress } from '@/features/boardParts/address'
import { techColours } from '@/features/boardParts/colours'
import { useLiveLink } from '@/features/boardParts/liveLink'
import { usePage } from '@/frame'
import { found } from './queue'
import { queueOf } from './requests'
import { useQueues } from './useQueues'

const MINUTE = 60_000
/** How long news waits for a load that is under way. */
const PATIENCE = 10_000

/** The technicians of a store in their queue groups, as they are this minute. Owners name the store that they look at. */
export function useTechBoard(ownersStore?: Id) {
  const page = usePage()
  const queues = useQueues()
  const colours = shallowRef(techColours())
  /** Search text. */
  const queryRoomCode = ref('')
  /** The chosen group and the chosen state; the empty text is all of them. */
  const groupId = ref<Id>('')
  const roomStatus = ref('')
  const roomStatusList = shallowRef<StateEntry[]>([])
  const nowRoomsNumber = ref(0)
  const loading = ref(false)
  const failed = ref('')
  /** Not everything has answered for the present choice yet: a board without tiles isn't known to be empty. */
  const incomplete = ref(false)

  let newest = 0
  let choice = ''
  let movesSinceLoad: QueueMove[] = []
  /** Set while another load is to follow the present one. */
  let stopWaiting: (() => void) | undefined
  let stopAging = () => {}

  function getRoomStateAndGroup() {
    colours.value = techColours()
    stopAging()
    stopAging = page.every(MINUTE, queues.age)
    return load({ inBackground: false })
  }

  /** A load in the background keeps what it can't renew, without a toast. */
  async function load({ inBackground } = { inBackground: true }) {
    const mine = ++newest
    stopWaiting?.()
    stopWaiting = undefined
    movesSinceLoad = []
    loading.value = true
    // What was loaded for another choice mustn't stand under the new one.
    if (choice !== `${roomStatus.value}/${groupId.value}`) {
      choice = `${roomStatus.value}/${groupId.value}`
      incomplete.value = true
      queues.clear()
    }
    const failure = await read(() => mine === newest, inBackground).catch(() => '获取失败')
    if (mine !== newest) return
    loading.value = false
    failed.value = failure
    if (!failure) incomplete.value = false
    if (!inBackground) longToast(failure)
    if (stopWaiting) void load()
  }

  /** The counts, then the groups, which fill in as they come. Answers what has failed of these. */
  async function read(isNewest: () => boolean, inBackground: boolean) {
    const [state, group] = [roomStatus.value, groupId.value]
    const query =
      ownersStore === undefined
        ? { status: state, groupId: group }
        : { status: same(state, 0) ? '' : state, groupId: group, storeId: ownersStore }
    const counts = await dataOf(sendPost('/api/staffApplet/room/getStaffStateGroupCount', query))
    if (!isNewest()) return ''
    roomStatusList.value = counts.statusList
    // The entry that stands for all groups has no id, or an empty one.
    const groupList = counts.groupList.map((one) => ({ ...one, groupId: one.groupId ?? '' }))
    queues.setGroups(groupList)
    const chosen = counts.statusList.find(({ status }) => String(status ?? '') === String(state))
    if (chosen) nowRoomsNumber.value = numberIn(chosen.name)

    const reads = groupList
      .filter(({ groupId: id }) => (group === '' ? id !== '' : same(id, group)))
      .map(async ({ groupId: id }) => {
        const list = await queueOf(id, state, ownersStore).catch(() => undefined)
        if (!isNewest() || (!list && inBackground)) return false
        if (!list) incomplete.value = true
        queues.setQueue(id, list ?? [], movesSinceLoad)
        return !!list
      })
    return (await Promise.all(reads)).every(Boolean) ? '' : '获取钟房信息失败'
  }

  /** Loads in the background. A burst of frames makes one load follow the other, and none is overtaken. */
  function catchUp() {
    if (loading.value) stopWaiting ??= page.later(PATIENCE, load)
    else void load()
  }

  function frame({ code, data }: SocketFrame) {
    if (code === frameCodes.reloadTechnicians) catchUp()
    const moves =
      (isTechnicianFrame(code) && (data as { groupList?: QueueMove[] } | undefined)?.groupList) || []
    if (!moves.length) return
    // Seats are counted in the whole queue: where somebody stands among those of one state, only a load can tell.
    if (roomStatus.value !== '') return catchUp()
    for (const move of moves) queues.move(move)
    if (!loading.value) return
    movesSinceLoad.push(...moves)
    catchUp()
  }
  const link = useLiveLink({ address: () => boardAddress(ownersStore), frame, reopened: load, failed })

  const filled = computed(() => (nowRoomsNumber.value ? found(queues.groups.value, '') : []))
  const state: LoadState = {
    data: computed(() => (incomplete.value && !filled.value.length ? undefined : filled.value)),
    loading,
    failed,
    reload: getRoomStateAndGroup,
  }

  return {
    colours,
    queryRoomCode,
    groupId,
    roomStatus,
    roomStatusList,
    groups: queues.groups,
    shown: computed(() => found(filled.value, queryRoomCode.value)),
    techOn: queues.techOn,
    state,
    stale: link.stale,
    getRoomStateAndGroup,
    initSocket: link.start,
  }
}

/** The number in the parentheses of a state's name, "全部(12)". */
function numberIn(name: string) {
  const number = /\((.*?)\)/.exec(name)?.[1]
  if (number === undefined) throw new Error(`no number in ${name}`)
  return Number(number)
}
