/*
 * Looks up the handler for a chosen operation, which asks for confirmation or input in a dialog,
 * layer or page. Most requests then go through `perform`: it checks that the technician still has
 * the same clock, sends, tells the result, and either closes the page after a delay or calls
 * `changed`. Adding a clock does these steps itself, because it has to read the reply's error
 * code. `leaving` is shared by the handlers and becomes the result of `onOperationSelect`.
 */
import {
  boardOps as op,
  errCodes,
  same,
  storeModels,
  techStates,
  type ApiReply,
  type HandTag,
  type Id,
  type TechQueueEntry,
} from '@contract'
import { reactive } from 'vue'
import { dataOf, reasonOf } from '@/common/request'
import { say } from '@/common/answers'
import ChangeRoom from '@/features/rooms/ChangeRoom.vue'
import AddClock from '@/features/technicians/AddClock.vue'
import ChangeItem from '@/features/technicians/ChangeItem.vue'
import * as clocks from '@/features/technicians/clockOperations'
import EndSuspension, { type Return } from '@/features/technicians/EndSuspension.vue'
import ReportClock from '@/features/technicians/ReportClock.vue'
import { here, msg, once, openLayer, openPage, showModal, usePage } from '@/frame'
import { useStoreSettings } from '@/store/settings'

/**
 * What the front desk does with a technician. `stillOn` makes sure that nobody else has given the clock away meanwhile;
 * `changed` is told when the page stays open after an operation.
 */
