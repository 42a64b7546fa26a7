import { refuse } from '../core/refusal'
import { ofStore, type Room, type RoomCard } from '../world'
import type { Floor, Place } from './floor'
import { needGuests } from './rooms'

const holderOf = ({ world, store }: Place, { number }: RoomCard) =>
  ofStore(world.rooms, store).find(({ cards }) => cards.includes(number))

export const unboundCards = (place: Place) =>
  ofStore(place.world.roomCards, place.store).filter((card) => !holderOf(place, card))

/** Gives guests further cards for their room, all or none. The cards stay bound until they leave. */
export function bindCards(floor: Floor, room: Room, innerCodes: string[]) {
  const { world, store, changed } = floor
  if (!innerCodes.length) refuse('请选择房卡')
  needGuests(floor, room)
  const numbers = innerCodes.map((wanted) => {
    const card = ofStore(world.roomCards, store).find(({ code }) => code === wanted) ?? refuse('房卡不存在')
    const holder = holderOf(floor, card)
    return holder ? refuse(`房卡${card.number}已绑定房间${holder.code}`) : card.number
  })
  room.cards = [...room.cards, ...numbers]
  changed.rooms.add(room)
}
