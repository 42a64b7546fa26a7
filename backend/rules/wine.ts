import { errCodes } from '@contract'
import { refuse } from '../core/refusal'
import { findIn, ofStore, type Goods } from '../world'
import { bottlesAfter } from '../world/wine'
import type { Floor } from './floor'

const MOST_AT_ONCE = 9999

/** The member whose bottles they are, and the card under which they are stored, if any. */
export interface WineHolder {
  memberId: number
  cardId?: number
}

export interface WineLine {
  goods: Goods
  number: number
  /** Empty if none was chosen. */
  warehouseId: string
}

/** The warehouse of a line. Only goods that are counted as stock have one, and only if the store has any. */
function warehouseOf({ world, store }: Floor, { goods, warehouseId }: WineLine) {
  const named = warehouseId ? findIn(world.warehouses, store, warehouseId, '仓库') : undefined
  if (!goods.stocked || !ofStore(world.warehouses, store).length) return undefined
  return (named ?? refuse(`请选择${goods.name}的仓库`)).id
}

function enter(floor: Floor, holder: WineHolder, lines: WineLine[], sign: 1 | -1) {
  const { world, time, store, staff } = floor
  if (!lines.length || new Set(lines.map(({ goods }) => goods)).size < lines.length) refuse('酒水明细有误')
  if (!lines.every(({ number }) => number > 0 && number <= MOST_AT_ONCE)) refuse('数量有误')
  const entries = lines.map((line) => ({
    storeId: store.id,
    ...holder,
    at: time.now(),
    staffId: staff.id,
    goodsId: line.goods.id,
    number: sign * line.number,
    warehouseId: warehouseOf(floor, line),
  }))
  world.wineEntries.push(...entries.map((entry) => ({ id: world.newId(), ...entry })))
}

export function deposit(floor: Floor, holder: WineHolder, lines: WineLine[]) {
  for (const { goods } of lines) if (!goods.storable) refuse(`${goods.name}不能寄存`)
  enter(floor, holder, lines, 1)
}

export function withdraw(floor: Floor, holder: WineHolder, lines: WineLine[]) {
  const kept = bottlesAfter(floor.world.wineEntries.filter(({ memberId }) => memberId === holder.memberId))
  for (const { goods, number } of lines) {
    const left = kept.get(goods.id) ?? 0
    if (number > left) refuse(`${goods.name}剩余数量不足，当前剩余${left}`, errCodes.operationRefused)
  }
  enter(floor, holder, lines, -1)
}
