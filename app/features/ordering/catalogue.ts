import { watch } from 'vue'
import { useLoad } from '@/common/load'
import { sendGet } from '@/common/request'
import type { Line } from './lines'

export interface Category {
  name: string
  lines: Line[]
}

export const goodsOnSale = () => sendGet('/api/staffApplet/room/getTreeByType', { isOpen: true })
export const servicesOnSale = () => sendGet('/api/staffAppletCommon/getTreeByType', { isOpen: true })

/** Loads the goods, and once they have come the services. */
export function useCatalogue(loadGoods: () => Promise<Category[]>, loadServices: () => Promise<Category[]>) {
  const goods = useLoad(loadGoods)
  const services = useLoad(loadServices)
  watch(goods.data, services.reload, { once: true })
  void goods.reload()
  return { goods, services }
}
export type Catalogue = ReturnType<typeof useCatalogue>
