import { write } from '@contract'
import { beforeEach, describe, expect, it, vi } from 'vitest'
import { topLayer } from '@/frame/stack'
import { cover, onPage, settled } from '@/testing/page'
import { NoAnswer, NotSent, sendPost } from './request'
import { amend, Outdated, see, sendSeen } from './seen'
import { sendOnce } from './sendOnce'

vi.mock('./config', () => ({}))
vi.mock('@/store/session', () => ({
  useSession: () => ({ staffAppletUser: { id: 1 }, storeInfo: { id: 11 } }),
}))
const request = vi.hoisted(() => vi.fn())
vi.mock('./request', async (real) => ({ ...(await real()), request }))
vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {}, removeItem: () => {} })

let lost: NoAnswer
beforeEach(async () => {
  lost = new NoAnswer('网络异常')
  request.mockReset().mockResolvedValue({ errCode: 0 })
  await onPage(() => {})
})

/** Guests who are told apart by a name. */
const guests = (read: () => Promise<string>, shown?: string) =>
  see('guests', { name: '房间【804】', read, shown, change: (first, now) => first !== now && '客人已变化' })
const vacate = (seen: ReturnType<typeof guests>) =>
  sendSeen('POST /api/staffApplet/room/checkOutBatchRoom', { ids: 4 }, seen)

/** Does this ten seconds later. */
async function later(act: () => Promise<void>) {
  const clock = vi.spyOn(performance, 'now').mockReturnValue(performance.now() + 10_000)
  await act()
  clock.mockRestore()
}

describe('a request for guests whom the user has seen', () => {
  it('reaches them, and nobody else', async () => {
    const read = vi.fn().mockResolvedValueOnce('王').mockResolvedValue('李')
    const seen = guests(read)
    // Requests right after the first look need no further one; a later one does.
    await vacate(seen)
    await vacate(seen)
    expect([request.mock.calls.length, read.mock.calls.length]).toEqual([2, 1])
    await later(() => expect(vacate(seen)).rejects.toBeInstanceOf(Outdated))
    expect(request).toHaveBeenCalledTimes(2)
  })

  it('needs no first look where the screen shows them', async () => {
    const read = vi.fn().mockResolvedValue('李')
    await expect(vacate(guests(read, '王'))).rejects.toThrow('客人已变化')
    expect([request, read].map((one) => one.mock.calls.length)).toEqual([0, 1])
  })

  it('is left to the user when nobody knows who was there at first', async () => {
    const read = vi.fn().mockResolvedValue('李')
    read.mockRejectedValueOnce(lost)
    const seen = guests(read)
    await seen.first
    await later(() => expect(vacate(seen)).rejects.toThrow('没能核对房间【804】'))
    await vacate(seen)
    expect(request).toHaveBeenCalledOnce()
  })

  it('reaches whoever is there if the user acts at once, though the first look got lost', async () => {
    const read = vi.fn().mockRejectedValueOnce(lost).mockResolvedValue('王')
    const seen = guests(read)
    await seen.first
    await vacate(seen)
    read.mockResolvedValue('李')
    await later(() => expect(vacate(seen)).rejects.toBeInstanceOf(Outdated))
    expect(request).toHaveBeenCalledOnce()
  })

  it('may be for nobody: that was seen, too', async () => {
    const seen = guests(async () => undefined as unknown as string)
    await seen.first
    await later(() => expect(vacate(seen)).resolves.toBeDefined())
  })

  it('tells of a change, though another look has failed earlier: the next try takes it for known', async () => {
    const [room, tag] = [
      guests(() => Promise.reject(lost), '王'),
      see('tags', {
        name: '手牌',
        read: () => new Promise((on) => setTimeout(on, 20, 2)),
        shown: 1,
        change: () => '手牌的客人已变化',
      }),
    ]
    const entering = sendSeen(
      'GET /api/staffApplet/hand/handInRoom',
      { handCodeString: '', roomId: 1 },
      tag,
      { ...room, ground: 'room' },
    )
    await expect(entering).rejects.toThrow('手牌的客人已变化')
  })

  it('counts as not sent when they can’t be read, never as a lost reply', async () => {
    const trace = vi.fn()
    const seen = guests(() => Promise.reject(lost), '王')
    await expect(sendOnce({ key: 'vacate', send: () => vacate(seen), trace })).rejects.toBeInstanceOf(NotSent)
    expect([request, trace].map((one) => one.mock.calls.length)).toEqual([0, 0])
  })
})

