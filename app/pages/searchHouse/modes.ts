import { roomStates } from '@contract'

const { free, occupied, reserved } = roomStates

interface Mode {
  /** The states of the rooms that are listed. */
  statusArray: number[]
  /** 1: the rooms that the user has received come first, in a group of their own. */
  showReceptionRoom: 0 | 1
  /** A tap on a room is enough. */
  atOnce?: true
}

/** What a room is picked for. */
const modes = {
  /** To open it. */
  kf: { statusArray: [free, reserved], showReceptionRoom: 0 },
  /** To dispatch technicians. */
  dp: { statusArray: [free, occupied, reserved], showReceptionRoom: 1, atOnce: true },
  /** To hand it to the page below. */
  dpbz: { statusArray: [free, occupied, reserved], showReceptionRoom: 1, atOnce: true },
  /** To add consumption. */
  xzxf: { statusArray: [free, occupied], showReceptionRoom: 1, atOnce: true },
  /** To settle its bill. */
  jz: { statusArray: [occupied], showReceptionRoom: 1 },
  /** To call a waiter. */
  hjfw: { statusArray: [occupied], showReceptionRoom: 1 },
  /** To raise a call. */
  xzhj: { statusArray: [occupied], showReceptionRoom: 1, atOnce: true },
  /** To vacate it. */
  tf: { statusArray: [occupied], showReceptionRoom: 0 },
  /** To bind a member. */
  bdhy: { statusArray: [occupied], showReceptionRoom: 1 },
} satisfies Record<string, Mode>

export type PickerMode = keyof typeof modes
export const modeOf = (type: PickerMode): Mode => modes[type]
