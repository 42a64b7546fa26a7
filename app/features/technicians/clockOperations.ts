import { clockTypes, errCodes, same, type ApiReply, type GroupItem, type HandTag, type Id } from '@contract'
import { ask, say, sendOnce, type Traced } from '@/common/answers'
import { sendGet, sendPost, type FailureTexts } from '@/common/request'
import { msg, showModal, waitFor } from '@/frame'
import { ClockChanged, entryOf, isUnchanged, type Clock } from './clock'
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

/**
 * What can be done with a clock, once the user has confirmed it. Each operation first reads the clock's room, and sends
 * nothing when the clock has changed or can't be read: the requests would hit whoever or whatever has taken its place.
 * A room's page names no `sender`.
 */
export function clockOperations(clock: Clock, sender?: number) {
  const { id, staffId, cardNo, roomId, roomCode, itemId, itemName, handCode } = clock
  const appletType = sender ?? senders.frontDesk

  async function lookAgain() {
    if (!isUnchanged(clock, await clocksInRoom(roomId))) throw new ClockChanged()
  }
  const operate = (send: () => Promise<ApiReply>, wording: Wording) =>
    outcomeOf(lookAgain().then(send), wording)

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
    return operate(() => sendPost('/api/staffApplet/room/upClock', body, 'JSON'), wording)
  }

  async function add(addClockNum: number, addedItemId: Id, wording: Wording): Promise<Outcome> {
    const body = { companeRoomId: id, addClockNum, handCode, itemId: addedItemId }
    const call = sendOnce({
      key: `add clocks ${staffId}`,
      before: lookAgain,
      send: () => sendPost('/api/staffApplet/room/addClock', body),
      trace: async () =>
        !!entryOf(clock, await clocksInRoom(roomId))?.addClockList.length && `技师【${cardNo}】已加钟`,
      certain: true,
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
    const call = sendOnce({
      key: `give back ${staffId}`,
      before: lookAgain,
      send: () => sendPost('/api/staffApplet/room/guestBackClock', { staffId, rollType: 0 }),
      trace: async () =>
        !entryOf(clock, await clocksInRoom(roomId)) &&
        `【${roomCode}】房间已没有技师【${cardNo}】的【${itemName}】${what}`,
      certain: true,
    })
    return outcomeOf(call, wording)
  }

  const end = (wording: Wording) =>
    operate(() => sendPost('/api/staffApplet/room/downClock', { companeId: id, appletType }), wording)

  function endAndSuspend(wording: Wording) {
    const body = { companeId: id, staffId, appletType }
    return operate(() => sendPost('/api/staffApplet/room/downClockSuspension', body), wording)
  }

  /** `itemList`: the items that were offered, with the form's own marks. */
  function changeItem(changeItemId: Id, itemList: GroupItem[], wording: Wording) {
    const form = { code: cardNo, staffName: clock.name, itemList }
    const body = { companeRoomId: id, itemId, changeItemId, handCode, appletType: sender, ...form }
    return operate(() => sendPost('/api/staffApplet/room/staffChangeItem', body, 'JSON'), wording)
  }

  function moveTechnician(changeRoomCode: string, wording: Wording) {
    const body = { oldRoomCode: roomCode, changeRoomCode, staffId }
    return operate(() => sendPost('/api/staffApplet/room/staffChangeRoom', body, 'JSON'), wording)
  }

  /** Moves the guest's tag with the clock. A technician who has no tag yet goes alone. */
  function moveTag(changeRoomCode: string, wording: Wording) {
    if (!handCode) return moveTechnician(changeRoomCode, wording)
    const query = { handCode, changeRoomCode }
    return operate(() => sendGet('/api/staffApplet/room/handChangeRoom', query), wording)
  }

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
