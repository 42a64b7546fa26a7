import { pick, same, type CallService, type CalledService, type Id } from '@contract'
import { computed } from 'vue'
import { newRows, seenBefore, sendOnce } from '@/common/sendOnce'
import { dataOrToast } from '@/common/feedback'
import { useLoad } from '@/common/load'
import { dataOf, sendPost } from '@/common/request'
import { ifPermitted, justSeen, see, sendSeen, type Seen } from '@/common/seen'
import { useSelection } from '@/common/selection'
import { lookWhere, sendFor, type Guests } from '@/features/guests/whereabouts'

/**
 * The services that a room can call for, and those that the user has chosen. `failure` makes the toast if they can't be
 * loaded.
 */
export function useCallServices(failure: Parameters<typeof dataOrToast>[1]) {
  const types = useLoad(
    async () =>
      (await dataOrToast(sendPost('/api/staffApplet/call/getTreeByFreeType'), failure)).freeTreeByType,
  )
  void types.reload()
  const sections = computed(() =>
    (types.data.value ?? []).map(({ typeName, children }) => ({
      name: typeName,
      services: children,
      empty: !children.length,
    })),
  )
  return { types, sections, ...useSelection<CallService>((a, b) => same(a.id, b.id)) }
}

/** The first hundred calls of a room that nobody has handled yet. */
export async function openCalls(roomCode: string) {
  const query = {
    offset: 1,
    size: 100,
    status: 0,
    roomCode,
    startCallTime: '',
    endCallTime: '',
    handCode: '',
  }
  return (await dataOf(sendPost('/api/staffApplet/call/page', query))).list
}

/**
 * Returns a function that calls for services on behalf of these guests. After a lost reply, a new open call may also be a
 * colleague's, so the user decides whether to send this one again.
 */
export function callFor(guests: Guests<'guests'>) {
  // It stays the same call if the guests move to another room between two tries.
  const key = `call ${guests.place.roomId}`

  const send = (callServiceList: CalledService[], remark: string) =>
    sendOnce({
      key,
      order: callServiceList.map(pick('serviceName', 'count')),
      before: () => lookWhere(guests, ({ roomCode }) => ifPermitted(openCallIds(roomCode))),
      send() {
        const { roomId, roomCode } = guests.place
        const call = { roomId, roomCode, type: 0 as const, callServiceList, remark }
        return sendSeen('POST /api/staffApplet/call/create', call, justSeen('guests', guests.place))
      },
      async trace({ order, seen }) {
        const { roomCode } = guests.place
        const now = await openCalls(roomCode)
        const gained = newRows(
          now,
          seenBefore(seen).map((id) => ({ id })),
          ({ id }) => id,
        )
          .filter((call) => order.some(({ serviceName }) => serviceName === call.serviceName))
          .map(({ serviceName, count }) => `${serviceName}×${count}`)
        return gained.length > 0 && `房间【${roomCode}】已呼叫${gained.join('、')}`
      },
    })
  return (callServiceList: CalledService[], remark = '') =>
    sendFor(guests, '呼叫', () => send(callServiceList, remark))
}

const openCallIds = async (roomCode: string) => (await openCalls(roomCode)).map(({ id }) => id)

/** Remembers which calls of a room are open, for a request that handles them all. */
export const seeCalls = (roomCode: string) =>
  see('calls', {
    name: `房间【${roomCode}】的呼叫`,
    read: () => openCallIds(roomCode),
    change(seen: Id[], now: Id[]) {
      if (now.some((id) => !seen.some((one) => same(one, id))))
        return `房间【${roomCode}】有新的呼叫，请重新操作`
      // The guests may have moved, and their calls with them.
      return !now.length && `房间【${roomCode}】已没有未处理的呼叫`
    },
  })

export const handleAllCalls = ({ id: roomId, code }: { id: Id; code: string }, seen: Seen<'calls'>) =>
  sendOnce({
    key: `handle calls of ${roomId}`,
    send: () => sendSeen('POST /api/staffApplet/call/handleByRoom', { roomId }, seen),
    trace: async () => !(await openCallIds(code)).length && `房间【${code}】的呼叫已处理`,
    certain: true,
  })
