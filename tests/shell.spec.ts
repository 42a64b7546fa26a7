import { readdirSync, readFileSync } from 'node:fs'
import { join, relative, resolve } from 'node:path'
import type { Device } from '../app/device'
import { billOf } from '../backend/testing/bill'
import { expect, listening, open, people, pullDown, signIn, toast } from './support/fixtures'
import { keyIn, payButton } from './support/paying'
import { never, test } from './support/shellFixtures'
import { button, buttonIn, question, shows, tap, tapButton, tile } from './support/screen'

// One after the other: they share the built projects.
test.describe.configure({ mode: 'default', timeout: 300_000 })

for (const [platform, model, refusal] of [
  ['android', 'Mate 60', '无法接收到消息通知'],
  ['ios', 'iPhone15,4', '无法接受到消息通知'],
] as const)
  test(`${platform}: asks for notices, signs in, follows the store, and a tapped notice leads to the messages`, async ({
    shell,
    backend,
    someone,
  }) => {
    const { page, calls, replies, sent, tell } = await shell({
      platform,
      replies: {
        'LocalNotifications.checkPermissions': { display: 'denied' },
        'LocalNotifications.requestPermissions': { display: 'denied' },
      },
    })
    const leaving = page.evaluate(
      () => new Promise((left) => navigation.addEventListener('navigate', (to) => left(to.destination.url))),
    )
    await tap(buttonIn(question(page, refusal), '去设置'))
    if (platform === 'ios') expect(await leaving).toBe('app-settings:')
    else
      await expect.poll(() => calls('NativeSettings.openAndroid')).toEqual([{ option: 'app_notification' }])

    await signIn(page, backend, 'all')
    await shows(page, 'pages/studio')
    const { headers } = sent.findLast(({ path }) => path.startsWith('/api/'))!
    expect(JSON.parse(headers.clientinfo!)).toMatchObject({
      deviceId: expect.stringMatching(/^[\da-f]{32}$/),
      deviceModel: model,
      deviceType: platform,
    })
    expect(calls('Device.getId')).toHaveLength(0)

    await open(page, 'pages/quickItem/roomTech/index')
    await expect(tile(page, '801')).toBeVisible()
    const room = backend.world.rooms.find(({ storeId, status }) => storeId === 11 && status === 2)!
    await someone('both', 'POST /api/staffApplet/room/updateRoomStatus', {
      id: room.id,
      status: 4,
      maintenanceRemark: '',
    })
    await expect(tile(page, room.code)).toContainText('待维修')
    await listening(page, backend, 'all')
    const clip = page.waitForRequest('**/mp3/audio12.mp3')
    const payload = { dataCode: 600, type: '600', storeId: 11, storeName: '云溪足道·滨江店' }
    backend.push(people.all.phone, '被拒绝时', '', payload)
    await clip
    await expect.poll(() => calls('LocalNotifications.checkPermissions')).toHaveLength(1)
    replies['LocalNotifications.checkPermissions'] = { display: 'granted' }
    backend.push(people.all.phone, '新的预约', '18:30 两位客人', payload)
    await expect.poll(() => calls('LocalNotifications.schedule')).toHaveLength(1)
    const [{ notifications }] = calls('LocalNotifications.schedule') as [{ notifications: object[] }]
    // A text: an iPhone can't keep a record that holds a null.
    expect(notifications).toMatchObject([
      { title: '新的预约', body: '18:30 两位客人', extra: expect.any(String) },
    ])
    await tell('LocalNotifications', 'localNotificationActionPerformed', { notification: notifications[0] })
    await shows(page, 'pages/needWork/index')
    expect(calls('LocalNotifications.removeAllDeliveredNotifications')).toHaveLength(1)
  })

