import type { Page } from '@playwright/test'
import type { Backend } from '../backend/backend'
import { expect, holdReply, loseReply, open, test, toast, top } from './support/fixtures'
import { answer, button, pressBack, tapButton } from './support/screen'

/** A card of the list, a row of the counting page, a stepper by its unit. */
const group = (page: Page, name: string) => top(page).getByRole('group', { name, exact: true })
const names = (page: Page) => top(page).locator('.goods-name b')
const search = (page: Page) => top(page).getByPlaceholder('请输入名称、编码或直接扫码查询')
const isOn = (page: Page, name: string) =>
  expect(top(page)).toHaveAttribute(
    'data-route',
    name === 'studio' ? 'pages/studio' : `pages/inventory/${name}`,
  )
const packingOf = ({ world }: Backend, name: string) => {
  const { id } = world.goods.find((goods) => goods.name === name)!
  return world.packings.find(({ goodsId }) => goodsId === id)!
}

async function taskList(opening: Page | Promise<Page>) {
  const page = await opening
  await top(page).getByText('去查看').click()
  await expect(names(page).first()).toBeVisible()
  await page.clock.runFor(400)
  return page
}

async function openLine(page: Page, name: string) {
  await group(page, name).getByRole('button').click()
  await isOn(page, 'update')
}

/** There is no camera, so the code is typed. */
async function scan(page: Page, opener: string, code: string) {
  await tapButton(page, opener)
  await page.getByPlaceholder('请输入号码').fill(code)
  await page.keyboard.press('Enter')
}

/** All of the first order is counted, but for so many lines at its end. */
function countAll({ world }: Backend, but = 0) {
  const { lines } = world.stockTakes[0]!
  for (const line of lines.slice(0, lines.length - but)) line.count = { cases: 0, pieces: 9, remark: '' }
}

test('counts a scanned line in cases and pieces, and a corrected conversion holds for it', async ({
  phone,
  backend,
}) => {
  const page = await taskList(phone({ as: 'all' }))
  await scan(page, '扫码查询', '123')
  await expect(toast(page)).toHaveText('该条码没有盘点任务')
  await scan(page, '扫码查询', packingOf(backend, '矿泉水').auxiliaryBarcode)
  await expect(button(page, '保存并扫描下一个')).toBeVisible()
  await group(page, '箱').getByRole('spinbutton').fill('3')
  await group(page, '瓶').getByRole('spinbutton').fill('5')
  await top(page).getByPlaceholder('请输入备注').fill('两瓶破损')
  const saved: unknown[] = []
  page.on('request', (sent) => sent.url().endsWith('singFillIn') && saved.push(sent.postDataJSON()))
  await button(page, '保存').dblclick()
  await expect(toast(page)).toHaveText('提交盘点成功')
  await expect(group(page, '矿泉水')).toContainText('盘点数量：77')
  expect(saved).toMatchObject([{ stockTakeNum: 77, remark: '两瓶破损' }])
  await expect(page.locator('.page-shell')).toHaveCount(2)

  await openLine(page, '矿泉水')
  await top(page).getByText('编辑基础信息', { exact: true }).click()
  await group(page, '换算关系').getByRole('spinbutton').fill('12')
  await tapButton(page, '保存')
  await expect(top(page).getByText('1箱=12瓶')).toBeVisible()
  await expect(group(page, '箱').getByRole('spinbutton')).toHaveValue('3')
  await tapButton(page, '返回')
  await expect(group(page, '矿泉水')).toContainText(/盘点数量：41.*规格：1箱=12瓶/)

  await scan(page, '扫码查询', packingOf(backend, '矿泉水').barcode)
  await scan(page, '保存并扫描下一个', packingOf(backend, '一次性浴服').barcode)
  await expect(names(page)).toHaveText('一次性浴服')
  await expect(top(page).getByRole('spinbutton')).toHaveValue('0')
  await expect(group(page, '包装箱条形码')).toHaveCount(0)
})

