/** A member bound to a room or a tag, perhaps with one of their cards. */
export interface Binding {
  storeId: number
  memberId: number
  cardId?: number
  roomId?: number
  handId?: number
}

export const memberRecords = () => ({
  bindings: [] as Binding[],
})
