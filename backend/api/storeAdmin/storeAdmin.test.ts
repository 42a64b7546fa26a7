/*
 * Tests what an owner can do to a store, and above all what must stay untouched by it. `ownersOf`
 * builds a floor with a signed-in owner and short forms of the requests. The tests take figures
 * before an action and compare them afterwards, often with a neighbouring store as control. Time
 * moves only through `time.advance`, on which the progress of jobs and the bounds of business days
 * depend.
 */
import { auditStates, errCodes, JOB_FAILED, reportCodes, timeBases, type DataRatioUser } from '@contract'
import { expect, it } from 'vitest'
import { signInAs } from '../account'
import { DAY } from '../../core/time'
import { fileSample } from '../approvals/command'
import { floorOf, MINUTE } from '../../testing/floor'
import { Accounts } from '../../ledger/accounts'
import { booksOf } from '../../ledger/books'
import { commissionsIn } from '../../ledger/commissions'
import { ofCompany, typeOf } from '../../ledger/members'
import { periodOf } from '../../ledger/period'
import { accountsOf, cardPayment } from '../../rules/cards'
import { people } from '../../seed/people'

const TODAY = '2026-03-05'

/** An owner, with the reports that they read about their stores. */
function ownersOf(storeId = 11) {
  const floor = floorOf(storeId)
  const { as, world, time, store } = floor
  const owner = as(people.owner.phone)
  // By default this clears everything up to today, as the empty start sets no lower bound. `more`
  // comes last, so a test can override any field, even the store.
  const clear = (more: object = {}) =>
    owner('POST /api/homeAppletStoreManage/clearStoreData', {
      storeId,
      billData: null,
      startTime: '',
      endTime: TODAY,
      ...more,
    })
  const progress = (jobId: unknown) =>
    owner('GET /api/saas/store/getClearLog/:jobId', { jobId: jobId as string })
  const incomeOf = (id: number, startTime: string, endTime = startTime) =>
    owner('POST /api/businessStatistics/getDetailCombine', { storeId: id, startTime, endTime } as never)
  /** The balance of every card of the company. */
  const holdings = () => {
    // Built anew on every call, so that the balances come from the books as they are now.
    const accounts = new Accounts(world, store, time.now())
    return ofCompany(world, store, 'cards').map((card) => [
      card.no,
      accounts.purseOf(card),
      accounts.pointsOf(card).length,
      accounts.vouchersOf(card).map((voucher) => accounts.leftOf(voucher)),
    ])
  }
  return { ...floor, owner, clear, progress, incomeOf, holdings }
}

