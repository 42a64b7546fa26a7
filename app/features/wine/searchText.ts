/**
 * Why a text can't be searched for. What reads as a number is taken for a part of a phone number, all else for a name.
 */
export function faultOf(text: string): string | undefined {
  if (!text) return '最少输入4位手机号或一个汉字进行查询'
  if (Number.isNaN(Number(text))) return undefined
  if (text.length < 4) return '最少输入4位手机号！'
  return text.length > 11 ? '最多输入11位！' : undefined
}
