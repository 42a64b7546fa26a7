import {
  clockTypes,
  dispatchTypes,
  hasGuests,
  pick,
  same,
  type DispatchWish,
  type Id,
  type RoomInfo,
  type RoomWorkItem,
  type WaitEntry,
} from '@contract'
import { askHere } from '@/common/askHere'
import { isSameOrder, newRows, seenBefore, sendOnce } from '@/common/sendOnce'
import { dataOf, NotSent, sendPost } from '@/common/request'
import { soon } from '@/common/looks'
import { allLooks, ifPermitted, justSeen, lookAndAsk, Outdated, reading, see, sendSeen } from '@/common/seen'
import type { SeenRoom } from '@/features/guests/seeRoom'
import { newRoomOf } from '@/features/ordering/guests'
import { CLOCK_CHANGED, entryOf, isUnchanged, type ClockNow } from '@/features/technicians/clock'
import { clocksInRoom } from '@/features/technicians/requests'
import { shortageOf } from './wish'

const CANCELLED = '取消调派'
/** Some technicians can't come now, and the guests don't want to wait for them. */
export class NobodyWaits extends NotSent {}

/** Who serves in a room, and who is waited for there. */
interface Service {
  clocks: Pick<RoomWorkItem, 'id' | 'cardNo' | 'clockType'>[]
  waits: Pick<WaitEntry, 'id'>[]
}

async function waitsIn({ id, code }: Pick<SeenRoom, 'id' | 'code'>) {
  const query = { roomCode: code, pageSelf: '0' }
  const waits = await ifPermitted(dataOf(sendPost('/api/staffApplet/customerWait/pageWait', query)))
  return waits?.filter(({ roomId }) => same(roomId, id)) ?? []
}

const serviceOf = (clocks: Service['clocks'], waits: Service['waits']): Service => ({
  clocks: clocks.map(pick('id', 'cardNo', 'clockType')),
  waits: waits.map(pick('id')),
})

const idOf = ({ id }: { id: Id }) => id

/** Says in the user's words what a room has gained that concerns this wish; empty if nothing. */
function gainOf(now: Service, former: Service, wish: Pick<DispatchWish, 'clockType'>) {
  /** Nobody was sent where a technician was only extended. That concerns just those who want to extend one, too. */
  const concerns = ({ clockType }: Service['clocks'][number]) =>
    !same(clockType, clockTypes.added) || same(wish.clockType, clockTypes.added)
  const clocks = newRows(now.clocks, former.clocks, idOf).filter(concerns)
  const technicians = clocks.map(({ cardNo }) => `【${cardNo}】`)
  const waits = newRows(now.waits, former.waits, idOf).length
  const gains = [
    technicians.length && `已调派技师${technicians.join('')}`,
    waits && `${waits}位客人已加入等待`,
  ]
  return gains.filter(Boolean).join('，')
}

/**
 * What the user has chosen. It is the same order even if other technicians are free now, or the room's state is new.
 */
const chosenIn = (wish: DispatchWish) =>
  pick('itemId', 'groupId', 'cardNo', 'clockType', 'clockType1', 'isOvertime', 'turnsClock')(wish)

/**
 * Returns a function that sends technicians to this room. If some can't come now, or if a colleague has sent some while
 * the user still chose, the user is asked first. `looked` is called before the first question.
 */
export function dispatcher(room: SeenRoom) {
  const place = `房间【${room.code}】`
  const guestsSeen = room.seen.first
  /** Who served and who waited in the room when the user saw it. */
  let known = Promise.all([guestsSeen, waitsIn(room)]).then(
    ([first, waits]) => first && serviceOf(first.staffListPOList, waits),
    () => undefined,
  )

  /** Whoever has chosen technicians for guests who have moved has to begin anew, so this says where they are. */
  async function sayWhere(changed: unknown): Promise<never> {
    const before = changed instanceof Outdated && (await guestsSeen)
    // In a large store, or on a slow line, the search takes longer than the answer is worth.
    const moved = before && (await soon(newRoomOf(before, room.id), 1000))
    throw moved ? new Outdated(`${place}的客人已换到【${moved.roomCode}】，请重新操作`) : changed
  }

  return (wish: DispatchWish, looked: () => void) => {
    const ask = askHere()
    /** The room as it was last read. Undefined for those who may not read rooms. */
    let now: RoomInfo | undefined

    async function look() {
      const check = reading(dataOf(sendPost('/api/staffApplet/room/checkDispatchTechnician', wish)))
      const guests = ifPermitted(room.orReceived.check()).catch(sayWhere)
      const [shortage, info, waits] = await allLooks([check, guests, waitsIn(room)])
      const former = await soon(known)
      looked()
      now = info
      const service = info && serviceOf(info.staffListPOList, waits)
      return { shortage, service, gain: service && former && gainOf(service, former, wish) }
    }
    function questionsAbout({ shortage, gain }: Awaited<ReturnType<typeof look>>) {
      const content = shortageOf(shortage)
      const topic = shortageOf({ ...shortage, estimateWait: 0 })
      return [
        content ? { ask, content, topic, otherwise: new NobodyWaits(CANCELLED) } : undefined,
        gain
          ? {
              ask,
              content: `刚刚，${place}${gain}。\n是否仍要调派？`,
              nevertheless: '仍要调派',
              otherwise: new NotSent(CANCELLED),
            }
          : undefined,
      ]
    }

    const order = chosenIn(wish)
    return sendOnce({
      key: `dispatch ${wish.roomId}`,
      order,
      async before() {
        const { service } = await lookAndAsk(look, questionsAbout)
        known = Promise.resolve(service)
        return service
      },
      send() {
        // The board may not know yet that the user has opened the room.
        const sent = now && hasGuests(now) ? { ...wish, type: dispatchTypes.send } : wish
        return sendSeen('POST /api/staffApplet/room/dispatchTechnician', sent, justSeen('room', now))
      },
      async trace({ order: sent, seen }) {
        const service = serviceOf(await clocksInRoom(room.id), await waitsIn(room))
        const gain = gainOf(service, seenBefore(seen), sent)
        // The user is told of it now, and needn't be asked about it again, unless they have changed the wish since.
        if (gain) known = Promise.resolve(isSameOrder(sent, order) ? service : seen)
        return gain && place + gain
      },
    })
  }
}

/**
 * Replaces the technician whom the user saw on a clock. The clock keeps its id, so a second request would replace the
 * new technician again. It also sets the clock's item, and the service begins anew: neither may have changed since.
 */
export function replaceOnce(clock: ClockNow, wish: DispatchWish) {
  const clockNow = async () => entryOf(clock, await clocksInRoom(wish.roomId))
  const body = { companeRoomId: clock.id, rollType: '0', dispatchTechnicianRO: wish }
  const seen = see('clock', {
    name: '技师的钟',
    shown: clock,
    read: clockNow,
    change: (_, now) => !(now && isUnchanged(clock, [now])) && CLOCK_CHANGED,
  })
  return sendOnce({
    key: `replace ${clock.id}`,
    order: chosenIn(wish),
    send: () => sendSeen('POST /api/staffApplet/room/replaceStaff', body, seen),
    async trace() {
      const now = await clockNow()
      return now && !same(now.staffId, clock.staffId) && `房间【${wish.roomCode}】已换为技师【${now.cardNo}】`
    },
    certain: true,
  })
}
