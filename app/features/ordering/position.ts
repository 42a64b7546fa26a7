import type { Id } from '@contract'
import { readStored, writeStored } from '@/common/storage'
import { useSession } from '@/store/session'

/** Where this phone is used: tickets for goods are printed there. What isn't set is the empty text. */
export interface Position {
  localFloorNum: number | ''
  localAreaId: Id
  localAreaName: string
}

/** Every store has keys of its own. */
const keyOf = (name: keyof Position) => `${name}${useSession().storeInfo?.id}`

/** This phone's position in the current store. Floor 0 is no floor. */
export const readPosition = (): Position => ({
  localFloorNum: Math.trunc(Number(readStored(keyOf('localFloorNum')))) || '',
  localAreaId: readStored<Id>(keyOf('localAreaId')) || '',
  localAreaName: readStored<string>(keyOf('localAreaName')) || '',
})

export function savePosition({ localFloorNum, localAreaId, localAreaName }: Position) {
  writeStored(keyOf('localFloorNum'), localFloorNum)
  writeStored(keyOf('localAreaId'), localAreaId)
  writeStored(keyOf('localAreaName'), localAreaName)
}

/** "3楼东区"; empty when neither is set. */
export const positionText = ({ localFloorNum, localAreaName }: Position) =>
  (localFloorNum ? `${localFloorNum}楼` : '') + localAreaName
