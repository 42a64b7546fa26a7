import {
  clockTypes,
  isOn,
  same,
  sexes,
  type DispatchCheck,
  type DispatchStaff,
  type DispatchWish,
  type Id,
} from '@contract'

export interface DispatchRoom {
  id: Id
  code: string
}

/** What the user has chosen and typed. */
export interface WishForm {
  itemId: Id
  groupId: Id
  /** Technicians from the rotation. */
  women: number
  men: number
  either: number
  /** Named technicians, their kind of clock, and the kind of one outside the rotation. */
  cardNo: string
  clockType: string
  clockType1: Id
  overtime: boolean
  /** See `dispatchTypes`. */
  type?: number
}

export const emptyWish = (groupId: Id, itemId: Id): WishForm => ({
  itemId,
  groupId,
  women: 0,
  men: 0,
  either: 0,
  cardNo: '',
  clockType: '',
  clockType1: clockTypes.rotation,
  overtime: false,
})

const wellFormed = (cardNo: string) => /^[\d/]*$/.test(cardNo)

/** Why a wish can't be sent yet. */
export function problemOf({ cardNo, clockType, women, men, either }: WishForm) {
  if (!cardNo) {
    if (clockType) return '请填写工号'
    return women || men || either ? undefined : '请选择调派至少一位技师'
  }
  if (!wellFormed(cardNo)) return '请先输入正确的工号'
  return clockType ? undefined : '请选择钟类型'
}

/** A clock takes one technician: who is named wins over the rotation. */
export const forOneClock = (form: WishForm): WishForm =>
  form.cardNo ? { ...form, women: 0, men: 0, either: 0 } : form

/** The wish as the backend reads it. */
export function wishOf(form: WishForm, room: DispatchRoom, staffROList: DispatchStaff[]): DispatchWish {
  const { itemId, groupId, cardNo, clockType, clockType1, type, women, men, either } = form
  const named = (kind: number) => (same(clockType, kind) ? cardNo : '')
  // The box is hidden for every other kind of clock; a tick left in it means nothing there.
  const overtime = form.overtime && same(clockType, clockTypes.outside)
  return {
    itemId,
    saleCode: '',
    roomCode: room.code,
    roomId: room.id,
    groupId,
    serviceStatus: null,
    errorMsg: '',
    cardNo,
    clockType,
    clockType1,
    rollType: '0',
    lunRoyaltyWomen: women,
    lunRoyaltyMan: men,
    lunRoyaltyAll: either,
    chooseClock: named(clockTypes.requested),
    addClock: named(clockTypes.added),
    appointmentClock: named(clockTypes.booked),
    firstClock: named(clockTypes.priority),
    falseRoll: named(clockTypes.outside),
    oldIsOvertime: overtime,
    isOvertime: overtime ? 1 : 0,
    staffROList,
    turnsClock: `${women},${men},${either}`,
    type,
  }
}

/** What to ask when not everybody can come at once; nothing when they can. */
export function shortageOf({ woman, man, unlimited, staffPOS, estimateWait }: DispatchCheck) {
  if (!woman && !man && !unlimited && !staffPOS.length) return undefined
  const codes = (staff: DispatchCheck['staffPOS']) => staff.map(({ cardNo }) => `【${cardNo}】`).join('')
  const booked = staffPOS.filter((staff) => isOn(staff.isPreReservation))
  const busy = (sex: number) => staffPOS.filter((staff) => same(staff.sex, sex)).length
  const missing = [
    ['女', woman - busy(sexes.female)],
    ['男', man - busy(sexes.male)],
    ['不限', unlimited],
  ] as const
  const short = missing.filter(([, count]) => count > 0)
  return [
    staffPOS.length && `技师${codes(staffPOS)}正在上钟，`,
    booked.length && `且${codes(booked)}已被预预约，`,
    short.length && `当前缺轮钟技师：${short.map(([who, count]) => `${who}${count}人，`).join('')}`,
    `预计等${estimateWait || '-'}分钟，是否加入等待?`,
  ]
    .filter(Boolean)
    .join('')
}
