/*
 * Lists, marks and deletes the stored messages of the person who asks, and pushes single ones to a
 * phone. Handlers narrow the messages to that person before they look for an id, so an id of
 * somebody else's message has no effect on it. Marking changes the stored record in place, while
 * deleting puts a new array into the world. Both the list and the push send what staffMessage
 * makes of a record.
 */
import { readStates, same, type DailyFigures, type StaffMessage } from '@contract'
import type { Backend } from '../../backend'
import { detailCombine } from '../business/figures'
import { listOf, pageOf, textOf, wholeOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { endpoints, storesOf, type EitherContext } from '../../endpoints'
import { periodOf } from '../../ledger/period'
import { find, type Message, type World } from '../../world'

const readStateOf = ({ read }: Message) => (read ? readStates.read : readStates.unread)

/**
 * A message stores just the business date, so its figures are worked out anew at each conversion.
 * The period begins and ends on that same date, with the store's setTime deciding where its day
 * starts.
 */
function figuresOf(world: World, storeId: number, businessDate: string): DailyFigures {
  const store = world.storeOf(storeId)
  const day = periodOf({ startTime: businessDate, endTime: businessDate }, store.setTime)
  const { cashMoney, turnoverBusinessMoney, nonBusinessMoney } = detailCombine(world, store, day)
  return {
    storeName: store.name,
    cash: cashMoney,
    business: turnoverBusinessMoney,
    noBusiness: nonBusinessMoney,
    businessDate,
  }
}

/**
 * Needs no signed-in person, so that pushMessage can use it with the bare backend. ext is JSON
 * within a string, and is filled only if the message has a business date.
 */
function staffMessage({ world, time }: Backend, message: Message): StaffMessage {
  const { id, title, content, module, dataCode, dataId, storeId, businessDate } = message
  return {
    id,
    title,
    content,
    module,
    dataCode,
    dataId,
    storeId,
    createTime: time.text(message.at),
    isCheck: readStateOf(message),
    ext: businessDate && JSON.stringify(figuresOf(world, storeId, businessDate)),
  }
}

/** Pushes a stored message to the person's phone. */
export function pushMessage(backend: Backend, message: Message) {
  const { world } = backend
  const { title, content = '', dataCode, storeId } = message
  // A message names its person by id alone, without saying whether that is a staff member or an
  // owner, so ids must not repeat between the two lists.
  const { phone } = find([...world.staff, ...world.owners], message.personId, '人员')
  const { name: storeName } = world.storeOf(storeId)
  backend.push(phone, title, content, {
    dataCode,
    storeId,
    storeName,
    msgObj: staffMessage(backend, message),
  })
}

/** The messages of the person who asks, from all stores that they can reach. */
function own(context: EitherContext) {
  // An endpoint for either kind of person has one of the two set, which the assertion relies on.
  const { id } = (context.staff ?? context.owner)!
  const storeIds = storesOf(context).map((store) => store.id)
  return context.world.messages.filter(
    ({ personId, storeId }) => personId === id && storeIds.includes(storeId),
  )
}

/**
 * Compares by identity, so the messages must be the stored objects themselves and not the results
 * of staffMessage.
 */
function remove({ world }: EitherContext, messages: Message[]) {
  world.messages = world.messages.filter((message) => !messages.includes(message))
}

export const messageEndpoints = endpoints('either', {
  'POST /api/staffAppletUser/getStaffMsgPage'(params, context) {
    const { isCheck, module } = params
    // An isCheck of 0 and an empty module mean no filter. The id decides between messages of the
    // same time, which keeps the order firm from page to page.
    const wanted = own(context)
      .filter((message) => !wholeOf(isCheck) || same(isCheck, readStateOf(message)))
      .filter((message) => !textOf(module) || same(module, message.module))
      .sort((a, b) => b.at - a.at || b.id - a.id)
    // Paging comes before the conversion, so figures are calculated just for the messages on this
    // page, while the total covers all that matched.
    const { list, total } = pageOf(wanted, params)
    return { list: list.map((message) => staffMessage(context, message)), count: total }
  },
  // A phone may still show the messages of a store that has been closed since.
  'GET /api/staffAppletUser/updateMsgRead'({ msgId }, { world, staff, owner }) {
    const { id } = (staff ?? owner)!
    find(
      world.messages.filter(({ personId }) => personId === id),
      msgId,
      '消息',
    ).read = true
  },
  'GET /api/staffAppletUser/updateStaffMsgRead'(_, context) {
    // Reaches the messages of all pages and modules, not just those on the screen.
    for (const message of own(context)) message.read = true
  },
  'POST /api/staffAppletUser/updateMsgIsCheck'({ ids, isCheck }, context) {
    // Checked first, because any unknown value would otherwise be stored as unread by the
    // comparison below.
    if (!Object.values(readStates).some((state) => same(state, isCheck))) refuse('参数有误')
    find(own(context), ids, '消息').read = same(isCheck, readStates.read)
  },
  // A message that is already gone isn't an error: another phone may have deleted it, or the reply to an
  // earlier request got lost.
  'POST /api/staffAppletUser/delMsg'(sent, context) {
    // The body itself is the list. An empty one deletes nothing, and ids are compared as text.
    const ids = Array.isArray(sent) ? listOf(sent) : refuse('参数有误')
    remove(
      context,
      own(context).filter(({ id }) => ids.includes(String(id))),
    )
  },
  'GET /api/staffAppletUser/clearStaffMsg': (_, context) => remove(context, own(context)),
  'GET /api/staffAppletCommon/getStoreById'(params, context) {
    const { world, owner } = context
    // storeOf is handed over without its object, so it must not use this. Staff can ask just about
    // the store of their login.
    const known = owner
      ? owner.memberships.flatMap(({ storeIds }) => storeIds.map(world.storeOf))
      : [context.store]
    return { isOpen: find(known, params.id, '门店').isOpen }
  },
})
