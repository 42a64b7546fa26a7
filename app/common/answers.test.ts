import { beforeEach, expect, it, vi } from 'vitest'
import { topLayer } from '@/frame/stack'
import { cover, onPage, settled } from '@/frame/testPage'
import { sendOnce } from './answers'
import { NoAnswer, Refusal } from './request'

vi.mock('./config', () => ({}))
vi.mock('@/store/session', () => ({ useSession: () => ({ token: 't' }) }))
beforeEach(() => onPage(() => {}))

const lost = new NoAnswer('网络异常')
let keys = 0
/** A request whose first reply gets lost. */
const lostOnce = (certain = false) => ({
  key: String(++keys),
  send: vi.fn<() => Promise<string>>().mockRejectedValueOnce(lost).mockResolvedValue('sent'),
  trace: vi.fn<() => Promise<string | undefined>>().mockResolvedValue(undefined),
  certain,
})
async function answerDialog(confirmed?: boolean) {
  await settled()
  const { props, close } = topLayer()!
  close(confirmed)
  return props as { content: string; showCancel?: boolean }
}

it('passes a refusal on without looking, and counts a certain trace as the success', async () => {
  const request = lostOnce(true)
  request.trace.mockResolvedValue('已结账')
  expect(await sendOnce(request)).toMatchObject({ errCode: 0, found: '已结账' })
  request.send.mockRejectedValue(new Refusal({ errCode: 9, errMsg: '不行', data: null }))
  await expect(sendOnce(request)).rejects.toThrow('不行')
  expect(request.trace).toHaveBeenCalledOnce()
})

it('sends nothing while the state cannot be read, and again once it shows no trace', async () => {
  const request = lostOnce()
  request.trace.mockRejectedValueOnce(lost).mockRejectedValueOnce(lost)
  await expect(sendOnce(request)).rejects.toBe(lost)
  await expect(sendOnce(request)).rejects.toBe(lost)
  expect(request.send).toHaveBeenCalledOnce()
  expect(await sendOnce(request)).toBe('sent')
})

it('sends nothing when the last look fails, and keeps its doubt', async () => {
  const request = { ...lostOnce(true), before: vi.fn<() => Promise<void>>().mockResolvedValue() }
  await expect(sendOnce(request)).rejects.toBe(lost)
  request.before.mockRejectedValue(lost)
  await expect(sendOnce(request)).rejects.toBe(lost)
  request.trace.mockResolvedValue('已加钟')
  const third = sendOnce(request)
  await answerDialog(true)
  expect(await third).toMatchObject({ found: '已加钟' })
  expect(request.send).toHaveBeenCalledOnce()
})

it.each([
  ['confirms', true, 2],
  ['declines', false, 1],
  ['goes back', undefined, 1],
])('tells of a request that arrived late; the user %s', async (_, confirmed, sends) => {
  const request = lostOnce()
  await expect(sendOnce(request)).rejects.toBe(lost)
  request.trace.mockResolvedValue('已有技师08')
  const second = sendOnce(request)
  expect((await answerDialog(confirmed)).content).toContain('已有技师08')
  await second
  expect(request.send).toHaveBeenCalledTimes(sends)
})

it('lets a certain trace stand for the next try only on the same page', async () => {
  for (const [elsewhere, sends] of [
    [false, 1],
    [true, 2],
  ] as const) {
    const request = lostOnce(true)
    await expect(sendOnce(request)).rejects.toBe(lost)
    request.trace.mockResolvedValue('已充值')
    if (elsewhere) await cover()
    const second = sendOnce(request)
    await answerDialog(true)
    await second
    expect(request.send).toHaveBeenCalledTimes(sends)
  }
})

it('sends nothing while the same request of a page that was left is still under way', async () => {
  const request = lostOnce()
  let answer = (_reply: string) => {}
  request.send.mockReset().mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const first = sendOnce(request)
  await cover()
  const second = sendOnce(request)
  await settled()
  request.trace.mockResolvedValue('已有技师08')
  answer('sent')
  expect((await answerDialog(false)).content).toContain('已有技师08')
  expect([await first, await second]).toMatchObject(['sent', { found: '已有技师08' }])
  expect(request.send).toHaveBeenCalledOnce()
})

it('waits for the same request of a page that was left during its last look', async () => {
  const request = { ...lostOnce(), before: vi.fn<() => Promise<void>>().mockResolvedValue() }
  let endLook = () => {}
  request.before.mockReturnValueOnce(new Promise((resolve) => (endLook = resolve)))
  request.send.mockReset().mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 0, 'sent')))
  const first = sendOnce(request)
  await cover()
  const second = sendOnce(request)
  await settled()
  request.trace.mockResolvedValue('已存酒')
  endLook()
  await first
  expect(request.send).toHaveBeenCalledOnce()
  expect((await answerDialog(false)).content).toContain('已存酒')
  expect(await second).toMatchObject({ found: '已存酒' })
})
