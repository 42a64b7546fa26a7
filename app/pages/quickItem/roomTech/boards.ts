import { boardOperations, boardOps as op, type MenuNode, type SubRight } from '@contract'
import { hasRight, rightsBelow } from '@/common/menu'

export const ROOMS = 0
export const TECHNICIANS = 1

/** The operations of the technician board; all others of the menu "房态技师" belong to the rooms. */
const technicianOperations: SubRight[] = [
  '技师页面',
  ...[
    op.technicianDetail,
    op.backClock,
    op.endClock,
    op.endAndSuspend,
    op.endSuspension,
    op.bookTechnician,
    op.suspend,
    op.cancelBooking,
    op.reportClock,
    op.replaceTechnician,
    op.moveTag,
    op.addClock,
    op.changeItem,
    op.moveTechnician,
  ].map((id) => boardOperations[id]),
]

/** What the page offers to a user with this permission menu. */
export function powersIn(menu: MenuNode[] = []) {
  const allButtonPower = rightsBelow(menu, '房态技师')
  const forTechnicians = allButtonPower.filter(({ nameCn }) =>
    technicianOperations.some((name) => name === nameCn),
  )
  return {
    allButtonPower,
    isHomePower: forTechnicians.length < allButtonPower.length,
    isTechPower: forTechnicians.length > 0,
    realDataPower: hasRight(menu, '实时数据'),
    waitPower: hasRight(menu, '客人等待'),
  }
}
