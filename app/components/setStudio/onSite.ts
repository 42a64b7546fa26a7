import {
  onSiteSections,
  roomStates,
  same,
  techStateNames,
  type HandCounts,
  type Limit,
  type OnSiteSettings,
  type QueueCount,
  type RoomCounts,
  type StaffCounts,
} from '@contract'

/** Whether the user may open the room board, the technician board and the hand tags. */
export type OnSiteRights = Record<'ftBtn' | 'jsBtn' | 'spBtn', boolean>

/** A part of the on-site card. Until it is loaded, it has neither figures nor rows. */
export interface Section {
  /** See `onSiteSections`. */
  type: number
  name: string
  figures?: { name?: string; figure?: number }[]
  rows?: { mark?: string; text: string }[]
}

const mark = (busy: boolean) => (busy ? '忙' : '闲')

/** "忙" above the limit that the user has set, else "闲". Without a limit in the setting there is no mark. */
function markOf(setting: { count: Limit } | undefined, count: number) {
  const limit = Number(setting?.count)
  return setting && !limit ? '' : mark(count > limit)
}

const { free, occupied, reserved, toClean, cleaning, repair } = roomStates

export function roomSection(info: RoomCounts | undefined): Section {
  const count = (...states: number[]) =>
    info?.roomStatus
      .filter(({ roomStatus }) => states.some((state) => same(state, roomStatus)))
      .reduce((sum, one) => sum + Number(one.count), 0)
  return {
    type: onSiteSections.rooms,
    name: '房间',
    figures: [
      { name: '空闲', figure: count(free) },
      { name: '有客', figure: count(occupied) },
      { name: '预定', figure: count(reserved) },
      { name: '洁脏修', figure: count(toClean, cleaning, repair) },
    ],
    rows: info?.freeCountByRoomType.map((one) => ({ text: `${one.roomTypeName}${one.count}` })),
  }
}

/** `passed`: minutes since the figures arrived. */
export function staffSection(info: StaffCounts | undefined, passed: number): Section {
  function firstToEnd(minutes: number) {
    // Counts down to 0, where the text disappears. A negative figure means overtime: it stays and is shown as 0
    // minutes.
    const left = minutes > 0 ? Math.max(minutes - passed, 0) : minutes
    return left ? `，最早${Math.max(left, 0)}分钟下钟` : ''
  }
  return {
    type: onSiteSections.technicians,
    name: '技师',
    figures: info?.status
      .filter(({ status }) => status !== 'total')
      .map(({ status, count }) => ({ name: techStateNames[status], figure: count })),
    rows: info?.staffHomepageList.map(({ groupName, freeCount, waitCount, preStaffMin }) => ({
      mark: mark(freeCount === 0),
      text: `${groupName}：空闲${freeCount}${waitCount > 0 ? `，${waitCount}人等` : ''}${firstToEnd(preStaffMin)}`,
    })),
  }
}

export function handSection(info: HandCounts | undefined, settings: OnSiteSettings = {}): Section {
  const counts = info?.handStatusCount
  return {
    type: onSiteSections.handTags,
    name: '手牌',
    figures: [
      { name: '空闲', figure: counts?.freeHand },
      { name: '使用', figure: counts?.useHand },
      { name: '锁定', figure: counts?.lockHand },
    ],
    rows: info?.handUsedCnt.map(({ handItemName, count }) => ({
      mark: markOf(
        settings.handSetting?.find((one) => one.handItemName === handItemName),
        count,
      ),
      text: `${handItemName}：使用中${count}人`,
    })),
  }
}

export const queueSection = (info: QueueCount[] | undefined, settings: OnSiteSettings = {}): Section => ({
  type: onSiteSections.queue,
  name: '排队',
  rows: info?.map(({ groupName, count }) => ({
    mark: markOf(
      settings.queueSetting?.find((one) => one.groupName === groupName),
      count,
    ),
    text: `${groupName}：${count}人等`,
  })),
})
