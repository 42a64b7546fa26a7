import { reportCodes } from '@contract'
import type { Owner, World } from '../world'
import { people } from './people'

const NEVER_CHOSEN = 0
const everyCode = Object.values(reportCodes)
/** Report codes that only the administrator has. */
const withheld: number[] = [reportCodes.closeStore, reportCodes.clearData, reportCodes.sensitiveLog]

const account = (id: number, { phone, name }: { phone: string; name: string }, stores: number[]): Owner => ({
  id,
  phone,
  name,
  msgSwitch: NEVER_CHOSEN,
  defaultStore: stores[0],
  memberships: [{ id: id * 10, companyId: 1, storeIds: stores, codes: everyCode, isAdmin: false }],
})

/** The members of the first company: its administrator, one with a single store, and one who sees less of the reports. */
export function seedOwners(world: World) {
  const [chief, single, partner] = [
    account(901, people.owner, [11, 12, 13]),
    account(903, people.singleStore, [12]),
    account(902, people.both, [11, 12, 13]),
  ]
  chief.memberships[0]!.isAdmin = true
  single.memberships[0]!.codes = [reportCodes.businessStatistics, reportCodes.commissionRanking]
  partner.memberships[0]!.codes = everyCode.filter((code) => !withheld.includes(code))
  world.owners.push(chief, single, partner)
  world.applicants.push(
    { id: 9101, companyId: 1, name: '何晓峰', phone: '13900000101' },
    { id: 9102, companyId: 1, name: '罗敏', phone: '13900000102' },
  )
}

/** The partner also has a company of their own. */
export function seedFounder(world: World) {
  const founder = world.owners.find(({ phone }) => phone === people.both.phone)!
  founder.memberships.push({ id: 9029, companyId: 2, storeIds: [21], codes: everyCode, isAdmin: true })
}
