import { expect, it } from 'vitest'
import { faultOf } from './searchText'

it.each([
  ['', '最少输入4位手机号或一个汉字进行查询'],
  ['137', '最少输入4位手机号！'],
  ['  ', '最少输入4位手机号！'],
  ['1371', undefined],
  ['137110000011', '最多输入11位！'],
  ['王', undefined],
  ['a137110000011', undefined],
])('judges the search text "%s"', (text, fault) => expect(faultOf(text)).toBe(fault))