it('clears the reports of a store and of nothing else, and costs no member a cent', async () => {
  const { clear, progress, incomeOf, holdings, world, store, time, owner, lines, pay, queue, frames } =
    ownersOf()
  // A bill paid today makes sure that there is income to lose.
  pay('803')
  const dates = ['2026-02-01', TODAY] as const
  const before = { cards: holdings(), neighbour: await incomeOf(12, ...dates), guests: lines('803') }
  // One call is marked as handled and the other left waiting, because clearing should take only
  // the former.
  const [handled, waiting] = world.calls.filter(({ storeId }) => storeId === 11)
  handled!.handledAt = time.now()
  // Kept as text, since the world's objects are changed in place and would otherwise be compared
  // with themselves.
  const rooms = JSON.stringify([world.rooms, world.handTags, world.clocks])
  const expected = world.reservations.filter((one) => one.storeId === 11 && one.comingAt > time.now())
  expect((await incomeOf(11, TODAY)).cashMoney).toBeGreaterThan(0)

  const clocksToday = async () =>
    (await queue()).reduce((sum, { lun, dian }) => sum + Number(lun) + Number(dian), 0)
  const clocks = await clocksToday()

  // Drops the frames sent so far, so that the check for a `groupList` below sees only later ones.
  frames.length = 0
  const job = await clear()
  // A job runs for 5000 ms, and a second of its kind is refused for that long.
  await expect(clear()).rejects.toThrow('正在清除数据')
  expect((await progress(job)).schedule).toBeLessThan(50)
  // Half of the 5000 ms have passed, so at least 50 per cent is done.
  time.advance(2500)
  expect((await progress(job)).schedule).toBeGreaterThanOrEqual(50)
  time.advance(2500)
  expect(await progress(job)).toEqual({ schedule: 100 })

  expect(Object.values(await incomeOf(11, ...dates)).every((figure) => figure === 0)).toBe(true)
  const period = { startTime: '2026-02-01', endTime: TODAY }
  for (const { id } of world.staff.filter((one) => one.storeId === 11)) {
    const asked = { ...period, storeId: 11, staffId: id, timeType: 1 } as never
    const sums = await owner('POST /api/staffCommission/getCommissionDetailSum', asked)
    // `Number` as a filter drops zeros, even those written as text, so anything left would be a
    // commission that survived.
    expect(Object.values(sums).filter(Number)).toEqual([])
  }
  expect(await incomeOf(12, ...dates)).toEqual(before.neighbour)
  expect(holdings()).toEqual(before.cards)
  expect(JSON.stringify([world.rooms, world.handTags, world.clocks])).toBe(rooms)
  expect(lines('803')).toEqual(before.guests)
  expect(world.reservations).toEqual(expect.arrayContaining(expected))
  // The handled call is gone, while the waiting one remains for the staff to answer.
  expect([handled, waiting].map((call) => world.calls.includes(call!))).toEqual([false, true])
  expect(await clocksToday()).toBeLessThan(clocks)
  expect(frames.some(({ data }) => data.groupList)).toBe(true)

  // What is paid from now on counts.
  const due = pay('901')
  // The day's cash equals this one payment, so nothing from before the clearing is left in it.
  expect((await incomeOf(11, TODAY)).cashMoney).toBe(due.payments[0]!.money)
  expect(booksOf(world, store).all('bills')).toHaveLength(1)
})

// Each row changes one field of a valid request. Wrong dates, more than one store, no store and an
// unknown `billData` must all be refused before anything is cleared.
it.each([
  [{ startTime: '2026-03-04', endTime: '2026-03-03' }, '开始时间不能大于结束时间'],
  [{ startTime: ['2026-03-05'] }, '日期有误'],
  [{ startTime: true }, '日期有误'],
  [{ endTime: '' }, '日期有误'],
  [{ endTime: '2026-02-30' }, '日期有误'],
  [{ storeId: '11,12' }, '请选择一家门店'],
  [{ storeId: '' }, '请选择门店'],
  [{ billData: 1 }, '参数有误'],
])('clears nothing when asked for %j', async (asked, reason) => {
  const { clear, incomeOf } = ownersOf()
  const before = await incomeOf(11, '2026-03-01', TODAY)
  await expect(clear(asked)).rejects.toThrow(reason)
  expect(await incomeOf(11, '2026-03-01', TODAY)).toEqual(before)
})

it('clears just the business days that were named', async () => {
  const { clear, incomeOf, world, store } = ownersOf(12)
  // The days just before and just after the cleared ones, where a bound that is off by one would
  // show.
  const around = () => Promise.all(['2026-02-10', '2026-02-13'].map((date) => incomeOf(12, date)))
  const before = await around()
  // Looks for a bill paid after midnight on the 13th, which a clearing by calendar date would
  // miss.
  const { paidAt } = booksOf(world, store)
    .all('bills')
    .find((bill) => bill.paidAt > Date.parse('2026-02-13T00:00+08:00'))!
  // That night still belongs to the 12th: the store's day begins at 8.
  expect(paidAt).toBeLessThan(Date.parse('2026-02-13T08:00+08:00'))
  await clear({ startTime: '2026-02-11', endTime: '2026-02-12' })
  expect(await around()).toEqual(before)
  expect((await incomeOf(12, '2026-02-11', '2026-02-12')).cashMoney).toBe(0)
  // Uses the store's own start of day, so the period covers the same hours as the clearing did.
  const days = periodOf({ startTime: '2026-02-11', endTime: '2026-02-12' }, store.setTime)
  expect(commissionsIn(world, store, days, { basis: timeBases.entry })).toEqual([])
  expect(
    booksOf(world, store)
      .all('bills')
      .some((bill) => bill.paidAt === paidAt),
  ).toBe(false)
})

