import type { BookedStaff, RegisterForm } from '@contract'
import { toastIfThrown } from '@/common/feedback'
import { reactive } from 'vue'
import { dataOf, sendPost } from '@/common/request'
import { firstOpen, type Half } from './arrival'
import { oneself, type Picked } from './staff'

/** In what the desk's form and a technician's own differ. */
export interface FormLook {
  halves: Half[]
  labels: Record<'phone' | 'before' | 'keep' | 'sale', string>
  longestName: number
  /** Counters that move by steps alone, see `CounterRow`. */
  stops?: Record<'guests' | 'minutes', [low: number, high: number]>
}

const USUAL = { beforeTime: 0, keepTime: 20 }

/** What is filled in to book a technician. `failure` words it when the store's own lead and keep time can't be had. */
export function useBookingForm(
  halves: Half[],
  technician: Picked | undefined,
  failure: (reason: string) => string,
) {
  const form = reactive({
    technician,
    item: undefined as Picked | undefined,
    people: null as string | null,
    phone: null as string | null,
    peopleNum: 1,
    comingTime: firstOpen(halves, Date.now()),
    ...USUAL,
    sale: oneself(),
  })

  async function loadDefaults() {
    const config = await dataOf(
      toastIfThrown(sendPost('/api/staffApplet/room/getReservationConfig'), failure),
    )
    // A slow reply leaves alone what the user has set meanwhile.
    if (form.beforeTime === USUAL.beforeTime) form.beforeTime = Number(config.defaultReservationBeforeTime)
    if (form.keepTime === USUAL.keepTime) form.keepTime = Number(config.defaultReservationKeepTime)
  }
  loadDefaults().catch(() => {})

  function bodyWith(staffs: BookedStaff[]): RegisterForm {
    const { item, people, phone, peopleNum, comingTime, beforeTime, keepTime, sale } = form
    const itemId = item?.id ?? null
    return { itemId, people, phone, peopleNum, comingTime, beforeTime, keepTime, saleId: sale.id, staffs }
  }
  return { form, bodyWith }
}
export type BookingForm = ReturnType<typeof useBookingForm>['form']