test('goes through an order on a bad link, and hands it in though the reply gets lost', async ({
  phone,
  backend,
}) => {
  const page = await taskList(phone({ as: 'all' }))
  await openLine(page, '西湖龙井')
  await group(page, '罐').getByRole('spinbutton').fill('99999')
  await page.context().setOffline(true)
  await tapButton(page, '保存并填写下一个')
  await expect(toast(page)).toHaveText('提交盘点失败')
  await page.context().setOffline(false)

  // The further taps of a hurried thumb come when the next goods are there already.
  await page.clock.pauseAt(await page.evaluate(() => Date.now() + 5000))
  await button(page, '保存并填写下一个').click()
  await expect(names(page)).toHaveText('矿泉水')
  await button(page, '保存并填写下一个').click()
  await page.clock.runFor(190)
  await button(page, '保存并填写下一个').click()
  await page.clock.resume()
  await group(page, '箱').getByRole('spinbutton').fill('2')
  for (const next of ['艾草足浴包', '一次性浴服']) {
    await tapButton(page, '保存并填写下一个')
    await expect(names(page)).toHaveText(next)
  }
  await tapButton(page, '保存并填写下一个')
  await isOn(page, 'submit')

  await loseReply(page, '**/commit?*')
  await tapButton(page, '提交盘点结果')
  await expect(toast(page)).toHaveText('提交盘点结果成功')
  await isOn(page, 'success')
  await pressBack(page)
  await isOn(page, 'studio')
  await expect(page.locator('.page-shell')).toHaveCount(1)

  await expect(top(page).getByText('需要您盘点！')).not.toContainText(String(backend.world.stockTakes[0]!.id))
  await taskList(page)
  await expect(group(page, '西湖龙井')).toContainText('系统数量：9999')
  await expect(group(page, '矿泉水')).toContainText('系统数量：48')
})

test('a barcode that isn’t taken is cleared on its own line, before that is saved', async ({
  phone,
  backend,
}) => {
  const page = await taskList(phone({ as: 'all' }))
  const water = packingOf(backend, '矿泉水').barcode
  await openLine(page, '西湖龙井')
  const refusal = await holdReply(page, '**/updateGoodsConfig')
  await scan(page, '扫描售卖条形码', water)
  await expect(group(page, '售卖条形码')).toContainText(water)
  await scan(page, '扫描包装箱条形码', '4711')
  await tapButton(page, '保存并填写下一个')
  await expect(names(page)).toHaveText('西湖龙井')
  await refusal.arrived()
  await expect(toast(page)).toHaveText('该条码已被【矿泉水】使用')
  await expect(names(page)).toHaveText('矿泉水')
  await expect(group(page, '售卖条形码')).toContainText(water)
  expect(packingOf(backend, '西湖龙井')).toMatchObject({ barcode: '', auxiliaryBarcode: '4711' })

  await tapButton(page, '保存并填写下一个')
  await page.route('**/updateGoodsConfig', (route) => route.abort(), { times: 1 })
  await scan(page, '扫描售卖条形码', '茶&水 #1')
  await expect(toast(page)).toHaveText('修改或保存商品配置失败')
  await scan(page, '扫描售卖条形码', '茶&水 #1')
  await expect.poll(() => packingOf(backend, '艾草足浴包').barcode).toBe('茶&水 #1')
  await expect(group(page, '售卖条形码').getByRole('figure')).toHaveText('茶&水 #1')
  await expect(group(page, '售卖条形码').locator('svg')).toHaveCount(0)

  await scan(page, '扫描包装箱条形码', `https://example.com/${'case'.repeat(30)}`)
  await expect(group(page, '包装箱条形码').locator('figure svg')).toBeInViewport({ ratio: 1 })
})

test('two phones that count the same line and edit the same goods lose nothing of each other', async ({
  phone,
  backend,
}) => {
  const [one, other] = [await taskList(phone({ as: 'all' })), await taskList(phone({ as: 'all' }))]
  const box = (page: Page, unit: string) => group(page, unit).getByRole('spinbutton')
  const [, water] = backend.world.stockTakes[0]!.lines
  for (const page of [one, other]) await openLine(page, '矿泉水')
  await box(one, '箱').fill('3')
  await box(one, '瓶').fill('5')
  await tapButton(one, '保存')
  await expect(toast(one)).toHaveText('提交盘点成功')
  await box(other, '瓶').fill('7')
  await tapButton(other, '保存')
  await answer(other, '矿泉水已被盘点为3箱5瓶。', '取消')
  await expect(toast(other)).toHaveText('您的修改未保存')
  expect(water!.count).toMatchObject({ cases: 3, pieces: 5 })

  // One puts the conversion right, the other its barcode: both stay, and so does what was counted meanwhile.
  await openLine(one, '矿泉水')
  await box(one, '箱').fill('4')
  for (const page of [one, other]) await top(page).getByText('编辑基础信息', { exact: true }).click()
  await box(one, '换算关系').fill('12')
  await tapButton(one, '保存')
  await expect(box(one, '箱')).toHaveValue('4')
  await scan(other, '扫描售卖条形码', '4711')
  await tapButton(other, '保存')
  await expect(top(other).getByText('1箱=12瓶')).toBeVisible()
  await expect(box(other, '瓶')).toHaveValue('7')
  expect(packingOf(backend, '矿泉水')).toMatchObject({ unitConversion: 12, barcode: '4711' })

  await tapButton(other, '保存')
  await answer(other, '矿泉水已被盘点为3箱5瓶。', '仍要保存')
  await expect(toast(other)).toHaveText('提交盘点成功')
  expect(water!.count).toMatchObject({ cases: 0, pieces: 7 })
})

