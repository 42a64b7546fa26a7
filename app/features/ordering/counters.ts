import { clockTypes } from '@contract'

/** The front desk and a technician at work order through the same sheets, with limits, rows and texts of their own. */
export interface Counter {
  /** How long a toast stays. */
  toast: number
  /** The most pieces that one line can have. */
  most: number
  dayPrice: {
    /** By default the name of the goods. */
    title?: string
    /** The number that the sheet opens with, and can't go below. */
    least: number
    placeholder: string
    mayBeFree: boolean
  }
  service: {
    kinds: number[]
    asksOvertime: boolean
    confirmText: string
    notFound: string
    noNumber: string
  }
}

const { rotation, requested, added, booked } = clockTypes

export const frontDesk: Counter = {
  toast: 2000,
  most: 999,
  dayPrice: { least: 0, placeholder: '请输入商品时价', mayBeFree: true },
  service: {
    kinds: [rotation, requested, added, booked],
    asksOvertime: true,
    confirmText: '选好了',
    notFound: '该技师未找到',
    noNumber: '技师工号不能为空',
  },
}

export const ownClock: Counter = {
  toast: 1500,
  most: 99,
  dayPrice: { title: '计费商品2', least: 1, placeholder: '0', mayBeFree: false },
  service: {
    kinds: [rotation, requested, added],
    asksOvertime: false,
    confirmText: '确定',
    notFound: '该技师未找到！',
    noNumber: '技师工号不能为空！',
  },
}
