import { expect, people, test, top } from './fixtures'

test('signs in with an SMS code, as staff and as owner', async ({ phone, backend }) => {
  for (const [who, landing] of [
    ['all', '云溪足道·滨江店'],
    ['owner', '报表'],
  ] as const) {
    const page = await phone()
    await page.getByPlaceholder('请输入手机号码').fill(people[who].phone)
    await page.getByRole('button', { name: '获取验证码' }).click()
    await expect(page.getByText('发送成功')).toBeVisible()
    await expect(page.getByRole('button', { name: '59s后获取' })).toBeDisabled()

    await page.getByPlaceholder('请输入验证码').fill(backend.logins.outbox.at(-1)!.code)
    await page.getByRole('button', { name: '登录' }).click()
    await expect(page.getByText('请阅读并同意用户协议和隐私协议')).toBeVisible()
    await page.getByRole('button', { name: '已阅读并同意' }).click()
    await expect(page.getByText('登录成功')).toBeVisible()
    await expect(top(page).getByText(landing).first()).toBeVisible()
    await page.screenshot({ path: `.cache/${who}.png` })
  }
})
