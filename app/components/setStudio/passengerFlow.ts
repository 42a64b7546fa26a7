import {
  same,
  storeModels,
  type BusinessStatement,
  type DetailCombine,
  type PassengerFlowSettings,
} from '@contract'

/** The company counts the guests of a hand-tag store by its tags. */
export const byHandTags = (settings?: PassengerFlowSettings) =>
  same(settings?.storeModel, storeModels.handTags) && same(settings?.handFlow, 1)

/** Where guests are counted by main items, added clocks count as well. */
export const withAddedClocks = (settings?: PassengerFlowSettings) => same(settings?.roomFlow, 1)

/** What the guests of the day consist of; a part without anybody is left out. */
export function flowParts(clocks: DetailCombine, statement: BusinessStatement, added: boolean) {
  const { lunNumber, dianNumber, jiaNumber, yueNumber } = clocks
  const { consumptionItemNumber, unConsumption, waitCount, reservationCount } = statement
  const kinds = ` (轮${lunNumber},点${dianNumber}${added ? `,加${jiaNumber}` : ''},约${yueNumber})`
  return [
    { value: consumptionItemNumber, name: `今日已结主项 ${consumptionItemNumber}${kinds}` },
    { value: unConsumption.zunTotalClock, name: `今日未结主项 ${unConsumption.zunTotalClock}` },
    { value: unConsumption.zunHistoryTotalClock, name: `历史未结主项 ${unConsumption.zunHistoryTotalClock}` },
    { value: waitCount, name: `当前等待人数 ${waitCount}` },
    { value: reservationCount, name: `预约待入客 ${reservationCount}` },
  ].filter(({ value }) => value > 0)
}
