import {
  clockTypes,
  errCodes,
  lineTypes,
  same,
  serviceStates,
  type ApiReply,
  type GroupItem,
  type HandTag,
  type Id,
} from '@contract'
import { replyOrLongToast, longToast, type FailureTexts } from '@/common/feedback'
import { sendOnce, type Traced } from '@/common/sendOnce'
import { Outdated, see, seeAll, sendSeen, type Seen } from '@/common/seen'
import { newRoom } from '@/features/guests/seeRoom'
import { msg, showModal, waitFor } from '@/frame'
import { CLOCK_CHANGED, isUnchanged, type Clock } from './clock'
import { roomReader, type ClockPlace, type ClockReader } from './clockReader'

/** A hand tag, and who had it when the user chose it. */
export interface TaggedGuest {
  tag: HandTag
  guest: Seen<'tags'>
}

/** Who asks for a change: the front desk, or the technician whose clock it is. */
export const senders = { frontDesk: 0, ownClock: 1 } as const

/** What a page says about an operation. By default a success is silent, and a failure shows its reason. */
export interface Wording extends FailureTexts {
  done?: string
  /** How long the toast of a failure stays, if not as long as usual. */
  duration?: number
  /** The same for the toast of a success. */
  doneFor?: number
}

/**
 * How an operation ended; the user has been told.
 * - `changed`: the clock isn't what they saw, and nothing was sent.
 * - `blocked`: no clocks can be added, however they fill in the form.
 * - `refused` and `failed`: as in `FailureTexts`.
 */
export type Outcome = 'done' | 'changed' | 'blocked' | 'refused' | 'failed'

/**
 * What can be done with a clock, once the user has confirmed it. Each operation first reads the clock, and sends
 * nothing if it has changed or can't be read: the request would hit whatever has taken its place. If a reply gets lost,
 * the app looks whether the operation was done, because a second try would be refused as if the first had failed.
 * `sender` is one of `senders`; the page of a room passes none.
 */
