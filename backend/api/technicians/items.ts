import { clockTypes, same, type GroupItem, type ItemGroup } from '@contract'
import { listOf } from '../../core/params'
import type { StaffContext } from '../../endpoints'
import { find, ofStore, type Item } from '../../world'

const groupItem = ({ id, code, name, price, minutes, plusPrice, plusMinutes, storeId }: Item): GroupItem => ({
  id,
  itemCode: code,
  name,
  price,
  round: minutes,
  plusPrice,
  plusRound: plusMinutes,
  mainPicture: '',
  storeId,
})

export const itemGroups = ({ world, store }: StaffContext): ItemGroup[] =>
  ofStore(world.queueGroups, store).map(({ id, name, itemIds }) => ({
    groupId: id,
    groupName: name,
    children: itemIds.map((itemId) => groupItem(find(world.items, itemId, '项目'))),
  }))

/** The services that all these technicians can do, by category. For added clocks they have other prices and lengths. */
export function itemsFor({ world, store }: StaffContext, staffIds: unknown, clockType?: unknown) {
  const groups = ofStore(world.queueGroups, store)
  const canDo = (staffId: string, item: Item) =>
    groups.some((group) => group.itemIds.includes(item.id) && group.seats.some((id) => same(id, staffId)))
  const items = ofStore(world.items, store).filter((item) =>
    listOf(staffIds).every((staffId) => canDo(staffId, item)),
  )
  return ofStore(world.itemTypes, store).map((type) => ({
    id: type.id,
    label: type.name,
    children: items
      .filter((item) => item.typeId === type.id)
      .map((item) => ({
        ...groupItem(item),
        typeName: type.name,
        isChain: item.chain ? 1 : 0,
        ...(same(clockType, clockTypes.added) && { price: item.plusPrice, round: item.plusMinutes }),
      })),
  }))
}
