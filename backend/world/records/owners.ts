/** An account that an owner signs in with. It may belong to several companies. */
export interface Owner {
  id: number
  phone: string
  name: string
  /** See `msgSwitches`. */
  msgSwitch: number
  /** The store that the owner chose for reports. They may have lost it since: see `defaultStoreOf`. */
  defaultStore?: number
  memberships: Membership[]
}

/** What an owner's account may see of one company. */
export interface Membership {
  id: number
  companyId: number
  storeIds: number[]
  /** See `reportCodes`. */
  codes: number[]
  /** Decides about the company's other members. Each company has one administrator. */
  isAdmin: boolean
}

/** Somebody who asks to become a member of a company. They can't sign in as an owner yet. */
export interface Applicant {
  id: number
  companyId: number
  name: string
  phone: string
}

export const ownerRecords = () => ({
  owners: [] as Owner[],
  applicants: [] as Applicant[],
})
