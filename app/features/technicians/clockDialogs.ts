import { boardOps as op, clockTypes, same, storeModels, type Id } from '@contract'
import { replyOrLongToast, longToast } from '@/common/feedback'
import type { FailureTexts } from '@/common/feedback'
import ChangeRoom from '@/features/rooms/ChangeRoom.vue'
import { ifStillHere, openLayer, openPage, showModal } from '@/frame'
import { useStoreSettings } from '@/store/settings'
import AddClock from './AddClock.vue'
import ChangeItem from './ChangeItem.vue'
import type { Clock } from './clock'
import { clockOperations, type Outcome, type TaggedGuest, type Wording } from './clockOperations'
import ReportClock from './ReportClock.vue'
import { itemsOf, tagsForRoom } from './requests'

/** `missing` is the toast when nothing was chosen in the form, `lookUp` the one when the choices can't be loaded. */
type FormWording = Wording & { missing: string; lookUp?: FailureTexts }

export interface ClockHost {
  texts: Record<'giveBack' | 'end' | 'endAndSuspend', Wording> &
    Record<'report' | 'changeItem' | 'moveTag' | 'moveTechnician', FormWording> & {
      add: FormWording & { noCount: string }
    }
  /** See `clockOperations`. */
  sender?: number
  /** Added clocks are of the clock's own item until another is chosen. */
  addsOwnItem?: boolean
  /** Called after every try, with the number of the operation. */
  follows: (outcome: Outcome, operation: number) => void
}

/**
 * The front desk's questions and forms for the operations on a clock, by their numbers. Each function resolves when its
 * dialog has closed, or when the user is back from the page that replaces a technician.
 */
export function clockDialogs(clock: Clock, { texts, sender, addsOwnItem, follows }: ClockHost) {
  const operations = clockOperations(clock, sender)
  const handTags = useStoreSettings().storeModel === storeModels.handTags
  const { cardNo, name, roomCode, itemName } = clock
  const technician = `${cardNo} ${name}`

  /** Whether the form closes. It stays open if the user can correct something or try again. */
  async function closesAfter(operation: number, sent: Promise<Outcome>) {
    const outcome = await sent
    follows(outcome, operation)
    return outcome !== 'refused' && outcome !== 'failed'
  }

  async function confirm(operation: number, what: 'giveBack' | 'end' | 'endAndSuspend', content: string) {
    if (await showModal({ title: '提示', content })) follows(await operations[what](texts[what]), operation)
  }

  async function report() {
    const offered = async () =>
      (await replyOrLongToast(tagsForRoom(clock.roomId), texts.report.lookUp))?.data ?? []
    const tags = handTags ? await ifStillHere(offered()) : undefined
    if (handTags && !tags) return
    const submit = async (tagged?: TaggedGuest) => {
      if (handTags && !tagged) return longToast(texts.report.missing)
      return closesAfter(op.reportClock, operations.report(tagged, texts.report))
    }
    await openLayer(ReportClock, { technician, itemName, tags, submit })
  }

  /** What both item forms show. */
  async function itemForm(clockType: Id, { lookUp }: FormWording) {
    const reply = await ifStillHere(replyOrLongToast(itemsOf([clock.staffId], clockType), lookUp))
    return reply && { technician, handCode: handTags ? clock.handCode : undefined, items: reply.data }
  }

  async function add() {
    const form = await itemForm(clockTypes.added, texts.add)
    const submit = async (count: number, itemId: Id) => {
      if (!(count >= 1)) return longToast(texts.add.noCount)
      if (!itemId) return longToast(texts.add.missing)
      return closesAfter(op.addClock, operations.add(count, itemId, texts.add))
    }
    if (form) await openLayer(AddClock, { ...form, itemId: addsOwnItem ? clock.itemId : undefined, submit })
  }

  async function changeItem() {
    const form = await itemForm(clock.queuedAs ?? clock.clockType, texts.changeItem)
    if (!form) return
    const submit = async (itemId: Id) => {
      if (!itemId) return longToast(texts.changeItem.missing)
      const offered = form.items.map((item) => ({ ...item, checked: same(item.id, itemId) }))
      return closesAfter(op.changeItem, operations.changeItem(itemId, offered, texts.changeItem))
    }
    await openLayer(ChangeItem, { ...form, submit })
  }

  async function move(what: 'moveTag' | 'moveTechnician', form: { title: string; handCode?: string | null }) {
    const submit = async (newRoomCode: string) => {
      if (!newRoomCode) return longToast(texts[what].missing)
      return closesAfter(op[what], operations[what](newRoomCode, texts[what]))
    }
    await openLayer(ChangeRoom, { ...form, from: roomCode, submit })
  }

  async function replace() {
    if (same(clock.clockType, clockTypes.added))
      return longToast('此技师存在加钟项目，请先退掉加钟项目后再更换技师')
    await openPage('pages/dispatch/index', { clock })
  }

  const service = `技师【${cardNo}${name}】在【${roomCode}】房间做【${itemName}】项目`
  const dialogs: Record<number, () => Promise<void>> = {
    [op.backClock]: () =>
      confirm(
        op.backClock,
        'giveBack',
        `是否确认退掉技师【${cardNo}】号在【${roomCode}】房间的【${itemName}】项目`,
      ),
    [op.endClock]: () => confirm(op.endClock, 'end', `${service},确认下钟?`),
    [op.endAndSuspend]: () => confirm(op.endAndSuspend, 'endAndSuspend', `${service},确认下钟并停牌?`),
    [op.reportClock]: report,
    [op.replaceTechnician]: replace,
    [op.moveTag]: () => move('moveTag', { title: '手牌换房', handCode: clock.handCode }),
    [op.addClock]: add,
    [op.changeItem]: changeItem,
    [op.moveTechnician]: () => move('moveTechnician', { title: '技师换房' }),
  }
  return dialogs
}
