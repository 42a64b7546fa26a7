import { errCodes, techStates, type Id, type WorkData } from '@contract'
import { toastIfThrown } from '@/common/feedback'
import { defineStore } from 'pinia'
import { computed, markRaw, watch } from 'vue'
import { useLoad } from '@/common/load'
import { dataOf } from '@/common/request'
import { nextBookingOf, suspensionOf } from '@/features/technicians/requests'
import { on } from '@/frame'
import { useSession } from '@/store/session'
import { getStaffInfo } from './requests'

/** A technician's own state, with the moment from which its minutes count. */
export type OwnState = WorkData & { readAt: number }

/**
 * The signed-in technician's own state: one for all cards and pages, so that no two of them disagree. Its hosts say when
 * it loads; it follows "FreshHome" by itself, and is emptied with every other login or store.
 */
export const useOwnState = defineStore('ownClock', () => {
  const session = useSession()

  /** `null` for somebody who isn't a technician. A later refusal leaves the last state standing. */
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

  /** What is worth reading in one state only. The state itself doesn't wait for it. */
  function whileIn<T>(status: number, load: (staffId: Id) => Promise<T>) {
    const who = () => (workData.value?.lineUpPO?.status === status ? workData.value.staffPO.staffId : '')
    const detail = useLoad(async (staffId: Id) => (staffId ? load(staffId) : undefined), who)
    watch(workData, detail.reload, { flush: 'sync' })
    return computed(() => detail.data.value ?? undefined)
  }

  return {
    state: markRaw(state),
    workData,
    /** The booking that holds them. */
    booking: whileIn(techStates.booked, (staffId) => dataOf(nextBookingOf(staffId))),
    suspension: whileIn(techStates.suspended, (staffId) => dataOf(suspensionOf(staffId))),
    reload: state.reload,
    /** After a failure, whose reason the user is still reading. */
    reloadQuietly: () => state.ask(() => read(getStaffInfo)),
  }
})
