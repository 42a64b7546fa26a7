import type { FullHandTag } from '@contract'
import { dataOrToast } from '@/common/feedback'
import { computed, ref, watch } from 'vue'
import { useLoad } from '@/common/load'
import { minus, total } from '@/common/money'
import { billSums, isDue } from '@/features/bills/lines'
import { getHandBillDetail } from '@/features/guests/seeTag'
import { readTag, receptionOf, tagsOfGroup } from '@/features/handTags/requests'
import { loadBoundMembers } from '@/features/members/bindings'
import { usePage } from '@/frame'

const LONG_TOAST = { duration: 2000 }

/** All that is known of one tag. Starts with the board's record; the loads run side by side. */
export function useTagRecord(given: FullHandTag) {
  const { handCode } = given
  const record = useLoad(() => readTag(given))
  const tag = computed(() => record.data.value ?? given)

  const group = useLoad(tagsOfGroup, () => tag.value.handGroupId ?? null)
  const reception = useLoad(async () => {
    const own = await dataOrToast(receptionOf(handCode), LONG_TOAST)
    return own?.receptionName ? `${own.receptionCode} ${own.receptionName}` : ''
  })
  const bill = useLoad(async () => {
    const { detailList, storeTime } = await dataOrToast(getHandBillDetail(handCode), LONG_TOAST)
    const sums = billSums(detailList)
    const byVouchers = total(detailList.filter(isDue).map(({ tuanMoney }) => tuanMoney ?? 0))
    return {
      storeTime,
      totalMoney: sums.total,
      noCheckOutMoney: minus(sums.unpaid, byVouchers),
    }
  })
  /** Grows whenever another guest has got the tag while the page is open. */
  const guest = ref(0)
  watch(bill.data, (now, before) => before && now?.storeTime !== before.storeTime && guest.value++)
  /** They belong to the guest: those of the former one disappear even if the next one's can't be loaded. */
  const bound = useLoad(
    () => loadBoundMembers({ handCodeList: [handCode] }),
    () => guest.value,
  )
  usePage().listen('memberBound', bound.reload)

  const loads = [record, group, reception, bill, bound]
  return {
    tag,
    /** Empty unless the tag is known to be joined with others. */
    joined: computed(() => (group.data.value?.[1] ? group.data.value : [])),
    reception: reception.data,
    bill: bill.data,
    members: bound.data,
    loads,
    reload: () => Promise.all(loads.map((load) => load.reload())),
    showRemark: (remark: string) => record.ask(async () => ({ ...tag.value, remark })),
  }
}
