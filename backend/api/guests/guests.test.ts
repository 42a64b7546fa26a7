/*
 * Exercises bookings, held rooms and waiting guests by sending requests to a floor set at 20:30,
 * whose time the tests advance themselves. Each test calls `desk()` for a floor with shorthands,
 * then checks the replies, the frames sent to the boards, or `world` directly. Requests go out as
 * `does` unless another caller is passed, which is how ownership and rights are tried. The steps
 * of a test share one `world`, so their order matters.
 */
import type { BookedStaff, CustomerIn, Id, RegisterForm } from '@contract'
import { expect, it, vi } from 'vitest'
import { floorOf, MINUTE } from '../../testing/floor'
import { booksOf } from '../../ledger/books'
import { people } from '../../seed/people'

/** At 20:30, technician 05 is held for 王女士, 08 serves somebody and is booked at 22:00, and 13 and 14 are free. */
function desk() {
  const floor = floorOf()
  const { does, staff, room, world, groups, frames } = floor
  const itemId = groups[0]!.itemIds[0]!
  const staffs = (...numbers: string[]) => numbers.map((no) => ({ staffId: staff(no).id }) as BookedStaff)
  // Unless overridden, a booking is for 23:00 and kept 20 minutes, until 23:20. That is long after
  // 20:30, so a refused case fails for the field it changes and not for these defaults.
  const usual = {
    people: '赵先生',
    peopleNum: 2,
    beforeTime: 30,
    keepTime: 20,
    comingTime: '2026-03-05 23:00:00',
  }
  return {
    ...floor,
    staffs,
    technician: floor.as(people.technician.phone),
    // Gives the live record in `world`, not a copy from a reply, so a test can alter a booking by
    // writing to it.
    booking: (guest: string) => world.reservations.find((one) => one.storeId === 11 && one.guest === guest)!,
    // `form` is spread last, so whatever it names replaces the default, even with null.
    book: (form: Partial<RegisterForm>, by = does) =>
      by('POST /api/staffApplet/reservation/create', {
        ...usual,
        itemId,
        saleId: staff('901').id,
        staffs: staffs('13'),
        ...form,
      }),
    receive: (id: Id, form: Partial<CustomerIn>, by = does) =>
      by('POST /api/staffApplet/reservation/customerIn', { id, itemId, roomId: room('805').id, ...form }),
    /** The technicians of the last frame: job number, state, booking ahead. */
    told: () =>
      frames
        .findLast(({ data }) => data.groupList)!
        .data.groupList.filter(({ groupId }) => groupId === groups[0]!.id)
        .map(({ companeStaff: one }) => `${one.cardNo} ${one.status} ${one.isPreReservation}`)
        .sort(),
  }
}

it('books technicians, tells them and the boards, and lists the booking for who took it', async () => {
  const { backend, book, staffs, staff, technician, told, does } = desk()
  const push = vi.spyOn(backend, 'push')
  // 13 is named twice on purpose: the frame, the push and the listed booking must each have 13
  // just once.
  await book({ staffs: staffs('08', '13', '13'), phone: '05718800001', itemId: null }, technician)
  expect(told()).toEqual(['08 1 1', '13 0 1'])
  expect(push.mock.calls).toEqual([
    [staff('13').phone, '预约提醒', '赵先生预约03-05 23:00到店', expect.objectContaining({ type: '600' })],
  ])

  const { list } = await technician('POST /api/staffApplet/reservation/page', { status: 0, pageSelf: 1 })
  expect(list).toMatchObject([
    {
      phone: '05718800001',
      itemName: '',
      saleName: '陈静',
      receptionName: '林小雨',
      staffs: [{ staffCode: '08' }, { staffCode: '13' }],
    },
  ])
  const next = (no: string) =>
    does('POST /api/staffApplet/reservation/getReservationByStaffId', { staffId: staff(no).id })
  // 08 now has two bookings ahead, at 22:00 and at 23:00, and the earlier one is returned. Without
  // any booking the reply is null, not an error.
  expect([(await next('08'))?.people, await next('14')]).toEqual(['李先生', null])
})

