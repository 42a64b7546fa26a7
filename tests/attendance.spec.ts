import type { Page } from '@playwright/test'
import type { Device, Network } from '../app/device'
import type { Backend } from '../backend/backend'
import {
  expect,
  gate,
  loseReply,
  open,
  people,
  pullDown,
  replyLost,
  test,
  toast,
  top,
} from './support/fixtures'
import { answer, button, pressBack, shows, tapButton } from './support/screen'

const PUNCH = 'pages/quickItem/signIn/signIn'
const SETTINGS = 'pages/attendanceSet/index'
const BATCH = 'pages/storeOperations/checkAttendance'
const SCHEDULE = 'pages/quickItem/mySchedule/schedule'

const state = (page: Page) => top(page).locator('.punch-card h2')
const steps = (page: Page) => top(page).locator('.van-step__title')
const stayOf = ({ world }: Backend, id: number) => world.stays.findLast(({ staffId }) => staffId === id)!
const staffOf = ({ world }: Backend, who: keyof typeof people) =>
  world.staff.find(({ phone }) => phone === people[who].phone)!

/** Gives the phone a Wi-Fi module that sees these networks and is connected to the first. */
const fakeWifi = (page: Page, ...seen: Network[]) =>
  page.evaluate((networks) => {
    const { device } = window as unknown as { device: () => Device }
    device().wifi = {
      connected: async () => networks[0]!,
      scan(listener) {
        listener(networks)
        return () => {}
      },
    }
  }, seen)

test('a punch whose reply is lost counts once, and at 01:30 all on the page is of the evening’s shift', async ({
  phone,
  backend,
}) => {
  // The browser tells no position: the first store needs none.
  const page = await phone({ as: 'all' })
  await button(page, '考勤打卡').click()
  await expect(state(page)).toHaveText('未打上班卡')
  await expect(top(page)).toContainText('3月5日 星期四')
  await expect(top(page)).toContainText('已进入打卡范围：滨江大道 18 号')
  await expect(top(page)).toContainText('暂无打卡记录')

  await loseReply(page, '**/createRecord')
  await button(page, '触摸打卡').dblclick()
  await expect(toast(page)).toHaveText('上班打卡成功')
  await expect(state(page)).toHaveText('上班中')
  await expect(steps(page)).toHaveText(['上班 14:30'])
  expect(stayOf(backend, staffOf(backend, 'all').id).starts).toHaveLength(1)

  await pressBack(page)
  backend.time.set('2026-03-06T01:30:00+08:00')
  await page.clock.setSystemTime(backend.time.now())
  await button(page, '考勤打卡').click()
  await expect(top(page)).toContainText('3月6日 星期五')
  await expect(top(page)).toContainText('晚班 14:00-次日02:00')
  await expect(steps(page)).toHaveText(['上班 14:30'])
  await button(page, '详细规则').click()
  await expect(top(page)).not.toContainText('次日02:00')

  await button(page, '触摸打卡').click()
  await button(page, '取消').click()
  await button(page, '触摸打卡').click()
  await expect(top(page)).toContainText('是否确定打卡下班')
  expect(staffOf(backend, 'all').workStatus).toBe(1)
  await button(page, '确定').click()
  await expect(toast(page)).toHaveText('下班打卡成功')
  await expect(state(page)).toHaveText('已下班')
  await expect(top(page)).toContainText('今日班次：晚班上班时间：14:30-01:30上班时长：11小时累计上钟：无')
  await expect(button(page, '触摸打卡')).toBeHidden()

  await pressBack(page)
  // A backend may leave out the record of a day that has none.
  await page.route('**/staffAttendanceRecord/getRecord', (route) =>
    route.fulfill({ json: { errCode: 0, errMsg: '' } }),
  )
  await button(page, '考勤打卡').click()
  await expect(state(page)).toHaveText('已下班')
  await expect(top(page)).not.toContainText('加载中')
})

test.describe('when the break has come', () => {
  test.use({ now: '2026-03-05T17:05:00+08:00' })

  test('the button waits for the state after a failure, so that a second tap doesn’t end the break', async ({
    phone,
    backend,
  }) => {
    // The technician's account becomes that of somebody free in the shift with a break.
    staffOf(backend, 'technician').phone = ''
    const technician = backend.world.staff.find(({ cardNo }) => cardNo === '15')!
    technician.phone = people.technician.phone
    const page = await phone({ as: 'technician' })
    await button(page, '考勤打卡').click()
    await expect(top(page)).toContainText('中休时间 17:00')

    await page.route(
      '**/createRecord',
      replyLost(() => page.route('**/api/**', (later) => later.abort())),
    )
    await button(page, '触摸打卡').click()
    await expect(toast(page)).toContainText('网络异常')
    const retry = button(page, '重新加载').first()
    await expect(retry).toBeVisible()
    await expect(button(page, '触摸打卡')).toBeDisabled()

    await page.unrouteAll()
    await retry.click()
    await expect(state(page)).toHaveText('中休中')
    expect(technician.workStatus).toBe(5)
    await button(page, '触摸打卡').click()
    await expect(top(page)).toContainText('排钟时间 18:00')
    await expect(steps(page)).toHaveText([/^上班/, '中休下班 17:05', '中休上班 17:05'])
  })
})

