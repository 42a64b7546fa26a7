/*
 * Exercises guests' tags and room cards from issue to return: entering and leaving rooms, joining
 * parties, moving services, billing, and what keeps a tag from being returned. Each test builds
 * its own floor, mostly through `frontDesk()`, and sends requests as the front desk unless it
 * picks another caller. Results are read back from replies, from the frames sent to the boards, or
 * from `world`. Many tests depend on the order of their steps, as tags carry debts, rooms and
 * parties from one step to the next.
 */
import { handRefusals, returnReasons, roomStates, serviceStates } from '@contract'
import { expect, it } from 'vitest'
import { floorOf } from '../../testing/floor'
import { booksOf } from '../../ledger/books'
import { people } from '../../seed/people'
import { clockOf, tagsIn } from '../../world/derive'

function frontDesk() {
  const floor = floorOf()
  const { does, world, room, staff } = floor
  const tag = (code: string) => world.handTags.find((one) => one.code === code)!
  // Both ways of returning tags send the same body, so they differ only in whether running
  // services are ended too.
  const returning = (handCodeList: string[]) => ({ handCodeList, returnReason: returnReasons.leaves })
  // The reply groups the tags in rows, which are flattened here. Without arguments it asks for
  // every tag.
  const list = async (handCode = '', handStatus: (string | number)[] = []) =>
    (await does('POST /api/staffApplet/hand/pageByGroup', { handCode, handStatus })).flatMap(
      (row) => row.handList,
    )
  return {
    ...floor,
    tag,
    list,
    // Takes the first match of a search, so the code has to be written in full.
    shown: async (code: string) => (await list(code))[0]!,
    codesIn: (code: string) => tagsIn(world, room(code)).map((one) => one.code),
    issue: (handCodeString: string, by = '901', remark = '') =>
      does('POST /api/staffApplet/hand/giveHand', { handCodeString, staffId: staff(by).id, remark }),
    enter: (handCodeString: string, code: string) =>
      does('GET /api/staffApplet/hand/handInRoom', { handCodeString, roomId: room(code).id }),
    // 0 joins the tags into one party, 1 takes them out of theirs. The request wants ids, joined
    // by commas, not codes.
    group: (isSplit: 0 | 1, ...codes: string[]) =>
      does('GET /api/staffApplet/room/handleGroup', {
        isSplit,
        handIds: codes.map((code) => tag(code).id).join(','),
      }),
    takeBack: (...codes: string[]) => does('POST /api/staffApplet/hand/returnHands', returning(codes)),
    endAndTakeBack: (...codes: string[]) =>
      does('POST /api/merchant/sicHand/returnHandsAndDownClock', returning(codes)),
  }
}

it('lists, counts and bills tags alike', async () => {
  const { does, as, list, info, codesIn } = frontDesk()
  const counts = await does('POST /api/staffApplet/hand/handStatusCount')
  // A status may come as a number or as a string, hence the '1' among the numbers. The order here
  // has to match that of the counts compared below.
  const lengths = [await list(), await list('', [0]), await list('', ['1']), await list('', [3])].map(
    (tags) => tags.length,
  )
  expect(lengths).toEqual([counts.allHand, counts.freeHand, counts.useHand, counts.lockHand])
  expect(counts).toMatchObject((await does('GET /api/homepageInfo/handInfo')).handStatusCount)
  expect(await as(people.owner.phone)('POST /api/homeApplet/hand/handStatusCount')).toEqual(counts)
  // The search ignores case: a0 finds A01 to A09.
  expect((await list('a0')).map(({ handCode }) => handCode).join()).toMatch(/^A01,.*,A09$/)

  const [handCode] = codesIn('905')
  const [tag] = await list(handCode)
  const { detailList } = await does('GET /api/staffApplet/hand/getHandBillDetail', { handCode })
  expect(tag).toMatchObject({ roomCode: '905', unPayMoney: (await info('905')).unsettledMoney })
  // The whole debt of this tag is a single line, so the line, the tag and the room must all show
  // the same sum.
  expect(detailList).toMatchObject([{ originalMoney: tag!.unPayMoney }])
})

