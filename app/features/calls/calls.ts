import { same, type CallService, type CalledService, type Id } from '@contract'
import { computed } from 'vue'
import { newRows, sendOnce } from '@/common/sendOnce'
import { dataOrToast } from '@/common/feedback'
import { useLoad } from '@/common/load'
import { dataOf, sendPost } from '@/common/request'
import { useSelection } from '@/features/ordering/selection'

/** The store's call services, and which of them are wanted. `failure` words a load that fails. */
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
  return (await dataOf(sendPost('/api/staffApplet/call/page', query, 'JSON'))).list
}

/** Calls for services to a room. An open call that is new may be a colleague's, so the user decides. */
export function callOnce(
  { roomId, roomCode }: { roomId: Id; roomCode: string },
  callServiceList: CalledService[],
  remark = '',
) {
  return sendOnce({
    key: `call ${roomId}`,
    order: callServiceList.map(({ serviceName, count }) => ({ serviceName, count })),
    before: async () => (await openCalls(roomCode)).map(({ id }) => ({ id })),
    send: () =>
      sendPost(
        '/api/staffApplet/call/create',
        { roomId, roomCode, type: 0, callServiceList, remark },
        'JSON',
      ),
    async trace({ order, seen }) {
      const gained = newRows(await openCalls(roomCode), seen, ({ id }) => id)
        .filter((call) => order.some(({ serviceName }) => serviceName === call.serviceName))
        .map(({ serviceName, count }) => `${serviceName}×${count}`)
      return gained.length > 0 && `房间【${roomCode}】已呼叫${gained.join('、')}`
    },
  })
}
