import { same, type DispatchWish, type Id, type RoomWorkItem, type WaitEntry } from '@contract'
import { newRows, sendOnce } from '@/common/sendOnce'
import { dataOf, sendPost } from '@/common/request'
import { ClockChanged, entryOf } from '@/features/technicians/clock'
import { clocksInRoom } from '@/features/technicians/requests'

/** Who serves in a room, and who is waited for there. */
interface Service {
  clocks: Pick<RoomWorkItem, 'id' | 'cardNo'>[]
  waits: Pick<WaitEntry, 'id'>[]
}

async function serviceIn({ roomId, roomCode }: DispatchWish): Promise<Service> {
  const waiting = dataOf(
    sendPost('/api/staffApplet/customerWait/pageWait', { roomCode, pageSelf: '0' }, 'JSON'),
  )
  const [clocks, waits] = await Promise.all([clocksInRoom(roomId), waiting])
  return {
    clocks: clocks.map(({ id, cardNo }) => ({ id, cardNo })),
    waits: waits.filter((wait) => same(wait.roomId, roomId)).map(({ id }) => ({ id })),
  }
}

const idOf = ({ id }: { id: Id }) => id

/** What a room has gained, in the user's words; nothing when it is as it was. */
function gainOf(now: Service, former: Service) {
  const technicians = newRows(now.clocks, former.clocks, idOf).map(({ cardNo }) => `【${cardNo}】`)
  const waits = newRows(now.waits, former.waits, idOf).length
  const gains = [
    technicians.length && `已调派技师${technicians.join('')}`,
    waits && `${waits}位客人已加入等待`,
  ]
  return gains.filter(Boolean).join('，')
}

/** Sends technicians, once `agree` has resolved. What a room gains may be a colleague's doing, so the user decides. */
export function dispatchOnce(wish: DispatchWish, agree: () => Promise<void>) {
  return sendOnce({
    key: `dispatch ${wish.roomId}`,
    order: wish,
    async before() {
      await agree()
      return serviceIn(wish)
    },
    send: () => sendPost('/api/staffApplet/room/dispatchTechnician', wish, 'JSON'),
    async trace({ seen }) {
      const gain = gainOf(await serviceIn(wish), seen)
      return gain && `房间【${wish.roomCode}】${gain}`
    },
  })
}

/** Takes a clock from the technician whom the user saw on it. It keeps its id: a repeat would replace the replacement. */
export function replaceOnce(clock: { id: Id; staffId: Id }, wish: DispatchWish) {
  const clockNow = async () => entryOf(clock, await clocksInRoom(wish.roomId))
  const body = { companeRoomId: clock.id, rollType: '0', dispatchTechnicianRO: wish }
  return sendOnce({
    key: `replace ${clock.id}`,
    order: wish,
    async before() {
      if (!same((await clockNow())?.staffId, clock.staffId)) throw new ClockChanged()
    },
    send: () => sendPost('/api/staffApplet/room/replaceStaff', body, 'JSON'),
    async trace() {
      const now = await clockNow()
      return now && !same(now.staffId, clock.staffId) && `房间【${wish.roomCode}】已换为技师【${now.cardNo}】`
    },
    certain: true,
  })
}