it('refuses a booking that nobody could keep', async () => {
  const { book, staffs, groups, as, world } = desk()
  // 08 is booked at 22:00. 21:10 and 22:50 lie 50 minutes away and collide, while 21:00 and 23:00
  // below lie a full hour away and are accepted. 20:10 plus the 20 minutes kept gives 20:30, which
  // is now, so a hold that ends this very minute already counts as over.
  const at = (time: string) => ({ staffs: staffs('08'), comingTime: `2026-03-05 ${time}:00` })
  const cases: [Partial<RegisterForm>, string][] = [
    [{ staffs: [] }, '请选择预约技师'],
    [{ staffs: staffs('901') }, '技师不存在'],
    [{ staffs: staffs('14'), itemId: groups[1]!.itemIds[0] }, '技师14不能做精油SPA'],
    [at('21:10'), '技师08在03-05 22:00已有预约'],
    [at('22:50'), '技师08在03-05 22:00已有预约'],
    [at('20:10'), '保留时间已过'],
  ]
  const before = world.reservations.length
  for (const [form, reason] of cases) await expect(book(form)).rejects.toThrow(reason)
  await expect(book({}, as(people.none.phone))).rejects.toThrow('没有权限')
  await book(at('21:00'))
  await book(at('23:00'))
  // Only the two accepted bookings were added, so a refusal leaves no record behind.
  expect(world.reservations).toHaveLength(before + 2)
})

it('lets only those with a part in a booking decide on it, and only once', async () => {
  const { does, as, technician, booking, time, told, receive, staffs } = desk()
  const cancel = (guest: string, by = does) =>
    by('POST /api/staffApplet/reservation/cancelReservation', { id: booking(guest).id })
  const keep = (guest: string, keepTime: number, by = does) =>
    by('POST /api/staffApplet/reservation/update', { id: booking(guest).id, keepTime })

  await expect(cancel('李先生', as(people.both.phone))).rejects.toThrow('只能操作自己的预约')
  await expect(keep('王女士', 60, technician)).rejects.toThrow('只能操作自己的预约')
  await cancel('许女士', technician)
  await expect(keep('许女士', 60)).rejects.toThrow('该预约已取消')
  await cancel('张先生', as(people.both.phone))
  // Both technicians of the cancelled booking are told, but 16 has another one ahead. The flag
  // therefore has to be worked out again rather than simply cleared.
  expect(told()).toEqual(['15 0 0', '16 0 1'])

  // It is 21:05 now. Keeping the guest for 10 minutes would end the hold in the past and is
  // refused, while 40 minutes still reach beyond now. At 21:25 that hold is running and may be set
  // again; at 21:35 it is over, and not even 90 minutes revive it.
  time.advance(35 * MINUTE)
  await expect(keep('王女士', 10)).rejects.toThrow('保留时间已过')
  await keep('王女士', 40)
  time.advance(20 * MINUTE)
  await keep('王女士', 40)
  time.advance(10 * MINUTE)
  await expect(keep('王女士', 90)).rejects.toThrow('该预约已过保留时间')

  await receive(booking('李先生').id, { staffs: staffs('13') }, technician)
  await expect(cancel('李先生')).rejects.toThrow('该预约已入客')
})

it('receives guests with all their technicians or not at all', async () => {
  const { world, booking, receive, staffs, room, groups, told } = desk()
  // 13 is free and comes first wherever two technicians are named. If technicians were assigned
  // one after the other before all were checked, 13 would stay changed and the comparison of
  // `world` below would fail.
  const cases: [Partial<CustomerIn>, string][] = [
    [{ staffs: staffs('13', '08') }, '技师08正在上钟'],
    [{ staffs: staffs('13', '05') }, '技师05已被其他客人预约'],
    [{ staffs: staffs('13', '18') }, '技师18已停牌'],
    [{ staffs: staffs('13', '20') }, '技师20不在班'],
    [{ staffs: staffs('13', '14'), itemId: groups[1]!.itemIds[0] }, '技师14不能做精油SPA'],
    [{ staffs: staffs('13'), roomId: room('804').id }, '房间804不是空闲房'],
    [{ staffs: [] }, '请至少选择一个技师'],
  ]
  const before = JSON.stringify(world)
  for (const [form, reason] of cases)
    await expect(receive(booking('李先生').id, form)).rejects.toThrow(reason)
  expect(JSON.stringify(world)).toBe(before)
  // 05, refused above to another guest, is accepted here because the hold belongs to this very
  // booking.
  await receive(booking('王女士').id, { staffs: staffs('13', '05') })
  expect(told()).toEqual(['05 4 0', '13 4 0'])
})

