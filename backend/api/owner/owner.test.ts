/*
 * Tests the owners' endpoints from end to end: income and targets, what stores and codes let an
 * owner see, and how a company takes in, changes and removes members. `ownersAt` gives each test a
 * seeded backend of its own with the time stopped, so figures can be compared exactly. Requests go
 * through `act` as a chosen person, and results are checked against other endpoints or against the
 * world. Several tests change the world directly between two requests, which works because rights
 * are looked up at every request.
 */
import { OWNER, type Api, type Endpoint } from '@contract'
import dayjs from 'dayjs'
import { describe, expect, it } from 'vitest'
import { signInAs } from '../account'
import { act } from '..'
import { Backend } from '../../backend'
import { total } from '../../core/amounts'
import { dateOf, stoppedAt, Time } from '../../core/time'
import { businessDay } from '../../ledger/period'
import { people } from '../../seed/people'
import { regularsId } from '../../seed/regulars'

const INCOME = 'POST /api/reportForm/homeTotalIncome'
const UPDATE = 'POST /api/homeAppletUser/update'
/** In this store nobody works, so a person with both roles calls the endpoints as an owner. */
const AS_OWNER = 99

/**
 * Builds a backend whose time stands still at the given moment. `as` takes a key of `people` or an
 * object with a phone number; the latter is needed for somebody who becomes a member only during a
 * test.
 */
function ownersAt(moment = '2026-03-05T20:30:00+08:00') {
  const time = new Time()
  time.set(moment)
  const backend = new Backend({ secret: 'x', time: stoppedAt(time.now()) })
  const as =
    (who: keyof typeof people | { phone: string }) =>
    <E extends Endpoint>(name: E, params: object = {}) =>
      act(
        backend,
        typeof who === 'string' ? people[who].phone : who.phone,
        name,
        params as Api[E]['params'],
        AS_OWNER,
      )
  const { world } = backend
  return { backend, world, as, chief: as('owner') }
}

const figures = ['cashMoney', 'turnoverBusinessMoney', 'nonBusinessMoney'] as const

