import type { BookedStaff, RegisterForm } from '@contract'
import { reactive } from 'vue'
import { toastIfThrown, wasAnswered } from '@/common/feedback'
import { dataOf, sendPost } from '@/common/request'
import { ifStillHere } from '@/frame'
import { firstOpen, type Half } from './arrival'
import { oneself, type Picked } from './staff'

/** What differs between the form of the front desk and that of a technician. */
export interface FormLook {
  halves: Half[]
  labels: Record<'phone' | 'before' | 'keep' | 'sale', string>
  longestName: number
  /** For counters that change only by their buttons, see `CountStepper`. */
  stops?: Record<'guests' | 'minutes', [low: number, high: number]>
}

/** These stand in the form until the store's own times have come. */
const USUAL = { beforeTime: 0, keepTime: 20 }

/**
 * The form that books a technician. `failure` makes the text of a toast, if the store's usual times can't be loaded.
 */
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

  const areTimesSet = () => form.beforeTime !== USUAL.beforeTime && form.keepTime !== USUAL.keepTime
  /** Returns false if nobody knows the store's times. */
  function loadDefaults() {
    const call = dataOf(toastIfThrown(sendPost('/api/staffApplet/room/getReservationConfig'), failure))
    const filled = call.then((config) => {
      // A slow reply leaves alone what the user has set meanwhile.
      if (form.beforeTime === USUAL.beforeTime)
        form.beforeTime = Number(config.defaultReservationBeforeTime ?? USUAL.beforeTime)
      if (form.keepTime === USUAL.keepTime)
        form.keepTime = Number(config.defaultReservationKeepTime ?? USUAL.keepTime)
    })
    return wasAnswered(filled)
  }
  let defaults = loadDefaults()

  /**
   * What is to be sent. It is undefined if the store's times can't be loaded at the second try either (a toast has said
   * so), or if the user has left the page meanwhile.
   */
  async function bodyWith(staffs: BookedStaff[]): Promise<RegisterForm | undefined> {
    const areKnown = async () => areTimesSet() || (await defaults) || (defaults = loadDefaults())
    if (!(await ifStillHere(areKnown()))) return undefined
    const { item, people, phone, peopleNum, comingTime, beforeTime, keepTime, sale } = form
    const itemId = item?.id ?? null
    return { itemId, people, phone, peopleNum, comingTime, beforeTime, keepTime, saleId: sale.id, staffs }
  }
  return { form, bodyWith }
}
export type BookingForm = ReturnType<typeof useBookingForm>['form']