test('a page that another phone has overtaken sends no punch', async ({ phone, backend, someone }) => {
  const page = await phone({ as: 'all' })
  await open(page, PUNCH)
  await expect(state(page)).toHaveText('未打上班卡')
  const { id } = staffOf(backend, 'all')
  await someone('both', 'POST /api/staffAttendanceRecord/createRecord', { type: 1, recordIds: [id] })
  await button(page, '触摸打卡').click()
  await expect(toast(page)).toContainText('打卡状态已有变动')
  await expect(state(page)).toHaveText('上班中')
  expect(stayOf(backend, id).starts).toHaveLength(1)
})

test('a narrow range lets only a phone within it punch', async ({ phone, backend }) => {
  backend.world.storeOf(11).settings.punchRange = 100
  const page = await phone({ as: 'all' })
  await page.context().grantPermissions(['geolocation'])
  // The punch point as the map has it is 480 m from where a phone finds itself there.
  await page.context().setGeolocation({ latitude: 31.228458, longitude: 121.478223 })
  await open(page, PUNCH)
  await expect(top(page)).toContainText('未进入打卡范围：滨江大道 18 号')
  await expect(button(page, '不在打卡范围')).toBeDisabled()
  await page.context().setGeolocation({ latitude: 31.2304, longitude: 121.4737 })
  await pullDown(page)
  await expect(button(page, '触摸打卡')).toBeEnabled()
})

test('settings are saved only once they are loaded, and the chosen network lets phones punch however they write its address', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  const { settings } = backend.world.storeOf(11)
  const before = { ...settings }
  await fakeWifi(
    page,
    { SSID: '邻居', BSSID: 'aa:bb:cc:dd:ee:ff' },
    { SSID: '前台', BSSID: '0:1a:2b:3:4d:5e' },
  )
  await page.route('**/getPunchSettingsByStore', (route) => route.abort(), { times: 2 })
  await open(page, SETTINGS)
  await expect(toast(page)).toContainText('获取打卡配置信息')
  await expect(button(page, '保存')).toBeDisabled()

  await button(page, '重新加载').click()
  await expect(page.getByRole('radio', { name: '定位打卡' })).toBeChecked()
  await page.getByRole('radio', { name: 'WiFi打卡' }).click()
  await button(page, '设置').click()
  await button(page, '前台').click()
  await button(page, '确定').click()
  await expect(page.getByLabel('打卡WiFi：')).toHaveValue('前台')
  await page.getByLabel('打卡WiFi：').fill('茶&水 #1')
  await page.route('**/updatePunchSettings', (route) => route.abort(), { times: 1 })
  await button(page, '保存').click()
  await expect(toast(page)).toContainText('保存失败')
  await button(page, '保存').click()
  await expect(toast(page)).toHaveText('保存成功')
  expect(settings).toEqual({ ...before, isPunch: 0, wifiName: '茶&水 #1', bssId: '00:1a:2b:03:4d:5e' })

  await open(page, PUNCH)
  await expect(top(page)).toContainText('未连接指定WIFI：茶&水 #1')
  await expect(button(page, '未连接指定WIFI')).toBeDisabled()
  await fakeWifi(page, { SSID: '前台', BSSID: '0:1a:2b:3:4d:5e' })
  await pullDown(page)
  await expect(top(page)).toContainText('已连接指定WIFI：茶&水 #1')
  await expect(button(page, '触摸打卡')).toBeEnabled()
})