describe('the month of the stores', () => {
  it('is the sum of its days, in the real-time figures and in the daily reports', async () => {
    const { chief, backend } = ownersAt()
    const { storeTotal, total: all } = await chief(INCOME)
    expect(storeTotal.map(({ id }) => id)).toEqual([11, 12, 13])
    // The page is large so that the messages of the whole month come at once; a missing report
    // would otherwise look like an error in the sums.
    const { list: messages } = await chief('POST /api/staffAppletUser/getStaffMsgPage', {
      offset: 1,
      size: 1000,
    })
    // Only messages with an `ext` are reports. Its JSON is unpacked next to the store's id, which
    // the message itself holds.
    const reports = messages.flatMap(({ ext, storeId }) => (ext ? [{ storeId, ...JSON.parse(ext) }] : []))

    let counted = 0
    for (const store of storeTotal) {
      // Takes the date of the store's business day and not the calendar date, as the two differ
      // before the hour at which the store's day begins.
      const today = dayjs(businessDay(backend.time.now(), store.setTime).from)
      // Lists the month's dates up to today: on 5 March `today.date()` is 5, which gives the 1st
      // to the 5th. Setting the date returns a new object, so `today` itself doesn't move.
      const dates = Array.from({ length: today.date() }, (_, i) => dateOf(today.date(i + 1)))
      const detail = (timeStart: string, timeEnd = timeStart) =>
        chief('POST /api/businessStatistics/getDetailCombine', { storeId: store.id, timeStart, timeEnd })
      const days = await Promise.all(dates.map((date) => detail(date)))
      for (const figure of figures) {
        // Rules out a pass in which both sides are merely zero.
        expect(store[figure]).toBeGreaterThan(0)
        expect(store[figure]).toBe(total(days, (day) => day[figure]))
      }
      // Dates are texts with leading zeros, so comparing them as texts follows the calendar. The
      // lower bound drops the reports of earlier months.
      const past = reports.filter(
        ({ storeId, businessDate }) => storeId === store.id && businessDate >= dates[0]!,
      )
      // The current day has no report yet: five dates go with four reports. For the same reason
      // the next line leaves out the last day.
      expect(past).toHaveLength(dates.length - 1)
      expect(total(past, ({ cash }) => cash)).toBe(total(days.slice(0, -1), ({ cashMoney }) => cashMoney))

      const { card, recharge } = await chief('POST /api/reportForm/getBusinessStatement', {
        storeId: store.id,
        startTime: dates[0],
        endTime: dates.at(-1),
      })
      const bills = total([Number(store.turnoverBusinessMoney), card.money, recharge.money], (money) => money)
      // Income type 1 counts the cash flow towards the target. Otherwise it is the turnover plus
      // what was paid by card, both from the balance and from recharged money, which is why the
      // statement is fetched above.
      const own = store.incomeType === 1 ? Number(store.cashMoney) : bills
      // Without a target there is nothing to divide by, so the share is null and not 0.
      if (store.targetMoney) expect(store.percentage).toBeCloseTo((own / Number(store.targetMoney)) * 100, 2)
      else expect(store.percentage).toBeNull()
      counted += own
    }
    // The total money includes stores without a target; only the sum of targets and its share
    // leave them out.
    expect(all.money).toBeCloseTo(counted, 2)
  })

  it('begins in each store with its own business day', async () => {
    // One minute before eight, the lakeside store is still in its last business day of February,
    // while the riverside store has already begun March. The same request must therefore cover all
    // of February for one and a single day for the other.
    const early = ownersAt('2026-03-01T07:59:00+08:00')
    const [riverside, lakeside] = (await early.chief(INCOME)).storeTotal
    const detail = (storeId: number, timeStart: string, timeEnd: string) =>
      early.chief('POST /api/businessStatistics/getDetailCombine', { storeId, timeStart, timeEnd })
    expect(lakeside).toMatchObject({ cashMoney: (await detail(12, '2026-02-01', '2026-02-28')).cashMoney })
    expect(riverside).toMatchObject({ cashMoney: (await detail(11, '2026-03-01', '2026-03-01')).cashMoney })

    // A minute later the lakeside store's March begins. Nothing has been earned yet, and since the
    // store has a target its share is 0 and not null.
    const [alone, ...others] = (await ownersAt('2026-03-01T08:00:00+08:00').as('singleStore')(INCOME))
      .storeTotal
    expect(alone).toMatchObject({ id: 12, cashMoney: 0, percentage: 0 })
    expect(others).toEqual([])
  })

  it('has a day whose date comes without leading zeros', async () => {
    const { chief } = ownersAt()
    // The same day as 2026-03-04 below. The date has to be read as a date, since as a text it
    // would match no business day.
    const time = '2026-3-4'
    const day = await chief('POST /api/reportForm/homeTotalIncomeForToday', { time })
    for (const { id, ...store } of day.storeInfoVOS) {
      const asked = { storeId: id, timeStart: '2026-03-04', timeEnd: '2026-03-04' }
      const detail = await chief('POST /api/businessStatistics/getDetailCombine', asked)
      expect(store.cashMoney).toBeGreaterThan(0)
      for (const figure of figures) expect(store[figure]).toBe(detail[figure])
    }
  })

  it('takes targets for all stores that are sent, or for none', async () => {
    const { chief, as } = ownersAt()
    // Turns a record of store ids and targets into the list that the endpoint takes. Ids become
    // texts, and they come in ascending order however the record is written. Fields in `more`
    // replace the company or the income type.
    const set = (targets: Record<number, string>, more = {}, who = chief) =>
      who('POST /api/homeAppletStoreManage/setTargetMoneyBatch', {
        companyId: '1',
        incomeType: '1',
        storeList: Object.entries(targets).map(([storeId, targetMoney]) => ({ storeId, targetMoney })),
        ...more,
      })
    const targets = async () =>
      (await chief(INCOME)).storeTotal.map(({ targetMoney, incomeType }) => [targetMoney, incomeType])
    // Remembered so that the refused requests can be shown to have changed nothing.
    const before = await targets()
    // Store 11 gets a valid target each time and only store 12 a wrong one. If targets were
    // written one by one while being checked, store 11 would differ from `before` afterwards.
    for (const wrong of ['-5', 'abc', '1e3', '99999999999', 'Infinity'])
      await expect(set({ 11: '500000', 12: wrong })).rejects.toThrow('湖畔店的目标金额有误')
    await expect(set({ 11: '1', 21: '1' })).rejects.toThrow('没有该门店的权限')
    await expect(set({ 12: '1', 11: '1' }, {}, as('singleStore'))).rejects.toThrow('没有该门店的权限')
    await expect(set({ 11: '1' }, { companyId: 2 })).rejects.toThrow('不属于该企业')
    await expect(set({ 11: '1' }, { incomeType: '' })).rejects.toThrow('统计类型')
    await expect(set({})).rejects.toThrow('请选择门店')
    expect(await targets()).toEqual(before)
    // An empty text and '0' both store 0, which means no target. The income type that is sent
    // applies to all the listed stores.
    await set({ 11: '500000.5', 12: '', 13: '0' })
    expect(await targets()).toEqual([
      [500000.5, 1],
      [0, 1],
      [0, 1],
    ])
  })
})

