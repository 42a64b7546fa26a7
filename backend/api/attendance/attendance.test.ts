/*
 * Drives the attendance requests against a seeded store whose clock the tests move by hand, and
 * checks the records, the staff's status and their place in the queue. Each test sets up a floor,
 * sends punches as one person or as a batch, moves the time and reads the outcome through other
 * requests. Two checks at the end go further: one compares the seeded services with the stays of
 * the technicians, the other saves the punch settings. The order of steps within a test matters,
 * because each punch is judged by the state and the time that the steps before it have left.
 */
import { punchJobCodes, type PunchType } from '@contract'
import { describe, expect, it } from 'vitest'
import { DAY } from '../../core/time'
import { tellWhatTimeChanged } from '../changes'
import { floorOf } from '../../testing/floor'
import { booksOf } from '../../ledger/books'
import { people } from '../../seed/people'
import { staysOf } from '../../seed/attendance'
import { isTechnician } from '../../world/derive'

const CREATE = 'POST /api/staffAttendanceRecord/createRecord'
const RESULT = 'GET /api/staffAttendanceRecord/getClockInResult'
/**
 * Batches and people's own punches send the same two codes.
 */
const [IN, OUT] = [1, 4] as const

/** The store at 20:30, with the requests of a staff member by job number. */
function attendance() {
  const floor = floorOf()
  const { as, does, staff, time, backend, queue } = floor
  // Sends everything with this person's own login, so rights and refusals are theirs.
  function person(cardNo: string) {
    const asks = as(staff(cardNo).phone)
    return {
      asks,
      // Without recordIds, the request counts as a punch for oneself.
      punch: (type: PunchType) => asks(CREATE, { type }),
      state: () => asks('POST /api/attendanceDetail/getShiftsAndRecordById'),
      day: (date: string) => asks('POST /api/attendanceDetail/getMyAttendanceDetail', { time: date }),
      tile: async () => (await queue()).find(({ code }) => code === cardNo)!,
    }
  }
  /** Moves the clock to this moment. */
  function until(moment: string) {
    // Has to be read before the clock is set, since the call below needs the moment from which
    // time has passed.
    const since = time.now()
    time.set(`2026-${moment}:00+08:00`)
    tellWhatTimeChanged(backend, since)
  }
  async function batch(type: PunchType, ...numbers: string[]) {
    // The recordIds make this a batch, even for a single number.
    const key = (await does(CREATE, { type, recordIds: numbers.map((one) => staff(one).id) }))!
    // A job has reported everything after 2000 ms, so 3000 ms later no outcome is still pending.
    time.advance(3000)
    // A punch that went well has no description, which leaves a blank at the end, as in '20 0 '.
    return (await does(RESULT, { key })).list.map(({ staffNo, state, desc }) => `${staffNo} ${state} ${desc}`)
  }
  return { ...floor, person, until, batch }
}

