import { beforeEach, expect, it, vi } from 'vitest'
import { topLayer } from '@/frame/stack'
import { cover, onPage, settled } from '@/testing/page'
import { findSent, newRows, OtherOrderSent, sendOnce } from './sendOnce'
import { NoAnswer, Refusal } from './request'

const session = { staffAppletUser: { id: 1 }, storeInfo: { id: 11 } }
vi.mock('./config', () => ({}))
vi.mock('@/store/session', () => ({ useSession: () => session }))

const kept = new Map<string, string>()
vi.stubGlobal('localStorage', {
  getItem: (key: string) => kept.get(key) ?? null,
  setItem: (key: string, value: string) => kept.set(key, value),
  removeItem: (key: string) => kept.delete(key),
})
let lost: NoAnswer
beforeEach(async () => {
  lost = new NoAnswer('网络异常')
  vi.useRealTimers()
  kept.clear()
  session.staffAppletUser.id = 1
  await onPage(() => {})
})

let keys = 0
type Certain = boolean | 'atFirst'
/** A request whose first reply gets lost. */
const lostOnce = (certain: Certain = false) => ({
  key: String(++keys),
  order: { money: 500 },
  send: vi.fn<() => Promise<string>>().mockRejectedValueOnce(lost).mockResolvedValue('sent'),
  trace: vi.fn<(sent: { order: unknown }) => Promise<string | undefined>>().mockResolvedValue(undefined),
  certain,
})
async function answerDialog(confirmed?: boolean) {
  await settled()
  const { props, close } = topLayer()!
  close(confirmed)
  return props as { content: string; showCancel?: boolean }
}

it('counts a certain trace as the success, but not after a refusal: a colleague may have been faster', async () => {
  const request = lostOnce(true)
  request.trace.mockResolvedValue('已结账')
  expect(await sendOnce(request)).toMatchObject({ errCode: 0, found: '已结账' })
  request.send.mockRejectedValue(new Refusal({ errCode: 9, errMsg: '不行', data: null }))
  await expect(sendOnce(request)).rejects.toThrow('不行')
})

it('asks whether what it finds after a refusal is this request', async () => {
  const request = { ...lostOnce('atFirst'), trace: async () => '已充值500元' }
  const reply = { errCode: 9, errMsg: '重复提交', data: null }
  for (const isThis of [true, false])
    for (const refused of [() => Promise.reject(new Refusal(reply)), async () => reply as never]) {
      request.send.mockReset().mockImplementation(refused)
      const outcome = sendOnce(request).catch(({ message }: Error) => ({ errMsg: message }))
      expect((await answerDialog(isThis)).content).toMatch(/重复提交[^]*已充值500元/)
      expect(await outcome).toMatchObject(isThis ? { found: '已充值500元' } : { errMsg: '重复提交' })
    }
})

it('looks again before the next try when what a refusal means could not be looked up', async () => {
  const request = lostOnce('atFirst')
  request.send.mockReset().mockRejectedValue(new Refusal({ errCode: 9, errMsg: '卡号已存在', data: null }))
  request.trace.mockRejectedValueOnce(lost)
  await expect(sendOnce(request)).rejects.toThrow('卡号已存在')
  request.trace.mockResolvedValue('会员卡已办理')
  const second = sendOnce(request)
  expect((await answerDialog(false)).content).toContain('会员卡已办理')
  expect(await second).toMatchObject({ found: '会员卡已办理' })
  expect(request.send).toHaveBeenCalledOnce()
})

it('leaves it to the user when they may not look it up', async () => {
  const request = lostOnce()
  request.trace.mockRejectedValue(new Refusal({ errCode: 9, errMsg: '没有权限', data: null }))
  await expect(sendOnce(request)).rejects.toBe(lost)
  for (const again of [false, false, true]) {
    const next = sendOnce(request)
    next.catch(() => {})
    expect((await answerDialog(again)).content).toContain('无法查询')
    if (again) expect(await next).toBe('sent')
    else await expect(next).rejects.toThrow('本次内容未提交')
  }
  expect(await sendOnce(request)).toBe('sent')
})

