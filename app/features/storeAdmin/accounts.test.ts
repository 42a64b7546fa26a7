import { expect, it } from 'vitest'
import { accountsWith } from './accounts'

const account = (userId: number | string, loginMobile: string | null = `1${userId}`) => ({
  userId,
  userName: `n${userId}`,
  loginMobile,
})
const roles = [
  { roleId: 1, roleName: '店长', userList: [account(7), account('3')] },
  { roleId: 2, roleName: '前台', userList: [] },
  { roleId: 3, roleName: '收银', userList: [account(3), account(5, null)] },
]

it('takes accounts in the order of the store’s list, each once, and none that it no longer has', () => {
  const taken = accountsWith([5, 99, '3', 7], roles)
  expect(taken.map(({ userId, userPhone }) => [userId, userPhone])).toEqual([
    [7, '17'],
    ['3', '13'],
    [5, ''],
  ])
})
