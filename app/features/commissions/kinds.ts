import { commissionKinds, type DisplayFlag, type SumField } from '@contract'
import {
  PhBroom,
  PhCalendarCheck,
  PhCallBell,
  PhCreditCard,
  PhHandshake,
  PhMedal,
  PhShoppingBag,
  PhTimer,
  PhWarningCircle,
} from '@phosphor-icons/vue?duotone'
import type { Component } from 'vue'

/** How one page names a kind to another. */
export type KindWord =
  'clock' | 'recep' | 'sale' | 'card' | 'resRoom' | 'clean' | 'call' | 'reward' | 'punish'

export interface Kind {
  word: KindWord
  /** See `commissionKinds`. */
  code: number
  /** Its name on a tab, above its figures, and in the filter where that differs. */
  name: string
  title: string
  filterName?: string
  look: [icon: Component, tone: string]
  searchHint: string
  shownBy: DisplayFlag
  /** How much was done: a performance before discounts, or a count. */
  measure: SumField
  /** The performance after discounts. The display flag of the same name asks for it. */
  discounted?: SumField & DisplayFlag
  pay: SumField
}

export const BY_BILL_OR_ROOM = '请输入账单号或房间号进行搜索'
const BY_ROOM = '请输入房间号进行搜索'

/** In the order of their codes. */
export const kinds: Kind[] = [
  {
    word: 'clock',
    code: commissionKinds.clock,
    name: '上钟',
    title: '上钟提成',
    look: [PhTimer, 'brand'],
    searchHint: BY_BILL_OR_ROOM,
    shownBy: 'clockShow',
    measure: 'beforeClockMoney',
    discounted: 'clockMoney',
    pay: 'consumeRoyalty',
  },
  {
    word: 'recep',
    code: commissionKinds.reception,
    name: '接待',
    title: '接待提成',
    look: [PhHandshake, 'violet'],
    searchHint: BY_BILL_OR_ROOM,
    shownBy: 'receptionShow',
    measure: 'beforeReceptionMoney',
    discounted: 'receptionMoney',
    pay: 'receptionRoyalty',
  },
  {
    word: 'sale',
    code: commissionKinds.sale,
    name: '销售',
    title: '销售提成',
    look: [PhShoppingBag, 'warn'],
    searchHint: BY_BILL_OR_ROOM,
    shownBy: 'saleShow',
    measure: 'beforeSaleMoney',
    discounted: 'saleMoney',
    pay: 'saleRoyalty',
  },
  {
    word: 'card',
    code: commissionKinds.card,
    name: '推卡',
    title: '推卡提成',
    filterName: '充卡提成',
    look: [PhCreditCard, 'good'],
    searchHint: '请输入账单号或卡号进行搜索',
    shownBy: 'cardShow',
    measure: 'cardMoney',
    pay: 'cardRoyalty',
  },
  {
    word: 'resRoom',
    code: commissionKinds.booking,
    name: '订房',
    title: '订房提成',
    look: [PhCalendarCheck, 'violet'],
    searchHint: BY_ROOM,
    shownBy: 'reservationShow',
    measure: 'reservationNumber',
    pay: 'reservationRoyalty',
  },
  {
    word: 'clean',
    code: commissionKinds.cleaning,
    name: '房扫',
    title: '房扫提成',
    look: [PhBroom, 'good'],
    searchHint: BY_ROOM,
    shownBy: 'cleanShow',
    measure: 'cleanNumber',
    pay: 'cleanRoyalty',
  },
  {
    word: 'call',
    code: commissionKinds.call,
    name: '呼叫',
    title: '呼叫提成',
    look: [PhCallBell, 'brand'],
    searchHint: BY_ROOM,
    shownBy: 'callShow',
    measure: 'callNumber',
    pay: 'callRoyalty',
  },
  {
    word: 'reward',
    code: commissionKinds.reward,
    name: '奖励',
    title: '奖励',
    look: [PhMedal, 'warn'],
    searchHint: '请输入奖励说明进行搜索',
    shownBy: 'rewardShow',
    measure: 'rewardNumber',
    pay: 'rewardRoyalty',
  },
  {
    word: 'punish',
    code: commissionKinds.punishment,
    name: '惩罚',
    title: '惩罚',
    look: [PhWarningCircle, 'bad'],
    searchHint: '请输入惩罚说明进行搜索',
    shownBy: 'punishShow',
    measure: 'punishNumber',
    pay: 'punishRoyalty',
  },
]

export const kindOf = (word: KindWord) => kinds.find((kind) => kind.word === word)!
/** Nothing for the code of all kinds. */
export const kindWithCode = (code: number) => kinds.find((kind) => kind.code === code)
