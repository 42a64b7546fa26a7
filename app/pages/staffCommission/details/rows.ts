/*
 * Turns a group of commission records into flat rows for one list. `rowsOf` takes the group's
 * lists in a fixed order and hands each record to a builder: clock, sale and reception records
 * share `lineRow`, rewards and punishments share `rewardRow`, and cards have `cardRow`. The
 * reading that the caller passes along decides whether rooms go by name or code, and which time a
 * line shows. No state is kept between calls.
 */
import {
  cardBillKinds,
  isOn,
  payStates,
  same,
  timeBases,
  type CardRecord,
  type CommissionDetailGroup,
  type LineRecord,
  type RewardRecord,
} from '@contract'
import { plus, toNumber } from '@/common/money'
import { negated } from '@/features/commissions/figures'
import { clockChoiceName } from '@/features/commissions/filters'
import type { KindWord } from '@/features/commissions/kinds'

/** One thing that was earned, as the list shows it. */
export interface Row {
  word: KindWord
  label: string
  title: string
  /**
   * Negative for a punishment: a `rewardMoney` of 12.5 becomes -12.5.
   */
  amount: number
  time: string
  /**
   * Set by `lineRow` only, so rows of the other kinds leave it undefined.
   */
  unsettled?: boolean
  detail: string
}

export interface Reading {
  /** See `timeBases`. */
  timeType: number
  /** Rooms go by their names, not their codes. */
  byName?: boolean
}

type Roomed = Pick<LineRecord, 'roomCode' | 'roomName'>
/**
 * There is no fallback from one to the other: with `byName` set, a record without a room name
 * gives an empty text even if it has a code.
 */
const roomOf = (record: Roomed, { byName }: Reading) => (byName ? record.roomName : record.roomCode) ?? ''
/**
 * Drops the caption together with a missing value, so no bare 手牌 or 账单号 is left standing.
 */
const withCaption = (caption: string, value?: string | null) => (value ? caption + value : '')
/** The time without its year. */
const short = (time?: string | null) => time?.slice(5, 19) ?? ''

/**
 * With everything present this gives 房间101，手牌A8，账单号881.
 */
function placeOf(record: LineRecord, reading: Reading) {
  const { roomCode, roomName, handCode, checkoutCode } = record
  return [
    withCaption('房间', roomOf(record, reading)),
    (roomName || roomCode) && handCode ? '，' : '',
    withCaption('手牌', handCode),
    handCode && checkoutCode ? '，' : '',
    withCaption('账单号', checkoutCode),
  ].join('')
}

/**
 * Leaves out the amount, because each kind keeps its royalty in a field of its own; the caller
 * adds it along with word and label. `marks` follows the count directly, as in 足疗*1【轮】【加班】.
 */
function lineRow(record: LineRecord, reading: Reading, marks = '') {
  const { itemName, number, payTime, createTime, payStatus } = record
  return {
    title: `${itemName}*${number}${marks}`,
    // What isn't settled has only the time of its entry.
    time: short((reading.timeType === timeBases.checkout && payTime) || createTime),
    unsettled: same(payStatus, payStates.unpaid),
    detail: placeOf(record, reading),
  }
}

/**
 * Shortens the name of the clock type to its first character: type 6 gives 【轮】 and type 1 gives
 * 【点】. A type without a name, such as 4, gets no mark.
 */
function clockMark({ clockType }: LineRecord) {
  const name = clockChoiceName(clockType)
  return name ? `【${name[0]}】` : ''
}

function cardRow({
  checkOutType,
  billMoney,
  royaltyMoney,
  payTime,
  typeName,
  cardNo,
  checkoutCode,
}: CardRecord): Row {
  // Whatever isn't an opening counts as a recharge, even a record without a bill kind.
  const label = same(checkOutType, cardBillKinds.opening) ? '办卡' : '充值'
  const detail = `${typeName}${cardNo ?? ''}，${withCaption('账单号', checkoutCode)}`
  // The title carries what the guest paid and the amount what was earned on it: a bill of 1000
  // with a royalty of 30 reads 办卡1000 and counts 30.
  return { word: 'card', label, title: label + billMoney, amount: royaltyMoney, time: short(payTime), detail }
}

const rewardRow = ({ rewardTypeName, createTime, refuseRemark }: RewardRecord) => ({
  title: rewardTypeName,
  time: short(createTime),
  detail: refuseRemark ?? '',
})

/** The rows of a group, kind after kind. */
export function rowsOf(group: CommissionDetailGroup, reading: Reading): Row[] {
  // A list that the group lacks adds no rows.
  const each = <Record>(records: Record[] | undefined, rowOf: (record: Record) => Row) =>
    (records ?? []).map(rowOf)
  // The order of these blocks is the order on screen. Where a list has two names, the second is
  // read only if the first is null or undefined; an empty first list still wins, and the two are
  // never merged. A clock record adds its overtime to its base royalty, so 2.2 and 10.1 give 12.3.
  return [
    ...each(group.clockList, (record) => ({
      word: 'clock',
      label: '上钟',
      ...lineRow(record, reading, clockMark(record) + (isOn(record.isOvertime) ? '【加班】' : '')),
      amount: toNumber(plus(record.consumeRoyalty || 0, record.overtimeRoyalty || 0)),
    })),
    ...each(group.saleList, (record) => ({
      word: 'sale',
      label: '销售',
      amount: record.saleRoyalty ?? 0,
      ...lineRow(record, reading, clockMark(record)),
    })),
    ...each(group.receptionList, (record) => ({
      word: 'recep',
      label: '接待',
      amount: record.receptionRoyalty ?? 0,
      ...lineRow(record, reading),
    })),
    ...each(group.cardList, cardRow),
    ...each(group.cleanCommissionList ?? group.cleanList, (record) => ({
      word: 'clean',
      label: '房扫',
      title: `打扫房间【${roomOf(record, reading)}】`,
      amount: record.commission,
      time: short(record.startTime),
      detail: record.roomTypeName ?? '',
    })),
    ...each(group.reservationCommissionList ?? group.reservationList, (record) => ({
      word: 'resRoom',
      label: '定房',
      title: `预定房间【${roomOf(record, reading)}】`,
      amount: record.reservationCommission,
      time: short(record.actualEndTime),
      detail: record.roomTypeName ?? '',
    })),
    ...each(group.callCommissionList ?? group.callList, (record) => ({
      word: 'call',
      label: '呼叫',
      title: `${record.serviceName}*${record.count}`,
      amount: record.commission,
      time: short(record.handleTime),
      detail: withCaption('房间', roomOf(record, reading)),
    })),
    ...each(group.staffRewardList, (record) => ({
      word: 'reward',
      label: '奖励',
      amount: record.rewardMoney ?? 0,
      ...rewardRow(record),
    })),
    ...each(group.staffPunishList, (record) => ({
      word: 'punish',
      label: '惩罚',
      amount: negated(record.rewardMoney),
      ...rewardRow(record),
    })),
  ]
}
