import type { AccountCompany } from '@contract'
import { invitation } from '@/common/config'
import type { ShareCard } from '@/device'
import { linkTo } from '@/frame/address'

/** Who invites whom into which company. It travels as text in a link. */
export interface JoinInvitation {
  companyName: string
  /** The inviter's. */
  name: string
  companyCode: string
  /** When it was made, in milliseconds. */
  sevenDay: number
}

const LIFE = 7 * 24 * 60 * 60_000

export function invitationCard(
  { companyName, companyCode }: AccountCompany,
  name: string,
  now: number,
): ShareCard {
  const data = JSON.stringify({ companyName, name, companyCode, sevenDay: now } satisfies JoinInvitation)
  return {
    title: `${name}邀请您加入企业【${companyName}】`,
    picture: invitation.picture,
    miniProgram: {
      id: invitation.miniProgramId,
      path: `pages/joiningEnterprise/joiningEnterprise?data=${encodeURIComponent(data)}`,
    },
    link: linkTo(invitation.url, 'pages/mrwPage/toMRWAccount/joiningEnterprise', { data }),
  }
}

/** What an invitation says; undefined when it is too old, or can't be read because a chat has cut its link. */
export function readInvitation(data: string | undefined, now: number): Partial<JoinInvitation> | undefined {
  if (data === undefined) return {}
  try {
    const invitation = JSON.parse(data) as JoinInvitation
    return invitation.sevenDay < now - LIFE ? undefined : invitation
  } catch {
    return undefined
  }
}