it('knows who received a guest, however the tag was issued, and issues none twice', async () => {
  const { does, issue, room, enter, world, tag, lines } = frontDesk()
  const receiver = async (handCode: string) =>
    (await does('GET /api/staffApplet/hand/getBillInfoByHand', { handCode })).map((one) => one.receptionCode)
  await issue('B01', '912')
  // The refusal has to say when the tag was issued and to whom it is credited, so that the desk
  // can settle the matter at once.
  await expect(issue('B01')).rejects.toMatchObject({
    errCode: handRefusals.taken,
    message: expect.stringContaining('20:30发出，接待：912'),
  })
  // Opening a room with a tag issues the tag too, and credits the person who opened it. B03 was
  // never issued and gives an empty list instead of an error.
  await does('POST /api/staffApplet/room/openRoom', { roomId: room('805').id, handCode: 'B02' })
  expect([await receiver('B01'), await receiver('B02'), await receiver('B03')]).toEqual([
    ['912'],
    ['901'],
    [],
  ])

  await enter('B01', '801')
  // The technician was already in 801 before the tag got there. Once the clock is started with
  // B01, its line must name the tag's receiver, 912, and not whoever pressed start.
  const sent = world.clocks.find(({ roomId }) => roomId === room('801').id)!
  await does('POST /api/staffApplet/room/upClock', { companeRoomId: sent.id, handCode: 'B01' })
  expect(lines('801')).toMatchObject([{ receptionId: tag('B01').receptionId }])
})

it('lets a tag enter exactly the rooms that it offers', async () => {
  const offered = (await frontDesk().does('POST /api/staffApplet/room/getRoomForGuestHand')).map(
    ({ roomCode }) => roomCode,
  )
  // Rooms that are free, with guests, dirty, broken, reserved and being settled.
  const accepted = []
  for (const code of ['805', '804', '806', '807', '808', '904']) {
    // A new floor for each room, since B30 would otherwise still be in the room it entered before.
    const { enter, frames } = frontDesk()
    // A refusal is swallowed because the next line judges by the frame: a room accepted the tag
    // only if the board shows it there.
    await enter('B30', code).catch(() => {})
    if (frames.at(-1)?.data.handList!.some(({ handCode }) => handCode === 'B30')) accepted.push(code)
    expect(offered.includes(code)).toBe(accepted.includes(code))
  }
  expect(accepted).toEqual(['805', '804'])
  await expect(frontDesk().enter('B01', '805')).rejects.toThrow('手牌B01未发牌')
})

it.each([
  ['owes', '905', false, handRefusals.unpaid],
  ['owes and is being served', '901', false, handRefusals.unpaid],
  ['has paid and is being served', '901', true, handRefusals.beingServed],
  ['has paid and is locked', '906', false, handRefusals.notReturnable],
  ['would leave a technician alone who was sent to the room', '801', false, handRefusals.notReturnable],
])('keeps a tag that %s, and with it all others of the request', async (_, code, paid, errCode) => {
  const { does, takeBack, codesIn, pay, world } = frontDesk()
  const [handCode] = codesIn(code)
  if (paid) pay(code)
  if (code === '906') await does('GET /api/staffApplet/room/lockHands', { handCodeList: handCode })
  // Taken after paying and locking, so that only the check and the refused return are compared.
  // The check must change nothing either.
  const before = JSON.stringify(world)
  const { result, reason } = await does('POST /api/staffApplet/room/checkHand', { handCodeString: handCode })
  expect(result).toBe(false)
  // Only the request that returns the tag can offer to end the services.
  const refusal = reason.replace('暂不能退牌', '退牌将同时下钟')
  // B30 could go back by itself and is named first, so returning tags one by one would show up as
  // a change in `world`.
  await expect(takeBack('B30', handCode!)).rejects.toMatchObject({ errCode, message: refusal })
  expect(JSON.stringify(world)).toBe(before)
})

