/** How much of a store's bills its accounts see in the reports, and who of its staff sees all of them. */
export interface DataShare {
  storeId: number
  /** In per cent. */
  ratio: number
  staffIds: number[]
}

/** Work on a store's data that an owner has started. The demo does it at once, but reports its progress for a while. */
export interface StoreJob {
  id: string
  storeId: number
  kind: 'clearing' | 'history'
  startedAt: number
  /** The job stops halfway, and leaves the data as it was. */
  fails: boolean
  /** The owner has seen how it ended. */
  read: boolean
}

export const storeAdminRecords = () => ({
  dataShares: [] as DataShare[],
  storeJobs: [] as StoreJob[],
  /** Set from the terminal, to see a job fail. */
  nextJobFails: false,
})
