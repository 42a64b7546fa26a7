import type { Id } from '@contract'
import { readStored, writeStored } from './storage'

const KEY = 'chooseStoreId'

/** The store that an owner has chosen; without one the backend takes their default store. */
export const chosenStore = () => ({ storeId: readStored<Id>(KEY) ?? '' })

/** The pages that open next show this store. To be called right before one opens: the pages keep what they have read. */
export const chooseStore = (storeId: Id) => writeStored(KEY, storeId)
