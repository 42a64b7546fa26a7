import {
  handOperations,
  handOps as op,
  handStates,
  type FullHandTag,
  type HandOp,
  type MenuNode,
} from '@contract'
import { permitted, type MenuOperation } from '@/features/boardParts/operations'

const candidates: Record<number, HandOp[]> = {
  [handStates.free]: [op.issue],
  [handStates.inUse]: [op.leaveRoom, op.enterRoom, op.consume, op.settleOne, op.settleGroup, op.takeBack],
  [handStates.locked]: [op.unlock],
}

/** The operations that fit a tag's state and that the user may use. `rights` are the children of the menu "手牌管理". */
export function tagMenu(
  { handStatus, roomId }: Pick<FullHandTag, 'handStatus' | 'roomId'>,
  rights: MenuNode[],
  isJoined = false,
): MenuOperation[] {
  const pointless: number[] = [roomId ? op.enterRoom : op.leaveRoom, ...(isJoined ? [] : [op.settleGroup])]
  const nameOf = (id: HandOp) => (id === op.settleOne && !isJoined ? '结账' : handOperations[id])
  const fitting = (candidates[handStatus] ?? []).filter((id) => !pointless.includes(id))
  return permitted(fitting, rights, nameOf)
}
