/*
 * Loads the vouchers that fit one bill line, keeps track of the one chosen, and turns the choice
 * into the wish that checkout prices. A loaded list sets the choice through `take`, which also
 * forgets the top-ups, since these belong to a single voucher. Top-ups are fetched on request, and
 * their replies count only while the voucher they were asked for is still chosen.
 */
import { isOn, same, type BillLine, type GroupBuyVoucher, type Id } from '@contract'
import { computed, ref, shallowRef, watch } from 'vue'
import { longToast } from '@/common/feedback'
import { centsOf } from '@/common/cents'
import { useLoad } from '@/common/load'
import { dataOf, reasonOf, sendPost } from '@/common/request'
import { device } from '@/device'
import { groupBuyVouchers, mostVouchers, vouchersLike } from '@/features/checkout/groupBuy'
import type { GroupBuyWish } from '@/features/checkout/pricing'
import { latest, msg, waitFor } from '@/frame'
import { useSession } from '@/store/session'
import { useStoreSettings } from '@/store/settings'

const FIRST_VOUCHERS = 4

/** The vouchers on offer for one line of a bill, and what the cashier makes of them. */
export function useGroupBuy(lines: BillLine[], line: BillLine) {
  const settings = useStoreSettings()
  const allowsTopUp = computed(() => isOn(settings.record.isTuanRepair))
  const most = mostVouchers(lines, line)
  // At least 1, then capped: with `most` at 3, a count of 0 becomes 1 and a count of 5 becomes 3.
  // The cap comes last, so it wins if `most` is below 1.
  const number = ref(Math.min(Math.max(vouchersLike(lines, line), 1), most))
  const code = ref(line.couponCode ?? '')

  const storeId = useSession().storeInfo.id ?? ''
  const binding = useLoad(() => dataOf(sendPost('/api/staffApplet/meituan/getByStore', { storeId })))
  void binding.reload()

  /** Undefined until a tab is tapped; "全部" is the empty text. */
  const platform = ref<Id>()
  const list = useLoad(
    (groupTypeId) => groupBuyVouchers(line.itemId, groupTypeId),
    () => platform.value,
  )
  void list.reload()
  const vouchers = computed(() => list.data.value ?? [])
  const tabs = shallowRef<{ name: string; value: Id }[]>([])
  const showsAll = ref(false)
  const chosen = shallowRef<GroupBuyVoucher>()

  /**
   * Cheaper vouchers that count as the chosen one if the guests pay the difference. Undefined until they are loaded.
   */
  const topUps = shallowRef<GroupBuyVoucher[]>()
  // Sets `difference`: chosen at 100, topped up from 80, with `number` 2, the guests pay (10000 -
  // 8000) * 2 = 4000 cents. Without a top-up it is 0.
  const topUp = shallowRef<GroupBuyVoucher>()
  // Stays true once top-ups were asked for, so that `choose` fetches them for the next voucher as
  // well.
  let wantsTopUps = false

  const loadTopUps = latest(
    async ({ groupTypeId, payAmount }: GroupBuyVoucher) => {
      const asked = { dataId: line.itemId, groupTypeId, payAmount }
      return waitFor(dataOf(sendPost('/api/staffApplet/room/getRepairDiscountList', asked)))
    },
    (found, voucher) => voucher === chosen.value && (topUps.value = found),
  )

  /** `quietly` is for a line that was topped up before: its voucher is marked again, without a toast. */
  async function showTopUps({ quietly = false } = {}) {
    const voucher = chosen.value
    if (!voucher) return
    wantsTopUps = true
    try {
      await loadTopUps(voucher)
    } catch (error) {
      return longToast(reasonOf(error))
    }
    // The choice may have changed during the request. Going on would mark or announce something
    // for a voucher the cashier has already left.
    if (voucher !== chosen.value) return
    if (quietly) topUp.value = topUps.value?.find(({ id }) => same(id, line.tuanRepairDiscountId))
    else if (topUps.value?.length === 0) msg('此平台无其他可以团购')
  }

  function take(voucher?: GroupBuyVoucher) {
    chosen.value = voucher
    // Undefined means not loaded, whereas an empty list means the platform has none; `showTopUps`
    // tells the two apart.
    topUps.value = topUp.value = undefined
  }

  watch(list.data, (loaded) => {
    // -1 when the line has no voucher in this list. The first one is then chosen, or nothing if
    // the list is empty.
    const own = vouchers.value.findIndex(({ id }) => same(id, line.tuanDiscountId))
    take(vouchers.value[Math.max(own, 0)])
    if (!loaded) return
    // The map leaves one tab per platform, in the order of first appearance.
    const platforms = new Map(loaded.map(({ groupTypeId, groupTypeName }) => [groupTypeId, groupTypeName]))
    tabs.value = [{ name: '全部', value: '' }, ...[...platforms].map(([value, name]) => ({ name, value }))]
    // The index counts from 0, so 4 is the fifth voucher, the first one hidden while the list is
    // cut short.
    if (own >= FIRST_VOUCHERS) showsAll.value = true
    if (own >= 0 && allowsTopUp.value && line.tuanRepairDiscountId) void showTopUps({ quietly: true })
  })

  return {
    allowsTopUp,
    most,
    number,
    code,
    platform,
    list,
    tabs,
    showsAll,
    shown: computed(() => vouchers.value.slice(0, showsAll.value ? undefined : FIRST_VOUCHERS)),
    hasMore: computed(() => vouchers.value.length > FIRST_VOUCHERS),
    chosen,
    topUps,
    topUp,
    showTopUps,
    canScan: computed(() => !!binding.data.value && !line.dealId),

    choose(voucher: GroupBuyVoucher) {
      take(voucher)
      if (wantsTopUps) void showTopUps()
    },

    /** In cents: what the guests pay here so that the cheaper vouchers count as the chosen ones. */
    difference: computed(() =>
      topUp.value ? (centsOf(chosen.value?.payAmount) - centsOf(topUp.value.payAmount)) * number.value : 0,
    ),

    async scan() {
      try {
        // An empty scan keeps the code that was there.
        code.value = (await device().scan()) || code.value
      } catch (error) {
        longToast(reasonOf(error))
      }
    },

    wish: (): GroupBuyWish | undefined =>
      chosen.value && {
        tuanItemId: line.itemId,
        tuanNumber: number.value,
        tuanDiscountId: chosen.value.id,
        tuanRepairDiscountId: topUp.value?.id ?? '',
        receiptCode: code.value,
      },
  }
}
