import type { BookedStaff, RegisterForm } from '@contract'
import { reactive } from 'vue'
import { toastIfThrown, wasAnswered } from '@/common/feedback'
import { dataOf, sendPost } from '@/common/request'
import { ifStillHere } from '@/frame'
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

  const isSet = () => form.beforeTime !== USUAL.beforeTime && form.keepTime !== USUAL.keepTime
  /** Returns false if nobody knows the store's times. */
  function loadDefaults() {
    const call = dataOf(toastIfThrown(sendPost('/api/staffApplet/room/getReservationConfig'), failure))
    const filled = call.then((config) => {
      // A slow reply leaves alone what the user has set meanwhile.
      if (form.beforeTime === USUAL.beforeTime) form.beforeTime = Number(config.defaultReservationBeforeTime)
      if (form.keepTime === USUAL.keepTime) form.keepTime = Number(config.defaultReservationKeepTime)
    })
    return wasAnswered(filled)
  }
  let defaults = loadDefaults()

  /**
   * What is to be sent. Nothing if the store's times got lost twice, of which the user has been told, or if they have
   * gone elsewhere meanwhile.
   */
  async function bodyWith(staffs: BookedStaff[]): Promise<RegisterForm | undefined> {
    const areKnown = async () => isSet() || (await defaults) || (defaults = loadDefaults())
    if (!(await ifStillHere(areKnown()))) return undefined
    const { item, people, phone, peopleNum, comingTime, beforeTime, keepTime, sale } = form
    const itemId = item?.id ?? null
    return { itemId, people, phone, peopleNum, comingTime, beforeTime, keepTime, saleId: sale.id, staffs }
  }
  return { form, bodyWith }
}
export type BookingForm = ReturnType<typeof useBookingForm>['form']
