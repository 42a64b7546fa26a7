import { isOn } from '@contract'
import { clockChoiceName } from '@/features/commissions/filters'
import { cardBillName, recordTypes, type DeductRecord } from './lists'

type Value = string | number | null | undefined

const ifSet = (value: Value) => value || undefined
/** For fields in which 0 and false mean something. */
const isGiven = (value: unknown) => value != null && value !== ''

function overtimeText({ isOvertime }: DeductRecord) {
  if (!isGiven(isOvertime)) return undefined
  return isOn(isOvertime) ? '是' : '否'
}

const ofCardSale = (record: DeductRecord): Record<string, Value> => ({
  时间: ifSet(record.createTime),
  结账单号: ifSet(record.checkoutCode),
  类型: record.checkOutType ? cardBillName(record) : undefined,
  卡类型: ifSet(record.typeName),
  卡号: ifSet(record.cardNo),
  办卡金额: ifSet(record.billMoney),
  赠送金额: isGiven(record.giveMoney) ? record.giveMoney : undefined,
  销售: ifSet(record.staffNo),
})

const ofLine = (record: DeductRecord): Record<string, Value> => ({
  录单时间: ifSet(record.createTime),
  结账时间: ifSet(record.payTime),
  结账单号: ifSet(record.checkoutCode),
  消费房间: ifSet(record.roomCode),
  消费手牌: ifSet(record.handCode),
  消费项目: ifSet(record.itemName),
  钟类型: record.clockType ? (clockChoiceName(record.clockType) ?? '') : undefined,
  是否加班: overtimeText(record),
  数量: ifSet(record.number),
  单价: ifSet(record.price),
  服务费: ifSet(record.serviceMoney),
  技师: ifSet(record.technicianCode),
  销售: ifSet(record.saleCode),
  接待: ifSet(record.receptionCode),
  上钟时间: ifSet(record.buyStartTime),
  下钟时间: ifSet(record.buyEndTime),
  开单单号: ifSet(record.serialCode),
  备注: ifSet(record.remark),
})

/** The captions and values of a record, as far as it has them. */
export const factsOf = (type: number, record: DeductRecord) =>
  Object.entries(type === recordTypes.card ? ofCardSale(record) : ofLine(record)).filter(
    ([, value]) => value !== undefined,
  )
