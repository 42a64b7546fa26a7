import { fillInStates, same, type StockTakeLine } from '@contract'

/** How the user comes to a line, and then to the next one: through the list, or by scanning. */
export const ways = { list: 1, scan: 2 } as const
export type Way = (typeof ways)[keyof typeof ways]

type Field = keyof StockTakeLine
const goods: Field[] = ['stockTakeId', 'goodsCode', 'goodsName']

/**
 * Finds a line among those that were read anew. It has no id, and goods may lack a code or share it, even with the same
 * name: then the one that has changed least is meant.
 */
export function findLine(list: StockTakeLine[], line: StockTakeLine) {
  const changes = (one: StockTakeLine, fields: Field[]) =>
    fields.filter((field) => String(one[field] ?? '') !== String(line[field] ?? '')).length
  const all = Object.keys(line) as Field[]
  const [nearest] = list
    .filter((one) => !changes(one, goods))
    .sort((a, b) => changes(a, all) - changes(b, all))
  return nearest
}

export const isCounted = ({ fillInStatus }: StockTakeLine) => same(fillInStatus, fillInStates.counted)
export const showsStock = ({ checkType }: StockTakeLine) => same(checkType, 1)

/** Cases and loose pieces together, in basic units. */
export const quantityOf = ({ auxiliaryNumber1, unitConversion, auxiliaryNumber2 }: StockTakeLine) =>
  Number(auxiliaryNumber1 ?? 0) * Number(unitConversion ?? 0) + Number(auxiliaryNumber2 ?? 0)

/** "3箱5瓶", in the units of the goods. */
export const countText = ({ auxiliaryNumber1, auxiliaryUnit, auxiliaryNumber2, basicUnit }: StockTakeLine) =>
  `${auxiliaryUnit ? `${auxiliaryNumber1 ?? 0}${auxiliaryUnit}` : ''}${auxiliaryNumber2 ?? 0}${basicUnit ?? ''}`

/** "1箱=24瓶" */
export const specOf = ({ auxiliaryUnit, unitConversion, basicUnit }: StockTakeLine) =>
  ['1', auxiliaryUnit, '=', unitConversion, basicUnit].join('')

export type CodeField = 'barcode' | 'auxiliaryBarcode'
export const codeNames: Record<CodeField, string> = {
  barcode: '售卖条形码',
  auxiliaryBarcode: '包装箱条形码',
}
