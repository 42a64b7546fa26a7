import { same } from '@contract'
import { refuse } from '../core/refusal'
import type { Applicant, Membership, Owner, World } from '../world'
import { storesIn } from './owners'

/** A membership of a company, with the account that has it. */
export interface Member {
  account: Owner
  membership: Membership
}

/** What a member may see of their company. */
export type Scope = Pick<Membership, 'storeIds' | 'codes'>

/** The members of a company, its administrator first. */
export const membersOf = (world: World, companyId: number): Member[] =>
  world.owners
    .flatMap((account) => account.memberships.map((membership) => ({ account, membership })))
    .filter(({ membership }) => membership.companyId === companyId)
    .sort((a, b) => Number(b.membership.isAdmin) - Number(a.membership.isAdmin))

/** The memberships by which an account administers companies. */
export const administeredBy = ({ memberships }: Owner) => memberships.filter(({ isAdmin }) => isAdmin)

/** Finds a member or an applicant by id, in the companies that the account administers. */
export function personFor(world: World, administrator: Owner, id: unknown): Member | Applicant {
  const companies = administeredBy(administrator).map(({ companyId }) => companyId)
  if (!companies.length) refuse('没有权限')
  return (
    companies
      .flatMap((companyId) => membersOf(world, companyId))
      .find(({ membership }) => same(membership.id, id)) ??
    world.applicants.find((one) => companies.includes(one.companyId) && same(one.id, id)) ??
    refuse('该成员不存在，或申请已处理')
  )
}

export const isApplicant = (person: Member | Applicant): person is Applicant => 'phone' in person

/** Files an application to become a member of a company. It grants no rights. */
export function applyFor(world: World, application: Omit<Applicant, 'id'>) {
  const { companyId, phone } = application
  if (membersOf(world, companyId).some(({ account }) => account.phone === phone))
    refuse('该手机号已是企业成员')
  if (world.applicants.some((one) => one.companyId === companyId && one.phone === phone))
    refuse('该手机号已提交申请，请等待审核')
  world.applicants.push({ id: world.newId(), ...application })
}

/** Refuses stores of other companies, and report codes that neither the administrator nor the member holds. */
function checkScope(world: World, administrator: Owner, companyId: number, scope: Scope, held: number[]) {
  const own = administeredBy(administrator).find((membership) => membership.companyId === companyId)!
  const stores = world.stores.filter((store) => store.companyId === companyId && store.isOpen)
  if (!scope.storeIds.length) refuse('请至少选择一个门店')
  if (!scope.storeIds.every((id) => stores.some((store) => store.id === id))) refuse('门店不属于该企业')
  if (!scope.codes.every((code) => own.codes.includes(code) || held.includes(code)))
    refuse('不能授予您没有的报表权限')
}

/** Turns an applicant into a member, or changes what a member may see. It applies from the next request on. */
export function admit(world: World, administrator: Owner, person: Member | Applicant, scope: Scope) {
  if (!isApplicant(person)) {
    const { membership } = person
    if (membership.isAdmin) refuse('不能修改管理员的权限')
    checkScope(world, administrator, membership.companyId, scope, membership.codes)
    Object.assign(membership, scope)
    return
  }
  const { id, companyId, name, phone } = person
  checkScope(world, administrator, companyId, scope, [])
  world.applicants = world.applicants.filter((one) => one !== person)
  const membership = { id, companyId, isAdmin: false, ...scope }
  const account = world.owners.find((one) => one.phone === phone)
  if (account) account.memberships.push(membership)
  else world.owners.push({ id: world.newId(), phone, name, msgSwitch: 0, memberships: [membership] })
}

export function turnDown(world: World, person: Member | Applicant) {
  if (!isApplicant(person)) refuse('该申请已通过审核')
  world.applicants = world.applicants.filter((one) => one !== person)
}

/** Removes a member from a company. An account without any company is deleted. */
export function removeMember(world: World, person: Member | Applicant) {
  if (isApplicant(person)) return refuse('该申请还未审核')
  const { account, membership } = person
  if (membership.isAdmin) refuse('不能移除管理员')
  account.memberships = account.memberships.filter((one) => one !== membership)
  if (!account.memberships.length) world.owners = world.owners.filter((one) => one !== account)
}

export const scopeOf = (world: World, membership: Membership) => ({
  storeIds: storesIn(world, membership)
    .map(({ id }) => id)
    .join(),
  reportFormType: membership.codes.join(),
})
