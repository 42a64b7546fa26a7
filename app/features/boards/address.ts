import { livePathOf, type Id } from '@contract'
import { ws_config } from '@/common/config'
import { useSession } from '@/store/session'

/** Where a board's live link leads: to the store of the staff login, or to the one that an owner looks at. */
export function boardAddress(ownersStore?: Id): string | undefined {
  const { isOwner, userInfo, homeAppletUser } = useSession()
  const store = isOwner ? ownersStore : userInfo.storeId
  const person = isOwner ? homeAppletUser?.id : userInfo.staffId
  return store && person ? ws_config + livePathOf(store, person) : undefined
}
