/*
 * Shows administrators the members and applicants of their companies and applies their decisions.
 * Both kinds of person take the same path: `personFor` finds one by the id sent, and
 * `accountMember` brings them into one shape. `decide` then hands the checked verdict on to the
 * membership rules, which change the world.
 */
import { verdicts, type AccountCompany, type AccountMember, type MemberScope } from '@contract'
import { listOf } from '../../core/params'
import type { Received } from '../../core/params'
import { refuse } from '../../core/refusal'
import type { OwnerContext } from '../../endpoints'
import {
  administeredBy,
  admit,
  isApplicant,
  membersOf,
  personFor,
  scopeOf,
  turnDown,
  type Member,
} from '../../rules/membership'
import { find, type Applicant, type World } from '../../world'

/**
 * Applicants have no stores or codes yet. Empty texts give them the same fields as a member.
 */
const NO_SCOPE = { storeIds: '', reportFormType: '' }

/**
 * A member's id and company are in the membership and their name and phone number in the account,
 * while an applicant holds all four directly. The id returned is thus the membership's, not the
 * account's, and later requests must send that one.
 */
function accountMember(world: World, person: Member | Applicant): AccountMember {
  const { id, companyId } = isApplicant(person) ? person : person.membership
  const { name, phone } = isApplicant(person) ? person : person.account
  return {
    id,
    name,
    phone,
    isAdmin: !isApplicant(person) && person.membership.isAdmin ? 1 : 0,
    companyId,
    companyCode: find(world.companies, companyId, '企业').code,
    ...(isApplicant(person) ? NO_SCOPE : scopeOf(world, person.membership)),
  }
}

const applicantsOf = (world: World, companyId: number) =>
  world.applicants.filter((one) => one.companyId === companyId)

/** The companies that the account administers, with all their members and applicants. */
export function companiesOf({ world, owner }: OwnerContext): AccountCompany[] {
  const own = administeredBy(owner)
  // Refuses accounts that administer nothing, whereas `waitingFor` answers them with 0.
  if (!own.length) refuse('没有权限')
  return own.map(({ companyId }) => {
    const { name, code } = find(world.companies, companyId, '企业')
    const members = membersOf(world, companyId)
    return {
      companyName: name,
      companyCode: code,
      count: members.length,
      auditedList: members.map((member) => accountMember(world, member)),
      auditList: applicantsOf(world, companyId).map((applicant) => accountMember(world, applicant)),
    }
  })
}

export const waitingFor = ({ world, owner }: OwnerContext) =>
  administeredBy(owner).flatMap(({ companyId }) => applicantsOf(world, companyId)).length

export function scopeFor({ world, owner }: OwnerContext, id: unknown): MemberScope {
  const person = personFor(world, owner, id)
  // The defaults apply only to undefined, so an applicant's empty texts stay as they are and don't
  // become null.
  const { name, phone, storeIds = null, reportFormType = null } = accountMember(world, person)
  // A null verdict marks an applicant who is still waiting. Members come back as approved, so
  // their scope can be edited and sent back to `decide` as it is.
  const isExamine = isApplicant(person) ? null : verdicts.approved
  return {
    id: isApplicant(person) ? person.id : person.membership.id,
    name,
    phone,
    storeIds,
    isExamine,
    reportFormType,
  }
}

/** Applies an administrator's decision: verdict, stores and codes. Name and phone number can't be changed by it. */
export function decide({ world, owner }: OwnerContext, sent: Received<MemberScope>) {
  const person = personFor(world, owner, sent.id)
  if (Number(sent.isExamine) === verdicts.refused) return turnDown(world, person)
  // A missing or unreadable verdict becomes NaN or another number and is refused here, before
  // anything has changed.
  if (Number(sent.isExamine) !== verdicts.approved) refuse('审核结果有误')
  // The lists arrive as text: '2,7' becomes the codes 2 and 7.
  const numbers = (list: unknown) => listOf(list).map(Number)
  // Serves both for taking in an applicant and for giving a member a new scope.
  admit(world, owner, person, {
    storeIds: numbers(sent.storeIds),
    codes: numbers(sent.reportFormType),
  })
}
