import {
  expect,
  gate,
  holdReply,
  loseReply,
  open,
  people,
  pullDown,
  signIn,
  test,
  toast,
  top,
  writePastFor,
} from './support/fixtures'
import { button, shows, tapButton } from './support/screen'

test('signs in with an SMS code, as staff and as owner', async ({ phone, backend }) => {
  writePastFor(backend, 'owner')
  for (const [who, landing] of [
    ['all', '云溪足道·滨江店'],
    ['owner', '报表'],
  ] as const) {
    const page = await phone()
    await page.getByPlaceholder('请输入手机号码').fill(people[who].phone)
    await page.getByRole('button', { name: '获取验证码' }).click()
    await expect(page.getByText('发送成功')).toBeVisible()
    await expect(page.getByRole('button', { name: '59s后获取' })).toBeDisabled()

    const { code } = backend.logins.outbox.at(-1)!
    await page.getByPlaceholder('请输入验证码').fill(code === '0000' ? '1111' : '0000')
    await page.getByRole('button', { name: '登录' }).click()
    await expect(page.getByText('请阅读并同意用户协议和隐私协议')).toBeVisible()
    await page.getByRole('button', { name: '已阅读并同意' }).click()
    await expect(page.getByText('验证码错误')).toBeVisible()

    await page.getByLabel('已阅读并同意').check()
    await page.getByPlaceholder('请输入验证码').fill(code)
    await page.getByRole('button', { name: '登录' }).click()
    await expect(page.getByText('登录成功')).toBeVisible()
    await expect(top(page).getByText(landing).first()).toBeVisible()
  }
})

test('a login whose next page can’t be loaded goes on with another tap', async ({ phone, backend }) => {
  const page = await phone()
  const signedIn = page.waitForResponse('**/unionLogin')
  await signIn(page, backend, 'all')
  await signedIn
  await page.context().setOffline(true)
  await page.clock.runFor(1500)
  await expect(page.getByRole('alertdialog')).toContainText('页面加载失败')
  await page.context().setOffline(false)
  await page.getByRole('button', { name: '重新加载' }).click()
  await expect(toast(page)).toHaveText('登录成功')
  await shows(page, 'pages/studio')
})

test('nothing of the workbench shows before it is known who has signed in', async ({ phone, backend }) => {
  const page = await phone()
  let asked = 0
  await page.route('**/staffAppletUser/get', (route) => (asked++ ? route.continue() : route.abort()))
  await signIn(page, backend, 'all')
  await expect(button(page, '房态技师')).toBeVisible()
  expect(asked).toBe(2)

  await button(page, '我的').click()
  await button(page, '退出登录').click()
  await page.unrouteAll()
  await page.route('**/staffAppletUser/get', (route) => route.abort())
  await signIn(page, backend, 'all')
  await expect(top(page).getByText('获取员工信息失败')).toBeVisible()
  await expect(button(page, '房态技师')).toHaveCount(0)
  await page.unrouteAll()
  await tapButton(page, '重新加载')
  await expect(button(page, '房态技师')).toBeVisible()
})

test('refuses what can’t be a phone number or a code before anything is sent', async ({ phone, backend }) => {
  const page = await phone()
  const number = page.getByPlaceholder('请输入手机号码')
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(toast(page)).toHaveText('请输入手机号')
  for (const wrong of ['12800000001', '1380000000', '1380000000a']) {
    await number.fill(wrong)
    await page.getByRole('button', { name: '获取验证码' }).click()
    await expect(toast(page)).toHaveText('手机号有误')
  }
  await number.fill(people.all.phone)
  await page.getByPlaceholder('请输入验证码').fill('123')
  await page.getByRole('button', { name: '登录' }).click()
  await expect(toast(page)).toHaveText('请输入4位验证码')
  expect(backend.logins.outbox).toHaveLength(0)
})

test('a login that ends while the app starts leads to the login page', async ({
  phone,
  backend,
  address,
}) => {
  const page = await phone({ as: 'all' })
  const token = await page.evaluate(() => JSON.parse(localStorage.getItem('token')!) as string)
  await page.goto('about:blank')
  backend.logins.end(token)
  // The refusal arrives before the start page.
  await page.route('**/initPage-*.js', async (route) => {
    await expect(toast(page)).toBeAttached()
    await route.continue()
  })
  await page.goto(address)
  await expect(page.locator('#splash')).toHaveCount(0)
  await shows(page, 'pages/login/login')
})