describe('one’s own punches', () => {
  it('stay with the evening’s shift through the night, and the morning begins anew', async () => {
    const { person, until } = attendance()
    const { asks, punch, state, day } = person('901')
    expect(await state()).toMatchObject({ recordPO: null, shiftsPO: { name: '晚班', isNextDay: true } })
    expect(await asks('POST /api/staffAttendanceRecord/getRecord')).toBeNull()
    // Nobody can punch out before a first punch in.
    await expect(punch(OUT)).rejects.toThrow('不在上班中')
    await punch(IN)
    until('03-05T20:40')
    await punch(IN)
    until('03-06T01:30')
    await punch(OUT)
    // Five hours run from the first start at 20:30 to 01:30. The punch at 20:40 is noted as
    // another start, but doesn't begin the count anew.
    const recordPO = { time: '2026-03-05', startTime: '20:30,20:40', endTime: '01:30', workingHours: 5 }
    expect(await state()).toMatchObject({ recordPO, shiftsPO: { name: '晚班' }, staffPO: { workStatus: 2 } })
    // The punch at 01:30 belongs to the shift of the 5th, so the calendar day on which it happened
    // has no record.
    expect((await day('2026-03-06')).attendanceRecordPOS).toEqual([])
    until('03-06T06:00')
    expect(await state()).toMatchObject({ recordPO: null, shiftsPO: { name: '中班' } })
  })

  it.each([
    ['all together when it ends', false, '0'],
    ['each with their punch', true, '1'],
  ])('lead through the break, after which technicians queue %s', async (_, queuesOnPunch, atOnce) => {
    const { person, until, world, queue } = attendance()
    // Gives the first shift with a break a known one from 21:00 to 22:00, and sets whether the
    // punch that ends it leads back into the queue.
    world.shifts.find(({ rest }) => rest)!.rest = { from: '21:00', to: '22:00', queuesOnPunch }
    const { punch, state, tile } = person('15')
    await punch(IN)
    expect(await tile()).toMatchObject({ workStatus: '1', isCompane: '1' })
    until('03-05T21:00')
    // The same punch type as before now begins the break, and the next one at 21:40 ends it.
    await punch(IN)
    expect(await tile()).toMatchObject({ workStatus: '5', isCompane: '0' })
    until('03-05T21:40')
    await punch(IN)
    // Back at work in both cases, but in the queue before 22:00 only if the punch is what counts.
    expect(await tile()).toMatchObject({ workStatus: '1', isCompane: atOnce })
    until('03-05T22:00')
    expect((await queue()).at(-1)).toMatchObject({ code: '15', isCompane: '1' })
    // A shift has only one break, so this is one more start time.
    await punch(IN)
    // The break ended 20 minutes early, so no note about being late follows the 21:40.
    expect(await state()).toMatchObject({
      recordPO: { restStartTime: '21:00', restEndTime: '21:40' },
      staffPO: { workStatus: 1, isCompane: 1 },
    })
  })

  it('let who is early for a shift wait for it, and the boards hear of both', async () => {
    const { person, until, frames, queue } = attendance()
    // Empties the frames as it reads them, so that each call hears only what came since the last
    // one.
    const heard = () =>
      frames.splice(0).flatMap(({ data }) => data.groupList?.map((move) => move.companeStaff) ?? [])
    // Tomorrow the early shift changes to the late one.
    until('03-06T13:30')
    // Drops what the move to the next day has sent.
    heard()
    await person('20').punch(IN)
    expect(heard()).toMatchObject([{ cardNo: '20', shifts: '晚班', workStatus: '1', isCompane: '0' }])
    // One minute before the shift nothing may be sent yet; the place in the queue comes at 14:00
    // sharp.
    until('03-06T13:59')
    expect(heard()).toEqual([])
    until('03-06T14:00')
    expect(heard()).toMatchObject([{ cardNo: '20', isCompane: '1' }])
    expect((await queue()).at(-1)!.code).toBe('20')
  })

  it('don’t put somebody in the queue who has left before their shift began', async () => {
    const { person, until } = attendance()
    const { punch, tile } = person('20')
    // Both punches come before the shift's start at 14:00, which must then find nobody waiting.
    until('03-06T13:30')
    await punch(IN)
    await punch(OUT)
    until('03-06T14:00')
    expect(await tile()).toMatchObject({ workStatus: '2', isCompane: '0' })
  })

  it('are refused on a clock, on leave, without the right, and where the store has them turned off', async () => {
    const { person, store } = attendance()
    await expect(person('08').punch(OUT)).rejects.toThrow('请先下钟')
    await expect(person('21').punch(IN)).rejects.toThrow('请假中')
    await expect(person('902').punch(OUT)).rejects.toThrow('没有权限')
    // Turned off last, because the endpoint checks this setting before it punches, and the earlier
    // refusals would be hidden by it.
    store.settings.isPunchByPhone = 0
    await expect(person('901').punch(IN)).rejects.toThrow('未开启手机打卡')
  })

  it('sum up the day’s clocks and what they earn', async () => {
    const { person, world, store, staff } = attendance()
    const { asks, tile } = person('08')
    const { lun, dian, jia, yue } = await tile()
    // Works out the commission separately from the code under test: 35% of the price, plus 10 for
    // overtime, so a line of 200 with overtime earns 80. Only lines since 06:00 belong to the day.
    const turnover = booksOf(world, store)
      .lines.filter(({ staffId }) => staffId === staff('08').id)
      .filter(({ createdAt }) => createdAt >= Date.parse('2026-03-05T06:00+08:00'))
      .reduce((sum, { price, overtime }) => sum + price * 0.35 + (overtime ? 10 : 0), 0)
    // Without any services, the comparison below would hold for two zeros and prove nothing.
    expect(turnover).toBeGreaterThan(0)
    expect((await asks('POST /api/staffAttendanceRecord/getRecord'))!.dailyPO).toMatchObject({
      lunClock: lun,
      dianClock: dian,
      jiaClock: jia,
      yueClock: yue,
      clockCommission: turnover.toFixed(2),
    })
  })
})

