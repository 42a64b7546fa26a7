import { openLayer, waitFor } from '@/frame'
import type { Device, Notice } from './index'
import { noticeArea } from './noticeArea'
import { phoneId, pushSocket } from './pushSocket'

/** The device in a browser. An empty push address means no push messages. */
export function browserDevice(pushAddress: string): Device {
  const push = pushSocket(pushAddress)
  const notices = noticeArea()
  const agent = navigator.userAgent

  let lock: WakeLockSentinel | undefined
  let awake = false
  async function holdAwake() {
    // The browser releases the lock whenever the page is hidden, so it is requested again here.
    if (awake && document.visibilityState === 'visible')
      lock = await navigator.wakeLock?.request('screen').catch(() => undefined)
  }
  document.addEventListener('visibilitychange', () => void holdAwake())

  return {
    systemInfo: async () => ({
      deviceId: phoneId(),
      model: /\(([^;)]+)/.exec(agent)?.[1] ?? 'browser',
      brand: /(Edg|Firefox|Chrome|Safari)/.exec(agent)?.[1] ?? 'browser',
      platform: /iPhone|iPad/.test(agent) ? 'ios' : 'android',
      version: /(?:Edg|Firefox|Chrome|Version)\/([\d.]+)/.exec(agent)?.[1] ?? '',
    }),
    push,
    notices: {
      allowed: async () => true,
      openSettings: () => {},
      show: (notice: Notice) => notices.show(notice),
      onTap: (listener) => notices.onTap(listener),
      clear: () => notices.clear(),
    },
    // A browser can't install anything; opening the address offers the file to the user.
    packages: { download: async (address) => address, install: async (address) => openOutside(address) },
    position: () =>
      new Promise((resolve, reject) =>
        navigator.geolocation.getCurrentPosition(
          ({ coords: { latitude, longitude } }) => resolve({ latitude, longitude }),
          ({ message }) => reject(new Error(message)),
          { enableHighAccuracy: true, timeout: 15_000 },
        ),
      ),
    // A browser doesn't tell which Wi-Fi networks are around.
    wifi: { connected: () => Promise.reject(new Error('no Wi-Fi in a browser')), scan: () => () => {} },
    async scan() {
      const scanner = await waitFor(import('./CodeScanner.vue')).catch(() => {
        throw new Error('无法打开扫码，请检查网络')
      })
      return openLayer(scanner.default, {})
    },
    openOutside,
    call: (number) => location.assign(`tel:${number.replace(/[^\d+]/g, '')}`),
    // The link of the customer service opens the chat app by itself.
    async openChat({ url }) {
      if (!url) throw new Error('no link to the chat')
      openOutside(url)
    },
    async share({ title, link: url }) {
      try {
        await navigator.share({ title, url })
        return 'done'
      } catch (error) {
        // The user has cancelled, or tapped twice while the sharing dialog was open.
        if (['AbortError', 'InvalidStateError'].includes((error as Error).name)) return 'done'
        // Many browsers can't share, or not from this page: the link is copied instead.
        return (await copy(url)) ? 'copied' : 'unavailable'
      }
    },
    cache: {
      async clear() {
        for (const name of await cacheNames()) await caches.delete(name)
      },
      async size() {
        let bytes = 0
        for (const name of await cacheNames())
          for (const kept of await (await caches.open(name)).matchAll()) bytes += (await kept.blob()).size
        return bytes
      },
    },
    setBadge: (count) => void navigator.setAppBadge?.(count).catch(() => {}),
    keepScreenOn(on) {
      awake = on
      if (on) void holdAwake()
      else void lock?.release()
    },
    lockPortrait() {
      const orientation = screen.orientation as ScreenOrientation & { lock?: (to: string) => Promise<void> }
      void orientation?.lock?.('portrait-primary').catch(() => {})
    },
    closeSplash: () => document.getElementById('splash')?.remove(),
    play: (address) =>
      new Promise((resolve, reject) => {
        const clip = new Audio(address)
        clip.onended = () => resolve()
        clip.onerror = () => reject(new Error(`can't load ${address}`))
        // The browser refuses to play a sound before the user has touched the page.
        clip.play().catch(reject)
      }),
    onWake(listener) {
      const visible = () => document.visibilityState === 'visible' && listener()
      document.addEventListener('visibilitychange', visible)
      addEventListener('online', listener)
      return () => {
        document.removeEventListener('visibilitychange', visible)
        removeEventListener('online', listener)
      }
    },
  }
}

const openOutside = (address: string) => void window.open(address, '_blank', 'noopener')

async function copy(text: string) {
  try {
    await navigator.clipboard.writeText(text)
    return true
  } catch {
    // Without https a page has no clipboard access, but it may copy selected text.
    const field = document.createElement('textarea')
    field.value = text
    document.body.append(field)
    field.select()
    const done = document.execCommand('copy')
    field.remove()
    return done
  }
}

/** Without https a page has no caches. */
const cacheNames = async () => (isSecureContext ? caches.keys() : [])
