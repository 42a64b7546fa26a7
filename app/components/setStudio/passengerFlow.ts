import {
  isOn,
  same,
  storeModels,
  type BusinessStatement,
  type DetailCombine,
  type PassengerFlowSettings,
} from '@contract'
import { coloured } from '@/components/chartLook'

/** True if the company counts a hand-tag store's guests by their tags. */
export const byHandTags = (settings?: PassengerFlowSettings) =>
  same(settings?.storeModel, storeModels.handTags) && isOn(settings?.handFlow)

/** True if added clocks count, too, where guests are counted by main items. */
export const withAddedClocks = (settings?: PassengerFlowSettings) => isOn(settings?.roomFlow)

const colours = ['#36d3b7', '#e25c2f', '#f08ea1', '#6173f4', '#fcc575']

/** The groups that make up the day's guests. A group with nobody is left out. */
export function flowParts(clocks: DetailCombine, statement: BusinessStatement, added: boolean) {
  const { lunNumber, dianNumber, jiaNumber, yueNumber } = clocks
  const { consumptionItemNumber, unConsumption, waitCount, reservationCount } = statement
  const kinds = [
    `轮${lunNumber}`,
    `点${dianNumber}`,
    ...(added ? [`加${jiaNumber}`] : []),
    `约${yueNumber}`,
  ].join()
  const groups = [
    { value: consumptionItemNumber, name: `今日已结主项 ${consumptionItemNumber} (${kinds})` },
    { value: unConsumption.zunTotalClock, name: `今日未结主项 ${unConsumption.zunTotalClock}` },
    { value: unConsumption.zunHistoryTotalClock, name: `历史未结主项 ${unConsumption.zunHistoryTotalClock}` },
    { value: waitCount, name: `当前等待人数 ${waitCount}` },
    { value: reservationCount, name: `预约待入客 ${reservationCount}` },
  ]
  return coloured(groups, colours).filter(({ value }) => value > 0)
}
