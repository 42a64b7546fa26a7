import type { Locator, Page } from '@playwright/test'
import type { Backend } from '../backend/backend'
import { regularsCardId, regularsId, regularsPhone } from '../backend/seed/regulars'
import { ofStore } from '../backend/world'
import { expect, holdReply, loseReply, open, replyLost, test, toast, top } from './support/fixtures'
import { answer, button, reloadApp, shows } from './support/screen'

const PICKER = 'pages/wine/selectWineVip'
const DEPOSIT = 'pages/wine/addWine'
const WITHDRAWAL = 'pages/wine/delWine'
const HISTORY = 'pages/wine/wineDetailList'
const SAVE = '**/staffStorage/add'
const [WINE, RICE_WINE, PLUM_WINE] = ['干红葡萄酒', '十年陈黄酒', '自酿青梅酒']

/** She has three bottles of wine and two of plum wine. */
const wang = (storeId = 11) => ({
  id: regularsId(storeId, 0),
  name: '王丽华',
  phone: regularsPhone(storeId, 0),
})

const field = (page: Page) => top(page).locator('.search-bar input')
const bottle = (within: Locator, name: string) => within.getByRole('group', { name }).first()
const add = (page: Page, name: string) =>
  bottle(top(page), name).getByRole('button', { name: '增加' }).click()
const count = (within: Locator, name: string) => bottle(within, name).getByRole('spinbutton')
const chip = (page: Page, name: string, warehouse: string) =>
  bottle(top(page), name).getByRole('radio', { name: warehouse })
const entries = (page: Page) => top(page).getByRole('article')

async function search(page: Page, text: string) {
  await field(page).fill(text)
  await field(page).press('Enter')
}

async function chooseDefault(page: Page, name: string) {
  await button(page, /^默认仓库/).click()
  await page.getByRole('dialog').getByText(name).click()
  await expect(page.getByRole('dialog')).toHaveCount(0)
}

/** What was booked today, as "goods number warehouse". */
function booked({ world, time }: Backend) {
  const nameIn = (list: { id: number; name: string }[], id?: number) =>
    list.find((one) => one.id === id)?.name
  return world.wineEntries
    .filter(({ at }) => at > time.day().startOf('day').valueOf())
    .map(
      (one) =>
        `${nameIn(world.goods, one.goodsId)} ${one.number} ${nameIn(world.warehouses, one.warehouseId) ?? '-'}`,
    )
}

test('a guest is enrolled and leaves bottles, each in its warehouse', async ({ desk, backend }) => {
  const page = await desk()
  await button(page, '存酒').click()
  await search(page, '159')
  await expect(toast(page)).toContainText('最少输入4位手机号！')
  await search(page, '15900000001')
  await expect(button(page, '立即创建会员')).toBeVisible()
  await expect(top(page).getByText('暂未查到会员信息!')).toHaveCount(0)
  await button(page, '删除历史搜索').click()
  await expect(top(page).getByText('暂未查到会员信息!')).toBeVisible()
  await button(page, '立即创建会员').click()
  await top(page).getByPlaceholder('请输入姓名', { exact: true }).fill('钱&先生')
  await button(page, '确定').click()
  await button(page, /钱&先生.*159\*{4}0001/).click()

  await expect(button(page, '存酒')).toBeDisabled()
  await add(page, RICE_WINE)
  await add(page, WINE)
  await add(page, PLUM_WINE)
  await button(page, '存酒').click()
  await expect(toast(page)).toContainText('请选择仓库！')
  await chip(page, WINE, '前台仓').click()
  await chooseDefault(page, '酒水仓')

  await search(page, '红')
  await expect(top(page).locator('.entry-row')).toHaveCount(1)
  await count(top(page), WINE).fill('12')
  await search(page, '啤')
  await expect(top(page).locator('.section-column')).toHaveText('', { useInnerText: true })
  await expect(button(page, '酒水')).toBeVisible()

  await button(page, /^已选酒水/).click()
  const sheet = top(page).getByRole('dialog', { name: '已选酒水' })
  await count(sheet, RICE_WINE).fill('')
  await count(sheet, RICE_WINE).fill('3')
  await count(sheet, RICE_WINE).fill('0')
  await answer(page, '确定不要了吗?', '取消')
  await expect(button(page, /^已选酒水/)).toHaveText('14')
  await loseReply(page, SAVE)
  await button(page, '存酒').dblclick()
  await expect(toast(page)).toContainText('存酒成功！')
  await shows(page, 'pages/studio')
  expect(booked(backend)).toEqual([`${RICE_WINE} 1 酒水仓`, `${WINE} 12 前台仓`, `${PLUM_WINE} 1 -`])
})

