/*
 * Gives a store its hand tags or numbered room cards, then puts some of the tags to use for
 * tonight's guests. The first two functions push plain records into the world. The third goes
 * through the tag rules, and needs the store's staff, rooms and tags to be there already.
 */
import { handStates, staffTypes, storeModels } from '@contract'
import { issue, joinTags, setTagRemark } from '../rules/handTags'
import { ofStore } from '../world'
import { hasTags, tagsIn } from '../world/derive'
import { block, blocksOf, earlier, type SeedContext } from './context'

export function seedHandTags({ world, store, rooms }: SeedContext) {
  if (!hasTags(store)) return
  // Thirty tags share a letter: i = 0 gives A01, i = 29 gives A30 and i = 30 gives B01.
  for (let i = 0; i < block.handTags * blocksOf(rooms); i++)
    world.handTags.push({
      id: store.id * 1000 + 501 + i,
      storeId: store.id,
      code: `${String.fromCharCode(65 + Math.floor(i / 30))}${String((i % 30) + 1).padStart(2, '0')}`,
      status: handStates.free,
      remark: '',
    })
}

/** A card for every room, and some to spare. */
export function seedRoomCards({ world, store, random }: SeedContext) {
  if (store.storeModel !== storeModels.roomCards) return
  const own = ofStore(world.rooms, store).map(({ code }) => `K${code}`)
  const spare = Array.from({ length: 6 }, (_, i) => `K00${i + 1}`)
  for (const number of [...spare, ...own]) {
    // The lower bound keeps every code at eight hexadecimal digits, so no padding is needed.
    const code = random.int(0x10000000, 0xffffffff).toString(16).toUpperCase()
    world.roomCards.push({ storeId: store.id, number, code })
  }
}

/** Adds to the evening: three guests of a room are one party, and one guest isn't in a room yet. */
export function seedTagGuests(context: SeedContext) {
  const { world, store } = context
  if (!hasTags(store)) return
  const front = ofStore(world.staff, store).find(({ staffType }) => staffType === staffTypes.manager)!
  // Joining needs a room with exactly three tags; without one, this step is skipped.
  const party = ofStore(world.rooms, store)
    .map((room) => tagsIn(world, room))
    .find((tags) => tags.length === 3)
  if (party)
    earlier(context, 29, front, (floor) => {
      joinTags(floor, party)
      setTagRemark(party[0]!, '三人同行，一起结账')
    })
  const [last] = ofStore(world.handTags, store).slice(-1)
  earlier(context, 4, front, (floor) => issue(floor, last!, front.id, '在大厅等朋友'))
}
