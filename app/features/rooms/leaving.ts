import { errCodes, storeModels } from '@contract'
import { longToast, prefixed, replyOrLongToast, toastOutcome } from '@/common/feedback'
import { cannotSettle, lockedModal } from '@/features/bills/settling'
import { roomInfo, type SeenRoom } from '@/features/guests/seeRoom'
import { ifStillHere, showModal, type Modal } from '@/frame'
import * as rooms from './operations'

/* The checks and questions before a room's bill is settled, and before its guests leave. */

type Room = SeenRoom & { name: string }

/** The dialogs that say why a room can't be settled. */
interface Obstacles {
  unreported: (cardNos: string[]) => Modal
  billing: Modal
  noTags: Modal
  refused: (reason: string) => Modal
}

/**
 * Checks whether a room can be settled, and returns what the checkout page needs. Returns `undefined` if the user has
 * been told why not, or has gone elsewhere meanwhile; rejects if the room can't be loaded. A page can replace the
 * dialogs. With `alone`, rooms that share a card or a party are left out.
 */
export async function dueOf(
  room: rooms.RoomToSettle,
  storeModel: number,
  { alone, ...own }: Partial<Obstacles> & { alone?: boolean } = {},
): Promise<rooms.Due | undefined> {
  const answer = await ifStillHere(rooms.checkoutOf(room, storeModel, alone))
  if (!answer || 'bill' in answer) return answer
  const texts: Obstacles = {
    unreported: ([first]) => cannotSettle(`【${room.code}】房间有【${first}】技师未报钟！`),
    billing: { ...cannotSettle(`【${room.code}】房间计费未结束！`), showCancel: false },
    noTags: cannotSettle('房间无结账手牌！'),
    refused: (title) => ({ title }),
    ...own,
  }
  if ('unreported' in answer) await showModal(texts.unreported(answer.unreported))
  else if ('billing' in answer) await showModal(texts.billing)
  else if ('noTags' in answer) await showModal(texts.noTags)
  else if ('refused' in answer) await showModal(texts.refused(answer.refused))
  else await showModal(lockedModal(answer.locked))
  return undefined
}

interface LeavingTexts {
  billing: string
  /** The backend replied, but without a room. */
  unknown: (reason: string) => string
}

/**
 * Asks the user to confirm that the guests leave; returns true if they do and the guests may leave. Rejects if the room
 * can't be loaded or has other guests by now.
 */
export async function confirmLeaving(room: Room, texts: LeavingTexts): Promise<boolean> {
  const answer = await ifStillHere(rooms.leavingOf(room))
  if (!answer) return false
  if ('serving' in answer) {
    const content = `${answer.serving ? '有未下钟的技师,' : ''}是否确认退房？`
    return showModal({ title: '提示', content, about: `房间【${room.code}】` })
  }
  if ('billing' in answer) longToast(texts.billing)
  else if ('unknown' in answer) longToast(texts.unknown(answer.unknown))
  else
    await showModal({
      title: '退房提示',
      content: `【${room.code}】号房间【${answer.unreported.join(',')}】技师未报,不可退房!`,
    })
  return false
}

const unpaid = { title: '提示', content: '房间有未结账单，请先结账' }

/**
 * Lets the guests leave. Returns `left`, or `stays` after showing the reason. If the bill is still open, asks the
 * user whether to settle it: `toSettle` or `declined`.
 */
export async function letLeave(room: Room, done: string, unpaidCodes: number[] = [errCodes.unpaidBill]) {
  const reply = rooms.vacate(room)
  const stillHere = await ifStillHere(reply)
  const { errCode, errMsg } = await reply
  if (stillHere && unpaidCodes.includes(errCode))
    return (await showModal({ ...unpaid, about: `房间【${room.code}】` })) ? 'toSettle' : 'declined'
  const left = errCode === errCodes.success
  longToast(left ? done : errMsg)
  return left ? 'left' : 'stays'
}

/** Releases what a checkout has left locked: the room, or in a hand-tag store its tags. */
export async function unlock({ id, code }: Room, storeModel: number) {
  if (storeModel !== storeModels.handTags)
    return toastOutcome(rooms.unlockRoom(id), `房间【${code}】解锁成功！`)
  const info = await replyOrLongToast(roomInfo(id), prefixed('获取手牌详情失败！'))
  const locked =
    info && (await replyOrLongToast(rooms.lockedTags(info.data.handList), prefixed('获取锁定手牌失败！')))
  if (locked?.data.length)
    return toastOutcome(
      rooms.unlockTags(locked.data),
      `手牌${locked.data.join(',')}解锁成功！`,
      prefixed('解锁手牌失败！'),
    )
  if (locked) longToast('没有锁定的手牌,无需解锁！')
  return false
}
