import { cardStates, countFlows, moneyFlows, type MemberCard, type NewMember } from '@contract'
import { describe, expect, it } from 'vitest'
import { total } from '../../core/amounts'
import { DAY } from '../../core/time'
import type { StaffContext } from '../../endpoints'
import { floorOf, MINUTE } from '../../testing/floor'
import { booksOf } from '../../ledger/books'
import { cardIn } from '../../ledger/members'
import { sumsOf } from '../../ledger/openBills'
import { closeTagBill, settle } from '../../rules/bills'
import { cardPayment } from '../../rules/cards'
import { people } from '../../seed/people'
import { demoCardPassword, regularsCardId, regularsId, regularsPhone } from '../../seed/regulars'
import { tagsIn } from '../../world/derive'
import { spendCheck } from './check'

const ALL = { offset: 1, size: 999 }

function deskIn(storeId = 11) {
  const floor = floorOf(storeId)
  const { does, world, store } = floor
  const cardId = (no: string) => regularsCardId(storeId, no)
  const cards = (param: string, paged = ALL) =>
    does('POST /api/memberUser/getCardInfoPage', { param, ...paged })
  return {
    ...floor,
    cardId,
    cards,
    card: (no: string) => cardIn(world, store, cardId(no)),
    shown: async (no: string) => (await cards(`${storeId}${no}`)).list[0]!,
    members: (param: string) => does('POST /api/staffApplet/member/getUserByParam', { param }),
    detail: (id: number) => does('POST /api/staffApplet/member/get', { id }),
    enrol: (form: Partial<NewMember>) =>
      does('POST /api/staffApplet/member/createUser', { name: '新客', phone: '15900000001', ...form }),
  }
}

describe('a search', () => {
  it('finds the store’s own cards and the company’s chain cards, page by page, and for no text nothing', async () => {
    const { cards, members } = deskIn()
    const numbers = async (param: string) => (await cards(param)).list.map(({ cardNo }) => cardNo)
    expect(await numbers(regularsPhone(11, 0))).toEqual(['118801', '118802'])
    expect(await numbers('8805')).toEqual(['118805', '128805', '138805'])
    expect(await numbers('128801')).toEqual([])
    expect([await numbers(' '), await members('')]).toEqual([[], []])
    expect(await members(regularsPhone(12, 3))).toMatchObject([
      { name: '张伟民', storeName: '云溪足道·湖畔店' },
    ])
    expect(await members(regularsPhone(12, 0))).toEqual([])

    const all = await cards('11')
    const second = await cards('11', { offset: 2, size: 15 })
    expect(second).toEqual({ list: all.list.slice(15, 30), total: all.total })
  })

  it('tells that a card has a password, and nothing of it', async () => {
    const { shown, card } = deskIn()
    const { password } = await shown('8803')
    expect([password!.length > 10, (await shown('8805')).password, (await shown('8801')).password]).toEqual([
      true,
      password,
      '',
    ])
    expect(JSON.stringify(card('8803'))).not.toContain(demoCardPassword)
  })

  it('is open to every right that leads to it, and to nobody else', async () => {
    const { staff, members, as } = deskIn()
    await expect(
      as(people.technician.phone)('POST /api/staffApplet/member/getUserByParam', { param: '1' }),
    ).rejects.toThrow('没有权限')
    staff('901').withheld = [{ menu: '会员查询' }, { menu: '办卡' }, { menu: '充值' }, { menu: '房态技师' }]
    expect(await members(regularsPhone(11, 4))).toHaveLength(1)
  })
})

