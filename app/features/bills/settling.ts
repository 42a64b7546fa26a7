import type { HandTag, Id } from '@contract'
import type { Modal } from '@/frame'

/** What the checkout page is to settle: rooms and, in hand-tag stores, their tags. */
export type Bill = {
  roomIds: Id[]
  roomCodes: string[]
  roomNames: string[]
  handCodes?: string[]
  handIds?: Id[]
}

/** Hand tags in the form that the pages take. */
export const tagLists = (tags: HandTag[]) => ({
  handCodes: tags.map((tag) => tag.handCode),
  handIds: tags.map((tag) => tag.id),
})

export const cannotSettle = (content: string): Modal => ({ title: '结账失败', content })
export const lockedModal = (handCodes: string[]) =>
  cannotSettle(`${handCodes.map((code) => `【${code}】`).join('')}手牌被锁定，请先解锁！`)
