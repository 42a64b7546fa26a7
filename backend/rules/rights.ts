import { refuse } from '../core/refusal'
import { menuFor } from '../world/menu'
import type { Floor } from './floor'

/**
 * Refuses who may not use any of these operations of the boards. Technicians may do with their own clock and place in
 * the queue what their clock's own menu offers.
 */
export function need(
  { staff, store }: Pick<Floor, 'staff' | 'store'>,
  operations: number[],
  technicianId?: number,
) {
  const menu = menuFor(staff, store)
  const granted = menu.find((node) => node.nameCn === '房态技师')?.children ?? []
  const own = technicianId === staff.id && menu.some((node) => node.nameCn === '排钟信息')
  if (!own && !granted.some(({ sort }) => operations.includes(sort))) refuse('没有权限')
}