test('a count is meant as it stands in the boxes, whichever task it belongs to', async ({
  desk,
  backend,
}) => {
  const { stockTakes, goods } = backend.world
  const { id: serialCode, warehouseId, lines } = stockTakes[1]!
  const line = lines.find(({ goodsId }) => goods.find(({ id }) => id === goodsId)!.name === '凉茶')!
  line.count = { cases: 0, pieces: 3, remark: '' }
  const page = await desk()
  await open(page, 'pages/inventory/index', { warehouseId, serialCode })
  await openLine(page, '凉茶')
  line.count = { cases: 0, pieces: 5, remark: '' }
  await tapButton(page, '保存')
  await answer(page, '凉茶已被盘点为0提5罐。', '仍要保存')
  await expect(toast(page)).toHaveText('提交盘点成功')
  expect(line.count).toMatchObject({ pieces: 3 })
  await isOn(page, 'index')

  // Whether a line that can't be found any more may still be counted is for the backend to say.
  const [tea] = stockTakes[0]!.lines
  await openLine(page, '西湖龙井')
  const nothing = { errCode: 0, errMsg: '', data: { list: [] } }
  await page.route('**/detailPage', (route) => route.fulfill({ json: nothing }), { times: 1 })
  await tapButton(page, '保存')
  await expect.poll(() => tea!.count).toBeTruthy()
})

test('nobody is asked about their own count, sent without a reply or a moment ago', async ({
  phone,
  backend,
}) => {
  const page = await taskList(phone({ as: 'all' }))
  await scan(page, '扫码查询', packingOf(backend, '一次性浴服').barcode)
  await top(page).getByRole('spinbutton').fill('5')
  await loseReply(page, '**/singFillIn')
  await tapButton(page, '保存')
  await expect(toast(page)).toHaveText('提交盘点失败')
  await tapButton(page, '保存并扫描下一个')
  await expect(page.getByPlaceholder('请输入号码')).toBeVisible()
  await page.keyboard.press('Escape')
  await tapButton(page, '保存')
  await expect(toast(page)).toHaveText('提交盘点成功')
})

test('goods without a code, or with another’s, are listed, counted and given a barcode', async ({
  phone,
  backend,
}) => {
  const { goods, stockTakes } = backend.world
  const codes = ['1', '1', '', '']
  const counted = stockTakes[0]!.lines.map(({ goodsId }, i) => {
    const one = goods.find(({ id }) => id === goodsId)!
    return Object.assign(one, { code: codes[i] }).name
  })
  const page = await taskList(phone({ as: 'all' }))
  await expect(names(page)).toHaveText(counted)
  await openLine(page, counted[0]!)
  for (const name of counted) {
    await expect(names(page)).toHaveText(name)
    if (!packingOf(backend, name).barcode) await scan(page, '扫描售卖条形码', `4711${name}`)
    await tapButton(page, '保存并填写下一个')
  }
  await isOn(page, 'submit')
  expect(packingOf(backend, '艾草足浴包').barcode).toBe('4711艾草足浴包')
})

test('the list pages within its question, keeps it on a way back, and begins anew after a count', async ({
  phone,
  backend,
}) => {
  backend.world.stockTakes.shift()
  const page = await taskList(phone({ as: 'all' }))
  await expect(names(page)).toHaveCount(10)
  await search(page).fill('茶')
  for (const count of [20, 25]) {
    await top(page).locator('.list-end').scrollIntoViewIfNeeded()
    await expect(names(page)).toHaveCount(count)
  }
  await expect(top(page).locator('.list-end')).toHaveText('没有更多了')

  await top(page).getByRole('tab', { name: '饮品' }).click()
  await expect(names(page)).toHaveText(['茉莉花茶', '凉茶'])
  await top(page).getByText('仅显示未盘点商品').click()
  await openLine(page, '凉茶')
  await tapButton(page, '返回')
  await expect(search(page)).toHaveValue('茶')
  await expect(names(page)).toHaveText(['茉莉花茶', '凉茶'])

  await button(page, '清除').click()
  await expect(names(page)).toHaveCount(8)
  // On a screen this low, not even a list without lines comes back to its top by itself.
  await page.setViewportSize({ width: 390, height: 280 })
  await openLine(page, '凉茶')
  // The first request reads the line anew, before its count is saved.
  const anew = page.waitForRequest((sent) => /"serialCode"/.test(sent.postData() ?? ''))
  await tapButton(page, '保存')
  expect((await anew).postDataJSON()).toMatchObject({
    serialCode: '',
    itemTypeId: '',
    fillInStatus: 2,
    offset: 1,
  })
  await expect(names(page)).toHaveCount(10)
  await expect(group(page, '凉茶')).toHaveCount(0)
  await expect(top(page).locator('.page-scroller')).toHaveJSProperty('scrollTop', 0)
  await expect(top(page).getByRole('tab', { name: '全部' })).toHaveAttribute('aria-selected', 'true')
})

