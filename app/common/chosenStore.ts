import type { Id } from '@contract'
import { readStored } from './storage'

/** The store that an owner has chosen; without one the backend takes their default store. */
export const chosenStore = () => ({ storeId: readStored<Id>('chooseStoreId') ?? '' })