it('isn’t sent without a look: that doesn’t compile', () => {
  const forgotten = () => {
    // @ts-expect-error Who is in the room?
    void sendSeen('POST /api/staffApplet/room/checkOutBatchRoom', { ids: 4 })
    // @ts-expect-error Nor in this way.
    void sendPost('/api/staffApplet/room/checkOutBatchRoom', { ids: 4 })
    // @ts-expect-error A write must say what it takes for granted.
    write<{ ids: number }, null>('FORM')
  }
  expect(forgotten).toBeTypeOf('function')
})

describe('a record that goes back whole', () => {
  const shown = { remark: '靠窗', labels: ['茶', '早'], phone: '1' }
  type Row = typeof shown
  const change = (mine: Partial<Row>, now: Row) => {
    const save = vi.fn(async (record: Row) => record)
    const read = async () => now
    return {
      save,
      saved: amend({ shown, change: mine, read, rival: () => '备注已被改为“花生过敏”。', save }),
    }
  }

  it('keeps what a colleague has changed elsewhere in it', async () => {
    const theirs = { remark: '花生过敏', labels: ['早', '静'], phone: '2' }
    expect(await change({ labels: ['新', '茶', '早'], remark: '靠窗' }, theirs).saved).toEqual({
      remark: '花生过敏',
      labels: ['新', '早', '静'],
      phone: '2',
    })
  })

  it('asks again where the record has changed while the question was open', async () => {
    let now = { ...shown, remark: '花生过敏' }
    const saved = amend({
      shown,
      change: { remark: '安静' },
      read: async () => now,
      rival: ({ remark }) => remark,
      save: async (record) => record,
    })
    for (const meanwhile of ['花生过敏', '要靠窗']) {
      await settled()
      expect(topLayer()!.props).toMatchObject({ content: expect.stringContaining(meanwhile) })
      now = { ...now, remark: '要靠窗', phone: '2' }
      topLayer()!.close(true)
    }
    expect(await saved).toEqual({ ...shown, remark: '安静', phone: '2' })
  })

  it.each<[string, object, object]>([
    [
      'mixes no two halves of what means something only together',
      { cases: 3, pieces: 6 },
      { together: ['cases', 'pieces'] },
    ],
    [
      'takes a count as it stands, though the user has left it so',
      { cases: 3, pieces: 5 },
      { stated: ['cases'] },
    ],
  ])('%s', async (_, change, rules) => {
    const saved = amend({
      shown: { cases: 3, pieces: 5 },
      change,
      ...rules,
      read: async () => ({ cases: 4, pieces: 5 }),
      rival: ({ cases, pieces }) => `${cases}箱${pieces}瓶`,
      save: async (record) => record,
    })
    await settled()
    const { props, close } = topLayer()!
    expect(props).toMatchObject({ content: expect.stringContaining('4箱5瓶') })
    close(true)
    expect(await saved).toEqual(change)
  })

  it('can be changed back after a try whose reply got lost, though the backend has tidied it up', async () => {
    const opened = { ...shown }
    let now = opened
    const submit = (change: Partial<Row>, reply: Promise<void>) =>
      amend({
        shown: opened,
        change,
        read: async () => now,
        rival: () => '',
        save(record) {
          now = { ...record, remark: record.remark.trim(), labels: record.labels.toReversed() }
          return reply
        },
      })
    await expect(submit({ remark: '安静 ', labels: ['早', '新'] }, Promise.reject(lost))).rejects.toBe(lost)
    expect(now).toMatchObject({ remark: '安静', labels: ['新', '早'] })
    await submit({ remark: '靠窗', labels: ['茶', '早'] }, Promise.resolve())
    expect(now).toEqual({ ...shown, labels: expect.arrayContaining(['茶', '早']) })
  })

  it.each([true, false])('asks where both have changed the same (answer: %s)', async (confirmed) => {
    const { save, saved } = change({ remark: '' }, { ...shown, remark: '花生过敏' })
    await settled()
    const { props, close } = topLayer()!
    expect(props).toMatchObject({ content: expect.stringContaining('花生过敏') })
    close(confirmed)
    if (confirmed) expect(await saved).toMatchObject({ remark: '' })
    else await expect(saved).rejects.toBeInstanceOf(Outdated)
    expect(save).toHaveBeenCalledTimes(confirmed ? 1 : 0)
  })

  it('asks nobody who has left the page', async () => {
    let answer = (_now: Row) => {}
    const read = () => new Promise<Row>((resolve) => (answer = resolve))
    const saved = amend({ shown, change: { remark: '' }, read, rival: () => '', save: async () => 'saved' })
    await cover()
    answer({ ...shown, remark: '花生过敏' })
    await expect(saved).rejects.toBeInstanceOf(Outdated)
  })
})
