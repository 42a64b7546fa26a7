import { clockOpNames, clockOps as op, techStates, workStates, type LineUp, type MenuNode } from '@contract'
import { rightsBelow } from '@/common/menu'
import type { OperationName } from '@/components/operationLooks'
import { permitted, type MenuOperation } from '@/features/boardParts/operations'

/** What a screen offers: its names for the operations, and their order in each state. */
export interface Offer {
  names: Record<number, OperationName>
  sequences: (lineUp: LineUp, handTags: boolean) => Record<number, number[]>
}

const { free, serving, booked, suspended, dispatched } = techStates

/** The workbench's card. */
export const cardOffer: Offer = {
  names: {
    ...clockOpNames,
    [op.giveBack]: '退钟',
    [op.suspend]: '停牌',
    [op.report]: '报钟',
    [op.replaceTechnician]: '换技师',
    [op.moveTag]: '换房',
    [op.add]: '加钟',
    [op.changeItem]: '换项目',
    [op.consume]: '消费',
    [op.call]: '呼叫',
    [op.replaceTag]: '换手牌',
  },
  sequences: (_, handTags) => ({
    [free]: [op.arrange, op.suspend],
    [serving]: [
      op.end,
      op.add,
      op.changeItem,
      op.consume,
      op.call,
      op.giveBack,
      op.replaceTechnician,
      ...(handTags ? [op.replaceTag, op.moveTag] : [op.moveTechnician]),
      op.endAndSuspend,
    ],
    [booked]: [op.cancelBooking],
    [suspended]: [op.endSuspension],
    [dispatched]: [
      op.report,
      op.consume,
      op.call,
      op.giveBack,
      op.replaceTechnician,
      handTags ? op.moveTag : op.moveTechnician,
      op.changeItem,
    ],
  }),
}

function whenFree({ isCompane, workStatus }: LineUp) {
  if (isCompane) return [op.book, op.suspend, op.arrange]
  const isAway = workStatus === workStates.offDuty || workStatus === workStates.onLeave
  return isAway ? [op.book, op.arrange] : [op.book, op.arrange, op.suspend]
}

/** The clock page. */
export const panelOffer: Offer = {
  names: clockOpNames,
  sequences: (lineUp, handTags) => ({
    [free]: whenFree(lineUp),
    [serving]: [
      op.end,
      op.endAndSuspend,
      op.add,
      op.giveBack,
      op.replaceTechnician,
      op.consume,
      ...(handTags ? [op.moveTag, op.replaceTag] : [op.moveTechnician]),
      op.changeItem,
      op.book,
      op.call,
    ],
    [booked]: [op.cancelBooking, op.book],
    [suspended]: [op.endSuspension, op.book],
    [dispatched]: [
      op.report,
      op.replaceTechnician,
      op.giveBack,
      ...(handTags ? [] : [op.moveTechnician]),
      op.book,
      op.call,
    ],
  }),
}

/** The rights to one's own clock. */
export const clockRights = (menu: MenuNode[] = []) => rightsBelow(menu, '排钟信息')

/** The operations of a state that the user may use. */
export function operationsFor(
  { names, sequences }: Offer,
  lineUp: LineUp | undefined,
  handTags: boolean,
  rights: MenuNode[],
): MenuOperation[] {
  const ids = (lineUp && sequences(lineUp, handTags)[lineUp.status]) ?? []
  return permitted(ids, rights, (id) => names[id]!)
}

/** The card has room for seven operations. If there are more, its seventh tile leads to the rest. */
const ON_CARD = 7

/** Shares the operations out to the places of the card. For a free technician, the tile of the state has no action. */
export function placeOnCard(operations: MenuOperation[], isFree: boolean) {
  if (isFree) return { buttons: operations.slice(0, 2), tiles: operations.slice(2, 3), more: [] }
  const shown = operations.length > ON_CARD ? ON_CARD - 1 : ON_CARD
  return {
    action: operations[0],
    buttons: operations.slice(1, 3),
    tiles: operations.slice(3, shown),
    more: operations.slice(shown),
  }
}
