import { livePathOf, type Id } from '@contract'
import { ws_config } from '@/common/config'
import { useSession } from '@/store/session'

/** The address of a board's live link: for the store of the staff login, or for the one that an owner has opened. */
export function boardAddress(ownersStore?: Id): string | undefined {
  const { isOwner, userInfo, homeAppletUser } = useSession()
  const store = isOwner ? ownersStore : userInfo.storeId
  const person = isOwner ? homeAppletUser?.id : userInfo.staffId
  return store && person ? ws_config + livePathOf(store, person) : undefined
}