it('receives early guests on the terms of their booking, and lets go of who was booked', async () => {
  const { world, store, booking, receive, staffs, staff, room, technician, told, does } = desk()
  const { id } = Object.assign(booking('许女士'), { people: 3, saleId: staff('912').id })
  // Otherwise this booking would still lie ahead of 08, and the frame could not show 08 with none.
  await does('POST /api/staffApplet/reservation/cancelReservation', { id: booking('李先生').id })
  const held = room('808')
  // Read before the guests arrive, since the room's own booking may not outlast their arrival.
  // Whoever made that booking is the one who must get the task checked at the end.
  const receiver = held.booking!.saleId
  // These values contradict the booking and must lose to it: the room gets 3 guests instead of 9,
  // and the clocks name 912 for the sale instead of 08.
  const forged = { peopleNum: 9, saleId: staff('08').id, receptionId: staff('08').id }
  await receive(id, { staffs: staffs('13', '14'), roomId: held.id, ...forged }, technician)

  expect(told()).toEqual(['08 1 0', '13 4 0', '14 4 0'])
  expect(held).toMatchObject({ status: 1, guests: 3 })
  const terms = { clockType: 3, saleId: staff('912').id, receptionId: staff('901').id }
  // Matching an array also fixes its length, so there must be exactly two clocks, one for each
  // technician received.
  expect(world.clocks.filter(({ roomId }) => roomId === held.id)).toMatchObject([terms, terms])
  expect(booksOf(world, store).all('tasks').at(-1)).toMatchObject({
    kind: 'booking',
    staffId: receiver,
    roomId: held.id,
  })
})

it('takes a booked clock for a held technician as the arrival of their guests', async () => {
  const { send, booking, staff, told } = desk()
  // With a second technician on the booking, sending 05 alone has to settle all of it: 05 starts,
  // and 13, who wasn't sent, is released as well.
  booking('王女士').staffIds.push(staff('13').id)
  await send('805', { cardNo: '05', clockType: '3' })
  expect(told()).toEqual(['05 4 0', '13 0 0'])
})

it('offers a room as free once its hold is over', async () => {
  const { does, time } = desk()
  const codes = async (roomStatusArray?: number[]) =>
    (await does('POST /api/staffAppletCommon/getRoomList', { roomStatusArray })).map((one) => one.roomCode)
  expect(await codes()).toHaveLength(24)
  expect(await codes([5])).toEqual(['808', '912'])
  // Nothing but time passes here. The hold on 912 ends without a request, so the state in the list
  // has to follow from the time of asking.
  time.advance(30 * MINUTE)
  expect(await codes([5])).toEqual(['808'])
  expect(await codes([0])).toContain('912')
})

it('cancels the wait of one’s own guests, once', async () => {
  const { does, frames } = desk()
  // The ids are fetched once, so the second cancellation below names a wait that has already
  // ended.
  const waits = await does('POST /api/staffApplet/customerWait/pageWait')
  const cancel = (saleCode: string) =>
    does('POST /api/staffApplet/customerWait/cancel', {
      id: waits.find((one) => one.saleCode === saleCode)!.id,
    })
  await expect(cancel('902')).rejects.toThrow('只能取消自己客人的等待')
  await cancel('901')
  expect(frames.at(-1)!.data).toMatchObject({ code: '804', waitInfo: '' })
  await expect(cancel('901')).rejects.toThrow('该客人已不在等待')
})

it('brings booked guests to the technician who had suspended herself, and ends that', async () => {
  const { book, receive, staffs, staff, does, world, time } = desk()
  await book({ comingTime: '2026-03-05 20:50:00' })
  const turn = world.turns.find(({ staffId }) => staffId === staff('13').id)!
  // Suspended only after the booking was made. Receiving a suspended technician is refused
  // elsewhere, as with 18, so it is the booking that lets 13 through.
  turn.suspendedAt = time.now()
  time.advance(20 * MINUTE)
  const { id } = world.reservations.at(-1)!
  await receive(id, { staffs: staffs('13') })
  expect(
    await does('POST /api/staffApplet/reservation/getReservationByStaffId', { staffId: staff('13').id }),
  ).toBeNull()
  expect(turn.suspendedAt).toBeUndefined()
})

it('keeps no guest’s technician beyond their next booking, and books nobody who is on leave', async () => {
  const { book, does, staffs, world } = desk()
  await book({ comingTime: '2026-03-05 21:00:00' })
  // Has to be read before the next booking is added, as it takes the last reservation.
  const { id } = world.reservations.at(-1)!
  await book({ comingTime: '2026-03-05 23:00:00' })
  const keep = (keepTime: number) => does('POST /api/staffApplet/reservation/update', { id, keepTime })
  // From 21:00, 121 minutes reach 23:01 and run into the next booking. 120 minutes end at 23:00
  // sharp, which is allowed.
  await expect(keep(121)).rejects.toThrow('技师13在03-05 23:00已有预约')
  await keep(120)
  await expect(book({ staffs: staffs('21') })).rejects.toThrow('技师21请假中')
})
