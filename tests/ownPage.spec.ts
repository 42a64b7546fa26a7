import type { Page } from '@playwright/test'
import type { Device } from '../app/device'
import { expect, holdReply, loseReply, people, signIn, test, toast, top } from './support/fixtures'
import { buttonIn, dialog, reloadApp, shows } from './support/screen'

const button = (page: Page, name: string) => top(page).getByRole('button', { name })
const pushSwitch = (page: Page) => top(page).getByRole('switch', { name: '消息通知' })
const newer = { ver: '1.1', downloadLink: '', updateContentList: ['更快的房态'], updateType: 1 }

async function toTab(page: Page, name: '首页' | '我的') {
  const tab = top(page).getByRole('navigation').getByRole('button', { name })
  await tab.click()
  await expect(tab).toHaveAttribute('aria-current', 'page')
}

async function ownPage(opening: Promise<Page>) {
  const page = await opening
  await expect(top(page).getByText(/^营业日/)).toBeVisible()
  await toTab(page, '我的')
  await expect(top(page).getByText(/入职/)).toBeVisible()
  return page
}

test('shows the user whom the phone knows, and follows them to another store', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await expect.poll(() => page.evaluate(() => localStorage.getItem('userInfo'))).toBeTruthy()
  await page.route('**/staffAppletUser/get', (route) => route.abort(), { times: 2 })
  await toTab(page, '我的')
  await expect(toast(page)).toHaveText('获取员工信息失败')
  await expect(top(page)).toContainText(/901\s*女 \| \d{4}-\d\d-\d\d入职\s*部长\s*\/前厅部/)
  await expect(top(page).getByText(people.all.phone)).toBeVisible()
  await expect(button(page, '切换为老板')).toHaveCount(0)

  await button(page, '滨江店').click()
  // Not where the last tap fell, which would make a double tap of the two.
  await button(page, '湖畔店').click({ position: { x: 30, y: 30 } })
  await expect(button(page, '当前门店')).toContainText('湖畔店')
  await expect(top(page)).toContainText(/客户经理\s*\/前厅部/)

  const single = await ownPage(phone({ as: 'none' }))
  await expect(top(single)).toContainText(/902\s*男 .*服务员\s*\/服务部/)
  await expect(button(single, '当前门店')).toBeDisabled()
})

test('a list of stores that got lost is asked for again', async ({ phone }) => {
  const page = await phone({ as: 'all' })
  await page.waitForLoadState('networkidle')
  await page.route('**/getAppletUserStoreList', (route) => route.abort(), { times: 2 })
  await reloadApp(page)
  const name = button(page, '云溪足道·滨江店')
  await expect(name).toBeVisible()
  await page.waitForLoadState('networkidle')
  await expect(name.locator('svg')).toHaveCount(0)
  await page.clock.runFor(10_000)
  await expect(name.locator('svg')).toBeVisible()
})

test('the rows reach the phone: screen, dialler, chat and cache', async ({ phone }) => {
  const page = await ownPage(phone({ as: 'all' }))
  const asked: unknown[] = []
  await page.exposeFunction('asked', (what: unknown) => asked.push(what))
  await page.evaluate(async () => {
    const { device, asked } = window as unknown as { device: () => Device; asked: () => void }
    Object.assign(device(), { keepScreenOn: asked, call: asked })
    await (await caches.open('pictures')).put('/picture', new Response('x'.repeat(2048)))
  })
  await top(page).getByText('屏幕常亮').click()
  await button(page, '售后电话').click()
  await expect.poll(() => asked).toEqual([true, '0571-88000000'])
  await button(page, '微信客服').click()
  await expect(toast(page)).toHaveText('获取服务失败，不支持该操作！')

  await expect(button(page, '清除缓存')).toHaveText('清除缓存')
  await button(page, '清除缓存').click()
  await expect(toast(page)).toHaveText('缓存清理完成')
  await expect(button(page, '清除缓存')).toHaveText(/存\s*0B/)

  await reloadApp(page)
  await ownPage(Promise.resolve(page))
  await expect(top(page).getByRole('switch', { name: '屏幕常亮' })).toBeChecked()
  await button(page, '隐私政策').click()
  await expect(page.frameLocator('iframe').getByRole('heading', { name: '隐私政策' })).toBeVisible()
})

