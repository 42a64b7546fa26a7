import type { PushMessage, PushPayload } from '@contract'
import { device } from '@/device'
import { emit } from '@/frame'
import { useLive } from '@/store/live'
import { useSession } from '@/store/session'

/** Store events: their voice clip, and what the technician's clock panel is told. */
const prompts: Record<string, { clip: number; refresh: string }> = {
  100: { clip: 8, refresh: '0' },
  200: { clip: 10, refresh: '1' },
  300: { clip: 9, refresh: '2' },
  400: { clip: 5, refresh: '3' },
  500: { clip: 6, refresh: '3' },
  600: { clip: 12, refresh: '3' },
  110: { clip: 13, refresh: '3' },
}

/** Turns a push message into a notice, a mark on the messages tab, a card, a voice prompt and fresh pages. */
export function pushHandle(message: unknown) {
  const data = (message as PushMessage | undefined)?.payload?.data
  const payload = data && readPayload(data.payload)
  const session = useSession()
  if (!session.token || !payload) return

  const { title, content } = data
  const live = useLive()
  device().setBadge(0)
  device().notices.show({ title, content, payload })
  live.unreadPush = true
  emit('FreshMsg', '0')
  session.lastMessage = { title, content, payload }
  live.msgChange = `${payload.dataCode}-${Math.random()}-${Date.now()}`

  const prompt = prompts[String(payload.type)]
  if (!prompt) return
  live.audioPlaybackIndex = prompt.clip
  emit('FreshHome', prompt.refresh)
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
