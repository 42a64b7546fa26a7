import type { MenuNode } from '@contract'
import { hasRight, operationsOf } from '@/common/menu'

export const ROOMS = 0
export const TECHNICIANS = 1

/** The operations of the technician board; all others of the menu "房态技师" belong to the rooms. */
const technicianOperations = [
  '技师页面',
  '技师详情',
  '客人退钟',
  '下钟',
  '下钟停牌',
  '取消停牌',
  '预约登记',
  '技师停牌',
  '取消预约',
  '技师报钟',
  '更换技师',
  '手牌换房',
  '客人加钟',
  '更换项目',
  '技师换房',
]

/** What the page offers to a user with this permission menu. */
export function powersIn(menu: MenuNode[] = []) {
  const allButtonPower = operationsOf(menu, '房态技师')
  const forTechnicians = allButtonPower.filter(({ nameCn }) => technicianOperations.includes(nameCn))
  return {
    allButtonPower,
    isHomePower: forTechnicians.length < allButtonPower.length,
    isTechPower: forTechnicians.length > 0,
    realDataPower: hasRight(menu, '实时数据'),
    waitPower: hasRight(menu, '客人等待'),
  }
}
