import { boardOps as op, roomStates, type MenuNode } from '@contract'
import { failedBy, longToast, prefixed, toastOutcome, toastReason } from '@/common/feedback'
import { useLeftInput } from '@/common/leftInput'
import { includesRight } from '@/common/menu'
import { Outdated } from '@/common/seen'
import { handleAllCalls, seeCalls } from '@/features/calls/calls'
import { hasSameGuests, shownRoom } from '@/features/guests/seeRoom'
import { nameOf, placeIn } from '@/features/guests/whereabouts'
import { oncePer, openLayer, openPage, showModal } from '@/frame'
import ChangeRoom from './ChangeRoom.vue'
import CheckIn, { type CheckInForm } from './CheckIn.vue'
import { confirmLeaving, dueOf, letLeave, unlock } from './leaving'
import { stateChanges } from './menu'
import * as rooms from './operations'
import type { KnownRoom, Tried } from './operations'
import { editRemark } from './remark'
import { chooseTag, newConsumption, tagsIn, tagsOut } from './tags'
import type { RoomSettings } from './tile'

/** The board or the page that offers a room's operations. */
export interface RoomHost {
  settings: Pick<RoomSettings, 'storeModel' | 'showHomeName'>
  /** The user's rights for rooms, from the permission menu. */
  allButtonPower: MenuNode[]
  /** Called after every attempt to change the room. */
  follows?: (operation: number, done: boolean) => void
  /** The toast if the tags for "手牌出房" can't be loaded. */
  tagsUnread?: string
}

type Operation = (room: KnownRoom, tried: Tried) => unknown

const setState = (room: KnownRoom, state: number) =>
  toastOutcome(
    rooms.setRoomState(room, state, state === roomStates.repair ? (room.remark ?? '') : ''),
    '修改房态成功！',
    prefixed('修改房态信息失败！'),
  )

const changeRoom: Operation = async (room, tried) => {
  if (room.isCost) return longToast('房间计费中，不支持小程序换房！')
  await openLayer(ChangeRoom, {
    from: room.code,
    async submit(newRoomCode: string) {
      const call = rooms.changeRoom(room, newRoomCode)
      const done = tried(await toastOutcome(call, '整体换房成功！', prefixed('整体换房失败！')))
      return done || failedBy(call, Outdated)
    },
  })
}

const setRest =
  (resting: boolean): Operation =>
  (room, tried) =>
    toastOutcome(rooms.setGuestRest(room, resting), '操作成功！', prefixed('修改客人休息状态失败！')).then(
      tried,
    )

const callWaiter: Operation = ({ code }, tried) =>
  toastOutcome(rooms.callWaiter(code), `房间【${code}】呼叫服务员成功！`, prefixed('呼叫服务员失败！')).then(
    tried,
  )

const handleCalls: Operation = async (room, tried) => {
  const calls = seeCalls(room.code)
  if (await showModal({ title: '提示', content: `是否将房间【${room.code}】的呼叫全部处理？` }))
    tried(await toastOutcome(handleAllCalls(room, calls), '全部呼叫处理成功！', prefixed('处理呼叫失败！')))
}

const cancelHold: Operation = async (room, tried) => {
  if (await showModal({ title: '提示', content: '是否确定取消订房？', about: nameOf(placeIn(room)) }))
    tried(await toastOutcome(rooms.cancelHold(room), '取消订房成功！', prefixed('取消订房失败！')))
}

const book =
  (type: 2 | 3): Operation =>
  ({ id, code }) =>
    openPage('pages/storeOperations/register', { type, id, name: code })

/** Returns a function that carries out an operation with its questions and forms, on the room as the user saw it. */
export function useRoomOperations(host: RoomHost) {
  const formFor = useLeftInput<CheckInForm>({ handCode: null, roomCardCode: null, remark: null })
  const checkIn: Operation = async (room, tried) => {
    const { form, keep, forget } = formFor(room.id)
    const submit = async () => {
      const call = rooms.openRoom(room, form)
      const done = await toastOutcome(call, '接待开房成功！', {
        refused: (reason) => `接待开房失败,${reason}`,
      })
      // Also done if the user went back before the reply came.
      if (done) forget()
      return tried(done) || failedBy(call, Outdated)
    }
    const { storeModel } = host.settings
    const about = nameOf(placeIn(room))
    const cancelled = (await openLayer(CheckIn, { form, storeModel, about, submit })) === false
    if (cancelled) forget()
    else keep()
  }

  const checkOut: Operation = async (room, tried) => {
    const { showHomeName, storeModel } = host.settings
    const due = await dueOf(room, storeModel)
    if (!due) return tried(false)
    await openPage('pages/checkOut/index', { ...due.bill, showHomeName })
  }

  const leave: Operation = async (room, tried) => {
    const texts = { billing: '房间计费未结束，不能退房！', unknown: () => '获取房间详情信息异常！' }
    if (!(await confirmLeaving(room, texts))) return
    const outcome = await letLeave(room, '退房成功！')
    if (outcome !== 'toSettle') tried(outcome === 'left')
    else if (includesRight(host.allButtonPower, '房间结账')) await checkOut(room, tried)
    else longToast('您没有结账权限！')
  }

  const unlockAll: Operation = (room, tried) => unlock(room, host.settings.storeModel).then(tried)

  const operations: Record<number, Operation> = {
    [op.openRoom]: checkIn,
    [op.dispatch]: async (room) => openPage('pages/dispatch/index', { room: await shownRoom(room) }),
    [op.tagsIn]: tagsIn,
    [op.tagsOut]: (room, tried) => tagsOut(room, tried, host.tagsUnread),
    [op.checkOut]: checkOut,
    [op.vacate]: leave,
    [op.changeRoom]: changeRoom,
    [op.rest]: setRest(true),
    [op.endRest]: setRest(false),
    [op.consume]: (room) => newConsumption(room, host.settings.storeModel, () => chooseTag(room)),
    [op.unlockRoom]: unlockAll,
    [op.roomDetail]: (room) => openPage('pages/homeTach/roomDetail', placeIn(room)),
    [op.remark]: editRemark,
    [op.unlockTags]: unlockAll,
    [op.callWaiter]: callWaiter,
    [op.createCall]: async (room) =>
      (await hasSameGuests(room)) && openPage('pages/createCall/index', placeIn(room)),
    [op.handleCalls]: handleCalls,
    [op.bookRoom]: book(2),
    [op.changeRoomBooking]: book(3),
    [op.cancelRoomBooking]: cancelHold,
    [op.bindRoomCard]: async (room) => openPage('pages/bindRoomCard/index', { room: await shownRoom(room) }),
  }

  return oncePer(
    (id: number, room: KnownRoom) => `${id} ${room.id}`,
    async (id, room) => {
      const tried: Tried = (done) => {
        host.follows?.(id, done)
        return done
      }
      try {
        const change = stateChanges.find((one) => one.id === id)
        await (change ? setState(room, change.state).then(tried) : operations[id]!(room, tried))
      } catch (error) {
        toastReason(error)
        tried(false)
      }
    },
  )
}