describe('an enrolment', () => {
  it('makes a member without a card, with the gifts that it names', async () => {
    const { enrol, members, detail, staff, time } = deskIn()
    const { sendCoupon } = await enrol({ birthday: '0229', recommenderId: staff('08').id })
    const [found] = await members('15900000001')
    expect(found).toMatchObject({ birthday: '2000-02-29', sourceType: 2, recommenderName: '林小雨' })
    const { cardList, couponList } = await detail(Number(found!.id))
    expect([cardList, couponList.map(({ couponName }) => `${couponName}×1`).join('、')]).toEqual([
      [],
      sendCoupon,
    ])
    expect(couponList.map(({ status }) => status)).toEqual([0, 4])
    time.advance(31 * DAY)
    expect((await detail(Number(found!.id))).couponList).toMatchObject([
      { status: 0, isUse: 0 },
      { couponName: '新客30元券', isUse: 2 },
    ])
  })

  it('refuses exactly the phones that a search here finds, and what can’t be', async () => {
    const { enrol, world } = deskIn()
    for (const phone of [regularsPhone(11, 4), regularsPhone(12, 3)])
      await expect(enrol({ phone })).rejects.toMatchObject({ errCode: 610101 })
    await enrol({ phone: regularsPhone(12, 0) })
    for (const birthday of ['0230', '1301', '0000', '315', 'abcd'])
      await expect(enrol({ birthday })).rejects.toThrow('生日')
    await expect(enrol({ name: ' ' })).rejects.toThrow('姓名')
    await expect(enrol({ recommenderId: world.staff.at(-1)!.id })).rejects.toThrow('不存在')
  })
})

describe('what a member holds', () => {
  it('agrees with its histories', async () => {
    const { cards, does } = deskIn()
    const some = (
      await Promise.all(['118801', '118802', '118805', '110001', '110100'].map((no) => cards(no)))
    ).map(({ list }) => list[0]!)
    for (const { id: cardId, userId, balance, integralScore, itemList = [] } of some) {
      const holder = { userId, cardId, ...ALL }
      const { list } = await does('POST /api/staffApplet/member/getMemberCardFlowPage', holder)
      const totals = await does('POST /api/staffApplet/member/flowStatistics', holder)
      const points = await does('POST /api/staffApplet/member/cardIntegralPage', holder)
      const counts = await does('POST /api/staffApplet/member/getConsumptionList', holder)
      expect([
        // A count card has no money.
        list[0]?.finalTotalMoney ?? 0,
        total(list, (row) => row.changeRealMoney + row.changeGiveMoney),
        totals.balance,
        total([totals.recharge, totals.give, -totals.consumption], (money) => money),
      ]).toEqual(Array(4).fill(balance))
      expect(total(points.list, (row) => row.changeIntegral)).toBe(integralScore)
      expect(total(counts.list, (row) => row.consumeTimes)).toBe(total(itemList!, ({ number }) => number))
    }
  })

  it('counts a gift from its day on, and a voucher until it expires', async () => {
    const { shown, time, does, cardId } = deskIn()
    const holder = { userId: regularsId(11, 0), cardId: cardId('8801'), ...ALL }
    const state = ({ balance, itemList }: MemberCard) => [balance, itemList!.map(({ number }) => number)]
    expect(state(await shown('8801'))).toEqual([1517.52, [3]])
    expect(await shown('8802')).toMatchObject({ balance: 0, itemList: [{ number: 7 }, { isExpiry: 3 }] })
    time.advance(80 * DAY)
    expect(state(await shown('8801'))).toEqual([1567.52, []])
    const [gift] = (await does('POST /api/staffApplet/member/getMemberCardFlowPage', holder)).list
    expect(gift).toMatchObject({ type: moneyFlows.gift, changeGiveMoney: 50 })
    const [lapsed] = (await does('POST /api/staffApplet/member/getConsumptionList', holder)).list
    expect(lapsed).toMatchObject({ sourceType: countFlows.expired, consumeTimes: -3 })
    expect((await shown('8807')).status).toBe(cardStates.expired)
  })

  it('follows a bill that a chain card pays in another store, and its correction', async () => {
    const { rule, lines, world, store, as } = deskIn(12)
    const card = cardIn(world, store, regularsCardId(11, '8805'))
    const atHome = async () =>
      (await as(people.all.phone)('POST /api/memberUser/getCardInfoPage', { param: card.no }, 11)).list[0]!
    const before = await atHome()
    const { due } = sumsOf(lines('905'))
    expect(() => rule((floor) => cardPayment(floor, card, before.balance + 0.01))).toThrow('余额不足')
    expect(() => rule((floor) => cardPayment(floor, card, before.balance, before.realMoney + 0.01))).toThrow(
      '本金不足',
    )
    const bill = rule((floor) => settle(floor, lines('905'), [cardPayment(floor, card, due, due)]))
    const after = await atHome()
    expect([before.balance - after.balance, before.realMoney - after.realMoney]).toEqual([
      expect.closeTo(due),
      expect.closeTo(due),
    ])
    expect(booksOf(world, store).all('bills')).toContain(bill)
    bill.payments = [{ methodId: 1, money: due }]
    expect(await atHome()).toEqual(before)
  })

  it('shows to an owner in any of their stores, to staff in their own', async () => {
    const { as, does, world } = deskIn()
    const owner = as(people.owner.phone)
    const id = regularsId(13, 0)
    await owner('POST /api/staffApplet/member/update', { id, remark: '改', labels: 'a,b' })
    expect(await owner('POST /api/homeAppleMemberUser/get', { id })).toMatchObject({
      user: { remark: '改', labels: 'a,b' },
      cardList: [{ cardNo: '138801' }, { cardNo: '138802' }],
    })
    const wine = (cardId: number | '') =>
      owner('POST /api/homeAppleMemberUser/numberPage', { userId: id, cardId })
    expect((await wine('')).list.map(({ number }) => number)).toEqual([3, 2])
    expect((await wine(regularsCardId(13, '8801'))).list.map(({ number }) => number)).toEqual([3])
    await expect(wine(regularsCardId(13, '8803'))).rejects.toThrow('会员卡不存在')
    await expect(does('POST /api/staffApplet/member/update', { id, remark: '' })).rejects.toThrow(
      '会员不存在',
    )
    world.owners[0]!.memberships[0]!.storeIds = [11, 12]
    await expect(owner('POST /api/homeAppleMemberUser/get', { id })).rejects.toThrow('会员不存在')
  })
})

