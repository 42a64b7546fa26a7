import { same, type HomeElement, type Id } from '@contract'
import { defineAsyncComponent as lazy, type Component } from 'vue'

/** The live cards by their element's id; an element without one draws nothing. */
const cards: Record<Id, Component> = {
  3: lazy(() => import('@/components/setStudio/BusinessStatisticsCard.vue')),
  4: lazy(() => import('@/components/setStudio/PassengerFlowCard.vue')),
  5: lazy(() => import('@/components/setStudio/OnSiteReminderCard.vue')),
  6: lazy(() => import('@/components/setStudio/RoomReminderCard.vue')),
  7: lazy(() => import('@/components/setStudio/HomeWaitCard.vue')),
  8: lazy(() => import('@/components/setStudio/ReservationCard.vue')),
  9: lazy(() => import('@/features/ownClock/ClockCountCard.vue')),
  10: lazy(() => import('@/components/setStudio/MyWaitCard.vue')),
  11: lazy(() => import('@/features/ownClock/ClockOperationCard.vue')),
  12: lazy(() => import('@/features/ownClock/ClockInformationCard.vue')),
  13: lazy(() => import('@/components/setStudio/RecentlyClockCard.vue')),
}

export const cardOf = ({ id }: HomeElement): Component | undefined => cards[id]

/** These share the technician's own state. */
export const showsOwnState = (card: HomeElement) => [9, 11, 12].some((id) => same(card.id, id))
