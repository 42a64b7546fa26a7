import {
  cardBillKinds,
  type CardRecord,
  type CommissionDetailGroup,
  type LineRecord,
  type RewardRecord,
} from '@contract'
import { moneyOf } from '../../core/amounts'
import { grouped } from '../../core/grouped'
import { ofKind, type Commission } from '../../ledger/commissions'
import { termsOf } from '../../ledger/lines'
import { typeOf } from '../../ledger/members'
import { businessDay } from '../../ledger/period'
import { find } from '../../world'
import { cardOf, statisticalTime, type Asked, type Kind } from './query'

const withId = <T extends { id: number }>(list: T[], id?: number) =>
  id ? list.find((one) => one.id === id) : undefined

/** A row as a record. It shows only the pay of the row's own kind, not what others earned by the same line. */
export function lineRecord({ world, time, employee }: Asked, row: Commission): LineRecord {
  const { kind, pay, overtimePay, state, bill } = row
  const line = row.line!
  const room = withId(world.rooms, line.roomId)
  const codeOf = (id?: number) => (id === employee.id ? employee : withId(world.staff, id))?.cardNo ?? null
  const textOf = (at?: number) => (at ? time.text(at) : null)
  return {
    id: line.id,
    itemName: termsOf(world, line).sold.name,
    number: line.number,
    price: line.price,
    serviceMoney: line.fee ?? 0,
    clockType: line.clockType ? String(line.clockType) : null,
    payStatus: state,
    createTime: time.text(line.createdAt),
    payTime: textOf(bill?.paidAt),
    checkoutCode: bill ? String(bill.id) : null,
    serialCode: String(line.id),
    roomCode: room?.code ?? null,
    roomName: room?.name ?? null,
    handCode: withId(world.handTags, line.handId)?.code ?? null,
    technicianCode: codeOf(line.staffId),
    saleCode: codeOf(line.saleId),
    receptionCode: codeOf(line.receptionId),
    buyStartTime: textOf(line.startedAt),
    buyEndTime: textOf(line.endedAt),
    remark: bill?.remark ?? null,
    ...(kind === 'clock' && {
      consumeRoyalty: pay,
      overtimeRoyalty: overtimePay,
      isOvertime: !!line.overtime,
    }),
    ...(kind === 'sale' && { saleRoyalty: pay }),
    ...(kind === 'reception' && { receptionRoyalty: pay }),
  }
}

export function cardRecord(asked: Asked, row: Commission): CardRecord {
  const { world, time, employee } = asked
  const { id, kind, paidAt, payments, topUp } = row.bill!
  const card = cardOf(asked, row)!
  return {
    id,
    checkOutType: kind === 'card' ? cardBillKinds.opening : cardBillKinds.recharge,
    typeName: typeOf(world, card).name,
    cardNo: card.no,
    billMoney: moneyOf(payments),
    giveMoney: moneyOf(topUp!.gifts),
    royaltyMoney: row.pay,
    payStatus: row.state,
    createTime: time.text(paidAt),
    payTime: time.text(paidAt),
    checkoutCode: String(id),
    staffNo: employee.cardNo,
  }
}

function listsOf(asked: Asked, rows: Commission[]) {
  const { world, time } = asked
  const list = <Record>(kind: Kind, shape: (row: Commission) => Record) => ofKind(rows, kind).map(shape)
  const line = (row: Commission) => lineRecord(asked, row)
  function roomOf({ task }: Commission) {
    const { code, name, typeId } = find(world.rooms, task!.roomId, '房间')
    return { roomCode: code, roomName: name, roomTypeName: find(world.roomTypes, typeId, '房间类型').name }
  }
  const reward = ({ task, pay, at }: Commission): RewardRecord => ({
    rewardTypeName: task!.name ?? '',
    rewardMoney: pay,
    createTime: time.text(at),
    refuseRemark: task!.remark ?? null,
  })
  return {
    clockList: list('clock', line),
    receptionList: list('reception', line),
    saleList: list('sale', line),
    cardList: list('card', (row) => cardRecord(asked, row)),
    reservationList: list('booking', (row) => ({
      ...roomOf(row),
      reservationCommission: row.pay,
      actualEndTime: time.text(row.at),
    })),
    cleanList: list('cleaning', (row) => ({
      ...roomOf(row),
      commission: row.pay,
      startTime: time.text(row.task!.startedAt ?? row.at),
    })),
    callList: list('call', (row) => ({
      ...roomOf(row),
      serviceName: row.task!.name ?? '',
      count: row.number,
      commission: row.pay,
      handleTime: time.text(row.at),
    })),
    staffRewardList: list('reward', reward),
    staffPunishList: list('punishment', reward),
  }
}

/** Rows of one kind. */
export const oneGroup = (asked: Asked, rows: Commission[]): CommissionDetailGroup => ({
  ...listsOf(asked, rows),
  statisticalTime: statisticalTime(asked),
})

/** Rows of all kinds: a group for each business day, the latest first. */
export const dayGroups = (asked: Asked, rows: Commission[]): CommissionDetailGroup[] =>
  grouped(rows, ({ at }) => businessDay(at, asked.store.setTime).from).map(([, ofDay]) => {
    const { reservationList, cleanList, callList, ...lists } = listsOf(asked, ofDay)
    return {
      ...lists,
      reservationCommissionList: reservationList,
      cleanCommissionList: cleanList,
      callCommissionList: callList,
    }
  })
