/*
 * Sets up everything that runs beside the pages for as long as the app is open. `startUp` applies
 * the stored screen setting, fills in the device record, registers the push client id and attaches
 * the listeners for notices, messages and voice prompts. Its steps start without waiting for each
 * other, so a slow or failing device call doesn't hold up the rest.
 */
import type { PushData } from '@contract'
import { watch } from 'vue'
import { appVersion, voiceUrl } from '@/common/config'
import { sendGet } from '@/common/request'
import { readStored } from '@/common/storage'
import { device } from '@/device'
import { pushHandle } from '@/features/notices/receive'
import { openNotice } from '@/features/notices/tap'
import { voiceQueue } from '@/features/notices/voice'
import { on, showModal, topPage } from '@/frame'
import { stranded } from '@/frame/stack'
import { useSession } from '@/store/session'

/**
 * All three are milliseconds. Listening for pushes begins after the first, each message is then
 * held for the second, and the third is the wait before the client id is tried again.
 */
const PUSH_READY = 2000
const PUSH_DELAY = 3000
const SECOND_TRY = 10_000

/** Prepares the phone when the app starts: screen, device record, push client id, notices and voice prompts. */
export function startUp() {
  const phone = device()
  const session = useSession()

  // The start page shows nothing where it sends people on, and may be overtaken: any other page ends the splash too.
  const sentOn = () => !!stranded.value || ![undefined, 'pages/initPage'].includes(topPage()?.route)
  // Runs once, and with `post` only after Vue has updated the DOM, so the splash doesn't lift
  // before the new page is rendered.
  watch(sentOn, () => phone.closeSplash(), { once: true, flush: 'post' })

  const screenOn = readStored<boolean>('keepScreenOn')
  // A stored false is passed on too; only a setting that was never stored leaves the screen alone.
  if (screenOn !== undefined) phone.keepScreenOn(screenOn)

  // The windows of a browser share one login: what another one has changed ends this one's.
  addEventListener('storage', ({ key }) => key === 'token' && location.reload())

  // Empty means not known yet. The upload and the second try both go by this.
  let clientid = ''
  async function readClientId() {
    clientid = await phone.push.clientId().catch(() => '')
    // Before a login there is nobody to register the id for; the `uploadCid` event makes up for it
    // later.
    if (clientid && session.token) uploadCid()
  }
  function uploadCid() {
    // Owners are never registered here.
    if (session.isOwner || !clientid) return
    sendGet('/api/staffAppletUser/setUniCid', { uniCid: clientid }).catch(() => {})
  }

  void phone.systemInfo().then(
    (info) =>
      (session.clientInfo = {
        appVersion,
        deviceId: info.deviceId,
        deviceModel: info.model,
        deviceName: info.brand,
        deviceType: info.platform,
        deviceVersion: info.version,
      }),
    () => {},
  )
  void readClientId()
  setTimeout(() => !clientid && void readClientId(), SECOND_TRY)
  // Sends the id already known at once, then reads it anew, which also covers an id that wasn't
  // there before.
  on('uploadCid', () => {
    uploadCid()
    void readClientId()
  })

  void remindOfNotices()
  phone.lockPortrait()

  setTimeout(() => {
    phone.notices.onTap((notice) => void openNotice(notice as PushData))
    // A message that comes 2.5 seconds after the start is handled at about 5.5 seconds.
    phone.push.onReceive((message) => setTimeout(() => pushHandle(message), PUSH_DELAY))
  }, PUSH_READY)

  on(
    'audioPlaybackIndex',
    voiceQueue((clip) => phone.play(`${voiceUrl}/mp3/audio${clip}.mp3`)),
  )
}

async function remindOfNotices() {
  const phone = device()
  // If the permission can't be read, it counts as granted, so nobody is reminded by mistake.
  if (await phone.notices.allowed().catch(() => true)) return
  const { platform } = await phone.systemInfo()
  const confirmed = await showModal(
    {
      title: '通知权限开启提醒',
      content:
        platform === 'ios'
          ? '您还没有开启通知权限，无法接受到消息通知，请前往设置！'
          : '您还没有开启通知权限，无法接收到消息通知，请前往设置！',
      confirmText: '去设置',
      showCancel: false,
    },
    'app',
  )
  if (confirmed) phone.notices.openSettings()
}