test('units and barcodes are edited on a copy, which counts only once it is saved', async ({
  phone,
  backend,
}) => {
  backend.world.stockTakes.shift()
  const page = await taskList(phone({ as: 'all' }))
  await search(page).fill('礼盒')
  await page.keyboard.press('Enter')
  await openLine(page, '云溪精油礼盒')
  const edit = async () => {
    await top(page).getByText('编辑基础信息', { exact: true }).click()
    await expect(group(page, '售卖单位').getByRole('radio')).toHaveText(['盒', '个', '包', '袋', '罐'])
  }
  const unit = (name: string) => top(page).getByRole('radio', { name, exact: true })
  await edit()
  await tapButton(page, '保存')
  await expect(toast(page)).toHaveText('换算关系必须大于0！')
  await unit('箱').click()
  await tapButton(page, '返回')
  await isOn(page, 'update')
  await expect(top(page).getByRole('spinbutton')).toHaveCount(1)

  await edit()
  await group(page, '售卖单位').getByText('更多').click()
  await unit('套').click()
  await group(page, '售卖单位').getByText('收起').click()
  await expect(group(page, '售卖单位').getByRole('radio', { checked: true })).toHaveCount(0)
  await unit('件').click()
  await scan(page, '扫描包装箱条形码', packingOf(backend, '矿泉水').barcode)
  // What a case holds is never guessed: a wrong count would follow.
  await tapButton(page, '保存')
  await expect(toast(page)).toHaveText('换算关系必须大于0！')
  await group(page, '换算关系').getByRole('button', { name: '增加' }).click()
  await tapButton(page, '保存')
  await expect(toast(page)).toHaveText('该条码已被【矿泉水】使用')
  await scan(page, '扫描包装箱条形码', '4711')
  await tapButton(page, '保存')
  await expect(top(page).getByText('1件=1套')).toBeVisible()
  await expect(group(page, '包装箱条形码')).toContainText('4711')
  await expect(group(page, '件').getByRole('spinbutton')).toHaveValue('0')
})

test('of two phones that show the done card, one hands the count in', async ({ phone, backend }) => {
  countAll(backend, 1)
  const one = await taskList(phone({ as: 'all' }))
  await expect(button(one, '提交')).toHaveCount(0)
  await openLine(one, '一次性浴服')
  await tapButton(one, '保存并填写下一个')
  await isOn(one, 'submit')
  await tapButton(one, '暂不提交，检查下')
  await expect(button(one, '提交')).toBeVisible()
  await expect(one.locator('.page-shell')).toHaveCount(2)
  const other = await taskList(phone({ as: 'all' }))
  await expect(button(other, '提交')).toBeVisible()

  await tapButton(one, '提交')
  await expect(toast(one)).toHaveText('提交盘点结果成功')
  await isOn(one, 'studio')
  await tapButton(other, '提交')
  await expect(toast(other)).toHaveText('提交盘点结果失败该盘点任务已提交')
  await openLine(other, '矿泉水')
  await tapButton(other, '返回')
  await isOn(other, 'index')
  await expect(button(other, '提交')).toHaveCount(0)
})

test('a count that never arrived isn’t taken for handed in', async ({ phone, backend }) => {
  countAll(backend)
  const page = await taskList(phone({ as: 'all' }))
  await page.route('**/commit?*', (route) => route.abort(), { times: 1 })
  await tapButton(page, '提交')
  await expect(toast(page)).toHaveText('提交盘点结果失败')
  await tapButton(page, '提交')
  await isOn(page, 'studio')
  expect(backend.world.stockTakes[0]!.doneAt).toBeTruthy()
})

test('a blind count shows no stock; a page that was left opens nothing more', async ({ phone, backend }) => {
  backend.world.stockTakes[2]!.lines.length = 1
  const page = await taskList(phone({ as: 'none' }))
  await expect(top(page).getByRole('tab')).toHaveText(['全部', '饮品', '小食', '用品', '酒水'])
  await expect(top(page)).not.toContainText('系统数量')
  await openLine(page, '干红葡萄酒')
  await expect(top(page)).not.toContainText('系统数量')
  const slow = await holdReply(page, '**/singFillIn')
  await tapButton(page, '保存并填写下一个')
  await slow.asked
  await tapButton(page, '返回')
  await slow.arrived()
  await expect(group(page, '干红葡萄酒')).toContainText('盘点数量：0')
  await tapButton(page, '提交')
  await expect(top(page).getByText('您没有权限，请联系门店配置!')).toBeVisible()
})
