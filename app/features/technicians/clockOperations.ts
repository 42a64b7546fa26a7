import {
  clockTypes,
  errCodes,
  same,
  serviceStates,
  type ApiReply,
  type GroupItem,
  type HandTag,
  type Id,
} from '@contract'
import { ask, say, sendOnce, type Traced } from '@/common/answers'
import { sendGet, sendPost, type FailureTexts } from '@/common/request'
import { msg, showModal, waitFor } from '@/frame'
import { readRooms } from '@/features/rooms/operations'
import { ClockChanged, entryOf, isUnchanged, type Clock, type ClockNow } from './clock'
import { clocksInRoom } from './requests'

/** Who asks for a change: the front desk, or the technician whose clock it is. */
export const senders = { frontDesk: 0, ownClock: 1 } as const

/** What a page says about an operation. By default a success is silent, and a failure shows its reason. */
export interface Wording extends FailureTexts {
  done?: string
  /** Of a failure's toast, where it isn't that of other operations. */
  duration?: number
  /** The same for that of a success. */
  doneFor?: number
}

/**
 * How an operation ended; the user has been told.
 * - `changed`: the clock isn't what they saw, and nothing was sent.
 * - `blocked`: no clocks can be added, however they fill in the form.
 * - `refused` and `failed`: as in `FailureTexts`.
 */
export type Outcome = 'done' | 'changed' | 'blocked' | 'refused' | 'failed'

/** Reads the clocks of a room, by its code; without one, of the room in which the user saw the clock. */
export type ReadClocks = (roomCode?: string) => Promise<ClockNow[]>

/** As the front desk reads them. */
const clocksOf =
  (clock: Clock): ReadClocks =>
  async (roomCode = clock.roomCode) => {
    if (same(roomCode, clock.roomCode)) return clocksInRoom(clock.roomId)
    const room = (await readRooms())(roomCode)
    return room ? clocksInRoom(room.id) : []
  }

/**
 * What can be done with a clock, once the user has confirmed it. Each operation first reads the clock, and sends nothing
 * when it has changed or can't be read: the requests would hit whoever or whatever has taken its place. A second try would
 * then be refused as if the first had failed, so an operation whose reply got lost is looked for.
 * A room's page names no `sender`.
 */