describe('the check of a card', () => {
  function tillIn(storeId = 11) {
    const desk = deskIn(storeId)
    const { does, cardId, backend } = desk
    return {
      ...desk,
      check: (no: string, type: '1' | '2', password: string, by = does) =>
        by('POST /api/staffApplet/room/checkPassword', { id: cardId(no), type, password }),
      async code(no: string) {
        await does('GET /api/sendMessage/cardSendSmsCode', { cardId: cardId(no), phone: '15900000000' })
        return backend.logins.outbox.at(-1)!
      },
    }
  }

  it('bears few wrong passwords, and holds only at the till that it was passed at', async () => {
    const { check, time, as } = tillIn()
    await expect(check('8803', '1', '')).rejects.toThrow('未验证')
    for (let i = 0; i < 5; i++) await expect(check('8803', '1', '000000')).rejects.toThrow('密码错误')
    await expect(check('8803', '1', demoCardPassword)).rejects.toThrow('次数过多')
    time.advance(10 * MINUTE)
    await check('8803', '1', demoCardPassword)
    await check('8803', '1', '')
    await expect(check('8803', '1', '', as(people.both.phone))).rejects.toThrow('未验证')
    time.advance(60 * MINUTE)
    await expect(check('8803', '1', '')).rejects.toThrow('未验证')
  })

  it('sends a code to the holder, for that card alone, which holds until its checkout', async () => {
    const { check, code, backend, card, time } = tillIn()
    const sms = await code('8804')
    expect(sms.phone).toBe(regularsPhone(11, 2))
    await expect(code('8804')).rejects.toThrow('一分钟')
    expect(backend.logins.takeCode(sms.phone, sms.code)).toBe(false)
    await expect(check('8805', '2', sms.code)).rejects.toThrow('验证码错误')
    await check('8804', '2', sms.code)
    time.advance(20 * MINUTE)
    await check('8804', '2', sms.code)
    spendCheck(backend as StaffContext, card('8804'))
    await expect(check('8804', '2', sms.code)).rejects.toThrow('验证码错误')
  })

  it('goes by what card and store ask for, not by the phone’s word', async () => {
    const plain = tillIn()
    await plain.check('8801', '1', '')
    await expect(plain.code('8803')).rejects.toThrow('未开启短信验证')
    await expect(plain.check('8804', '1', 'any')).rejects.toThrow('请使用短信验证')
    await expect(plain.check('8806', '1', '')).rejects.toThrow('无效')
    const strict = tillIn(13)
    await expect(strict.check('8801', '1', '')).rejects.toThrow('未验证')
    await expect(strict.check('8803', '1', demoCardPassword)).rejects.toThrow('请使用短信验证')
    await strict.check('8803', '2', (await strict.code('8803')).code)
  })
})

