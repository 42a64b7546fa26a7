/*
 * Checks which of the two boards a permission menu opens, by the names below its top entry.
 */
import type { MenuNode } from '@contract'
import { expect, it } from 'vitest'
import { powersIn } from './boards'

const menu = (top: string, ...children: string[]): MenuNode[] => [
  { nameCn: top, sort: 1, children: children.map((nameCn, sort) => ({ nameCn, sort, children: [] })) },
]

// In the last row the same operation stands below another top entry, so it opens neither board.
it.each([
  ['房态技师', ['接待开房', '下钟'], true, true],
  ['房态技师', ['技师页面', '下钟'], false, true],
  ['房态技师', ['房态页面'], true, false],
  ['房态技师', [], false, false],
  ['手牌管理', ['接待开房'], false, false],
])('shows the boards that %s with %j is for', (top, children, isHomePower, isTechPower) => {
  expect(powersIn(menu(top, ...children))).toMatchObject({ isHomePower, isTechPower })
})
