import { FileOpener } from '@capacitor-community/file-opener'
import { KeepAwake } from '@capacitor-community/keep-awake'
import { App } from '@capacitor/app'
import { Capacitor } from '@capacitor/core'
import { Device as PhoneRecord } from '@capacitor/device'
import { FileTransfer } from '@capacitor/file-transfer'
import { Directory, Filesystem } from '@capacitor/filesystem'
import { Geolocation } from '@capacitor/geolocation'
import { Keyboard } from '@capacitor/keyboard'
import { LocalNotifications } from '@capacitor/local-notifications'
import { Badge } from '@capawesome/capacitor-badge'
import { CapacitorWifi } from '@capgo/capacitor-wifi'
import { AndroidSettings, NativeSettings } from 'capacitor-native-settings'
import { requestBack } from '@/frame'
import { browserDevice } from './browser'
import { chatShare, type ChatApp } from './chatShare'
import type { Device, Notice } from './index'
import { phoneId, pushSocket } from './pushSocket'

const isIphone = Capacitor.getPlatform() === 'ios'
/** What Android gives in place of an access point's address when it may not tell it. */
const HIDDEN_ADDRESS = '02:00:00:00:00:00'
/** Before this version, Android has no page for the notices of a single app. */
const ANDROID_8 = 26

/** The phone's facilities in the shell: those of its web view, and what only a phone has. */
export function phoneDevice(pushAddress: string, chatApp: ChatApp): Device {
  const browser = browserDevice('')
  const push = pushSocket(pushAddress)
  browser.onWake(push.reopen)
  // Without the bar above its keyboard, an iPhone has no "完成" for a field of digits.
  if (isIphone) void Keyboard.setAccessoryBarVisible({ isVisible: true }).catch(() => {})
  void App.addListener('backButton', () => void (requestBack() || App.exitApp()))

  return {
    ...browser,
    async systemInfo() {
      const info = await PhoneRecord.getInfo()
      return {
        // The phone's own id mustn't be read before the user has agreed to the privacy policy.
        deviceId: phoneId(),
        model: info.model,
        brand: info.manufacturer,
        platform: info.platform,
        version: info.osVersion,
      }
    },
    push,
    notices: notices(),
    packages: {
      async download(url, onState) {
        const { uri } = await Filesystem.getUri({ path: 'update.apk', directory: Directory.Cache })
        let isConnected = false
        const progress = await FileTransfer.addListener('progress', ({ bytes, contentLength }) => {
          onState(isConnected ? { received: bytes, total: contentLength } : 'connected')
          isConnected = true
        })
        try {
          await FileTransfer.downloadFile({ url, path: uri, progress: true })
        } finally {
          void progress.remove()
        }
        return uri
      },
      install: (filePath) =>
        FileOpener.open({ filePath, contentType: 'application/vnd.android.package-archive' }),
    },
    async position() {
      const { coords } = await Geolocation.getCurrentPosition({ enableHighAccuracy: true, timeout: 15_000 })
      return { latitude: coords.latitude, longitude: coords.longitude }
    },
    wifi: { connected: connectedNetwork, scan: scanNetworks },
    share: chatShare(chatApp, browser.share),
    cache: {
      async clear() {
        for (const { name: path, type } of await filesIn('')) {
          const entry = { path, directory: Directory.Cache }
          // What the phone is using at the moment stays.
          await (
            type === 'directory'
              ? Filesystem.rmdir({ ...entry, recursive: true })
              : Filesystem.deleteFile(entry)
          ).catch(() => {})
        }
      },
      size: () => sizeOf(''),
    },
    setBadge: (count) => void Badge.set({ count }).catch(() => {}),
    keepScreenOn: (on) => void (on ? KeepAwake.keepAwake() : KeepAwake.allowSleep()).catch(() => {}),
  }
}

function notices(): Device['notices'] {
  // A notice with the id of an earlier one would replace it.
  let lastId = Date.now() % 2 ** 31
  async function show(notice: Notice) {
    // Without the right, Android would ask for it again, in the middle of work; a second refusal is final.
    if ((await LocalNotifications.checkPermissions()).display !== 'granted') return
    lastId = (lastId + 1) % 2 ** 31
    const { title, content: body } = notice
    await LocalNotifications.schedule({
      notifications: [
        {
          id: lastId,
          title,
          body,
          // An iPhone can't keep a record that holds a null.
          extra: JSON.stringify(notice),
          // Without the name of a sound an iPhone is silent. For a name that it doesn't know it plays its usual sound.
          sound: isIphone ? 'default' : undefined,
          // An exact time would need a right of its own, and Android would open its settings to ask for it.
          isExactNotification: false,
        },
      ],
    })
  }
  return {
    // Asks the user the first time.
    allowed: async () => (await LocalNotifications.requestPermissions()).display === 'granted',
    openSettings: () => void openNoticeSettings().catch(() => {}),
    show: (notice) => void show(notice).catch(() => {}),
    onTap: (listener) =>
      void LocalNotifications.addListener('localNotificationActionPerformed', ({ notification }) =>
        listener(JSON.parse(notification.extra as string) as Notice),
      ),
    clear: () => void LocalNotifications.removeAllDeliveredNotifications().catch(() => {}),
  }
}

async function openNoticeSettings() {
  if (isIphone) return location.assign('app-settings:')
  const { androidSDKVersion = ANDROID_8 } = await PhoneRecord.getInfo()
  const { ApplicationDetails, AppNotification } = AndroidSettings
  await NativeSettings.openAndroid({
    option: androidSDKVersion < ANDROID_8 ? ApplicationDetails : AppNotification,
  })
}

/**
 * A phone tells about its networks only with the right to the position. After a refusal nothing more may be called: the
 * plugin would ask again at once, and Android takes a second refusal as final.
 */
async function askForNetworks() {
  const { location } = await CapacitorWifi.requestPermissions()
  if (location !== 'granted') throw new Error('the right to the position is refused')
}

async function connectedNetwork() {
  await askForNetworks()
  const { ssid: SSID, bssid: BSSID } = await CapacitorWifi.getWifiInfo()
  if (!BSSID || BSSID === HIDDEN_ADDRESS) throw new Error('the phone hides the address of its access point')
  return { SSID, BSSID }
}

const scanNetworks: Device['wifi']['scan'] = (listener) => {
  let ended = false
  let stop = () => {}
  async function report() {
    const { networks } = await CapacitorWifi.getAvailableNetworks()
    // The patched plugin gives the address, too.
    const found = networks as ((typeof networks)[number] & { bssid: string })[]
    // A phone that has its position switched off finds none.
    if (!ended && found.length) listener(found.map(({ ssid: SSID, bssid: BSSID }) => ({ SSID, BSSID })))
  }
  async function start() {
    await askForNetworks()
    const scans = await CapacitorWifi.addListener('networksScanned', () => void report().catch(() => {}))
    if (ended) return scans.remove()
    stop = () => void scans.remove()
    // Android looks for networks only a few times a minute, but knows those of the last time.
    await report()
    await CapacitorWifi.startScan()
  }
  // An iPhone doesn't look for networks.
  if (!isIphone) start().catch(() => {})
  return () => {
    ended = true
    stop()
  }
}

const filesIn = async (path: string) =>
  (await Filesystem.readdir({ path, directory: Directory.Cache }).catch(() => ({ files: [] }))).files

async function sizeOf(folder: string): Promise<number> {
  let bytes = 0
  for (const { name, type, size } of await filesIn(folder))
    bytes += type === 'directory' ? await sizeOf(`${folder}${name}/`) : size
  return bytes
}
