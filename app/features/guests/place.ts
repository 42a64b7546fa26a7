import type { HandTag } from '@contract'
import type { Seen } from '@/common/seen'
import { seeRoom, type ShownRoom } from './seeRoom'
import { seeTags } from './seeTag'

/** The guests to whom a member belongs, as the user saw them: those of a room and its hand tags, or of tags alone. */
export interface BindPlace {
  room?: ShownRoom
  tags?: (HandTag & { storeTime?: string | null })[]
}

export const idsOf = ({ room, tags = [] }: BindPlace) => ({
  roomId: room?.id,
  handId: tags.map(({ id }) => id).join(','),
})

export const seePlace = ({ room, tags = [] }: BindPlace): Seen<'guests' | 'tags'> =>
  room ? seeRoom(room).guests : seeTags(tags)
