import { errCodes, storeModels, type BoundMember, type MenuNode, type RoomTile } from '@contract'
import { ask, perform, say } from '@/common/answers'
import { hasRight } from '@/common/menu'
import { here, openPage, showModal } from '@/frame'
import * as rooms from './operations'
import type { RoomSettings } from './tile'

export interface Board {
  settings: RoomSettings
  /** What the user may do, by the permission menu. */
  allButtonPower: MenuNode[]
}

/** The end of a room's use: its bill, its guests' leaving, and what a checkout has left locked. */
export function useLeaving(board: Board) {
  const handTagStore = () => board.settings.storeModel === storeModels.handTags
  const canCheckOut = () => hasRight(board.allButtonPower, '房间结账')

  async function checkOut(room: RoomTile, members: Promise<BoundMember[]>) {
    const { showHomeName, storeModel } = board.settings
    const failed = (content: string, showCancel = true) =>
      showModal({ title: '结账失败', content, showCancel })
    const answer = await here(rooms.checkoutOf(room, storeModel))
    if (!answer) return
    if ('unreported' in answer) await failed(`【${room.code}】房间有【${answer.unreported}】技师未报钟！`)
    else if ('billing' in answer) await failed(`【${room.code}】房间计费未结束！`, false)
    else if ('noTags' in answer) await failed('房间无结账手牌！')
    else if ('locked' in answer)
      await failed(`${answer.locked.map((code) => `【${code}】`).join('')}手牌被锁定，请先解锁！`)
    else if ('refused' in answer) await showModal({ title: answer.refused })
    else {
      const bindMemberList = await here(members)
      if (bindMemberList)
        await openPage('pages/checkOut/index', { ...answer.bill, showHomeName, bindMemberList })
    }
  }

  async function leave(room: RoomTile, members: Promise<BoundMember[]>) {
    const answer = await here(rooms.leavingOf(room))
    if (!answer) return
    if ('billing' in answer) return say('房间计费未结束，不能退房！')
    if ('unknown' in answer) return say('获取房间详情信息异常！')
    if ('unreported' in answer)
      return showModal({
        title: '退房提示',
        content: `【${room.code}】号房间【${answer.unreported.join(',')}】技师未报,不可退房!`,
      })
    const content = `${answer.serving ? '有未下钟的技师,' : ''}是否确认退房？`
    if (!(await showModal({ title: '提示', content }))) return
    const reply = rooms.vacate(room)
    const stillHere = await here(reply)
    const { errCode, errMsg } = await reply
    if (errCode === errCodes.success) say('退房成功！')
    else if (errCode !== errCodes.unpaidBill || !stillHere) say(errMsg)
    else if (await showModal({ title: '提示', content: '房间有未结账单，请先结账' })) {
      if (canCheckOut()) await checkOut(room, members)
      else say('您没有结账权限！')
    }
  }

  async function unlock({ id, code }: RoomTile) {
    if (!handTagStore()) return perform(rooms.unlockRoom(id), `房间【${code}】解锁成功！`)
    const info = await ask(rooms.roomInfo(id), { thrown: '获取手牌详情失败！' })
    const locked = info && (await ask(rooms.lockedTags(info.data.handList), { thrown: '获取锁定手牌失败！' }))
    if (!locked) return
    if (!locked.data.length) return say('没有锁定的手牌,无需解锁！')
    return perform(rooms.unlockTags(locked.data), `手牌${locked.data.join(',')}解锁成功！`, {
      thrown: '解锁手牌失败！',
    })
  }

  return { canCheckOut, checkOut, leave, unlock }
}
