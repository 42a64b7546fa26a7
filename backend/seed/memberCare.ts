/*
 * Writes care history and stored bottles for one regular, and links regulars to the rooms and tags
 * of tonight's guests. Both seeds calculate member and card ids from the store id instead of
 * looking the records up, so they depend on the regulars being numbered in the same way. The
 * constants and small functions at the top only build the labels and media of a treatment record.
 */
import type { CareLabel, CareMedia } from '@contract'
import { ofStore, type CareState } from '../world'
import { isTechnician, tagsIn } from '../world/derive'
import { regularsCardId, regularsId } from './regulars'
import type { SeedContext } from './context'

const graded = (labelName: string, gradeDetailName: string): CareLabel => ({
  labelName,
  gradeId: 1,
  gradeType: 1,
  gradeDetailName,
})
/**
 * A score goes into gradeNumberName as text with a unit, while a worded grade uses
 * gradeDetailName.
 */
const pain = (points: number): CareLabel => ({
  labelName: '疼痛',
  gradeId: 2,
  gradeType: 2,
  gradeNumberName: String(points),
  unit: '分',
})
const picture = (name: string): CareMedia => ({ path: `/media/${name}.svg`, model: 1 })
const clip: CareMedia = { path: '/media/clip.webm', model: 2 }
const state = (labels: CareLabel[], text: string, ...media: CareMedia[]): CareState => ({
  labels,
  text,
  media,
})

/** Gives the first regular member treatment records and stored bottles. */
export function seedMemberCare({ world, time, store }: SeedContext) {
  const storeId = store.id
  const owned = { storeId, memberId: regularsId(storeId, 0) }
  const [gold, count] = [regularsCardId(storeId, '8801'), regularsCardId(storeId, '8802')]
  const staff = ofStore(world.staff, store)
  const front = staff[0]!.id
  // Every record falls at 19:45 on its day, so entries with the same number of days share one
  // moment.
  const ago = (days: number) => time.day().subtract(days, 'day').startOf('day').hour(19).minute(45).valueOf()

  const treated = { ...owned, itemId: ofStore(world.items, store)[0]!.id, saleId: front }
  // The store needs at least two technicians, because each of the two records names a different
  // one.
  const [first, second] = staff.filter(isTechnician)
  world.careFiles.push(
    {
      id: world.newId(),
      ...treated,
      cardId: count,
      staffId: first!.id,
      endedAt: ago(52),
      before: state([graded('肩颈僵硬', '重度'), pain(7), { labelName: '睡眠浅' }], '久坐，右肩抬起困难。'),
      after: state([graded('肩颈僵硬', '中度'), pain(4)], '建议每两周调理一次。'),
    },
    {
      id: world.newId(),
      ...treated,
      cardId: gold,
      staffId: second!.id,
      endedAt: ago(12),
      before: state(
        [graded('肩颈僵硬', '中度'), pain(5)],
        '右肩仍有酸胀，足底偏凉。',
        picture('back'),
        picture('feet'),
        clip,
      ),
      after: state([graded('肩颈僵硬', '轻度'), pain(2)], '活动范围明显改善。', picture('relieved')),
    },
  )

  // The first three storable goods are taken by position, so their order in the store decides
  // which bottles the member gets.
  const [wine, riceWine, plumWine] = ofStore(world.goods, store).filter(({ storable }) => storable)
  const waiter = staff.find(({ cardNo }) => cardNo === '911')!.id
  const warehouseId = ofStore(world.warehouses, store).at(-1)?.id
  // Each entry holds days ago, goods, bottles and card; a negative number takes bottles out. The
  // first goods end at 4 - 1 = 3, the second at 1 - 1 = 0, and the third keeps 2 without a card.
  const entries = [
    [61, wine!, 4, gold],
    [61, riceWine!, 1, gold],
    [40, riceWine!, -1, gold],
    [20, plumWine!, 2, undefined],
    [12, wine!, -1, gold],
  ] as const
  for (const [days, goods, number, cardId] of entries)
    world.wineEntries.push({
      id: world.newId(),
      ...owned,
      cardId,
      goodsId: goods.id,
      number,
      at: ago(days),
      staffId: number > 0 ? front : waiter,
      warehouseId: goods.stocked ? warehouseId : undefined,
    })
}

/** Binds regulars to tonight's guests: in 803 the first regular with both cards, in 905 the one without any. */
export function seedBindings({ world, store }: SeedContext) {
  const storeId = store.id
  // A store without that room gets no binding. Otherwise the room gets one and so does each of its
  // tags: a room with two tags gets three per call.
  function bind(code: string, index: number, cardNo?: string) {
    const room = ofStore(world.rooms, store).find((one) => one.code === code)
    if (!room) return
    const bound = {
      storeId,
      memberId: regularsId(storeId, index),
      cardId: cardNo ? regularsCardId(storeId, cardNo) : undefined,
    }
    world.bindings.push(
      { ...bound, roomId: room.id },
      ...tagsIn(world, room).map(({ id }) => ({ ...bound, handId: id })),
    )
  }
  bind('803', 0, '8801')
  bind('803', 0, '8802')
  bind('905', 4)
}