it('leaves nothing of a guest on a returned tag, and loses nothing of them in the books', async () => {
  const { world, store, does, tag, room, codesIn, pay, issue, group, shown, ...desk } = frontDesk()
  const [handCode = ''] = codesIn('901')
  const { staffId } = world.clocks.find(({ handId }) => handId === tag(handCode).id)!
  const { memberId } = world.bindings[0]!
  // The tag is loaded with everything that could stick to it: a member, a remark and a party. Each
  // is looked for again after the tag has been issued anew.
  world.bindings.push({ storeId: 11, memberId, handId: tag(handCode).id })
  await does('GET /api/staffApplet/hand/updateHandRemark', { handCode, remark: '左脚旧伤' })
  await group(0, handCode, 'B30')
  const books = booksOf(world, store)
  const { tags: uses, lines } = books

  // Ending the services does not get round an unpaid bill, so payment has to come first.
  await expect(desk.endAndTakeBack(handCode)).rejects.toMatchObject({ errCode: handRefusals.unpaid })
  pay('901')
  await desk.endAndTakeBack(handCode)
  expect(clockOf(world, staffId)).toBeUndefined()
  expect(room('901')).toMatchObject({ status: roomStates.toClean, guests: 0 })
  // A party of two ends when one tag goes back, so B30 must no longer carry the group.
  expect(await shown('B30')).toMatchObject({ handGroupId: null })
  await desk.takeBack('B30')
  expect([books.tags.length, books.lines.length]).toEqual([uses.length, lines.length])
  // The uses appear in the order of return. The guest from 901 had services and counts as
  // consumed; B30 had none and doesn't.
  expect(books.all('tags').slice(-2)).toMatchObject([{ consumed: true }, { consumed: false }])

  // Issuing the same tag again shows what the last guest left on it, which must be nothing: no
  // debt, remark, room, party, bill lines or member.
  await issue(handCode)
  expect(await shown(handCode)).toMatchObject({ unPayMoney: 0, remark: '', roomId: null, handGroupId: null })
  expect(await does('GET /api/staffApplet/hand/getHandBillDetail', { handCode })).toEqual({
    detailList: [],
    storeTime: expect.stringContaining('20:30'),
  })
  expect(await does('POST /api/staffApplet/member/getBindMemberList', { handCodeList: [handCode] })).toEqual(
    [],
  )
})

it('leaves a room to those who are still in it, or are being served there', async () => {
  const { does, takeBack, enter, codesIn, room, frames, shown, pay } = frontDesk()
  const [first, second] = codesIn('804')
  await takeBack(first!)
  expect(frames.at(-1)!.data).toMatchObject({ code: '804', status: '1', roomNumber: 1 })
  await takeBack(second!)
  expect(frames.at(-1)!.data).toMatchObject({ code: '804', status: '2' })

  const [served = ''] = codesIn('901')
  const { unPayMoney } = await shown(served)
  // B30 joins the room and the served guest steps out, so B30 is the only tag left inside.
  // Returning it must not vacate the room, as the service there is still running.
  await enter('B30', '901')
  await does('GET /api/staffApplet/hand/handOutRoom', { handCodeString: served })
  await takeBack('B30')
  expect(room('901').status).toBe(roomStates.occupied)
  await does('POST /api/staffApplet/room/checkOutBatchRoom', { ids: room('901').id })
  // Checking out the room removes the tag from it but not the debt. The debt goes along to 805,
  // and paying there is what makes the final return possible.
  expect(await shown(served)).toMatchObject({ unPayMoney, roomId: null })
  await enter(served, '805')
  pay('805')
  await takeBack(served)
})

it('joins whole parties, and lets tags leave them one by one', async () => {
  const { does, group, codesIn, shown, room } = frontDesk()
  const entries = (isSplit: 0 | 1) => does('GET /api/staffApplet/room/getHandGroupList', { isSplit })
  const party = codesIn('811')
  const [first = '', second = '', third = ''] = party
  // A party is offered for joining as one entry, with its codes and room names joined by commas,
  // whereas the list for splitting has one entry for each tag.
  expect((await entries(0)).filter(({ handCode }) => handCode.includes(first))).toMatchObject([
    { handCode: party.join(), roomName: party.map(() => room('811').name).join() },
  ])
  // Joining has to name the whole party. One tag of it alone is refused, as if the party had
  // changed since the list was loaded.
  await expect(group(0, first, 'B30')).rejects.toThrow('联牌已变化')
  await expect(group(0, 'B30', 'B01')).rejects.toThrow('手牌B01未发牌')
  await group(0, ...party, 'B30')
  expect((await entries(1)).map(({ handCode }) => handCode)).toEqual([...party, 'B30'])

  // Four tags, less one, leave three under the same group id. After the second leaves there are
  // two, and when the third goes, B30 would be alone, so the party ends and nothing is left to
  // split.
  await group(1, first)
  const { handGroupId } = await shown('B30')
  expect(
    await does('POST /api/staffApplet/hand/getBillInfoListByGroupId', { handGroupId: handGroupId! }),
  ).toHaveLength(3)
  await group(1, second)
  await group(1, third)
  expect(await entries(1)).toEqual([])
})