it('says that this is another order when nobody can look up the earlier one', async () => {
  const request = lostOnce()
  request.trace.mockRejectedValue(new Refusal({ errCode: 9, errMsg: '没有权限', data: null }))
  await expect(sendOnce(request)).rejects.toBe(lost)
  const second = sendOnce({ ...request, order: { money: 1000 } })
  expect((await answerDialog(true)).content).toMatch(/无法查询[^]*本次的内容与上次不同/)
  expect(await second).toBe('sent')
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

// The columns: `certain`, the user's answer, whether the dialog asks (or only informs), and how often the request was
// sent in the end.
it.each<[Certain, boolean | undefined, boolean, number]>([
  [false, true, true, 2],
  [false, false, true, 1],
  [false, undefined, true, 1],
  ['atFirst', true, true, 2],
  ['atFirst', false, true, 1],
  [true, true, false, 1],
])('tells of a request that arrived late (certain: %s, answer: %s)', async (certain, answer, asks, sends) => {
  const request = lostOnce(certain)
  await expect(sendOnce(request)).rejects.toBe(lost)
  request.trace.mockResolvedValue('已有技师08')
  const second = sendOnce(request)
  const { content, showCancel = true } = await answerDialog(answer)
  expect([content.includes('已有技师08'), showCancel]).toEqual([true, asks])
  await second
  expect(request.send).toHaveBeenCalledTimes(sends)
})

it.each<Certain>([true, 'atFirst', false])(
  'lets what has arrived stand for no other order (certain: %s)',
  async (certain) => {
    const request = lostOnce(certain)
    await expect(sendOnce(request)).rejects.toBe(lost)
    request.trace.mockImplementation(async ({ order }) => `已充值${(order as { money: number }).money}元`)
    const changed = { ...request, order: { money: 1000 } }
    const second = sendOnce(changed)
    const outcome = expect(second).rejects.toThrow(OtherOrderSent)
    expect(await answerDialog(true)).toMatchObject({
      content: expect.stringContaining('已充值500元'),
      showCancel: false,
    })
    await outcome
    expect(request.send).toHaveBeenCalledOnce()
    // The user has now been told and submits once more, so they mean it.
    expect(await sendOnce(changed)).toBe('sent')
  },
)

it('asks after a restart before anything is sent; for money whoever works there, else only the sender', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const request = { ...lostOnce('atFirst'), lasting: true, before: async () => [{ at: '14:00' }] }
  // The app closes while the request is running.
  request.send.mockReset().mockReturnValue(new Promise(() => {}))
  void sendOnce(request)
  await settled()
  vi.resetModules()
  const restarted = await import('./sendOnce')
  await onPage(() => {})
  vi.setSystemTime(Date.now() + 8 * 60 * 60_000)

  session.staffAppletUser.id = 2
  await restarted.findSent(request)
  expect(request.trace).toHaveBeenCalledWith(
    expect.objectContaining({ order: { money: 500 }, seen: [{ at: '14:00' }] }),
  )

  const call = lostOnce()
  call.send.mockReset().mockReturnValue(new Promise(() => {}))
  void restarted.sendOnce(call)
  await settled()
  session.staffAppletUser.id = 1
  expect(await restarted.findSent(call)).toBeUndefined()
})

it('forgets what is no money after some minutes, except on its own page', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const request = lostOnce()
  await expect(sendOnce(request)).rejects.toBe(lost)
  vi.setSystemTime(Date.now() + 11 * 60_000)
  await findSent(request)
  expect(request.trace).toHaveBeenCalledTimes(2)
  await cover()
  await findSent(request)
  expect(request.trace).toHaveBeenCalledTimes(2)
})

it('knows new rows by what they hold, and counts equal ones', () => {
  const row = (money: number, id = 0) => ({ money, id })
  expect(newRows([row(5), row(5), row(7)], [row(5)])).toEqual([row(5), row(7)])
  expect(newRows([row(5)], [row(5), row(7)])).toEqual([])
  expect(newRows([row(6, 1), row(5, 2)], [row(5, 1)], ({ id }) => id)).toEqual([row(5, 2)])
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
  expect((await answerDialog(false)).content).toContain('上次提交已经成功：\n已有技师08')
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