test('the members that are listed belong to the text that was searched', async ({ desk }) => {
  const page = await desk()
  await open(page, PICKER)
  const members = top(page).locator('button.card')
  await page.route('**/getUserPage', (route) => route.fulfill({ json: { errCode: 1, errMsg: '系统繁忙' } }), {
    times: 1,
  })
  await search(page, '先生')
  await expect(top(page).getByText('系统繁忙')).toBeVisible()
  await expect(button(page, '立即创建会员')).toHaveCount(0)

  await button(page, '先生').click()
  await expect(members).toHaveCount(10)
  await field(page).press('Enter')
  await expect(members).toHaveCount(20)
  await button(page, '清除').click()
  await field(page).fill('女士')
  await members.last().scrollIntoViewIfNeeded()
  await expect(members).toHaveCount(30)
  await expect(members.filter({ hasText: '女士' })).toHaveCount(0)
  await expect(toast(page)).toBeHidden()

  const late = await holdReply(page, '**/getUserPage')
  await field(page).press('Enter')
  await late.asked
  await search(page, '丽华')
  await expect(members).toHaveCount(1)
  await late.arrived()
  await expect(members).toHaveText([/王丽华.*08-21/])
  await members.click()
  await shows(page, WITHDRAWAL)
})

test('of two phones that take the same bottles, the second is told and takes the last', async ({
  desk,
  backend,
}) => {
  const phones = [await desk(), await desk('both')] as const
  const [first, second] = phones
  for (const page of phones) {
    await open(page, WITHDRAWAL, { holder: wang() })
    await expect(top(page).locator('.facts')).toHaveText('剩余酒水：干红葡萄酒×3；自酿青梅酒×2；')
    await button(page, '取出').click()
    await expect(toast(page)).toContainText('请选择要取出的商品！')
    await add(page, WINE)
    await count(top(page), WINE).fill('2')
    await expect(bottle(top(page), WINE)).toContainText('请选择仓库')
    await chip(page, WINE, '酒水仓').click()
  }
  await button(first, '取出').click()
  await shows(first, 'pages/studio')
  await button(second, '取出').click()
  await expect(toast(second)).toContainText('干红葡萄酒剩余数量不足，当前剩余1')
  await expect(bottle(top(second), WINE)).toContainText('剩余：1')
  await count(top(second), WINE).fill('12')
  await button(second, '取出').click()
  await expect(toast(second)).toContainText('取酒成功！')
  expect(booked(backend)).toEqual([`${WINE} -2 酒水仓`, `${WINE} -1 酒水仓`])

  await open(first, HISTORY)
  await expect(entries(first).first()).toContainText(/取酒.*干红葡萄酒 2.*剩余1操作人：901 陈静/)
  await top(first).getByRole('switch').click()
  await expect(entries(first).first()).toContainText(/王丽华 13711000001剩余0操作人：903 赵云/)
  await search(first, regularsPhone(11, 1))
  await expect(top(first).locator('.empty-picture')).toBeVisible()
  await reloadApp(first)
  await open(first, HISTORY)
  await expect(top(first).getByRole('switch')).not.toBeChecked()
})