it('takes the requests about cleared bills away, with their messages, and the members’ histories only when asked to', async () => {
  const { backend, clear, world, time, owner, holdings } = ownersOf()
  // One request concerns a bill and the other a reward. Only the first loses its subject when
  // bills are cleared.
  const bill = fileSample(backend, 'bill')
  const reward = fileSample(backend, 'reward')
  const [userId, cardId] = [11_009_001, '']
  const history = async () => ({
    money: (
      await owner('POST /api/homeAppleMemberCard/getMemberCardFlowPage', {
        userId,
        cardId,
        type: '',
        offset: 1,
        size: 100,
      })
    ).list.length,
    totals: await owner('POST /api/homeAppleMemberCard/flowStatistics', { userId, cardId }),
  })
  const [known, cards] = [await history(), holdings()]
  expect(known.money).toBeGreaterThan(0)

  time.advance(MINUTE)
  await clear()
  const requests = await owner('POST /api/homeAppletStoreManage/getUntreatedDetailList', {
    type: '',
    auditFlag: auditStates.pending,
  } as never)
  const ids = requests.list.map(({ id }) => id)
  // The request about the bill is gone and the one about the reward still waits.
  expect([ids.includes(bill.id), ids.includes(reward.id)]).toEqual([false, true])
  expect(world.messages.some(({ dataId }) => dataId === bill.id)).toBe(false)
  // A plain clearing leaves the members' histories as they were.
  expect(await history()).toEqual(known)

  time.advance(MINUTE)
  // This value asks for the members' histories to be cleared as well.
  await clear({ billData: 8 })
  const { balance, ...rest } = (await history()).totals
  expect(balance).toBe(known.totals.balance)
  // Relies on the order of the fields: three sums fall to 0, while the points, like the balance
  // above, are what the member still holds and stay.
  expect(Object.values(rest)).toEqual([0, 0, 0, known.totals.integral])
  expect((await history()).money).toBe(0)
  expect(holdings()).toEqual(cards)
})

it('changes nothing by a job that fails', async () => {
  const { clear, progress, incomeOf, world, time } = ownersOf()
  const before = await incomeOf(11, TODAY)
  // The flag applies to the next job only: starting that one resets it, so the second clearing
  // below succeeds.
  world.nextJobFails = true
  const job = await clear()
  // A failing job stops at 60 per cent, which it reaches after 3000 ms, so by now its progress is
  // answered with the error.
  time.advance(5000)
  await expect(progress(job)).rejects.toMatchObject({ errCode: JOB_FAILED })
  expect(await incomeOf(11, TODAY)).toEqual(before)
  time.advance(5000)
  await clear()
  expect((await incomeOf(11, TODAY)).cashMoney).toBe(0)
})

