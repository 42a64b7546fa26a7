import {
  displayFlags,
  isOn,
  same,
  setTypes,
  type CommissionSet,
  type DisplayFlag,
  type PayrollSet,
} from '@contract'
import { getMax } from '@/common/formats'

/** What somebody's commission pages show. */
export type Display = Record<DisplayFlag, boolean>

/** Where a payroll template says so. It states sales and reception before discounts, always. */
const payrollCodes: Partial<Record<DisplayFlag, [list: keyof PayrollSet, code: string]>> = {
  clockShow: ['clockCommission', '8'],
  clockStepShow: ['clockCommission', '10'],
  clockMoney: ['clockCommission', '12'],
  receptionShow: ['otherCommission', '1'],
  saleShow: ['otherCommission', '2'],
  cardShow: ['otherCommission', '3'],
  reservationShow: ['otherCommission', '4'],
  cleanShow: ['otherCommission', '5'],
  callShow: ['otherCommission', '6'],
  cardStepShow: ['otherCommission', '7'],
  baseShow: ['basicCommission', '1'],
  rewardShow: ['basicCommission', '2'],
  punishShow: ['basicCommission', '3'],
}
const untilChosen: DisplayFlag[] = ['clockShow', 'saleShow', 'cardShow', 'receptionShow']

export function displayOf({ setType, payrollSet, staffSet }: CommissionSet): Display {
  function shows(flag: DisplayFlag) {
    if (same(setType, setTypes.own)) return staffSet ? isOn(staffSet[flag]) : untilChosen.includes(flag)
    const [list, code] = payrollCodes[flag] ?? []
    return same(setType, setTypes.payroll) && !!list && getMax(payrollSet?.[list], code)
  }
  return Object.fromEntries(displayFlags.map((flag) => [flag, shows(flag)])) as Display
}
