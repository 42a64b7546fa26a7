import type { ParamsOf, Route } from '../app/frame'
import { expect, open, people, test, top, type Who } from './support/fixtures'
import { pressBack } from './support/screen'

/* Pages that no other test opens: each can be drawn and shows what it is for. */

interface Visit {
  route: Route
  /** On the page only once it has loaded. */
  shows: string | RegExp
  params?: object
}
const visit = <K extends Route>(route: K, shows: Visit['shows'], params?: ParamsOf<K>): Visit => ({
  route,
  shows,
  params,
})

const lastMonth = { activeId: 2 }
const visits: [who: Who, ...Visit[]][] = [
  [
    'all',
    // Without a host that starts it, the board stays empty.
    visit('pages/quickItem/roomTech/tech', '暂无数据'),
    visit('pages/setStudio/setRoomReminder', '房间内的等待', { id: 1 }),
    visit('pages/staffCommission/commissionDescribe', '营业日内已结账单中'),
    visit('pages/staffCommission/settingInfo', '上钟业绩统计'),
    visit('pages/staffCommission/chooseItem', '经典足疗'),
    visit('pages/staffCommission/chooseGoods', '桂花糕'),
    visit('pages/staffCommission/chooseCard', '金卡'),
    visit('pages/quickItem/deduct/reception', '接待提成', lastMonth),
    visit('pages/quickItem/deduct/sale', '销售提成', lastMonth),
  ],
  [
    'owner',
    visit('pages/store', '滨江店'),
    visit('pages/mrwPage/toWeChatAccount', '操作指引'),
    visit('pages/mrwPage/report/staffReception', '赵云'),
    visit('pages/mrwPage/report/staffSale', '赵云'),
    visit('pages/mrwPage/report/employeeCard', '赵云'),
    visit('pages/mrwPage/report/memberCardtrend', '03-05'),
    visit('pages/mrwPage/report/synchronizeStores', '专业版'),
  ],
]

for (const [who, ...list] of visits)
  test(`pages that are seldom opened show what they are for: ${people[who].says}`, async ({ phone }) => {
    const page = await phone({ as: who, stored: { chooseStoreId: 11 } })
    const below = await top(page).getAttribute('data-route')
    const errors: string[] = []
    page.on('pageerror', ({ message }) => errors.push(message))
    for (const { route, shows, params } of list) {
      await open(page, route, params as never)
      await expect.soft(top(page), route).toContainText(shows)
      await expect.soft(top(page), route).not.toContainText(/加载失败|网络异常/)
      expect.soft(errors.splice(0), route).toEqual([])
      await pressBack(page)
      await expect(top(page)).toHaveAttribute('data-route', below!)
    }
  })