describe('a binding', () => {
  function roomWithTags() {
    const desk = deskIn()
    const { does, room, world } = desk
    const tags = tagsIn(world, room('804'))
    const memberUserId = regularsId(11, 0)
    const seen = (at: object) => does('POST /api/staffApplet/member/getBindMemberList', at)
    return {
      ...desk,
      tags,
      roomId: room('804').id,
      bind: (at: object) => does('POST /api/staffApplet/member/bindMember', { memberUserId, ...at }),
      unbind: (at: object) => does('POST /api/staffApplet/member/deleteBindMember', { memberUserId, ...at }),
      /** How many member chips the first tag shows, how many the second, and how many both together. */
      chips: () =>
        Promise.all(
          [[tags[0]!], [tags[1]!], tags].map(
            async (some) => (await seen({ handCodeList: some.map(({ code }) => code) })).length,
          ),
        ),
    }
  }

  it('counts for a room’s tags, each member and card once, and is taken off where it was tapped', async () => {
    const { bind, unbind, chips, roomId, tags, cardId } = roomWithTags()
    const handId = tags.map(({ id }) => id).join(',')
    await bind({ roomId })
    await bind({ roomId, handId })
    await bind({ roomId, memberCardId: cardId('8801') })
    expect(await chips()).toEqual([2, 2, 2])
    await unbind({ handId: String(tags[0]!.id), memberCardId: cardId('8801') })
    expect(await chips()).toEqual([1, 2, 2])
    await unbind({ roomId, handId })
    expect(await chips()).toEqual([0, 1, 1])
  })

  it('ends with the guests of its room or tag', async () => {
    const { bind, chips, roomId, tags, does, rule, world } = roomWithTags()
    await bind({ roomId, handId: String(tags[0]!.id) })
    await does('POST /api/staffApplet/room/checkOutBatchRoom', { ids: roomId })
    expect(await chips()).toEqual([1, 0, 1])
    expect(world.bindings.some((one) => one.roomId === roomId)).toBe(false)
    rule((floor) => closeTagBill(floor, tags[0]!))
    expect(await chips()).toEqual([0, 0, 0])
  })

  it('is refused without guests, for an unusable or another’s card, and without the right', async () => {
    const { bind, roomId, room, cardId, staff, world } = roomWithTags()
    await expect(bind({ roomId: room('805').id })).rejects.toThrow('没有客人')
    await expect(bind({ handId: String(world.handTags.find((tag) => !tag.issuedAt)!.id) })).rejects.toThrow(
      '未发牌',
    )
    await expect(bind({ roomId, memberCardId: cardId('8803') })).rejects.toThrow('会员卡不存在')
    await expect(
      bind({ roomId, memberUserId: regularsId(11, 5), memberCardId: cardId('8806') }),
    ).rejects.toThrow('无效')
    staff('901').withheld = [47]
    await expect(bind({ roomId })).rejects.toThrow('没有权限')
  })
})

it('shows a guest’s phone number only to those who work with the boards, the tags or the till', async () => {
  const { as, world, room } = deskIn()
  const asked = { handCodeList: tagsIn(world, room('804')).map(({ code }) => code) }
  const read = 'POST /api/staffApplet/member/getBindMemberList'
  await expect(as(people.none.phone)(read, asked)).rejects.toThrow('没有权限')
  await expect(as(people.noTill.phone)(read, asked)).resolves.toEqual([])
})