export function clockOperations(clock: Clock, sender?: number, reader: ClockReader = roomReader) {
  const { id, staffId, cardNo, roomId, roomCode, itemId, itemName } = clock
  const handCode = clock.handCode ?? null
  const appletType = sender ?? senders.frontDesk

  const seen = see('clock', {
    name: `技师【${cardNo}】的钟`,
    shown: clock,
    read: () => reader.read(clock),
    change: (_, now) => !(now && isUnchanged(clock, [now])) && CLOCK_CHANGED,
  })

  /**
   * Sends an operation that a clock can go through only once; `trace` tells whether it has. `of: 'technician'` is for
   * requests that name only the technician: sent again later, they would hit the technician's next clock.
   */
  const operate = <Asked = undefined>(request: {
    what: string
    of?: 'clock' | 'technician'
    asked?: Asked
    send: () => Promise<ApiReply>
    trace: (sent: ClockPlace & { itemName: string; asked: Asked }) => Promise<string | false>
  }) => {
    const order = { id, asked: request.asked as Asked }
    // The technician's own page follows the clock: at a second try it may be what the first one has made of it.
    const before = async () => ({ roomId, itemName })
    return sendOnce({
      key: `${request.what} ${request.of === 'technician' ? `technician ${staffId}` : `clock ${id}`}`,
      order,
      before,
      send: request.send,
      trace: (sent) => request.trace({ ...sent.order, ...sent.seen }),
      certain: true,
    })
  }

  /** Between two tries the guests may have moved: then their clock is in the room where the user sees it now. */
  const find = async (sent: ClockPlace) =>
    (await reader.read(sent)) ??
    (same(sent.roomId, roomId) ? undefined : reader.read({ id: sent.id, roomId }))

  async function traceOfEnd(sent: ClockPlace) {
    const now = await find(sent)
    return (!now || same(now.serviceStatus, serviceStates.finished)) && `技师【${cardNo}】已下钟`
  }

  /** The service begins; in hand-tag stores for the guest with this tag. */
  function report(tagged: TaggedGuest | undefined, wording: Wording) {
    const { tag, guest = seeAll('tags', []) } = tagged ?? {}
    const { name, itemCode, itemType = lineTypes.service, clockType, clockType1, saleId, saleCardNo } = clock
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
      clockType1: clockType1 ?? null,
      saleId: saleId ?? null,
      saleCardNo: saleCardNo ?? null,
      handId: tag?.id ?? clock.handId ?? null,
      handCode: tag?.handCode ?? handCode,
    }
    const call = operate({
      what: 'report',
      asked: body.handCode,
      send: () => sendSeen('POST /api/staffApplet/room/upClock', body, seen, guest),
      async trace({ asked }) {
        const now = await reader.read(clock)
        // Somebody else may have reported it for another guest.
        const isForGuest = (now?.handCode ?? '') === (asked ?? '')
        return isForGuest && same(now?.serviceStatus, serviceStates.inService) && `技师【${cardNo}】已报钟`
      },
    })
    return outcomeOf(call, wording)
  }

  async function add(addClockNum: number, addedItemId: Id, wording: Wording): Promise<Outcome> {
    const body = { companeRoomId: id, addClockNum, handCode, itemId: addedItemId }
    const call = operate({
      what: 'extend',
      of: 'technician',
      asked: { addClockNum, addedItemId },
      send: () => sendSeen('POST /api/staffApplet/room/addClock', body, seen),
      trace: async (sent) => (await reader.isExtended(sent)) && `技师【${cardNo}】已加钟`,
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

  /** The request names only the technician. Sent twice for an added clock, it would also give back the one below it. */
  function giveBack(wording: Wording) {
    const what = same(clock.clockType, clockTypes.added) ? '加钟' : '项目'
    const call = operate({
      what: 'give back',
      of: 'technician',
      send: () => sendSeen('POST /api/staffApplet/room/guestBackClock', { staffId, rollType: 0 }, seen),
      trace: async (sent) =>
        !(await find(sent)) && `【${roomCode}】房间已没有技师【${cardNo}】的【${sent.itemName}】${what}`,
    })
    return outcomeOf(call, wording)
  }

  function end(wording: Wording) {
    const call = operate({
      what: 'end',
      send: () => sendSeen('POST /api/staffApplet/room/downClock', { companeId: id, appletType }, seen),
      trace: traceOfEnd,
    })
    return outcomeOf(call, wording)
  }

  function endAndSuspend(wording: Wording) {
    const call = operate({
      what: 'end and suspend',
      send: () =>
        sendSeen(
          'POST /api/staffApplet/room/downClockSuspension',
          { companeId: id, staffId, appletType },
          seen,
        ),
      trace: traceOfEnd,
    })
    return outcomeOf(call, wording)
  }

  /** `itemList` holds all items that the form offered; the chosen one is `checked`. */
  function changeItem(changeItemId: Id, itemList: GroupItem[], wording: Wording) {
    const form = { code: cardNo, staffName: clock.name, itemList }
    const body = { companeRoomId: id, itemId, changeItemId, handCode, appletType: sender, ...form }
    const call = operate({
      what: 'change item of',
      asked: changeItemId,
      send: () => sendSeen('POST /api/staffApplet/room/staffChangeItem', body, seen),
      trace: async (sent) =>
        same((await reader.read(sent))?.itemId, sent.asked) && `技师【${cardNo}】的项目已更换`,
    })
    return outcomeOf(call, wording)
  }

  function move(newRoomCode: string, send: (target: Seen<'room'>) => Promise<ApiReply>, wording: Wording) {
    const target = newRoom(newRoomCode, roomCode)
    return outcomeOf(
      operate({
        what: 'move',
        asked: newRoomCode,
        send: () => send(target),
        trace: async (sent) =>
          (await reader.isInRoom(sent, sent.asked)) && `技师【${cardNo}】已换到房间【${sent.asked}】`,
      }),
      wording,
    )
  }

  const moveTechnician = (changeRoomCode: string, wording: Wording) =>
    move(
      changeRoomCode,
      (target) =>
        sendSeen(
          'POST /api/staffApplet/room/staffChangeRoom',
          { oldRoomCode: roomCode, changeRoomCode, staffId },
          target,
          seen,
        ),
      wording,
    )

  /** Moves the guest's tag with the clock. If the clock has no tag yet, only the technician moves. */
  const moveTag = (changeRoomCode: string, wording: Wording) =>
    handCode
      ? move(
          changeRoomCode,
          (target) =>
            sendSeen('GET /api/staffApplet/room/handChangeRoom', { handCode, changeRoomCode }, target, seen),
          wording,
        )
      : moveTechnician(changeRoomCode, wording)

  return { report, add, giveBack, end, endAndSuspend, changeItem, moveTechnician, moveTag }
}

/** Waits for an operation, and tells the user how it ended. */
export async function outcomeOf(call: Promise<ApiReply | Traced>, wording: Wording): Promise<Outcome> {
  const answer = await waitFor(call).catch((error: Error) => error)
  if (answer instanceof Outdated) {
    longToast(answer.message)
    return 'changed'
  }
  const reply = await replyOrLongToast(call, wording)
  if (!reply) return answer instanceof Error ? 'failed' : 'refused'
  if ('found' in reply) longToast(reply.found)
  else if (wording.doneFor) msg(wording.done, wording.doneFor)
  else longToast(wording.done ?? '')
  return 'done'
}