it('moves a service with what was added to it onto another tag, until it is paid', async () => {
  const { does, as, world, tag, room, codesIn, shown, pay } = frontDesk()
  // Starts from the added part on purpose: moving it has to take along the service it was added
  // to.
  const added = world.clocks.find((one) => one.roomId === room('803').id && one.parentId)!
  const former = world.handTags.find(({ id }) => id === added.handId)!.code
  // Noted before the move, because the sum has to turn up on the new tag and the old one has to
  // drop to 0.
  const { unPayMoney } = await shown(former)
  const move = (code: string, by = does) =>
    by('POST /api/staff/replaceHand', {
      companeRoomId: added.id,
      staffId: added.staffId,
      newHandId: tag(code).id,
    })

  // A tag that is in another room is refused. B30 can take the service over and is then shown in
  // 803.
  await expect(move(codesIn('804')[0]!)).rejects.toThrow('已在房间804')
  await expect(move('B30', as(people.technician.phone))).rejects.toThrow('没有权限')
  // The technician who gives the service may move it, while the one tried above has no right to.
  await move('B30', as(world.staff.find(({ id }) => id === added.staffId)!.phone))
  expect(await shown('B30')).toMatchObject({ unPayMoney, roomCode: '803' })
  expect(await shown(former)).toMatchObject({ unPayMoney: 0 })
  expect(added.serviceStatus).toBe(serviceStates.inService)
  pay('803')
  await expect(move(former)).rejects.toThrow('已结账')
})

it('keeps the bill of a guest who has stepped into another room true there, and untouched while it is settled', async () => {
  const { does, frames, tag, room, world } = frontDesk()
  const { itemId, staffId } = world.clocks.find(({ handId }) => handId === tag('A07').id)!
  // Asks for the technician's current clock on each call, so the request never names an outdated
  // one.
  const add = () =>
    does('POST /api/staffApplet/room/addClock', {
      companeRoomId: clockOf(world, staffId)!.id,
      itemId,
      addClockNum: 1,
    })
  await does('GET /api/staffApplet/hand/handOutRoom', { handCodeString: 'A07' })
  await does('GET /api/staffApplet/hand/handInRoom', { handCodeString: 'A07', roomId: room('805').id })
  // Looks for the last frame about 805, the room the guest is in now, though the service was begun
  // elsewhere. Its sum has to grow when time is added.
  const shown = () => frames.findLast(({ data }) => data.code === '805')!.data.paidMoney
  const before = shown()
  await add()
  expect(shown()).toBeGreaterThan(before)

  // While the tag is being settled, neither adding time nor ending the service may change the
  // bill.
  await does('GET /api/staffApplet/room/lockHands', { handCodeList: 'A07' })
  await expect(add()).rejects.toThrow('手牌A07正在结账')
  await expect(does('POST /api/staffApplet/room/guestBackClock', { staffId })).rejects.toThrow('正在结账')
})

it('asks for the right of each operation', async () => {
  const { as, staff, codesIn, tag } = frontDesk()
  const [locked] = codesIn('904')
  const technician = as(people.technician.phone)
  // The calls differ in right and caller: the technician lacks those for issuing, unlocking,
  // remarks, returns and parties, and the last caller the one for locking tags for payment.
  const tries = [
    technician('POST /api/staffApplet/hand/giveHand', { handCodeString: 'B01', staffId: staff('08').id }),
    technician('GET /api/staffApplet/hand/unlockHand', { handCode: locked }),
    technician('GET /api/staffApplet/hand/updateHandRemark', { handCode: 'B30', remark: '' }),
    technician('POST /api/staffApplet/hand/returnHands', { handCode: 'B30', returnReason: '发错牌' }),
    technician('GET /api/staffApplet/room/handleGroup', { isSplit: 1, handIds: String(tag('B30').id) }),
    as(people.noTill.phone)('GET /api/staffApplet/room/lockHands', { handCodeList: 'B30' }),
  ]
  for (const refused of tries) await expect(refused).rejects.toThrow('没有权限')
})

