import { same, type Id } from '@contract'
import { computed, ref, shallowRef } from 'vue'
import { prefixed, dataOrToast } from '@/common/feedback'
import { sendPost } from '@/common/request'
import { bases, clockFilters, statusCodes, statusOf } from '@/features/commissions/filters'
import { openPage } from '@/frame'

interface Named {
  id: Id
  name: string
}

/** How the picker of a category names its two sections. */
export const sections = { goods: 4, items: 5 } as const

/** A filter whose value is chosen from a list on another page. While it is the first one, the button says `unset`. */
function useChoice<Option extends { name: string }>(
  title: string,
  type: number,
  options: Option[],
  unset?: string,
  start = 0,
) {
  const index = ref(start)
  return {
    chosen: () => options[index.value]!,
    label: () => (!index.value && unset) || options[index.value]!.name,
    async choose() {
      const list = options.map(({ name }, place) => ({ name, select: place === index.value }))
      const choice = await openPage('pages/common/screenDefault', { title, type, list })
      if (choice) index.value = choice.index
      return !!choice
    },
  }
}

/** The filter by goods or by a service. Choosing the present one again removes the filter. */
function useCategory() {
  const lists = { [sections.goods]: [] as Named[], [sections.items]: [] as Named[] }
  const chosen = shallowRef<Named & { section: number }>()

  async function load(
    section: keyof typeof lists,
    path: `/api/staffAppletCommon/get${'Good' | 'Item'}List`,
    failure: string,
  ) {
    lists[section] = await dataOrToast(sendPost(path), prefixed(failure)).catch(() => [])
  }
  const marked = (section: keyof typeof lists) =>
    lists[section].map(({ id, name }) => ({
      id,
      name,
      select: chosen.value?.section === section && same(id, chosen.value.id),
    }))

  return {
    load() {
      void load(sections.goods, '/api/staffAppletCommon/getGoodList', '获取商品列表失败：')
      void load(sections.items, '/api/staffAppletCommon/getItemList', '获取项目列表失败：')
    },
    id: () => chosen.value?.id ?? '',
    label: () => chosen.value?.name ?? '类目',
    async choose() {
      const [list1, list2] = [marked(sections.goods), marked(sections.items)]
      const choice = await openPage('pages/quickItem/deduct/chooseCate', { list1, list2 })
      if (!choice) return false
      const entry = (choice.type === sections.goods ? list1 : list2)[choice.index]!
      chosen.value = entry.select ? undefined : { ...entry, section: choice.type }
      return true
    },
  }
}

/** The four buttons of the filter bar, and what they add to a query. */
export function useFilters(basisIndex: number) {
  const states = [statusCodes.all, statusCodes.unsettled, statusCodes.settled].map(statusOf)
  const basis = useChoice('选择筛选时间类型', 0, bases, undefined, basisIndex)
  const status = useChoice('选择账单状态', 1, states, '账单状态')
  const clock = useChoice('选择钟类型', 2, clockFilters, '钟类型')
  const category = useCategory()
  const query = computed(() => ({
    timeType: basis.chosen().value,
    payStatus: status.chosen().payStatus,
    itemId: category.id(),
    clockType: clock.chosen().value,
  }))
  return { buttons: [basis, status, category, clock], query, loadCategories: category.load }
}
