import type { HomeElement, Id } from '@contract'
import type { Component } from 'vue'
import HomeWaitCard from '@/components/setStudio/HomeWaitCard.vue'
import MyWaitCard from '@/components/setStudio/MyWaitCard.vue'
import OnSiteReminderCard from '@/components/setStudio/OnSiteReminderCard.vue'
import RecentlyClockCard from '@/components/setStudio/RecentlyClockCard.vue'
import ReservationCard from '@/components/setStudio/ReservationCard.vue'
import RoomReminderCard from '@/components/setStudio/RoomReminderCard.vue'

/** The live cards by their element's id; an element without one draws nothing. */
const cards: Record<Id, Component> = {
  5: OnSiteReminderCard,
  6: RoomReminderCard,
  7: HomeWaitCard,
  8: ReservationCard,
  10: MyWaitCard,
  13: RecentlyClockCard,
}

export const cardOf = ({ id }: HomeElement): Component | undefined => cards[id]