it('closes a store for its staff and its owners, while its cards go on paying elsewhere', async () => {
  const { backend, owner, holdings, does, as, world, time, store } = ownersOf()
  const cards = holdings()
  const close = (params: object) =>
    owner('POST /api/homeAppletStoreManage/closeStore', { storeId: 11, type: 0, ...params } as never)
  // Signs in before the closing, to show that an existing login ends, too.
  const { staffAppletUser } = signInAs(backend, people.technician.phone)
  expect(backend.mayListen(11, staffAppletUser!.id)).toBe(true)
  await expect(close({ storeId: '11,12' })).rejects.toThrow('一家')
  await expect(close({ type: 1 })).rejects.toThrow('参数')
  await close({})

  expect(backend.mayListen(11, staffAppletUser!.id)).toBe(false)
  await expect(does('POST /api/staffAppletUser/get')).rejects.toMatchObject({
    errCode: errCodes.loginEnded[0],
  })
  expect(() => signInAs(backend, people.technician.phone)).toThrow('门店已关闭')
  // This person also works elsewhere, so signing in now leads to store 12 instead of being
  // refused.
  expect(signInAs(backend, people.all.phone).storeInfo!.id).toBe(12)
  const stores = await as(people.all.phone)('POST /api/staffAppletCommon/getAppletUserStoreList', {}, 12)
  expect(stores.map(({ id }) => id)).toEqual([12, 13])
  expect(signInAs(backend, people.both.phone)).toMatchObject({ adminType: 4, idSwitch: false })

  // The owner loses access along with the staff, so even closing it again is refused.
  await expect(close({})).rejects.toThrow('没有该门店的权限')
  const messages = await owner(
    'POST /api/staffAppletUser/getStaffMsgPage',
    { offset: 1, size: 100 } as never,
    '',
  )
  expect(messages.list.some(({ storeId }) => storeId === 11)).toBe(false)
  expect(world.storeOf(11).isOpen).toBe(false)
  expect(holdings()).toEqual(cards)
  const elsewhere = { world, time, store: world.storeOf(12) }
  // Picks a card that is valid across the chain and holds more than 10, as seen from store 12, so
  // that the payment below can succeed there.
  const chainCard = booksOf(world, store)
    .kept('cards')
    .find((card) => typeOf(world, card).chain && accountsOf(elsewhere).purseOf(card).balance > 10)!
  expect(cardPayment(elsewhere, chainCard, 10)).toMatchObject({ money: 10, cardId: chainCard.id })
})

it('keeps a data share of the store’s own accounts, and works it into the past one job at a time', async () => {
  const { owner, world, time, staff } = ownersOf()
  // Name and phone are deliberately wrong: only the id is kept, and reading the share gives the
  // real ones.
  const account = (id: number) => ({ userId: id, userName: 'x', userPhone: 'y' }) satisfies DataRatioUser
  const save = (more: object) =>
    owner('POST /api/homeAppletUser/updateDataRatio', {
      storeId: 11,
      ratio: 45,
      dataRatioUserList: [account(staff('901').id)],
      handleHistory: false,
      ...more,
    })
  const read = () => owner('GET /api/homeAppletUser/getDataRatio', { storeId: 11 })
  const follow = (subject: unknown) =>
    owner('GET /api/homeAppletUser/getProgressBar/:subject', { subject: subject as string })
  expect(await read()).toBeNull()
  // Store 11 has had no such job, while store 12 starts with one that is done but not yet marked
  // as read.
  expect([await follow(11), (await follow(12))!.schedule]).toEqual([null, 100])
  // 0 and 101 lie outside the range, 4.5 isn't whole and the last isn't a number; all four get the
  // same message.
  for (const ratio of [0, 101, 4.5, '']) await expect(save({ ratio })).rejects.toThrow('1到100')
  const foreign = world.staff.find(({ storeId }) => storeId === 12)!
  await expect(save({ dataRatioUserList: [account(foreign.id)] })).rejects.toThrow('授权账号不存在')
  expect(await read()).toBeNull()
  expect(await save({})).toBeNull()
  expect(await read()).toEqual({
    ratio: 45,
    dataRatioUserList: [{ userId: staff('901').id, userName: people.all.name, userPhone: people.all.phone }],
  })

  const job = await save({ ratio: 50, handleHistory: true })
  // The first character is no digit, which is how a job's id is told from a store's in the same
  // path.
  expect(String(job)).toMatch(/^\D.*\d$/)
  // Even a save that leaves the past alone has to wait for the running job.
  await expect(save({})).rejects.toThrow('正在处理历史数据')
  time.advance(2000)
  // 2000 of 5000 ms make 40 per cent. The job is found by its own id as well as by its store.
  expect([(await follow(job))!.schedule, (await follow('11'))!.logNo]).toEqual([40, job])
  // Marking a job as read is refused until it has reached 100 per cent.
  await expect(follow('11read')).rejects.toThrow('还在处理')
  time.advance(3000)
  await follow('11read')
  // Once marked as read, the job is no longer reported for its store.
  expect(await follow(11)).toBeNull()

  const roles = await owner('GET /api/homeAppletUser/getStoreRoleAccess', { storeId: 11 })
  const people11 = roles.flatMap(({ userList }) => userList!)
  // Exactly one person stands in for a second role, so the lists together hold one entry more than
  // there are people.
  expect(people11.length).toBe(new Set(people11.map(({ userId }) => userId)).size + 1)
  expect(people11.some(({ loginMobile }) => !loginMobile)).toBe(true)
})