test('a batch on a slow link ends with its one red line, and the other phone’s queue follows', async ({
  phone,
}) => {
  const [desk, other] = await Promise.all([phone({ as: 'all' }), phone({ as: 'noTill' })])
  await button(other, '房态技师').click()
  await top(other).getByRole('tab', { name: '技师' }).click()
  const tile = top(other)
    .locator('.tech-tile')
    .filter({ hasText: /^\s*20/ })
    .first()
  await expect(tile).toContainText('下班')

  await open(desk, BATCH)
  await button(desk, '上班').click()
  await expect(toast(desk)).toHaveText('请选择员工！')
  const search = desk.getByPlaceholder('请输入工号搜索')
  await search.fill('2')
  await search.press('Enter')
  await expect(top(desk).getByRole('checkbox')).toHaveCount(7)
  await search.fill('20')
  await search.press('Enter')
  await expect(search).toHaveValue('')
  await top(desk).getByRole('checkbox', { name: /^07 / }).click()
  await expect(top(desk).getByRole('checkbox', { checked: true })).toHaveText([/^\s*07 /, /^\s*20 /])

  // The first answer, from the middle of the job, hangs; the second question fails.
  const slow = gate()
  let polls = 0
  await desk.route('**/getClockInResult*', async (route) => {
    if (++polls === 2) return route.abort()
    const response = await route.fetch()
    await slow.released
    await route.fulfill({ response })
  })
  await button(desk, '上班').click()
  await expect(tile).toContainText('空闲')
  await expect.poll(() => polls).toBe(1)
  await desk.clock.runFor(3000)
  expect(polls).toBe(1)
  slow.release()
  const lines = top(desk).getByRole('dialog').getByRole('listitem')
  await expect(lines).toHaveText(['20技师上班打卡成功！', '07打卡失败：已在上班中'])
  const asked = polls
  await desk.clock.runFor(3000)
  expect(polls).toBe(asked)

  await button(desk, '知道了').click()
  await shows(desk, 'pages/studio')
})

test('a batch without a reply is known to have arrived, or left to the user', async ({ desk, backend }) => {
  const page = await desk()
  const punched = backend.world.staff.find(({ storeId, cardNo }) => storeId === 11 && cardNo === '20')!
  const choose = async () => {
    await open(page, BATCH)
    await top(page).getByRole('checkbox', { name: /^20 / }).click()
  }
  await choose()
  await loseReply(page, '**/createRecord')
  await tapButton(page, '上班')
  await expect(toast(page)).toHaveText('20技师上班打卡成功！')
  await shows(page, 'pages/studio')

  await choose()
  await page.route('**/createRecord', (route) => route.abort(), { times: 1 })
  await tapButton(page, '下班')
  await expect(toast(page)).toHaveText('网络异常，请检查网络')
  await tapButton(page, '下班')
  await answer(page, '也无法查询是否成功', '再次提交')
  await expect(top(page).getByRole('dialog')).toContainText('20技师下班打卡成功！')
  expect(stayOf(backend, punched.id).endedAt).toBeDefined()
})

test('the schedule shows the chosen month and day, whichever replies come late', async ({ phone }) => {
  const page = await phone({ as: 'technician' })
  const day = (number: number) => top(page).getByRole('gridcell', { name: new RegExp(`^${number}\\D`) })
  async function chooseMonth(shown: string, month: string) {
    await button(page, shown).click()
    await page.getByRole('radio', { name: month }).click()
    await button(page, '确定').click()
    await shows(page, SCHEDULE)
  }

  const [shifts, fourth] = [gate(), gate()]
  await page.route('**/getShiftsListForStore', (route) => shifts.released.then(() => route.continue()))
  await page.route('**/*time=2026-03-04', (route) => fourth.released.then(() => route.continue()))
  await button(page, '我的排班').click()
  await expect(day(5)).toHaveText('5晚班')
  await expect(top(page)).not.toContainText('暂未排班')
  shifts.release()
  await expect(top(page)).toContainText('晚班 14:00-次日02:00')
  await expect(steps(page)).toHaveText([/^上班 \d\d:\d\d$/])

  await day(4).click()
  await expect(steps(page)).toHaveCount(0)
  await day(6).click()
  await expect(top(page)).toContainText('中班 11:00-23:00 中休17:00-18:00')
  const late = page.waitForResponse('**/*time=2026-03-04')
  fourth.release()
  await late
  await expect(top(page)).toContainText('暂无打卡记录')
  await day(9).click()
  await expect(top(page)).toContainText('暂未排班')

  await chooseMonth('2026-03', '2026-02')
  await expect(top(page).getByRole('gridcell')).toHaveCount(28)
  await expect(top(page).locator('.van-calendar__selected-day')).toHaveText(/^5\D/)
  await expect(steps(page).last()).toHaveText(/^下班 \d\d:\d\d$/)
  await chooseMonth('2026-02', '2026-06')
  await expect(top(page)).toContainText('暂无排班')
  await expect(top(page)).not.toContainText('排班规则')
})

test('a schedule that stays in front goes on with the day', async ({ phone }) => {
  const page = await phone({ as: 'technician' })
  await open(page, SCHEDULE)
  const chosen = top(page).locator('.van-calendar__selected-day')
  await expect(chosen).toHaveText(/^5\D/)
  await page.clock.setSystemTime('2026-03-06T00:00:00+08:00')
  await page.clock.runFor(60_000)
  await expect(chosen).toHaveText(/^6\D/)
})