export function clockOperations(clock: Clock, sender?: number, readClocks: ReadClocks = clocksOf(clock)) {
  const { id, staffId, cardNo, roomId, roomCode, itemId, itemName, handCode } = clock
  const appletType = sender ?? senders.frontDesk

  async function lookAgain() {
    if (!isUnchanged(clock, await readClocks())) throw new ClockChanged()
  }
  const read = async (inRoom?: string) => entryOf(clock, await readClocks(inRoom))

  /** Takes this clock into a state that it can't reach twice; `trace` tells whether it is there. */
  const operate = <Order = undefined>(request: {
    what: string
    order?: Order
    send: () => Promise<ApiReply>
    trace: (order: Order) => Promise<string | false>
  }) =>
    sendOnce<ApiReply, Order, void>({
      key: `${request.what} clock ${id}`,
      order: request.order,
      before: lookAgain,
      send: request.send,
      trace: ({ order }) => request.trace(order),
      certain: true,
    })

  async function traceOfEnd() {
    const now = await read()
    return (!now || same(now.serviceStatus, serviceStates.finished)) && `技师【${cardNo}】已下钟`
  }

  /** The service begins; in hand-tag stores for the guest with this tag. */
  function report(tag: HandTag | undefined, wording: Wording) {
    const { name, itemCode, itemType = 1, clockType, clockType1, saleId, saleCardNo } = clock
    const body = {
      staffId,
      name,
      cardNo,
      companeRoomId: id,
      itemId,
      itemCode,
      itemName,
      itemType,
      roomId,
      roomCode,
      clockType,
      clockType1,
      saleId,
      saleCardNo,
      handId: tag?.id ?? clock.handId,
      handCode: tag?.handCode ?? handCode,
    }
    const call = operate({
      what: 'report',
      order: { handCode: body.handCode },
      send: () => sendPost('/api/staffApplet/room/upClock', body, 'JSON'),
      trace: async () =>
        same((await read())?.serviceStatus, serviceStates.inService) && `技师【${cardNo}】已报钟`,
    })
    return outcomeOf(call, wording)
  }

  async function add(addClockNum: number, addedItemId: Id, wording: Wording): Promise<Outcome> {
    const body = { companeRoomId: id, addClockNum, handCode, itemId: addedItemId }
    const call = operate({
      what: 'extend',
      order: { addClockNum, addedItemId },
      send: () => sendPost('/api/staffApplet/room/addClock', body),
      trace: async () => !!(await read())?.addClockList.length && `技师【${cardNo}】已加钟`,
    })
    const reply = await waitFor(call).catch(() => undefined)
    if (!reply || reply.errCode === errCodes.success) return outcomeOf(call, wording)
    if (reply.errCode !== errCodes.addClockRefused) {
      msg(`加钟失败，${reply.errMsg}`)
      return 'refused'
    }
    await showModal({ title: '加钟失败', content: reply.errMsg, showCancel: false })
    return 'blocked'
  }

  /** The request names only the technician: a second one would take the clock beneath an added one. */
  function giveBack(wording: Wording) {
    const what = same(clock.clockType, clockTypes.added) ? '加钟' : '项目'
    const call = operate({
      what: 'give back',
      send: () => sendPost('/api/staffApplet/room/guestBackClock', { staffId, rollType: 0 }),
      trace: async () =>
        !(await read()) && `【${roomCode}】房间已没有技师【${cardNo}】的【${itemName}】${what}`,
    })
    return outcomeOf(call, wording)
  }

  function end(wording: Wording) {
    const call = operate({
      what: 'end',
      send: () => sendPost('/api/staffApplet/room/downClock', { companeId: id, appletType }),
      trace: traceOfEnd,
    })
    return outcomeOf(call, wording)
  }

  function endAndSuspend(wording: Wording) {
    const call = operate({
      what: 'end and suspend',
      send: () =>
        sendPost('/api/staffApplet/room/downClockSuspension', { companeId: id, staffId, appletType }),
      trace: traceOfEnd,
    })
    return outcomeOf(call, wording)
  }

  /** `itemList`: the items that were offered, with the form's own marks. */
  function changeItem(changeItemId: Id, itemList: GroupItem[], wording: Wording) {
    const form = { code: cardNo, staffName: clock.name, itemList }
    const body = { companeRoomId: id, itemId, changeItemId, handCode, appletType: sender, ...form }
    const call = operate({
      what: 'change item of',
      order: changeItemId,
      send: () => sendPost('/api/staffApplet/room/staffChangeItem', body, 'JSON'),
      trace: async (sent) => same((await read())?.itemId, sent) && `技师【${cardNo}】的项目已更换`,
    })
    return outcomeOf(call, wording)
  }

  const move = (newRoomCode: string, send: () => Promise<ApiReply>, wording: Wording) =>
    outcomeOf(
      operate({
        what: 'move',
        order: newRoomCode,
        send,
        trace: async (sent) => !!(await read(sent)) && `技师【${cardNo}】已换到房间【${sent}】`,
      }),
      wording,
    )

  const moveTechnician = (changeRoomCode: string, wording: Wording) =>
    move(
      changeRoomCode,
      () =>
        sendPost(
          '/api/staffApplet/room/staffChangeRoom',
          { oldRoomCode: roomCode, changeRoomCode, staffId },
          'JSON',
        ),
      wording,
    )

  /** Moves the guest's tag with the clock. A technician who has no tag yet goes alone. */
  const moveTag = (changeRoomCode: string, wording: Wording) =>
    handCode
      ? move(
          changeRoomCode,
          () => sendGet('/api/staffApplet/room/handChangeRoom', { handCode, changeRoomCode }),
          wording,
        )
      : moveTechnician(changeRoomCode, wording)

  return { report, add, giveBack, end, endAndSuspend, changeItem, moveTechnician, moveTag }
}

/** Waits for an operation, and tells the user how it ended. */
export async function outcomeOf(call: Promise<ApiReply | Traced>, wording: Wording): Promise<Outcome> {
  const answer = await waitFor(call).catch((error: Error) => error)
  if (answer instanceof ClockChanged) {
    say(answer.message)
    return 'changed'
  }
  const reply = await ask(call, wording)
  if (!reply) return answer instanceof Error ? 'failed' : 'refused'
  if ('found' in reply) say(reply.found)
  else if (wording.doneFor) msg(wording.done, wording.doneFor)
  else say(wording.done ?? '')
  return 'done'
}