export function useStaffOperations(
  stillOn: (staff: TechQueueEntry) => Promise<boolean>,
  changed: () => unknown,
) {
  const page = usePage()
  // Read once at set-up; the forms and checks below rely on it not changing while the page is
  // open.
  const handTags = useStoreSettings().storeModel === storeModels.handTags
  // Outlives the layer that edits it and is returned to the page as well. A failed attempt
  // therefore keeps what was entered; success resets position and pass.
  const place: Return = reactive({ bellsType: -1, position: 0, rollPass: 0 })
  let leaving = false

  function leave(after: number) {
    // Set before the delay starts, so an operation that ends meanwhile already reports that the
    // page is closing. It is not set back.
    leaving = true
    page.later(after, () => page.closePage())
  }

  /** The reply's data; a failure is told with its reason. */
  async function ask<Data>(call: Promise<Data>, failed: string, tell = say) {
    try {
      // The data is wrapped so that a success with null or empty data still differs from a
      // failure, which gives undefined. Callers test the wrapper, not the data.
      return { data: await call }
    } catch (error) {
      tell(failed + reasonOf(error))
      return undefined
    }
  }

  async function changedHands(staff: TechQueueEntry) {
    // A technician without a clock has nothing that could be given away, so `stillOn` isn't asked.
    if (!staff.companeRoom || (await stillOn(staff))) return false
    say('技师的钟已变化，请重新选择操作')
    return true
  }

  /** Sends what was confirmed, and leaves the page a while after its success. Without a while the page stays. */
  async function perform(
    staff: TechQueueEntry,
    send: () => Promise<ApiReply<unknown>>,
    [done, failed]: [done: string, failed: string],
    leaveAfter?: number,
    tell = say,
  ) {
    // True although nothing was sent: the operation is over, as after a success. False is left for
    // a failed request, which can be tried again.
    if (await changedHands(staff)) return true
    // `send` is a function so that the request starts here, after the check, and not when the
    // caller builds its arguments.
    if (!(await ask(dataOf(send()), failed, tell))) return false
    say(done)
    // Leaving the page makes a refresh needless; `changed` is called just when it stays open.
    if (leaveAfter) leave(leaveAfter)
    else void changed()
    return true
  }
  const confirmed = (content: string) => showModal({ title: '提示', content })

  async function endSuspension(staff: TechQueueEntry) {
    const suspension = await here(ask(clocks.suspensionOf(staff.id), '获取技师所在排钟分组失败'))
    if (!suspension) return
    await openLayer(EndSuspension, {
      suspension: suspension.data,
      place,
      submit: async (companeGroupList: Id[]) => {
        if (!companeGroupList.length) return say('排钟分组为必填项')
        const { position, rollPass } = place
        const { staffId } = suspension.data
        // `rollPass` is converted because the layer edits `place` and may leave text there.
        const end = { position, rollPass: Number(rollPass), staffId, companeGroupList }
        const texts: [string, string] = ['取消停牌成功!', '取消停牌失败']
        if (!(await perform(staff, () => clocks.cancelCircleCard(end), texts, 1000))) return false
        Object.assign(place, { position: 0, rollPass: 0 })
        return true
      },
    })
  }

  // Needs a technician with a clock. `tags` is undefined in a store without hand tags, but an
  // empty list when loading them failed; the form still opens then, and `submit` insists on a tag.
  const reportForm = async ({ code, staffName, companeRoom }: TechQueueEntry) => ({
    technician: `${code} ${staffName}`,
    itemName: companeRoom!.itemName,
    tags: handTags
      ? ((await ask(clocks.tagsForRoom(companeRoom!.roomId), '获取手牌失败'))?.data ?? [])
      : undefined,
  })

  async function report(staff: TechQueueEntry) {
    const form = await here(reportForm(staff))
    if (!form) return
    await openLayer(ReportClock, {
      ...form,
      submit: async (tag?: HandTag) => {
        if (handTags && !tag) return say('请先选择一个手牌!')
        // Both are null in a store without hand tags, so the request has the same fields either
        // way.
        const hand = { handId: tag?.id ?? null, handCode: tag?.handCode ?? null }
        const start = () =>
          clocks.upClock({ ...clocks.reportOf(staff.companeRoom!, staff.staffName), ...hand })
        return perform(staff, start, ['技师报钟成功!', '技师报钟失败,'], 1000, msg)
      },
    })
  }

  async function replace(staff: TechQueueEntry) {
    const clock = staff.companeRoom
    // Compared with false itself, so that an undefined result from `here` stops the operation too,
    // and not just a changed clock.
    if (!clock || same(clock.clockType, 2)) say('此技师存在加钟项目，请先退掉加钟项目后再更换技师')
    else if ((await here(changedHands(staff))) === false) await openPage('pages/dispatch/index', { clock })
  }

  /** What both item forms show. */
  const itemForm = async ({ id, code, staffName, companeRoom }: TechQueueEntry, clockType: Id) => {
    const items = await ask(clocks.itemsOf(id, clockType), '获取技师项目失败')
    return (
      items && {
        technician: `${code} ${staffName}`,
        handCode: handTags ? companeRoom!.handCode : undefined,
        items: items.data,
      }
    )
  }

  async function addClock(staff: TechQueueEntry) {
    const form = await here(itemForm(staff, 2))
    // This `id` belongs to the clock, while `itemForm` asks for items by the technician's own id.
    // Without a clock the destructuring throws.
    const { id, handCode } = staff.companeRoom!
    const submit = async (addClockNum: number, itemId: Id) => {
      // Written as a negation so that NaN is refused as well; `addClockNum < 1` would let it pass.
      if (!(addClockNum >= 1)) return say('请选择加钟数量!')
      if (!itemId) return say('请选择加钟项目!')
      if (await changedHands(staff)) return true
      // Not passed through `dataOf`, since the code below needs `errCode` and `errMsg` from the
      // whole reply.
      const call = clocks.addClock({ companeRoomId: id, addClockNum, handCode, itemId })
      const reply = (await ask(call, '加钟失败'))?.data
      if (!reply) return
      // A refusal is shown in a dialog that must be closed first, and then ends the page just like
      // a success. Any other error code returns early, leaving the page open.
      const refused = reply.errCode === errCodes.addClockRefused
      if (refused) await showModal({ title: '加钟失败', content: reply.errMsg, showCancel: false })
      else if (reply.errCode === errCodes.success) say('加钟成功!')
      else return msg(`加钟失败，${reply.errMsg}`)
      leave(1000)
      return true
    }
    if (form) await openLayer(AddClock, { ...form, submit })
  }

  async function changeItem(staff: TechQueueEntry) {
    const form = await here(itemForm(staff, staff.clockType))
    const { id, itemId, handCode } = staff.companeRoom!
    const submit = async (changeItemId: Id) => {
      if (!changeItemId) return say('请选择更换项目!')
      // Carries the whole item list, with `checked` true on the new item: for items 3 and 5 and a
      // change to 5, item 3 gets false and 5 gets true. `form` is set here, because the layer
      // opens only with a form.
      const change = {
        companeRoomId: id,
        itemId,
        changeItemId,
        handCode,
        appletType: clocks.senders.frontDesk,
        code: staff.code,
        staffName: staff.staffName,
        itemList: form!.items.map((item) => ({ ...item, checked: same(item.id, changeItemId) })),
      }
      // No delay is given, so the page stays and `changed` is called.
      return perform(staff, () => clocks.staffChangeItem(change), ['更换项目成功!', '更换项目失败'])
    }
    if (form) await openLayer(ChangeItem, { ...form, submit })
  }

  function moveHandTag(staff: TechQueueEntry) {
    const { roomCode, handCode } = staff.companeRoom!
    return openLayer(ChangeRoom, {
      title: '手牌换房',
      from: roomCode,
      handCode,
      submit: async (changeRoomCode: string) => {
        if (!changeRoomCode) return say('请输入需要更换的房间号!')
        // A technician who hasn't reported yet has no tag to move.
        const move = () =>
          same(staff.status, techStates.dispatched)
            ? clocks.staffChangeRoom(roomCode, changeRoomCode, staff.id)
            : clocks.handChangeRoom(handCode ?? '', changeRoomCode)
        return perform(staff, move, ['手牌换房成功!', '手牌换房失败'])
      },
    })
  }

  function moveTechnician(staff: TechQueueEntry) {
    const { roomCode } = staff.companeRoom!
    return openLayer(ChangeRoom, {
      title: '技师换房',
      from: roomCode,
      submit: async (changeRoomCode: string) => {
        if (!changeRoomCode) return say('请输入需要更换的房间号')
        // Moves by technician whatever the status, unlike `moveHandTag`, which moves by tag once
        // the technician has reported.
        const move = () => clocks.staffChangeRoom(roomCode, changeRoomCode, staff.id)
        return perform(staff, move, ['技师换房成功!', '技师换房失败'])
      },
    })
  }

  const served = ({ code, staffName, companeRoom }: TechQueueEntry) =>
    `技师【${code}${staffName}】在【${companeRoom!.roomCode}】房间做【${companeRoom!.itemName}】项目`

  // Keyed by operation number. Handlers that use `companeRoom!` throw for a technician without a
  // clock, so such operations must not be offered then.
  const operations: Record<number, (staff: TechQueueEntry) => unknown> = {
    [op.bookTechnician]: ({ id, staffName, code }) =>
      openPage('pages/storeOperations/register', { type: 1, id, name: staffName, cardNo: code }),
    [op.backClock]: async (staff) => {
      // This `staffId` comes from the clock and is what the request takes, not `staff.id`.
      const { staffId, roomCode, itemName } = staff.companeRoom!
      const question = `是否确认退掉技师【${staff.code}】号在【${roomCode}】房间的【${itemName}】项目`
      if (await confirmed(question))
        await perform(staff, () => clocks.guestBackClock(staffId), ['退钟成功', '客人退钟失败'], 1000)
    },
    [op.endClock]: async (staff) => {
      const end = () => clocks.downClock(staff.companeRoom!.id)
      if (await confirmed(`${served(staff)},确认下钟?`))
        await perform(staff, end, ['下钟成功', '技师下钟失败'], 2000)
    },
    [op.endAndSuspend]: async (staff) => {
      // Takes two ids: the clock to end and the technician to suspend.
      const end = () => clocks.downClockSuspension(staff.companeRoom!.id, staff.id)
      if (await confirmed(`${served(staff)},确认下钟并停牌?`))
        await perform(staff, end, ['下钟停牌成功', '技师下钟停牌失败'], 1000)
    },
    [op.endSuspension]: endSuspension,
    [op.suspend]: async (staff) => {
      if (await confirmed(`是否确认将【${staff.code}】号技师停牌?`))
        await perform(staff, () => clocks.circleCard(staff.id), ['停牌成功', '技师停牌失败'], 1000)
    },
    [op.cancelBooking]: async (staff) => {
      const cancel = () => clocks.staffCancelReservation(staff.id)
      if (await confirmed(`是否确认取消【${staff.code}${staff.staffName}】技师的预约?`))
        await perform(staff, cancel, ['取消预约成功', '技师取消预约失败'], 1000)
    },
    [op.reportClock]: report,
    [op.replaceTechnician]: replace,
    [op.moveTag]: moveHandTag,
    [op.addClock]: addClock,
    [op.changeItem]: changeItem,
    [op.moveTechnician]: moveTechnician,
  }

  const onOperationSelect = once(async (id: number, staff: TechQueueEntry) => {
    // Waits for the handler before `leaving` is read, as it may be set at the very end of one. An
    // id without an entry throws here.
    await operations[id]!(staff)
    return leaving
  })

  return { place, handTags, ask, onOperationSelect }
}
