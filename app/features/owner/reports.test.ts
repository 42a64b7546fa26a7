import { expect, it } from 'vitest'
import { menuOf } from './reports'

const menu = (codes?: string | null) =>
  menuOf(codes).map(({ title, reports }) => `${title}: ${reports.map(({ name }) => name).join(' ')}`)

it.each([
  ['16', ['营业统计: 清除数据']],
  ['20,21', ['门店管理: 房间测试', '营业统计: 会员查询']],
  ['24,2,16,3', ['营业统计: 营业统计 营业日汇总表 时段客流 清除数据']],
  ['19, 8x,23,11', ['门店管理: 手牌管理', '提成统计: 技师上钟排名 员工充卡排名', '增值服务: 数据权限']],
  ['2,2,16,16', ['营业统计: 营业统计 营业统计 清除数据']],
  ['6,25,abc', []],
  ['', []],
  [null, []],
])('an account with the codes %s gets its menu in order', (codes, expected) =>
  expect(menu(codes)).toEqual(expected),
)
