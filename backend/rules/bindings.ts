import { roomStates } from '@contract'
import { refuse } from '../core/refusal'
import type { Binding, HandTag, Room, World } from '../world'
import { tagsIn } from '../world/derive'
import type { Floor } from './floor'
import { settledWith } from './joining'

/** A member alone, or with one of their cards. */
export type Bound = Pick<Binding, 'memberId' | 'cardId'>

interface BindPlace {
  room?: Room
  tags: HandTag[]
}

const isOf = (binding: Bound, { memberId, cardId }: Bound) =>
  binding.memberId === memberId && binding.cardId === cardId

/**
 * Returns who is bound to any of these rooms or tags, without duplicates. A binding of a tag's room also counts for the
 * tag.
 */
export function boundTo(world: World, rooms: Room[], tags: HandTag[]): Bound[] {
  const roomIds = [...rooms.map(({ id }) => id), ...tags.map(({ roomId }) => roomId)]
  return world.bindings
    .filter(({ roomId, handId }) =>
      roomId ? roomIds.includes(roomId) : tags.some(({ id }) => id === handId),
    )
    .filter((binding, at, all) => all.findIndex((one) => isOf(one, binding)) === at)
}

function add({ world, store }: Floor, bound: Bound, at: Pick<Binding, 'roomId' | 'handId'>) {
  const isThere = (one: Binding) => isOf(one, bound) && one.roomId === at.roomId && one.handId === at.handId
  if (!world.bindings.some(isThere)) world.bindings.push({ storeId: store.id, ...bound, ...at })
}

/** Binds a member, perhaps with a card, to a room and to tags. Binding somebody again changes nothing. */
export function bind(floor: Floor, bound: Bound, { room, tags }: BindPlace) {
  if (!room && !tags.length) refuse('请选择房间或手牌')
  if (room && room.status !== roomStates.occupied && room.status !== roomStates.serviceOver)
    refuse(`房间${room.code}没有客人`)
  for (const tag of tags) {
    if (!tag.issuedAt) refuse(`手牌${tag.code}未发牌`)
    if (room && tag.roomId !== room.id) refuse(`手牌${tag.code}已不在房间${room.code}`)
  }
  if (room) add(floor, bound, { roomId: room.id })
  for (const tag of tags) add(floor, bound, { handId: tag.id })
}

/**
 * Ends the binding of a member to a room or to tags. If only one tag of a room is unbound, the member stays bound to
 * the room's other tags.
 */
export function unbind(floor: Floor, bound: Bound, { room, tags }: BindPlace) {
  const { world } = floor
  if (!room && !tags.length) refuse('请选择房间或手牌')
  // Without tags, a room shows the members of all rooms that are settled with it.
  const rooms = room && !tags.length ? settledWith(floor, room) : [room]
  const isNamed = ({ roomId, handId }: Binding) =>
    roomId
      ? [...rooms.map((shown) => shown?.id), ...tags.map((tag) => tag.roomId)].includes(roomId)
      : tags.some(({ id }) => id === handId)
  const ended = world.bindings.filter((one) => isOf(one, bound) && isNamed(one))
  world.bindings = world.bindings.filter((one) => !ended.includes(one))
  const shared = world.rooms.filter((one) => one !== room && ended.some(({ roomId }) => roomId === one.id))
  for (const tag of shared.flatMap((one) => tagsIn(world, one)))
    if (!tags.includes(tag)) add(floor, bound, { handId: tag.id })
}
