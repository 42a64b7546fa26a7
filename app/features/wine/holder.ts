import type { MemberCard, MemberUser } from '@contract'

/** Whose bottles they are: a member's, or those under one of their cards. */
export type WineHolder =
  | Pick<MemberUser, 'id' | 'name' | 'phone'>
  | Pick<MemberCard, 'id' | 'userId' | 'userName' | 'phone' | 'cardNo' | 'typeName'>

export const cardOf = (holder: WineHolder) => ('userId' in holder ? holder : undefined)
export const memberIdOf = (holder: WineHolder) => cardOf(holder)?.userId ?? holder.id
export const nameOf = (holder: WineHolder) => ('userId' in holder ? holder.userName : holder.name)
