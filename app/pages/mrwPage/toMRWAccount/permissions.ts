import { toArray } from '@/common/formats'
import { grantGroups } from '@/features/owner/reports'

/**
 * The report codes that a member holds, as texts: those of each group on the page, and the others, which it doesn't
 * offer.
 */
export interface Permissions {
  groups: string[][]
  others: string[]
}

const offered = grantGroups.map(({ codes }) => codes.map(String))

/** What an administrator who holds these codes can give, group by group. */
export const grantableOf = (reportFormType?: string | null) =>
  offered.map((codes) => codes.filter((code) => toArray(reportFormType).includes(code)))

/** A member's codes as they were loaded. Those that can't be given here stay with the member. */
export function permissionsOf(reportFormType: string | null | undefined): Permissions {
  const held = toArray(reportFormType).map((code) => String(parseInt(code)))
  return {
    groups: offered.map((codes) => held.filter((code) => codes.includes(code))),
    others: held.filter((code) => !offered.flat().includes(code)),
  }
}

/** Ticks a code of a group, or takes its tick away. The group then holds just what is ticked on the page. */
export function toggle(
  { groups, others }: Permissions,
  group: number,
  code: string,
  grantable: string[][],
): Permissions {
  const isTicked = (one: string) => groups[group]!.includes(one)
  const ticked = grantable[group]!.filter((one) => (one === code ? !isTicked(one) : isTicked(one)))
  return { groups: groups.map((codes, i) => (i === group ? ticked : codes)), others }
}

/** State of the box "全部": the member has all that can be given. */
export const hasAll = ({ groups }: Permissions, grantable: string[][]) =>
  grantable.every((codes, i) => codes.every((code) => groups[i]!.includes(code)))

/** A tap on that box gives all that can be given, or takes every report of the page away. */
export function toggleAll(permissions: Permissions, grantable: string[][]): Permissions {
  const { groups, others } = permissions
  return {
    groups: hasAll(permissions, grantable)
      ? groups.map(() => [])
      : groups.map((codes, i) => [...new Set([...codes, ...grantable[i]!])]),
    others,
  }
}

export const codesOf = ({ groups, others }: Permissions) => [...groups.flat(), ...others]
