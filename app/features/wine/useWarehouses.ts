import { isOn, same, type Flag, type Id } from '@contract'
import { computed, reactive } from 'vue'
import { useLoad } from '@/common/load'
import { dataOf, sendGet } from '@/common/request'
import { stored } from '@/common/storage'

export interface Bottle {
  goodsId: Id
  /** On if the goods are kept in a warehouse. */
  stockStatus: Flag
}
const isStocked = ({ stockStatus }: Bottle) => isOn(stockStatus)

/** The store's warehouses, and which of them each goods goes to or comes from. */
export function useWarehouses() {
  const load = useLoad(() => dataOf(sendGet('/api/staffStorage/getWarehouseList')))
  const list = computed(() => load.data.value ?? [])
  /** The phone keeps one default for all stores: it counts only where it is on the list. */
  const remembered = stored<Id>('defaultWare', '')
  const listed = (id?: Id) => list.value.find((one) => same(one.id, id))
  const chosen = reactive(new Map<Id, Id>())

  /** The warehouse of a bottle; empty if there is none yet. A store's only warehouse needn't be chosen. */
  const idOf = ({ goodsId }: Bottle) =>
    (list.value.length === 1 ? list.value[0] : listed(chosen.get(goodsId)))?.id ?? ''
  const isAskedFor = (bottle: Bottle) => list.value.length > 0 && isStocked(bottle)
  const isMissing = (bottle: Bottle) => isAskedFor(bottle) && idOf(bottle) === ''
  const choose = ({ goodsId }: Bottle, id: Id) => void chosen.set(goodsId, id)

  return {
    load,
    list,
    defaultWarehouse: computed(() => listed(remembered.value)),
    idOf,
    isAskedFor,
    isMissing,
    choose,
    /** For a goods that has just been chosen. */
    giveDefault: (bottle: Bottle) => choose(bottle, remembered.value),
    /** Those of `bottles` that lack a warehouse take it at once. */
    setDefault(id: Id, bottles: Bottle[]) {
      remembered.value = id
      for (const bottle of bottles.filter(isMissing)) choose(bottle, id)
    },
  }
}
export type Warehouses = ReturnType<typeof useWarehouses>
