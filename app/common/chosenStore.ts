import type { Id } from '@contract'
import { readStored, writeStored } from './storage'

const KEY = 'chooseStoreId'

/** The store that an owner has chosen. Without a choice the backend takes the owner's default store. */
export const chosenStore = () => ({ storeId: readStored<Id>(KEY) ?? '' })

/**
 * Makes the pages that open next show this store. Call it right before opening one: a page reads the choice only
 * once.
 */
export const chooseStore = (storeId: Id) => writeStored(KEY, storeId)