test('the back key closes a sheet, then a page, and quits on a tab', async ({ shell }) => {
  const { page, calls, tell } = await shell({ platform: 'android', as: 'all' })
  await open(page, 'pages/webview/webview', {
    url: 'https://demo.example/agreement/#/userAgreement',
    title: '用户协议',
  })
  await open(page, 'pages/setStudio/allMenu')
  await tapButton(page, '房间测试')
  await expect(page.getByRole('alertdialog')).toBeVisible()
  const press = () => tell('App', 'backButton', { canGoBack: true })
  await press()
  await expect(page.getByRole('alertdialog')).toHaveCount(0)
  await shows(page, 'pages/setStudio/allMenu')
  await press()
  await shows(page, 'pages/webview/webview')
  const heading = page.frameLocator('iframe').getByRole('heading')
  const first = await heading.textContent()
  await page.frameLocator('iframe').getByRole('link').click()
  await expect(heading).not.toHaveText(first!)
  await press()
  await expect(heading).toHaveText(first!)
  await press()
  await shows(page, 'pages/studio')
  expect(calls('App.exitApp')).toHaveLength(0)
  await press()
  await expect.poll(() => calls('App.exitApp')).toHaveLength(1)
})

test('a web page leaves the app’s way back alone, also where the browser can’t tell its steps', async ({
  shell,
}) => {
  const { page, tell } = await shell({ platform: 'ios', as: 'all', lacking: ['navigation'] })
  const heading = page.frameLocator('iframe').getByRole('heading')
  async function followLink() {
    await open(page, 'pages/webview/webview', { url: 'https://demo.example/agreement/#/userAgreement' })
    const first = await heading.textContent()
    await page.frameLocator('iframe').getByRole('link').click()
    await expect(heading).not.toHaveText(first!)
    return first!
  }
  await followLink()
  await page.clock.runFor(2000)
  const notice = { title: '任务', content: '请盘点', payload: { dataCode: 806 } }
  await tell('LocalNotifications', 'localNotificationActionPerformed', {
    notification: { extra: JSON.stringify(notice) },
  })
  await shows(page, 'pages/needWork/index')
  // Nobody opens another page and follows its link before the way back from the first one is settled.
  await page.clock.runFor(400)

  const first = await followLink()
  await tapButton(page, '返回')
  await expect(heading).toHaveText(first)
  await tapButton(page, '返回')
  await shows(page, 'pages/needWork/index')
})

test('only within reach of the store, or in its Wi-Fi, can somebody punch in', async ({ shell }) => {
  const signIn = 'pages/quickItem/signIn/signIn'
  const at = (metres: number) => ({ coords: { latitude: 31.2304 + metres / 111_320, longitude: 121.4737 } })
  const nearby = await shell({ platform: 'android', as: 'all', storeId: 12 })
  const method = 'Geolocation.getCurrentPosition'
  nearby.replies[method] = () => Promise.reject(new Error('Location permission request was denied.'))
  await open(nearby.page, signIn)
  await expect(button(nearby.page, '不在打卡范围')).toBeDisabled()
  for (const [metres, name] of [
    [50, '触摸打卡'],
    [500, '不在打卡范围'],
  ] as const) {
    nearby.replies[method] = at(metres)
    await pullDown(nearby.page)
    await expect(button(nearby.page, name)).toBeVisible()
  }

  const inside = await shell({ platform: 'ios', as: 'all', storeId: 13 })
  const wifi = { ssid: 'Yunxi-Staff', ip: '10.0.0.2' }
  for (const [bssid, name] of [
    ['0:1a:2b:3:4d:5e', '触摸打卡'],
    ['aa:bb:cc:dd:ee:ff', '未连接指定WIFI'],
  ] as const) {
    inside.replies['CapacitorWifi.getWifiInfo'] = { ...wifi, bssid }
    await open(inside.page, signIn)
    await expect(button(inside.page, name)).toBeVisible()
  }

  const refusing = await shell({
    platform: 'android',
    as: 'all',
    storeId: 13,
    replies: { 'CapacitorWifi.requestPermissions': { location: 'prompt-with-rationale' } },
  })
  await open(refusing.page, signIn)
  await expect(button(refusing.page, '未连接指定WIFI')).toBeVisible()
  await open(refusing.page, 'pages/attendanceSet/index')
  await expect.poll(() => refusing.calls('CapacitorWifi.requestPermissions')).toHaveLength(2)
  await tapButton(refusing.page, '设置')
  await expect(refusing.page.getByText('未获取到用户wifi列表')).toBeVisible()
  // Each of these would ask again at once.
  for (const method of ['getWifiInfo', 'getAvailableNetworks', 'startScan'])
    expect(refusing.calls(`CapacitorWifi.${method}`), method).toHaveLength(0)
})

