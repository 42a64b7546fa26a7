/** How much of a store's bills its accounts see in the reports, and who of its staff sees all of them. */
export interface DataShare {
  storeId: number
  /** In per cent. */
  ratio: number
  staffIds: number[]
}

/** Work on a store's data that an owner has started. It is done at once, but takes its time to say so. */
export interface StoreJob {
  id: string
  storeId: number
  kind: 'clearing' | 'history'
  startedAt: number
  /** It stops halfway, and has changed nothing. */
  fails: boolean
  /** The owner has seen how it ended. */
  read: boolean
}

export const storeAdminRecords = () => ({
  dataShares: [] as DataShare[],
  storeJobs: [] as StoreJob[],
  /** Whoever tries the demo wants to see a job fail. */
  nextJobFails: false,
})
