import {
  boardOps as op,
  errCodes,
  same,
  storeModels,
  type BoundMember,
  type Id,
  type RoomTile,
} from '@contract'
import { reactive } from 'vue'
import { reasonOf } from '@/common/request'
import { always, perform, say } from '@/common/answers'
import { oncePer, openLayer, openPage, showModal } from '@/frame'
import ChangeRoom from './ChangeRoom.vue'
import CheckIn, { type CheckInForm } from './CheckIn.vue'
import { useLeaving, type Board } from './leaving'
import { roomMenu, stateChanges } from './menu'
import * as rooms from './operations'
import RoomMenu from './RoomMenu.vue'
import { chooseTag, tagsIn, tagsOut } from './tags'

/** The menu of a board's rooms, and what its operations do. Each works on the room as it was when its menu opened. */
export function useRoomMenu(board: Board) {
  const handTagStore = () => board.settings.storeModel === storeModels.handTags
  const { checkOut, leave, unlock } = useLeaving(board)

  /** A tap on a room with guests opens its own page instead. */
  function tap(room: RoomTile) {
    if (['0', '2', '3', '4', '5'].includes(room.status)) return open(room, false)
    return openPage('pages/homeTach/homeDetail', { home: room })
  }

  async function open(room: RoomTile, longPress: boolean) {
    const { showHomeName, storeModel } = board.settings
    const members = longPress ? rooms.boundMembers(room, storeModel) : Promise.resolve([])
    const id = await openLayer<number>(RoomMenu, {
      title: `${showHomeName ? room.name : `${room.code}号`}房间操作`,
      operations: roomMenu(room, storeModel, board.allButtonPower, longPress),
    })
    if (id) await run(id, room, members)
  }

  const run = oncePer(
    (id: number, room: RoomTile, _members: Promise<BoundMember[]>) => `${id} ${room.id}`,
    async (id, room, members) => {
      try {
        const change = stateChanges.find((one) => one.id === id)
        await (change ? setState(room, change.state) : operations[id]!(room, members))
      } catch (error) {
        say(reasonOf(error))
      }
    },
  )

  const setState = (room: RoomTile, state: number) =>
    perform(
      rooms.setRoomState(room.id, state, state === 4 ? room.remark : ''),
      '修改房态成功！',
      always('修改房态信息失败！'),
    )

  const blank: CheckInForm = { handCode: null, roomCardCode: null, remark: null }
  let left: { roomId?: Id; form: CheckInForm } = { form: blank }
  /** A check-in that was left by a tap beside it goes on where it was, for the same room. */
  async function checkIn({ id, code }: RoomTile) {
    if (!same(left.roomId, id)) left = { roomId: id, form: reactive({ ...blank }) }
    const mine = left
    const submit = async () => {
      try {
        const { errCode, errMsg } = await rooms.openRoom({ ...mine.form, roomId: id, roomCode: code })
        const done = errCode === errCodes.success
        // Also where the user went back before the reply came.
        if (done) mine.roomId = undefined
        say(done ? '接待开房成功！' : `接待开房失败,${errMsg}`)
        return done
      } catch (error) {
        say(reasonOf(error))
        return false
      }
    }
    const { storeModel } = board.settings
    const cancelled = (await openLayer<boolean>(CheckIn, { form: mine.form, storeModel, submit })) === false
    if (cancelled) mine.roomId = undefined
  }

  async function changeRoom(room: RoomTile) {
    if (room.isCost) return say('房间计费中，不支持小程序换房！')
    await openLayer(ChangeRoom, {
      from: room.code,
      submit: (newRoomCode: string) =>
        perform(rooms.changeRoom(room, newRoomCode), '整体换房成功！', always('整体换房失败！')),
    })
  }

  const setRest = (resting: boolean) => (room: RoomTile) =>
    perform(rooms.setGuestRest(room.id, resting), '操作成功！', always('修改客人休息状态失败！'))

  async function newConsumption(room: RoomTile) {
    const target = { ...place(room), storeModel: board.settings.storeModel }
    if (!handTagStore()) return openPage('pages/newConsumer/index', target)
    const tag = await chooseTag(room)
    if (tag) await openPage('pages/newConsumer/index', { ...target, handId: tag.id, handCode: tag.handCode })
  }

  const callWaiter = ({ code }: RoomTile) =>
    perform(rooms.callWaiter(code), `房间【${code}】呼叫服务员成功！`, { thrown: '呼叫服务员失败！' })

  async function handleCalls({ id, code }: RoomTile) {
    if (await showModal({ title: '提示', content: `是否将房间【${code}】的呼叫全部处理？` }))
      await perform(rooms.handleCalls(id), '全部呼叫处理成功！', { thrown: '处理呼叫失败！' })
  }

  async function cancelBooking({ id }: RoomTile) {
    if (await showModal({ title: '提示', content: '是否确定取消订房？' }))
      await perform(rooms.cancelBooking(id), '取消订房成功！', { thrown: '取消订房失败！' })
  }

  const place = ({ id, code }: RoomTile) => ({ roomId: id, roomCode: code })
  const dispatch = ({ id, code, status }: RoomTile) =>
    openPage('pages/dispatch/index', { room: { id, code, status } })
  const book = (type: 2 | 3) => (room: RoomTile) =>
    openPage('pages/storeOperations/register', { type, id: room.id, name: room.code })

  const operations: Record<number, (room: RoomTile, members: Promise<BoundMember[]>) => unknown> = {
    [op.openRoom]: checkIn,
    [op.dispatch]: dispatch,
    [op.tagsIn]: tagsIn,
    [op.tagsOut]: tagsOut,
    [op.checkOut]: checkOut,
    [op.vacate]: leave,
    [op.changeRoom]: changeRoom,
    [op.rest]: setRest(true),
    [op.endRest]: setRest(false),
    [op.consume]: newConsumption,
    [op.unlockRoom]: unlock,
    [op.roomDetail]: (room) => openPage('pages/homeTach/roomDetail', place(room)),
    [op.unlockTags]: unlock,
    [op.callWaiter]: callWaiter,
    [op.createCall]: (room) => openPage('pages/createCall/index', place(room)),
    [op.handleCalls]: handleCalls,
    [op.bookRoom]: book(2),
    [op.changeRoomBooking]: book(3),
    [op.cancelRoomBooking]: cancelBooking,
  }

  return { tap, open, setState }
}