it('lets only an owner with the code for that store administer it', async () => {
  const { owner, as, clear, world, time } = ownersOf()
  // Started while the owner still holds every code, so that there is a job to ask about at the
  // end.
  const job = await clear({ startTime: TODAY })
  time.advance(DAY)
  const [membership] = world.owners.find(({ phone }) => phone === people.owner.phone)!.memberships
  const asks = {
    [reportCodes.closeStore]: () =>
      owner('POST /api/homeAppletStoreManage/closeStore', { storeId: 11, type: 0 }),
    [reportCodes.clearData]: () => clear(),
    [reportCodes.sensitiveLog]: () =>
      owner('POST /api/homeAppleMemberCard/pageRecord', {
        storeId: 11,
        startTime: TODAY,
        endTime: TODAY,
      } as never),
    [reportCodes.dataShare]: () => owner('GET /api/homeAppletUser/getDataRatio', { storeId: 11 }),
  }
  await expect(as(people.all.phone)('GET /api/homeAppletUser/getDataRatio', { storeId: 11 })).rejects.toThrow(
    '没有权限',
  )
  // Takes away one code at a time and puts it back. Since every request is refused, not even the
  // closing takes effect between rounds. The keys of an object are strings, hence the comparison
  // as text.
  for (const [code, ask] of Object.entries(asks)) {
    const held = membership!.codes
    membership!.codes = held.filter((one) => String(one) !== code)
    await expect(ask()).rejects.toThrow('没有权限')
    membership!.codes = held
  }
  membership!.codes = [2]
  // These two paths carry no `storeId`; their handlers find the store through the job or the path
  // and check its code themselves.
  await expect(owner('GET /api/saas/store/getClearLog/:jobId', { jobId: job })).rejects.toThrow('没有权限')
  await expect(owner('GET /api/homeAppletUser/getProgressBar/:subject', { subject: 12 })).rejects.toThrow(
    '没有权限',
  )
})

it('switches all of the named stores to practice, or none', async () => {
  const { owner, world } = ownersOf()
  const toLearning = (storeId: string) =>
    owner('POST /api/homeAppletStoreManage/storeToDemo', { storeId, flag: 1 })
  const modes = () => world.stores.filter(({ id }) => id < 14).map(({ mode }) => mode)
  await expect(toLearning('11,13')).rejects.toThrow('城西店不能切换')
  // Store 11 is valid and named first, yet it must stay unchanged when a later one is refused.
  await expect(toLearning('11,99')).rejects.toThrow('没有该门店')
  expect(modes()).toEqual([0, 0, 0])
  await toLearning('12,11')
  expect(modes()).toEqual([1, 1, 0])
})

it('lists what an owner is to look at, approved corrections included', async () => {
  const { backend, owner, time } = ownersOf()
  const records = async (exceptionType: number | '' = '') =>
    owner('POST /api/homeAppleMemberCard/pageRecord', {
      storeId: 11,
      startTime: '2026-02-20',
      endTime: TODAY,
      exceptionType,
      offset: 1,
      size: 9999,
    } as never)
  // Taken before the sample is filed, as the base that the totals below are compared with.
  const [before, changed] = [await records(), await records(16)]
  expect(before.list.length).toBe(before.total)
  expect(before.list.some(({ userName }) => !userName)).toBe(true)
  const { id } = fileSample(backend, 'bill')
  time.advance(MINUTE)
  await owner('GET /api/homeApplet/room/reverseReduceById', { id, statusType: auditStates.approved } as never)
  // The clock was moved on before the approval, so the correction is newer than the other records
  // and comes first.
  expect((await records()).list[0]).toMatchObject({ exceptionType: 16 })
  expect((await records(16)).total).toBe(changed.total + 1)
  // A correction of a bill without a top-up adds just one record, so the full total grows by 1 as
  // well.
  expect((await records()).total).toBe(before.total + 1)
})
