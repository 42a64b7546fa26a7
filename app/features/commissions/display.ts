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

/**
 * Where the store's payroll template has each flag: in which list, and by which code. `saleMoney` and `receptionMoney`
 * have none, so sales and reception are stated before discounts.
 */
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
/** These are on until somebody has chosen settings of their own. */
const onAtFirst: DisplayFlag[] = ['clockShow', 'saleShow', 'cardShow', 'receptionShow']

export function displayOf({ setType, payrollSet, staffSet }: CommissionSet): Display {
  function shows(flag: DisplayFlag) {
    if (same(setType, setTypes.own)) return staffSet ? isOn(staffSet[flag]) : onAtFirst.includes(flag)
    const [list, code] = payrollCodes[flag] ?? []
    return same(setType, setTypes.payroll) && !!list && getMax(payrollSet?.[list], code)
  }
  return Object.fromEntries(displayFlags.map((flag) => [flag, shows(flag)])) as Display
}