describe('a punch that never came', () => {
  it('leaves the way home to whoever worked through the break', async () => {
    const { person, until, world } = attendance()
    world.shifts.find(({ rest }) => rest)!.rest = { from: '21:00', to: '22:00', queuesOnPunch: false }
    const { punch, state } = person('15')
    await punch(IN)
    until('03-05T21:30')
    expect((await state()).shiftsPO).toMatchObject({ isRest: true })
    // The break was over at 22:00 and never taken, so it is no longer offered.
    until('03-05T23:05')
    expect((await state()).shiftsPO).toMatchObject({ isRest: false })
    // Another punch in this late must not begin the missed break: the status stays at work.
    await punch(IN)
    expect((await state()).staffPO).toMatchObject({ workStatus: 1 })
    await punch(OUT)
    expect((await state()).recordPO).toMatchObject({ endTime: '23:05' })
  })

  it('ends a day with its night, and as many hours as the shift had', async () => {
    const { person, until, staff } = attendance()
    const { punch, day, state, tile } = person('15')
    await punch(IN)
    until('03-06T06:30')
    expect(staff('15').workStatus).toBe(2)
    expect(await tile()).toMatchObject({ isCompane: '0' })
    expect((await state()).recordPO).toBeNull()
    // The end stays empty since nobody punched it, yet the hours stop at the shift's end instead
    // of growing with the clock.
    const [record] = (await day('2026-03-05')).attendanceRecordPOS!
    expect(record!.endTime).toBeNull()
    expect(record!.workingHours).toBeLessThan(13)
  })
})

describe('a batch', () => {
  it('punches in who is off duty, and does no harm when it is repeated', async () => {
    const { batch, person, queue } = attendance()
    // One refusal doesn't stop the others, and the outcomes keep the order in which the numbers
    // were sent.
    expect(await batch(IN, '20', '07', '19', '21')).toEqual([
      '20 0 ',
      '07 1 已在上班中',
      '19 1 正在中休',
      '21 1 请假中，不能打卡',
    ])
    expect((await queue()).at(-1)).toMatchObject({ code: '20', workStatus: '1', isCompane: '1' })
    const before = await person('20').day('2026-03-05')
    // This person had already left at 20:25, so the day now holds two stays, of which the second
    // is open.
    expect(before.attendanceRecordPOS!.map(({ endTime }) => endTime)).toEqual(['20:25', null])
    expect(await batch(IN, '20')).toEqual(['20 1 已在上班中'])
    // Comparing the whole day shows that the repeated punch added neither a start nor a break.
    expect(await person('20').day('2026-03-05')).toEqual(before)
  })

  it('punches out, which ends a suspension, and notes who has to wait for the queue', async () => {
    const { batch, queue, person, until } = attendance()
    const { code } = (await queue()).find(({ isStopCard }) => isStopCard)!
    expect(await batch(OUT, code, '08', '20')).toEqual([
      `${code} 0 `,
      '08 1 还在钟上，请先下钟',
      '20 1 不在上班中',
    ])
    expect(await person(code).tile()).toMatchObject({ status: '0', workStatus: '2', isCompane: '0' })
    until('03-06T13:30')
    // Outcome 5 means that the punch was made, with a note that the queue has to wait until 14:00.
    expect(await batch(IN, '20')).toEqual(['20 5 已上班，14:00开始排钟'])
  })

  it('needs its right and the store’s own people, and reports to nobody but who started it', async () => {
    const { does, as, staff, world, time } = attendance()
    const recordIds = [staff('20').id]
    await expect(as(people.technician.phone)(CREATE, { type: IN, recordIds })).rejects.toThrow('没有权限')
    const stranger = world.staff.at(-1)!.id
    // All ids are looked up before anybody is punched in, so one from elsewhere stops the whole
    // batch and the valid person stays off duty.
    await expect(does(CREATE, { type: IN, recordIds: [...recordIds, stranger] })).rejects.toThrow('不存在')
    expect(staff('20').workStatus).toBe(2)

    const key = (await does(CREATE, { type: IN, recordIds }))!
    // No time has passed since the start, so the outcome is still held back.
    expect((await does(RESULT, { key })).list).toEqual([{ staffNo: '20', state: -1, desc: '' }])
    time.advance(3000)
    expect(await does(RESULT, { key })).toMatchObject({ percent: 100, list: [{ state: 0 }] })
    // To anybody else, the job looks as if it had ended.
    await expect(as(people.both.phone)(RESULT, { key })).rejects.toMatchObject({
      errCode: punchJobCodes.ended,
    })
  })
})

