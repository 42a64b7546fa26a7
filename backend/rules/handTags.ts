import { errCodes, handRefusals, handStates, hasGuests, roomStates, same, serviceStates } from '@contract'
import { Refusal, refuse } from '../core/refusal'
import { booksOf } from '../ledger/books'
import { billLines, sumsOf } from '../ledger/openBills'
import { find, ofStore, type HandTag, type Room, type ServiceClock } from '../world'
import { checkoutOf, clocksIn, clocksOn, roomState, tagsOf } from '../world/derive'
import { closeTagBill } from './bills'
import { endClock } from './clocks'
import type { Floor, Place, Scene } from './floor'
import { unlockTags, vacate, whatKeeps } from './leaving'
import { handIn, openRoom } from './rooms'

const { notReported, inService } = serviceStates

export function needIssued(tags: HandTag[]) {
  if (!tags.length) refuse('请选择手牌')
  for (const tag of tags) if (!tag.status) refuse(`手牌${tag.code}未发牌`)
}

/** Gives a guest a free tag at the door. */
export function issue(floor: Floor, tag: HandTag, receptionId: unknown, remark = '') {
  const { world, store, time } = floor
  if (tag.issuedAt) {
    const { cardNo, name } = find(world.staff, tag.receptionId, '员工')
    const at = time.text(tag.issuedAt).slice(11, 16)
    refuse(`手牌${tag.code}已于${at}发出，接待：${cardNo} ${name}`, handRefusals.taken)
  }
  const reception =
    ofStore(world.staff, store).find(({ id }) => same(id, receptionId)) ??
    refuse('接待员工不存在', errCodes.operationRefused)
  Object.assign(tag, { status: handStates.inUse, issuedAt: time.now(), receptionId: reception.id, remark })
}

export function setTagRemark(tag: HandTag, remark: string) {
  needIssued([tag])
  tag.remark = remark
}

export function unlockByHand(floor: Floor, tag: HandTag) {
  if (!tag.lock) refuse(`手牌${tag.code}没有锁定`, handRefusals.notLocked)
  unlockTags(floor, [tag], true)
}

const isFree = ({ time }: Scene, room: Room) => roomState(room, time.now()) === roomStates.free

/**
 * Rooms that guests with tags can enter: free ones, and those with guests that aren't being settled. Reserved rooms
 * aren't among them.
 */
export const roomsForTags = (scene: Scene) =>
  ofStore(scene.world.rooms, scene.store).filter(
    (room) => isFree(scene, room) || (hasGuests(room) && !checkoutOf(scene.world, room)),
  )

/** Guests enter a room with their tags: a free one, or one with other guests. */
export function enterRoom(floor: Floor, room: Room, tags: HandTag[]) {
  if (!tags.length) refuse('请选择手牌')
  if (isFree(floor, room)) openRoom(floor, room, { tags })
  else handIn(floor, room, tags)
}

/** The tags that are joined with this one, including itself. */
export const partyOf = ({ world, store }: Place, tag: HandTag) =>
  tag.party ? ofStore(world.handTags, store).filter(({ party }) => party === tag.party) : [tag]

function needUnlocked(tags: HandTag[]) {
  for (const tag of tags) if (tag.lock) refuse(`手牌${tag.code}正在结账`)
}

/**
 * Joins tags into one party. It is settled together, so a request must name all tags of every group that it joins:
 * nobody gets into a party unseen.
 */
export function joinTags(floor: Floor, tags: HandTag[]) {
  if (tags.length < 2) refuse('合并的手牌必须多个')
  needIssued(tags)
  needUnlocked(tags)
  for (const tag of tags)
    if (partyOf(floor, tag).some((one) => !tags.includes(one))) refuse(`手牌${tag.code}的联牌已变化`)
  const party = floor.world.newId()
  for (const tag of tags) tag.party = party
}

/** Takes a tag out of its party. If only one tag is left there, the party ends. */
function leaveParty(floor: Floor, tag: HandTag) {
  const others = partyOf(floor, tag).filter((one) => one !== tag)
  tag.party = undefined
  if (others.length === 1) others[0]!.party = undefined
}

export function splitTags(floor: Floor, tags: HandTag[]) {
  needIssued(tags)
  needUnlocked(tags)
  for (const tag of tags) if (!tag.party) refuse(`手牌${tag.code}没有联牌`)
  for (const tag of tags) leaveParty(floor, tag)
}