test('bottles that were added after a save without an answer aren’t reported as kept', async ({
  desk,
  backend,
}) => {
  const page = await desk('all', 12)
  await open(page, DEPOSIT, { holder: wang(12) })
  await add(page, WINE)
  await page.route(
    SAVE,
    replyLost(() => page.route('**/pageList', (lookup) => lookup.abort())),
  )
  await button(page, '存酒').click()
  await expect(toast(page)).toContainText('网络异常')
  await page.unrouteAll()

  await add(page, RICE_WINE)
  await button(page, '存酒').click()
  await answer(page, `王丽华已存酒：${WINE}×1`, '知道了')
  await expect(toast(page)).toContainText('之后的改动未保存')
  await add(page, RICE_WINE)
  await button(page, '存酒').click()
  await shows(page, 'pages/studio')
  expect(booked(backend)).toEqual([`${WINE} 1 酒水仓`, `${RICE_WINE} 1 酒水仓`])
})

test('a default warehouse counts only in its own store, and a store’s only one needs no choosing', async ({
  desk,
  backend,
}) => {
  const ofFirstStore = JSON.stringify(backend.world.warehouses[0]!.id)
  const card = { ...wang(12), id: regularsCardId(12, '8802'), userId: wang(12).id, userName: '王丽华' }
  const holder = { ...card, cardNo: '128802', typeName: '足疗十次卡' }
  const [lake, west] = [await desk('all', 12), await desk('noTill', 13)]
  for (const page of [lake, west])
    await page.evaluate((id) => localStorage.setItem('defaultWare', id), ofFirstStore)

  // Bottles go into no warehouse just because the list didn't come.
  await lake.route('**/getWarehouseList', (route) => route.abort(), { times: 4 })
  await open(lake, DEPOSIT, { holder })
  await add(lake, WINE)
  await button(lake, '存酒').click()
  await expect(toast(lake)).toContainText('获取仓库失败')
  await button(lake, '存酒').click()
  await shows(lake, 'pages/studio')
  expect(backend.world.wineEntries.at(-1)!.cardId).toBe(holder.id)

  await open(lake, WITHDRAWAL, { holder })
  await expect(top(lake).locator('.facts')).toContainText('会员卡号：足疗十次卡 128802')
  await add(lake, WINE)
  await expect(chip(lake, WINE, '酒水仓')).toBeChecked()
  await lake.route(SAVE, (route) => route.fulfill({ json: { errCode: 777, errMsg: '仓库盘点中' } }), {
    times: 1,
  })
  await button(lake, '取出').click()
  await expect(toast(lake)).toContainText('仓库盘点中')
  await button(lake, '取出').click()
  await shows(lake, 'pages/studio')

  await open(west, DEPOSIT, { holder: wang(13) })
  await add(west, WINE)
  await button(west, '存酒').click()
  await shows(west, 'pages/studio')
  expect(booked(backend)).toEqual([`${WINE} 1 酒水仓`, `${WINE} -1 酒水仓`, `${WINE} 1 -`])
})

test('one bottle’s history lists every operator’s entries, on every page', async ({
  desk,
  backend,
  someone,
}) => {
  const { world } = backend
  const goodsId = ofStore(world.goods, world.storeOf(11)).find(({ name }) => name === PLUM_WINE)!.id
  const { id, phone } = wang()
  const records = [{ goodsId, number: 1, warehouseId: '' }]
  for (let i = 0; i < 20; i++)
    await someone('both', 'POST /api/staffStorage/add', { type: 1, records, userId: id, cardId: id })
  const page = await desk()
  await open(page, HISTORY, { phone, goodsId })
  await expect(entries(page)).toHaveCount(15)
  await expect(field(page)).toHaveCount(0)
  await entries(page).last().scrollIntoViewIfNeeded()
  await expect(entries(page)).toHaveCount(21)
  await expect(entries(page).last()).toContainText(/存酒.*自酿青梅酒 \+2.*剩余2/)
})
