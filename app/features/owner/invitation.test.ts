import { expect, it, vi } from 'vitest'

vi.stubGlobal('location', { origin: 'https://app.example' })
const { invitationCard, readInvitation } = await import('./invitation')

const now = Date.parse('2026-03-05T14:30:00+08:00')
const DAY = 24 * 60 * 60_000
const company = { companyName: '云溪&#1 50%', companyCode: 'YX', count: 1, auditedList: [], auditList: [] }

it('an invitation survives its link, for seven days to the millisecond', () => {
  const { title, link, miniProgram } = invitationCard(company, '吴&老板', now)
  expect(title).toBe('吴&老板邀请您加入企业【云溪&#1 50%】')
  const data = new URL(link).searchParams.get('data')!
  expect(new URL(miniProgram.path, link).searchParams.get('data')).toBe(data)
  const invitation = { companyName: '云溪&#1 50%', name: '吴&老板', companyCode: 'YX', sevenDay: now }
  expect(readInvitation(data, now + 7 * DAY)).toEqual(invitation)
  expect(readInvitation(data, now + 7 * DAY + 1)).toBeUndefined()

  const half = link.slice(0, link.length / 2)
  expect(readInvitation(new URL(half).searchParams.get('data')!, now)).toBeUndefined()
})