test('one tap sends one code, and after 60 seconds another can be asked for', async ({ phone, backend }) => {
  const page = await phone()
  await page.getByPlaceholder('请输入手机号码').fill(people.all.phone)
  await loseReply(page, '**/checkCode')
  await page.getByRole('button', { name: '获取验证码' }).click()
  // If it were sent twice, the backend would refuse the second one.
  await expect(toast(page)).toHaveText('发送验证码失败')
  backend.time.advance(60_000)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect(page.getByRole('button', { name: '59s后获取' })).toBeVisible()
  await page.clock.runFor(58_000)
  await expect(page.getByRole('button', { name: /^[01]s后获取/ })).toBeDisabled()
  await page.clock.runFor(2000)
  backend.time.advance(60_000)
  await page.getByRole('button', { name: '获取验证码' }).click()
  await expect.poll(() => backend.logins.outbox.length).toBe(3)
})

test('an ended login leads to the login page once, and its late replies leave a newer login alone', async ({
  phone,
  backend,
}) => {
  const page = await phone({ as: 'all' })
  await expect(top(page).getByText('云溪足道·滨江店')).toBeVisible()
  await page.waitForLoadState('networkidle')

  const { release, released } = gate()
  await page.route('**/getAppletUserStoreList*', async (route) => {
    const response = await route.fetch()
    await released
    await route.fulfill({ response })
  })
  await page.getByRole('button', { name: '业绩' }).click()
  await expect(top(page).locator('.totals b')).toHaveText([/\d/, /\d/, /\d/])
  backend.logins.end(await page.evaluate(() => JSON.parse(localStorage.getItem('token')!) as string))
  await page.getByRole('button', { name: '首页' }).click()
  await expect(toast(page)).toHaveText('登录已失效，请重新登录')
  await expect(page.locator('.page-shell')).toHaveCount(1)

  await signIn(page, backend, 'technician')
  await expect(page.getByText('登录成功')).toBeVisible()
  const late = page.waitForResponse('**/getAppletUserStoreList*')
  release()
  await late
  await page.clock.runFor(2000)
  await shows(page, 'pages/studio')
  expect(await page.evaluate(() => localStorage.getItem('token'))).toBeTruthy()
})

test('an agreement opens inside the app, and back steps through its pages first', async ({ phone }) => {
  const page = await phone()
  await page.getByRole('button', { name: '《用户协议》' }).click()
  const frame = page.frameLocator('iframe')
  await expect(frame.getByRole('heading', { name: '用户协议' })).toBeVisible()
  await expect(top(page).getByRole('heading', { name: '用户协议' })).toBeVisible()
  await frame.getByRole('link').click()
  await expect(frame.getByRole('heading', { name: '隐私政策' })).toBeVisible()

  await page.getByRole('button', { name: '返回' }).click()
  await expect(frame.getByRole('heading', { name: '用户协议' })).toBeVisible()
  await page.getByRole('button', { name: '返回' }).click()
  await expect(top(page).getByText('欢迎使用')).toBeVisible()
})

test('a request that meets the old login during a store switch signs nobody out', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await open(page, 'pages/mine/changeStore')
  const slow = await holdReply(page, '**/switchStore')
  await top(page).getByRole('button', { name: '湖畔店' }).click()
  await slow.asked
  const refused = page.waitForResponse('**/getAppletUserStoreList')
  await pullDown(page)
  await (await refused).finished()
  await slow.arrived()
  await shows(page, 'pages/studio')
  await expect(top(page)).toContainText('湖畔店')
})

test('a store switch whose reply gets lost leads to the login page, with the reason', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await loseReply(page, '**/switchStore')
  await open(page, 'pages/mine/changeStore')
  await top(page).getByRole('button', { name: '湖畔店' }).click()
  await shows(page, 'pages/login/login')
  await expect(toast(page)).toHaveText('切换门店时网络中断，请重新登录')
})