it('plans until the end of next month, and names for each day the shift of its detail', async () => {
  const { asks, day } = attendance().person('08')
  const month = (yearMonth: string) => asks('POST /api/attendanceDetail/getByUser', { yearMonth })
  expect(await month('2026-05')).toEqual([])
  // One key for the month itself and one for each of April's 30 days.
  expect(Object.keys((await month('2026-04'))[0]!)).toHaveLength(1 + 30)
  // The date would roll over into March, and is refused because it no longer reads as it was sent.
  await expect(day('2026-02-30')).rejects.toThrow('日期有误')

  const shifts = await asks('POST /api/attendanceDetail/getShiftsListForStore')
  const [march] = await month('2026-03')
  for (let number = 1; number <= 31; number++) {
    const { attendanceDetailBO, attendanceRecordPOS } = await day(
      `2026-03-${String(number).padStart(2, '0')}`,
    )
    // On a day off the detail holds null, which matches no shift, and the plan must then say '休息'.
    const shift = shifts.find(({ id }) => id === attendanceDetailBO!.day)
    expect(march![`nameDay${number}`]).toBe(shift?.name ?? '休息')
    // Today is the 5th, so later days have a plan but no record yet.
    expect(attendanceRecordPOS).toHaveLength(shift && number <= 5 ? 1 : 0)
  }
})

it('has had every technician at work whenever they served', () => {
  const { world, store, time } = floorOf()
  const services = booksOf(world, store).lines.filter(({ startedAt }) => startedAt! > time.now() - 20 * DAY)
  // Makes sure that the loop below has enough services to check.
  expect(services.length).toBeGreaterThan(500)
  for (const staff of world.staff.filter((one) => one.storeId === store.id && isTechnician(one))) {
    const staysOn = staysOf(world, staff)
    // Reaches further back than the 20 days of services, since a service after midnight can belong
    // to the stay of the date before.
    const stays = Array.from({ length: 22 }, (_, ago) => time.text(time.now() - ago * DAY).slice(0, 10))
      .map(staysOn)
      .flat()
    // A service must lie within one stay and outside its break. Infinity stands for an end or a
    // break that hasn't come, so an open stay covers everything after its start, and an open break
    // everything from its start on is excluded.
    const isWithin = (from: number, to: number) =>
      stays.some(
        ({ starts, endedAt = Infinity, restFrom = Infinity, restTo = Infinity }) =>
          starts[0]! <= from && to <= endedAt && (to <= restFrom || from >= restTo),
      )
    const own = services.filter(({ staffId }) => staffId === staff.id)
    expect(own.filter(({ startedAt, endedAt }) => !isWithin(startedAt!, endedAt ?? time.now()))).toEqual([])
  }
})

it('saves the punch settings for the store of the login, where everybody reads them', async () => {
  const { does, as, world } = floorOf()
  const update = 'POST /api/staffAttendanceSettings/updatePunchSettings'
  const loaded = await does('POST /api/staffAttendanceSettings/getPunchSettingsByStore')
  const changed = { ...loaded, isPunch: 0, wifiName: '茶&水 #1', bssId: '00:1a:2b:03:4d:5f' }
  const technician = as(people.technician.phone)
  await expect(does(update, { ...changed, bssId: '' })).rejects.toThrow('请选择打卡Wi-Fi')
  await expect(technician(update, changed)).rejects.toThrow('没有权限')
  // The id of another store is sent along and must have no effect: the login decides, and store 12
  // keeps its setting, as the last check shows.
  await does(update, { ...changed, id: 12 })
  expect(await technician('GET /api/staffApplet/room/getByStore')).toMatchObject({
    ...changed,
    latitude: 121.478223,
    longitude: 31.228458,
  })
  expect(world.storeOf(12).settings.isPunch).toBe(1)
})
