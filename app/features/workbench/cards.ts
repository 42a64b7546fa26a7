import { same, type HomeElement, type Id } from '@contract'
import type { Component } from 'vue'
import BusinessStatisticsCard from '@/components/setStudio/BusinessStatisticsCard.vue'
import HomeWaitCard from '@/components/setStudio/HomeWaitCard.vue'
import MyWaitCard from '@/components/setStudio/MyWaitCard.vue'
import OnSiteReminderCard from '@/components/setStudio/OnSiteReminderCard.vue'
import PassengerFlowCard from '@/components/setStudio/PassengerFlowCard.vue'
import RecentlyClockCard from '@/components/setStudio/RecentlyClockCard.vue'
import RoomReminderCard from '@/components/setStudio/RoomReminderCard.vue'
import ReservationCard from '@/features/bookings/ReservationCard.vue'
import ClockCountCard from '@/features/ownClock/ClockCountCard.vue'
import ClockInformationCard from '@/features/ownClock/ClockInformationCard.vue'
import ClockOperationCard from '@/features/ownClock/ClockOperationCard.vue'

/** The cards of the workbench by the ids of their elements. An element without a card isn't shown. */
const cards: Record<Id, Component> = {
  3: BusinessStatisticsCard,
  4: PassengerFlowCard,
  5: OnSiteReminderCard,
  6: RoomReminderCard,
  7: HomeWaitCard,
  8: ReservationCard,
  9: ClockCountCard,
  10: MyWaitCard,
  11: ClockOperationCard,
  12: ClockInformationCard,
  13: RecentlyClockCard,
}

export const cardOf = ({ id }: HomeElement): Component | undefined => cards[id]

/** Whether a card shows the technician's own state, which `useOwnState` loads for all of them. */
export const showsOwnState = (card: HomeElement) => [9, 11, 12].some((id) => same(card.id, id))
