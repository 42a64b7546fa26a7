import type { MethodSum } from '@contract'

export interface Bar {
  name: string
  amount: number
}

/** The largest first; equal ones keep their order. */
export const bySize = (bars: Bar[]) => bars.toSorted((a, b) => b.amount - a.amount)

/** Every way of payment gets a bar, also when its amount is 0 or negative. */
export const methodBars = (list: MethodSum[] | undefined) =>
  bySize((list ?? []).map(({ paymentName, paymentMoney }) => ({ name: paymentName, amount: paymentMoney })))

export const aboveZero = <Part extends Bar>(bars: Part[]) => bars.filter(({ amount }) => amount > 0)