describe('what an owner may see', () => {
  it('goes by their stores and codes, looked up anew at every request', async () => {
    const { as, chief, world } = ownersAt()
    const single = as('singleStore')
    const rooms = (storeId: number) => single('POST /api/staffApplet/room/getHomeInfo', { storeId })
    expect((await rooms(12)).length).toBeGreaterThan(0)
    await expect(rooms(11)).rejects.toThrow('没有该门店的权限')
    // A regular customer of store 12, the only store this owner has, so that the refusals below
    // can come from the codes alone.
    const member = { id: regularsId(12, 0) }
    const staffId = world.staff.find(({ storeId }) => storeId === 12)!.id
    const pay = { staffId, startTime: '2026-03-01', endTime: '2026-03-05', type: 0 }
    await single('POST /api/staffCommission/getCommissionDetailSum', pay)

    // This is the object in the world and not a copy. Changing its codes takes effect at the next
    // request, without signing in again.
    const [membership] = world.owners.find(({ phone }) => phone === people.singleStore.phone)!.memberships
    // Each entry pairs a request with the codes that open it, any one of which is enough.
    const asks: [number[], () => Promise<unknown>][] = [
      [[20], () => single('POST /api/homeAppleMemberUser/getUserByParam', { param: '137', storeId: 12 })],
      [[17, 20], () => single('POST /api/homeAppleMemberUser/get', member)],
      [[20], () => single('POST /api/staffApplet/member/get', member)],
      [[7, 8, 9, 10, 11], () => single('POST /api/staffCommission/getCommissionDetailSum', pay)],
      [[21], () => single('POST /api/homeAppletUser/sendRemind', { ids: '', storeId: 12 })],
    ]
    const every = Array.from({ length: 25 }, (_, code) => code)
    for (const [codes, ask] of asks) {
      // Grants all codes except the listed ones, which must be refused. After that each listed
      // code is granted alone, and the request must go through.
      membership!.codes = every.filter((code) => !codes.includes(code))
      await expect(ask()).rejects.toThrow('没有权限')
      for (const code of codes) {
        membership!.codes = [code]
        await ask()
      }
    }
    const test = (storeId?: string) => chief('POST /api/homeAppletUser/sendRemind', { ids: '', storeId })
    // An endpoint that must be given a store doesn't fall back on the default one, and it takes
    // exactly one.
    await expect(test()).rejects.toThrow('请选择门店')
    await expect(test('11,12')).rejects.toThrow('请选择一家门店')
  })

  it('differs between two companies, and their members are found in either', async () => {
    const { as, world } = ownersAt()
    const partner = as('both')
    // The codes come as one text separated by commas. An empty store id asks without choosing a
    // store.
    const codesIn = async (storeId: number | '') =>
      (await partner('POST /api/homeAppletUser/get', { storeId })).reportFormType.split(',')
    // Code 15 belongs to this owner's membership in the other company only, so it may appear for
    // store 21 but neither for store 11 nor without a store.
    expect([await codesIn(''), await codesIn(11)].map((codes) => codes.includes('15'))).toEqual([
      false,
      false,
    ])
    expect(await codesIn(21)).toContain('15')
    expect(await partner('GET /api/cicCompany/getByConfig', { companyId: 2 })).toMatchObject({ roomFlow: 1 })

    // Sends the phone number of another owner on purpose. That owner's default store must stay 11,
    // while the caller's own becomes 21 and brings its company's name with it.
    await partner('POST /api/homeAppletUser/updateDefaultStore', {
      phone: people.owner.phone,
      defaultStore: '21',
    })
    expect(world.owners[0]!.defaultStore).toBe(11)
    expect(await partner('POST /api/homeAppletUser/get')).toMatchObject({
      defaultStore: 21,
      companyName: '赵记汤泉',
    })
    // The customer belongs to store 11 while the default store is now 21, so the search has to
    // cover the stores of both companies.
    const member = { id: regularsId(11, 0) }
    expect(await partner('POST /api/homeAppleMemberUser/get', member)).toMatchObject({ user: member })
  })

  it('names who waits in any of their stores, as the boards don’t say which they show', async () => {
    const { chief, as, world } = ownersAt()
    // A wait names its room only, so the store is looked up through the room.
    const waits = async (who = chief) =>
      (await who('POST /api/staffApplet/customerWait/pageWait', { roomCode: null, pageSelf: '0' })).map(
        ({ roomId }) => world.rooms.find(({ id }) => id === roomId)!.storeId,
      )
    // Sets are compared, because several guests may wait in one store and the order doesn't
    // matter. Waits that are done don't count.
    expect(new Set(await waits())).toEqual(
      new Set(world.waiting.filter((one) => !one.doneAt).map((one) => one.storeId)),
    )
    expect((await waits(as('singleStore'))).filter((storeId) => storeId !== 12)).toEqual([])
  })
})