it('binds room cards that nobody has, until their room is vacated', async () => {
  const { does, room, frames } = floorOf(13)
  const search = (roomCodeCode: string) => does('POST /api/roomCard/getList', { roomCodeCode })
  const bind = (code: string, ...roomCardCodeList: string[]) =>
    does('POST /api/roomCard/bindCard', { roomId: String(room(code).id), roomCardCodeList })
  // The search ignores case and finds only cards that nobody has, so K906, bound to a room
  // already, gives nothing.
  const [first = '', second = ''] = (await search('k00')).map(({ roomCardCode }) => roomCardCode)
  expect(await search(first)).toMatchObject([{ roomCardNumber: 'K001' }])
  expect(await search('K906')).toEqual([])

  await bind('906', first)
  // Binding adds to the cards of a room and doesn't replace them.
  expect(frames.at(-1)!.data.roomCardNumber).toEqual(['K906', 'K001'])
  // The second card is free and comes first, yet it must not be bound when the other is refused.
  // Opening 805 with it below would otherwise fail.
  await expect(bind('905', second, first)).rejects.toThrow('房卡K001已绑定房间906')
  await expect(bind('805', second)).rejects.toThrow('没有客人')
  await does('POST /api/staffApplet/room/openRoom', { roomId: room('805').id, roomCardCode: second })
  expect(room('805').cards).toEqual(['K002'])
  await does('POST /api/staffApplet/room/checkOutBatchRoom', { ids: room('906').id })
  expect(await search(first)).toHaveLength(1)
})

it('vacates a room once its last guest has moved on, and keeps it for those who have only stepped out', async () => {
  const { does, takeBack, enter, codesIn, room } = frontDesk()
  const stepOut = (handCodeString: string) =>
    does('GET /api/staffApplet/hand/handOutRoom', { handCodeString })
  const move = (handCode: string, changeRoomCode: string) =>
    does('GET /api/staffApplet/room/handChangeRoom', { handCode, changeRoomCode })
  const [first = '', second = ''] = codesIn('804')
  // One guest moves on and the other only steps out, so 804 has nobody inside but stays occupied
  // for the one who may return. Entering 805 gives up that claim, and only then does 804 need
  // cleaning.
  await move(first, '805')
  await stepOut(second)
  expect(room('804')).toMatchObject({ status: roomStates.occupied, guests: 0 })
  await enter(second, '805')
  expect(room('804').status).toBe(roomStates.toClean)

  // Another guest gets the room of one who has stepped out, and steps out too. The room waits for the later one.
  await stepOut(first)
  await stepOut(second)
  await does('POST /api/staffApplet/room/checkOutBatchRoom', { ids: room('805').id })
  // B30 enters after these two calls, which a room still waiting to be cleaned would refuse.
  await does('POST /api/staffApplet/room/clearRoom', { roomId: room('805').id })
  await does('POST /api/staffApplet/room/clearRoom', { roomId: room('805').id })
  await enter('B30', '805')
  await stepOut('B30')
  // This guest stepped out of 805 too, but before it was checked out and given to B30. Their
  // return must not vacate it; only that of B30 does.
  await takeBack(first)
  expect(room('805').status).toBe(roomStates.occupied)
  await takeBack('B30')
  expect(room('805').status).toBe(roomStates.toClean)
})

it('vacates the room that the last guest had left, once their tag is back', async () => {
  const { does, takeBack, codesIn, pay, room } = frontDesk()
  const [handCode] = codesIn('905')
  pay('905')
  await does('GET /api/staffApplet/hand/handOutRoom', { handCodeString: handCode })
  // Paid and empty is not enough: while the tag is out, its guest could come back.
  expect(room('905').status).not.toBe(roomStates.toClean)
  await takeBack(handCode!)
  expect(room('905').status).toBe(roomStates.toClean)
})
