import { errCodes, same, techStates, type Id, type WorkData } from '@contract'
import { toastIfThrown } from '@/common/feedback'
import { defineStore } from 'pinia'
import { computed, markRaw, watch } from 'vue'
import { useLoad } from '@/common/load'
import { dataOf } from '@/common/request'
import { nextBookingOf, suspensionOf } from '@/features/technicians/requests'
import { on, onShow } from '@/frame'
import { useSession } from '@/store/session'
import { ownClockOf, type OwnClock } from './clock'
import { getStaffInfo } from './requests'

/** A technician's own state, with the moment from which its minutes count. */
export type OwnState = WorkData & { readAt: number }

/**
 * The signed-in technician's own state. All cards and pages share it, so that no two of them disagree, and each loads
 * it when it needs it. It reloads by itself at "FreshHome", and is emptied when the login or the store changes.
 */
export const useOwnState = defineStore('ownClock', () => {
  const session = useSession()

  /**
   * Resolves with `null` if the backend refuses, because the user isn't a technician. A state read before then stays.
   */
  async function read(ask = () => toastIfThrown(getStaffInfo())): Promise<OwnState | null | undefined> {
    if (!session.token || !session.isStaff) return undefined
    const { errCode, data } = await ask()
    return errCode === errCodes.success ? { ...data, readAt: Date.now() } : (state.data.value ?? null)
  }
  const state = useLoad<OwnState | null | undefined, unknown>(
    () => read(),
    () => [session.token, String(session.storeInfo.id)],
  )
  const workData = computed(() => state.data.value ?? undefined)
  on('FreshHome', state.reload)

  /**
   * Loads something that exists only while the technician is in this state. The state is shown without waiting for it.
   */
  function whileIn<T>(status: number, load: (staffId: Id) => Promise<T>) {
    const who = () => (workData.value?.lineUpPO?.status === status ? workData.value.staffPO.staffId : '')
    const detail = useLoad(async (staffId: Id) => (staffId ? load(staffId) : undefined), who)
    watch(workData, detail.reload, { flush: 'sync' })
    return computed(() => detail.data.value ?? undefined)
  }

  return {
    state: markRaw(state),
    workData,
    /** The booking for which the technician is held. */
    booking: whileIn(techStates.booked, (staffId) => dataOf(nextBookingOf(staffId))),
    suspension: whileIn(techStates.suspended, (staffId) => dataOf(suspensionOf(staffId))),
    reload: state.reload,
    /** Reloads without a toast, for after a failure: the user is still reading its reason. */
    reloadQuietly: () => state.ask(() => read(getStaffInfo)),
  }
})

/**
 * The technician's clock as it is now, for a page that sends something for its guests. The page may open before the app
 * knows that the clock was reported, and for which tag.
 */
export function usePresentClock<Shown extends Partial<OwnClock>>(shown: Shown) {
  const own = useOwnState()
  onShow((woken) => woken && void own.reloadQuietly())
  return computed(() => (own.workData && ownClockOf(own.workData)) ?? shown)
}

/** The same for a page that changes this very clock: it isn't meant for the technician's next one. */
export function useSameClock(shown: OwnClock) {
  const present = usePresentClock(shown)
  return computed(() => (same(present.value.id, shown.id) ? present.value : shown))
}