test('a manager chooses the store’s network among those that the phone knows, or finds', async ({
  shell,
  backend,
}) => {
  const network = (ssid: string) => ({ networks: [{ ssid, bssid: 'aa:bb:cc:dd:ee:ff', rssi: -40 }] })
  const { page, calls, replies, tell } = await shell({
    platform: 'android',
    as: 'all',
    storeId: 13,
    replies: {
      'CapacitorWifi.getAvailableNetworks': network('前台'),
      'CapacitorWifi.startScan': () => Promise.reject(new Error('Failed to start scan')),
    },
  })
  await open(page, 'pages/attendanceSet/index')
  await expect.poll(() => calls('CapacitorWifi.startScan')).toHaveLength(1)
  await tapButton(page, '设置')
  await expect(button(page, '前台')).toBeVisible()
  await tapButton(page, '确定')

  replies['CapacitorWifi.getAvailableNetworks'] = network('包间')
  await tell('CapacitorWifi', 'networksScanned')
  await expect(async () => {
    await tapButton(page, '设置')
    await button(page, '包间').click({ timeout: 1000 })
  }).toPass()
  await tapButton(page, '确定')
  await tapButton(page, '保存')
  await expect(toast(page)).toHaveText('保存成功')
  expect(backend.world.storeOf(13).settings).toMatchObject({ wifiName: '包间', bssId: 'aa:bb:cc:dd:ee:ff' })
})

test('a checkout that the phone never answers ends after a minute, and nothing is paid twice', async ({
  shell,
  backend,
}) => {
  const { page, replies, sent } = await shell({ platform: 'android', as: 'all' })
  const send = replies['CapacitorHttp.request'] as (options: { url: string }) => unknown
  await open(page, 'pages/checkOut/index', billOf(backend.world, 11, backend.time.now(), ['经典足疗']))
  await keyIn(page, '现金', '补满')
  replies['CapacitorHttp.request'] = async (options: { url: string }) => {
    const reply = await send(options)
    return options.url.endsWith('/createCheckout') ? never : reply
  }
  await payButton(page).click()
  await expect.poll(() => sent.filter(({ path }) => path.endsWith('/createCheckout'))).toHaveLength(1)
  await page.clock.runFor(61_000)
  await expect(question(page, '结账成功！')).toBeVisible()
  expect(sent.filter(({ path }) => path.endsWith('/createCheckout'))).toHaveLength(1)
})

test('an update counts up and reaches the installer; one that breaks off or is refused says so', async ({
  shell,
  backend,
}) => {
  const downloadLink = 'https://demo.example/app.apk'
  backend.world.release = { ver: '99.0', downloadLink, updateContentList: ['更快的房态'], updateType: 1 }
  const { page, calls, replies, tell } = await shell({
    platform: 'android',
    as: 'all',
    replies: {
      'Filesystem.getUri': { uri: 'file:///cache/update.apk' },
      'FileTransfer.downloadFile': never,
    },
  })
  const upgrade = () => tap(page.getByRole('button', { name: '立即升级' }))
  let end = (_: object) => {}
  replies['FileTransfer.downloadFile'] = () => new Promise((resolve) => (end = resolve))
  await upgrade()
  await expect.poll(() => calls('FileTransfer.downloadFile')).toHaveLength(1)
  const waiting = page.locator('.app-update-waiting')
  for (const [bytes, text] of [
    [0, '已连接到服务器'],
    [3_400_000, '正在下载34%'],
    [10_000_000, '正在下载100%'],
  ] as const) {
    await tell('FileTransfer', 'progress', { bytes, contentLength: 10_000_000 })
    await expect(waiting).toContainText(text)
  }
  replies['FileOpener.open'] = () => Promise.reject(new Error('Activity not found'))
  end({ path: 'file:///cache/update.apk' })
  await expect(toast(page)).toHaveText('安装失败')
  expect(calls('FileOpener.open')).toEqual([
    { filePath: 'file:///cache/update.apk', contentType: 'application/vnd.android.package-archive' },
  ])

  replies['FileTransfer.downloadFile'] = () => Promise.reject(new Error('HTTP 404'))
  await upgrade()
  await expect(toast(page).filter({ hasText: '更新失败' })).toBeVisible()
})

