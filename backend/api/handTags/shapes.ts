import {
  handStates,
  type FullHandTag,
  type TagCounts,
  type HandQuery,
  type HandTagGroup,
  type JoinableTags,
  type TagReception,
} from '@contract'
import { matchesSearch, listOf, textOf, type Received } from '../../core/params'
import { billLines, sumsOf } from '../../ledger/openBills'
import { handTag } from '../rooms/shapes'
import type { Place } from '../../rules/floor'
import { partyOf } from '../../rules/handTags'
import { ofStore, type HandTag } from '../../world'

const roomOf = ({ world }: Place, tag: HandTag) => world.rooms.find(({ id }) => id === tag.roomId)

function fullTag(place: Place, tag: HandTag): FullHandTag {
  const room = roomOf(place, tag)
  return {
    ...handTag(tag),
    handId: String(tag.id),
    handStatus: tag.status,
    unPayMoney: tag.status ? sumsOf(billLines(place.world, place.store, { tags: [tag] })).due : 0,
    remark: tag.remark,
    roomId: room?.id ?? null,
    roomCode: room?.code ?? null,
    roomName: room?.name ?? null,
    handGroupId: tag.party ?? null,
  }
}

export function tagCounts({ world, store }: Place): TagCounts {
  const tags = ofStore(world.handTags, store)
  const count = (state: number) => tags.filter(({ status }) => status === state).length
  return {
    allHand: tags.length,
    freeHand: count(handStates.free),
    useHand: count(handStates.inUse),
    lockHand: count(handStates.locked),
  }
}

/** The tags that match a query, in one row for each letter. Rows may be empty. */
export function tagRows(place: Place, { handStatus, handCode }: Received<HandQuery>): HandTagGroup[] {
  const tags = ofStore(place.world.handTags, place.store)
  const states = listOf(handStatus)
  const search = textOf(handCode).trim().toUpperCase()
  const fitting = tags.filter(
    ({ status, code }) => (!states.length || states.includes(String(status))) && matchesSearch(search, code),
  )
  return [...new Set(tags.map(({ code }) => code.charAt(0)))].map((letter, at) => ({
    groupId: at + 1,
    groupName: `${letter}区`,
    handList: fitting.filter(({ code }) => code.startsWith(letter)).map((tag) => fullTag(place, tag)),
  }))
}

export function reception({ world }: Place, tag: HandTag): TagReception {
  const staff = world.staff.find(({ id }) => id === tag.receptionId)
  return { handCode: tag.code, receptionName: staff?.name ?? null, receptionCode: staff?.cardNo ?? null }
}

/**
 * The tags that can be joined or split. For joining, a party is one entry, so that a late guest can be added to it; for
 * splitting, each tag has its own.
 */
export function joinable(place: Place, toSplit: boolean): JoinableTags[] {
  const inUse = ofStore(place.world.handTags, place.store).filter(({ status }) => status)
  const entries = toSplit
    ? inUse.filter(({ party }) => party).map((tag) => [tag])
    : inUse.map((tag) => partyOf(place, tag)).filter(([first], at) => first === inUse[at])
  return entries.map((tags) => ({
    handId: tags.map(({ id }) => id).join(','),
    handCode: tags.map(({ code }) => code).join(','),
    roomName: tags.flatMap((tag) => roomOf(place, tag)?.name ?? []).join(',') || null,
  }))
}