test('the push switch shows what the backend does', async ({ phone }) => {
  const page = await ownPage(phone({ as: 'all' }))
  await page.context().setOffline(true)
  await pushSwitch(page).click()
  await expect(toast(page)).toHaveText('设置消息开关失败')
  await expect(pushSwitch(page)).toBeChecked()
  await page.context().setOffline(false)

  await pushSwitch(page).click()
  await expect(pushSwitch(page)).not.toHaveClass(/loading/)
  await expect(pushSwitch(page)).not.toBeChecked()
  await button(page, '推送测试').click()
  await expect(toast(page)).toHaveText('消息通知已关闭，请先开启')

  await pushSwitch(page).click()
  await expect(page.getByRole('alertdialog')).toContainText('是否确定开启APP推送？')
  await buttonIn(dialog(page), '取消').click()
  await expect(pushSwitch(page)).not.toBeChecked()

  await loseReply(page, '**/setMsgSwitch*')
  await pushSwitch(page).click()
  await buttonIn(dialog(page), '确定').click()
  await expect(toast(page)).toHaveText('设置消息开关失败')
  await expect(pushSwitch(page)).toBeChecked()

  // The link to the push service may have to come back first.
  await expect(async () => {
    await page.clock.runFor(5000)
    await button(page, '推送测试').click()
    await expect(toast(page)).toHaveText('推送成功', { timeout: 1000 })
  }).toPass()
  await expect(page.locator('.notice-area')).toContainText('这是一条测试消息')
})

test('a user record that was read before pushes were turned off doesn’t turn them on', async ({ phone }) => {
  const page = await ownPage(phone({ as: 'all' }))
  await button(page, '房态个性化设置').click()
  await shows(page, 'pages/quickItem/roomTech/roomSetting')
  const old = await holdReply(page, '**/staffAppletUser/get')
  await button(page, '返回').click()
  await old.asked
  const reread = page.waitForResponse('**/staffAppletUser/get')
  await pushSwitch(page).click()
  await reread
  await old.arrived()
  await button(page, '检测新版本').click()
  await expect(toast(page)).toHaveText('当前为最新版本')
  await expect(pushSwitch(page)).not.toBeChecked()
})

test('an update that was put off stays so on the workbench, until the user asks', async ({
  phone,
  backend,
}) => {
  backend.world.release = newer
  const page = await phone()
  const workbenchCheck = await holdReply(page, '**/getAppLastVer')
  await signIn(page, backend, 'all')
  await workbenchCheck.asked
  await toTab(page, '我的')
  const dialog = top(page).getByRole('alertdialog', { name: '更新内容' })
  await dialog.getByRole('button', { name: '稍后再说' }).click()
  await workbenchCheck.arrived()
  await toTab(page, '首页')
  await expect(dialog).toBeHidden()
  await toTab(page, '我的')
  await button(page, '检测新版本').click()
  await expect(dialog).toContainText('更快的房态')
})

test('changes to the owner and back, and leaves nothing behind the login page', async ({
  phone,
  backend,
}) => {
  const page = await ownPage(phone({ as: 'both' }))
  const owner = backend.world.owners.find(({ phone }) => phone === people.both.phone)!
  await button(page, '切换为老板').dblclick()
  await expect(top(page)).toContainText(/赵云.*云溪足道/)
  await expect(page.locator('.page-shell')).toHaveCount(1)
  await expect.poll(() => backend.clientIds.has(String(owner.id))).toBe(true)
  await expect(top(page).getByText('屏幕常亮')).toHaveCount(0)
  await pushSwitch(page).click()
  await expect.poll(() => owner.msgSwitch).toBe(1)

  await button(page, '切换为员工').click()
  await expect(toast(page)).toHaveText('切换成功')
  await shows(page, 'pages/mineIndex/userIndex')
  await expect(top(page).getByRole('heading', { name: '903' })).toBeVisible()
  await expect(pushSwitch(page)).toBeChecked()

  await toTab(page, '首页')
  await toTab(page, '我的')
  await button(page, '退出登录').click()
  await shows(page, 'pages/login/login')
  await expect(page.locator('.page-shell')).toHaveCount(1)
  await page.goBack()
  expect(page.url()).toBe('about:blank')
})

test('a role switch that is refused can be tried again after a pause; a lost one ends the login', async ({
  phone,
  backend,
}) => {
  const page = await ownPage(phone({ as: 'both' }))
  const owner = backend.world.owners.pop()!
  await button(page, '切换为老板').click()
  await expect(toast(page)).toHaveText('手机号不存在，请先注册')
  await expect(button(page, '切换为老板')).toBeDisabled()
  await page.clock.runFor(2000)

  backend.world.owners.push(owner)
  await loseReply(page, '**/switchId')
  await button(page, '切换为老板').click()
  await shows(page, 'pages/login/login')
  await expect(toast(page)).toHaveText('切换身份时网络中断，请重新登录')
})

test('a slow role switch doesn’t sign in again who has signed out', async ({ phone }) => {
  const page = await ownPage(phone({ as: 'both' }))
  const slow = await holdReply(page, '**/switchId')
  await button(page, '切换为老板').click()
  await slow.asked
  await button(page, '退出登录').click()
  await shows(page, 'pages/login/login')
  await slow.arrived()
  await button(page, '获取验证码').click()
  await expect(toast(page)).toHaveText('请输入手机号')
  expect(await page.evaluate(() => localStorage.getItem('token'))).toBeNull()
})