test('an invitation goes to the chat app again while the first has no answer', async ({ shell, backend }) => {
  backend.world.companies[0]!.name = '茶&水 #1%'
  const { page, calls, replies } = await shell({
    platform: 'android',
    as: 'owner',
    replies: { 'CapacitorWechat.isInstalled': { installed: true }, 'CapacitorWechat.share': never },
  })
  await open(page, 'pages/mrwPage/toMRWAccount/toMRWAccount')
  await tapButton(page, '邀请')
  for (const times of [1, 2]) {
    await tapButton(page, '请将链接分享至微信')
    await expect.poll(() => calls('CapacitorWechat.share')).toHaveLength(times)
  }
  const [card] = calls('CapacitorWechat.share') as [{ title: string; miniProgramPath: string }]
  expect(card).toMatchObject({ type: 'miniprogram', miniProgramUsername: 'gh_0123' })
  expect(card.title).toContain('【茶&水 #1%】')
  const data = new URL(card.miniProgramPath, 'https://chat').searchParams.get('data')!
  expect(JSON.parse(data)).toMatchObject({ companyName: '茶&水 #1%' })

  const link = 'https://demo.example/'
  await page.evaluate((link) => {
    const { device } = window as unknown as { device: () => Device }
    void device().share({ title: '邀请', picture: '', miniProgram: { id: 'gh_0123', path: 'pages/a' }, link })
  }, link)
  await expect.poll(() => calls('CapacitorWechat.share').at(-1)).toMatchObject({ type: 'link', link })

  replies['CapacitorWechat.isInstalled'] = { installed: false }
  await tapButton(page, '请将链接分享至微信')
  await expect(toast(page)).toHaveText('未安裝客戶端')
})

test('an old web view gets the functions that it lacks', async ({ shell, backend }) => {
  const { page } = await shell({
    platform: 'android',
    lacking: [
      'Array.prototype.findLast',
      'Array.prototype.findLastIndex',
      'Array.prototype.toReversed',
      'Array.prototype.toSorted',
      'Object.hasOwn',
      'structuredClone',
    ],
  })
  await signIn(page, backend, 'all')
  await open(page, 'pages/quickItem/roomTech/index')
  await expect(tile(page, '801')).toBeVisible()
})

test('the committed projects are what the command writes, and hold the rights that the app uses', ({
  project,
}) => {
  const root = resolve(import.meta.dirname, '..')
  const read = (path: string) => readFileSync(join(project, path), 'utf8')
  const written =
    /assets\/(public|capacitor)|capacitor-cordova|App\/App\/(public|capacitor)|config\.xml|build\/|\.gradle\//
  const committed = ['android', 'ios'].flatMap((platform) =>
    readdirSync(join(root, platform), { recursive: true, withFileTypes: true })
      .filter((entry) => entry.isFile())
      .map(({ parentPath, name }) => relative(root, join(parentPath, name)))
      .filter((path) => !written.test(path)),
  )
  // The id that the chat app has given is the publisher's own.
  const ownId = (text: string) => text.replace(/(CHAT_APP_SCHEME = ).*/g, '$1')
  for (const path of committed)
    expect(ownId(read(path)), path).toBe(ownId(readFileSync(join(root, path), 'utf8')))

  const manifest = read('android/app/src/main/AndroidManifest.xml')
  const rights = [
    ...manifest.matchAll(/<uses-permission android:name="android\.permission\.(\w+)"(?! tools)/g),
  ]
  expect(rights.map(([, name]) => name)).toEqual(
    expect.arrayContaining(['CAMERA', 'ACCESS_FINE_LOCATION', 'REQUEST_INSTALL_PACKAGES']),
  )
  const cordova = read('android/capacitor-cordova-android-plugins/src/main/AndroidManifest.xml')
  expect(manifest + cordova + read('android/app/src/main/assets/capacitor.config.json')).not.toMatch(
    /cleartext/i,
  )
  for (const usage of ['Camera', 'LocationWhenInUse', 'LocationAlwaysAndWhenInUse', 'LocalNetwork'])
    expect(read('ios/App/App/Info.plist')).toMatch(
      new RegExp(`<key>NS${usage}UsageDescription</key>\\s*<string>\\p{Script=Han}`, 'u'),
    )
})
