import type { Period } from '@/common/period'
import { openPage } from '@/frame'
import type { KindWord } from './kinds'

/** Opens the single entries of a kind of commission; without a `word`, those of all kinds. */
export const openDetails = (
  word: KindWord | undefined,
  { preset, first, last }: Period,
  activeStatus: number,
) =>
  openPage('pages/staffCommission/commissionDetails', {
    type: word,
    activeStatus,
    activeDate: preset,
    timeStart: first,
    timeEnd: last,
  })
