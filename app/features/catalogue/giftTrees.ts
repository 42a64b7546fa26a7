import type { ApiReply, Catalogue, CatalogueEntry, Id } from '@contract'
import { useLoad } from '@/common/load'
import { dataOf, sendPost } from '@/common/request'

function useTree(ask: () => Promise<ApiReply<Catalogue<CatalogueEntry>>>) {
  const tree = useLoad(async () => (await dataOf(ask())).itemTreeByType)
  void tree.reload()
  return tree
}

/** The services and the goods that can be given away, as two loads. Only owners name the store: staff have one. */
export function useGiftTrees(storeId?: Id) {
  const query = { isGive: true, isOpen: true, storeId }
  return {
    item: useTree(() => sendPost('/api/item/getTree', query)),
    goods: useTree(() => sendPost('/api/goods/getTree', query)),
  }
}