describe('a company', () => {
  // The blanks around the name must be trimmed, while the special characters within it must arrive
  // unchanged.
  const application = { name: ' 茶&水 #1% ', phone: '13900000199', companyCode: 'YXZD01' }
  const approval = { isExamine: 1, storeIds: '12', reportFormType: '2,7' }

  it('takes in whom its administrator approves, once, and for just what was ticked', async () => {
    const { backend, as, chief } = ownersAt()
    // Applies from a number other than the one in the application, as the person is known only by
    // the number that they enter.
    const apply = (more = {}) =>
      act(backend, people.none.phone, 'POST /api/homeAppletUserLogin/wxCreate', {
        ...application,
        ...more,
      } as never)
    // Each case spoils a single field of a valid application, so the reason given must belong to
    // that field.
    for (const [wrong, reason] of [
      [{ companyCode: 'x' }, '企业不存在'],
      [{ name: ' ' }, '请输入姓名'],
      [{ phone: '12900000199' }, '11位手机号'],
      [{ phone: people.both.phone }, '已是企业成员'],
    ] as const)
      await expect(apply(wrong)).rejects.toThrow(reason)
    const waiting = await chief('GET /api/homeAppletUser/getAuditCount')
    await apply()
    await expect(apply()).rejects.toThrow('已提交申请')
    expect(await chief('GET /api/homeAppletUser/getAuditCount')).toBe(waiting + 1)
    // Applying gives no access: until approval the number is unknown at sign-in.
    expect(() => signInAs(backend, application.phone)).toThrow('手机号不存在')

    const [company] = await chief('GET /api/homeAppletUser/getDetailList')
    // The count covers the three members alone; applicants are listed separately. The
    // administrator comes first.
    expect([company!.auditedList![0]!.name, company!.count]).toEqual([people.owner.name, 3])
    expect(company!.auditList).toHaveLength(waiting + 1)
    // New applicants are added at the end, so the last one is the one who has just applied.
    const { id, name } = company!.auditList!.at(-1)!
    expect(name).toBe('茶&水 #1%')
    const decide = (more: object, who = chief) => who(UPDATE, { id, ...approval, ...more })
    // These refusals must leave the applicant waiting, or the valid decision that follows would
    // not find them.
    await expect(decide({ storeIds: '' })).rejects.toThrow('至少选择一个门店')
    await expect(decide({ storeIds: '12,21' })).rejects.toThrow('不属于该企业')
    await expect(decide({ reportFormType: '2,6' })).rejects.toThrow('不能授予')
    // This person administers another company. To them the applicant doesn't exist, which differs
    // from the refusal for somebody who administers none.
    await expect(decide({}, as('both'))).rejects.toThrow('不存在')
    // A name and phone number sent with the decision are ignored: the sign-in below works with the
    // number from the application and shows the name given there.
    await decide({ name: '别人', phone: people.none.phone })
    // A member can't be turned down afterwards; they have to be deleted instead.
    await expect(decide({ isExamine: 2 })).rejects.toThrow('已通过审核')

    const { adminType, homeAppletUser } = signInAs(backend, application.phone)
    expect([adminType, homeAppletUser]).toMatchObject([
      OWNER,
      { name: '茶&水 #1%', reportFormType: '2,7', defaultStore: 12 },
    ])
    const member = as(application)
    expect(await member(INCOME)).toMatchObject({ showAdmin: false, storeTotal: [{ id: 12 }] })
    // A plain member gets 0 and no refusal, so the same start page works for them.
    expect(await member('GET /api/homeAppletUser/getAuditCount')).toBe(0)
    await chief('GET /api/homeAppletUser/delete', { id })
    expect(() => signInAs(backend, application.phone)).toThrow('手机号不存在')
    await expect(decide({})).rejects.toThrow('不存在')
  })

  it('is administered by its administrator alone, who stays', async () => {
    const { as, chief, world } = ownersAt()
    const [boss, single] = world.owners.map(({ memberships }) => memberships[0]!)
    // The reason depends on the caller: one administers no company at all, the other administers a
    // different one and can't find this member.
    for (const [who, reason] of [
      ['singleStore', '没有权限'],
      ['both', '不存在'],
    ] as const) {
      await expect(as(who)(UPDATE, { id: single!.id, ...approval })).rejects.toThrow(reason)
      await expect(as(who)('GET /api/homeAppletUser/getInfo', { id: single!.id })).rejects.toThrow(reason)
      await expect(as(who)('GET /api/homeAppletUser/delete', { id: single!.id })).rejects.toThrow(reason)
      await expect(as(who)('GET /api/homeAppletUser/getStoresList', { companyId: 1 })).rejects.toThrow(
        '没有权限',
      )
    }
    await expect(as('singleStore')('GET /api/homeAppletUser/getDetailList')).rejects.toThrow('没有权限')
    // Not even administrators themselves can change or delete their own membership, so the company
    // can't lose its administrator this way.
    await expect(chief(UPDATE, { id: boss!.id, ...approval })).rejects.toThrow('管理员')
    await expect(chief('GET /api/homeAppletUser/delete', { id: boss!.id })).rejects.toThrow('管理员')
  })

  it('takes a store from a member at once: also their live link and their default store', async () => {
    const { backend, as, chief, world } = ownersAt()
    const partner = as('both')
    const { id, memberships } = world.owners.find(({ phone }) => phone === people.both.phone)!
    // A login has to exist before `mayListen` can be true, so that the later false is due to the
    // store being taken away.
    backend.logins.start(OWNER, id)
    const info = await chief('GET /api/homeAppletUser/getInfo', { id: memberships[0]!.id })
    expect(backend.mayListen(11, id)).toBe(true)
    // Sends back what `getInfo` returned with only the stores changed. The verdict in it is
    // already that of a member, and the codes must survive the update.
    await chief(UPDATE, { ...info, storeIds: '12,13' })
    expect(backend.mayListen(11, id)).toBe(false)
    // Store 11 is gone, so the default store has to be one of those left, here 12.
    expect(await partner('POST /api/homeAppletUser/get')).toMatchObject({
      defaultStore: 12,
      reportFormType: info.reportFormType,
    })
    // Deletes the membership in one company only. The account goes on with store 21 of the other
    // and can still sign in.
    await chief('GET /api/homeAppletUser/delete', { id: memberships[0]!.id })
    expect((await partner(INCOME)).storeTotal.map((store) => store.id)).toEqual([21])
    expect(signInAs(backend, people.both.phone)).toMatchObject({ adminType: 3, idSwitch: true })
  })

  it('can have closed all of an owner’s stores: the account still answers', async () => {
    const { as, world } = ownersAt()
    // Closes the owner's only store directly in the world, while the membership still names it.
    world.storeOf(12).isOpen = false
    const single = as('singleStore')
    expect(await single(INCOME)).toMatchObject({ storeTotal: [], total: { money: 0 } })
    expect(await single('POST /api/homeAppletUser/get')).toMatchObject({ reportFormType: '' })
    expect(await single('POST /api/staffAppletUser/getStaffMsgPage', { offset: 1, size: 10 })).toMatchObject({
      count: 0,
    })
    expect(await single('GET /api/staffAppletUser/setMsgSwitch', { msgSwitch: 1 })).toBeFalsy()
    // Requests about the account answer with empty results, but one that needs a store has none to
    // fall back on and is refused.
    await expect(single('POST /api/staffApplet/room/getHomeInfo')).rejects.toThrow('没有门店')
  })
})