const clocksWith = ({ world }: Place, tags: HandTag[], state: number) =>
  tags.flatMap((tag) => clocksOn(world, tag)).filter(({ serviceStatus }) => serviceStatus === state)

/**
 * The rooms that become empty when these guests leave, including a room that they had left before as its last guests.
 * If a guest has stepped out during a service, its room still counts as theirs.
 */
function emptiedBy(place: Place, tags: HandTag[]) {
  const { world, store } = place
  const services = clocksWith(place, tags, inService)
  const theirs = [...tags, ...services].map(({ roomId }) => roomId)
  const isAbandoned = (room: Room) => !room.guests && tags.some(({ leftRoomId }) => leftRoomId === room.id)
  const isForOthers = (clock: ServiceClock) => clock.serviceStatus === inService && !services.includes(clock)
  return ofStore(world.rooms, store).filter(
    (room) =>
      (theirs.includes(room.id) || isAbandoned(room)) &&
      hasGuests(room) &&
      tagsOf(world, room).every((tag) => tags.includes(tag)) &&
      !clocksIn(world, room).some(isForOthers),
  )
}

/**
 * Returns the reason why these tags can't be returned now. A running service is no reason if it is to end with them
 * (`endingClocks`). With `isCheck` the message doesn't offer that.
 */
export function objectionTo(
  scene: Scene,
  tags: HandTag[],
  { endingClocks = false, isCheck = false } = {},
): Refusal | undefined {
  const { world, store } = scene
  const owes = (tag: HandTag) => sumsOf(billLines(world, store, { tags: [tag] })).due > 0
  const named = (some: HandTag[]) => `手牌${some.map(({ code }) => code).join(',')}`
  const technicians = (clocks: ServiceClock[]) =>
    `技师${[...new Set(clocks.map(({ staffId }) => find(world.staff, staffId, '技师').cardNo))].join(',')}`

  const owing = tags.filter(owes)
  if (owing.length) return new Refusal(`${named(owing)}有未结账单，请先结账`, handRefusals.unpaid)
  const services = clocksWith(scene, tags, inService)
  if (services.length && !endingClocks)
    return new Refusal(
      `${technicians(services)}还在上钟，${isCheck ? '暂不能退牌' : '退牌将同时下钟'}`,
      handRefusals.beingServed,
    )

  const free = tags.filter(({ status }) => !status)
  const locked = tags.filter(({ lock }) => lock)
  const sent = clocksWith(scene, tags, notReported)
  const reason = [
    free.length && `${named(free)}未发牌`,
    locked.length && `${named(locked)}正在结账`,
    sent.length && `${technicians(sent)}未报钟`,
    ...emptiedBy(scene, tags).map((room) =>
      room.lock ? `房间${room.code}正在结账` : whatKeeps(scene, room),
    ),
  ].find(Boolean)
  return reason ? new Refusal(`${reason}，不能退牌`, handRefusals.notReturnable) : undefined
}

/** The fields of a tag without a guest. */
const FREE = {
  status: handStates.free,
  roomId: undefined,
  leftRoomId: undefined,
  issuedAt: undefined,
  receptionId: undefined,
  remark: '',
} satisfies Partial<HandTag>

/**
 * Guests return their tags, all or none. Nothing of theirs stays on the tags, and rooms that become empty are vacated.
 */
export function takeBack(floor: Floor, tags: HandTag[], endingClocks = false) {
  const { world, store, time, changed } = floor
  if (!tags.length) refuse('请选择手牌')
  const objection = objectionTo(floor, tags, { endingClocks })
  if (objection) throw objection

  vacate(floor, emptiedBy(floor, tags))
  // Ending one clock also ends those added to it, so check each again.
  for (const clock of clocksWith(floor, tags, inService))
    if (clock.serviceStatus === inService) endClock(floor, clock)
  for (const tag of tags) {
    const room = world.rooms.find(({ id }) => id === tag.roomId)
    if (room) {
      room.guests = Math.max(room.guests - 1, 0)
      changed.rooms.add(room)
    }
    booksOf(world, store).enter('tags', {
      id: world.newId(),
      handId: tag.id,
      issuedAt: tag.issuedAt!,
      returnedAt: time.now(),
      consumed: billLines(world, store, { tags: [tag] }).length > 0,
    })
    closeTagBill(floor, tag)
    leaveParty(floor, tag)
    Object.assign(tag, FREE)
  }
}
