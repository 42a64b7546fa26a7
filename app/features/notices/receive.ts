import { storeEvents, type PushMessage, type PushPayload } from '@contract'
import { device } from '@/device'
import { emit } from '@/frame'
import { useLive } from '@/store/live'
import { useSession } from '@/store/session'

/** The voice clips of store events. */
const clips: Record<string, number> = {
  [storeEvents.dispatched]: 8,
  [storeEvents.clockChanged]: 10,
  [storeEvents.clockOver]: 9,
  [storeEvents.suspension]: 5,
  [storeEvents.bookingOver]: 6,
  [storeEvents.booked]: 12,
  [storeEvents.spoken]: 13,
}

/** Turns a push message into a notice, a mark on the messages tab, a card, a voice prompt and fresh pages. */
export function pushHandle(message: unknown) {
  const data = (message as PushMessage | undefined)?.payload?.data
  const payload = data && readPayload(data.payload)
  const session = useSession()
  if (!session.token || !payload) return

  const { title, content } = data
  device().setBadge(0)
  device().notices.show({ title, content, payload })
  useLive().unreadPush = true
  emit('FreshMsg')
  session.lastMessage = { title, content, payload }
  emit('msgChange')

  const clip = clips[String(payload.type)]
  if (!clip) return
  emit('audioPlaybackIndex', clip)
  emit('FreshHome')
}

/** The inner payload comes as a record or as its JSON text. */
function readPayload(payload: PushPayload | string | undefined): PushPayload | undefined {
  if (typeof payload !== 'string') return payload
  try {
    return (JSON.parse(payload) as PushPayload | null) ?? undefined
  } catch {
    return undefined
  }
}
