import { cardKinds, cardStates } from '@contract'
import { toCents } from '../core/amounts'
import { digestOf } from '../core/codes'
import { giftShare } from '../ledger/accounts'
import { booksOf } from '../ledger/books'
import { rulesOf } from '../ledger/cardBills'
import type { Card, HeldCoupon, Member, Purse, TopUp, Voucher } from '../ledger/memberRecords'
import { businessDay } from '../ledger/period'
import { methodOf, type Payment, type Reduction } from '../ledger/records'
import { couponFrom } from '../rules/members'
import { ofStore, type Store } from '../world'
import type { Sowing } from './sowing'

/*
 * The members to try the demo with: each store has these, alike but for their numbers. No guest of the past pays with
 * their cards, so what they hold is the same on every day.
 */

/** Of every demo card that has one. */
export const demoCardPassword = '123456'

export const regularsPhone = (storeId: number, index: number) => `137${storeId}00000${index + 1}`

/** A card's life: days count back from today. */
interface CardStory {
  card: Card
  recharge(daysAgo: number, money: number, gifts: [daysLater: number, money: number][]): void
  /** A service, here or in the next store, perhaps with a coupon. */
  consume(daysAgo: number, item: string, how?: { elsewhere?: true; coupon?: HeldCoupon }): void
  give(daysAgo: number, item: string, number: number, terms: { days: number; extra?: true }): Voucher
  use(daysAgo: number, voucher: Voucher): void
  exchange(daysAgo: number, points: number, name: string): void
}

interface MemberStory {
  /** The card's number ends in `no`. */
  open(daysAgo: number, no: string, type: string, traits?: Partial<Card> & { password?: true }): CardStory
  coupon(daysAgo: number, kind: string): HeldCoupon
  day(daysAgo: number): number
}

interface Regular extends Pick<Member, 'name' | 'sex' | 'birthday' | 'labels' | 'remark' | 'picture'> {
  says: string
  story?: (member: MemberStory) => void
}

export const regulars: Regular[] = [
  {
    name: '王丽华',
    says: '金卡和次卡，有优惠券、调理档案和存酒',
    sex: 0,
    birthday: '1986-08-21',
    labels: '怕凉,喜欢安静',
    remark: '力度偏轻',
    picture: '/media/portrait.svg',
    story({ open, coupon }) {
      const gold = open(100, '8801', '金卡', { remark: '公司客户' })
      gold.consume(92, '精油SPA')
      gold.consume(61, '草本足疗', { coupon: coupon(70, '老客50元券') })
      gold.recharge(45, 1000, [
        [0, 50],
        [30, 50],
        [60, 50],
      ])
      gold.exchange(30, -120, '艾草足浴包')
      gold.consume(12, '经典足疗')
      gold.use(40, gold.give(45, '修脚', 2, { days: 20, extra: true }))
      gold.give(12, '采耳', 3, { days: 90, extra: true })

      const count = open(80, '8802', '足疗十次卡')
      const visits = count.give(80, '经典足疗', 10, { days: 365 })
      for (const daysAgo of [73, 52, 20]) count.use(daysAgo, visits)
      count.give(0, '中式推拿', 1, { days: 30, extra: true })

      coupon(27, '新客30元券')
      coupon(10, '老客50元券')
      coupon(10, '轮钟八折券')
      coupon(5, '茶饮20元券')
      coupon(0, 'SPA八五折券')
    },
  },
  {
    name: '李建国',
    says: '银卡，付款要密码',
    sex: 1,
    birthday: '1974-11-02',
    story: ({ open }) => open(60, '8803', '银卡', { password: true }),
  },
  {
    name: '许曼',
    says: '金卡，付款要短信验证码',
    sex: 0,
    labels: '熟客',
    story: ({ open }) => open(50, '8804', '金卡', { sms: true }),
  },
  {
    name: '张伟东',
    says: '连锁的钻石卡，在别的门店用过，密码或短信验证码都可以',
    sex: 1,
    birthday: '1981-03-09',
    story({ open }) {
      const chain = open(90, '8805', '钻石卡', { password: true, sms: true })
      chain.consume(64, '中式推拿')
      chain.consume(8, '精油SPA', { elsewhere: true })
    },
  },
  { name: '刘芳', says: '没有会员卡', sex: 0, birthday: '1993-05-17' },
  {
    name: '陈志远',
    says: '挂失、过期、冻结和作废的卡各一张',
    sex: 1,
    story({ open, day }) {
      open(120, '8806', '银卡', { status: cardStates.lost })
      open(118, '8807', '银卡', { expiresAt: day(28) })
      open(70, '8808', '金卡', { status: cardStates.frozen })
      open(66, '8809', '银卡', { status: cardStates.void })
    },
  },
  {
    name: '杨秀英',
    says: '已下架的开业纪念卡',
    sex: 0,
    story: ({ open }) => open(125, '8810', '开业纪念卡'),
  },
  {
    name: '黄海',
    says: '四种余额不足规则的卡各一张，余额都是 150 元，其中本金 100 元',
    sex: 1,
    story({ open }) {
      for (const [i, type] of ['银卡', '金卡', '钻石卡', '开业纪念卡'].entries())
        open(400, `881${i + 1}`, type, { imported: { principal: 100, gift: 50 } })
    },
  },
]

const named = <T extends { storeId: number; name: string }>(list: T[], store: Store, name: string) =>
  ofStore(list, store).find((one) => one.name === name)!

/** What the stories of one store are written with. */
function deskOf({ world, time, store }: Sowing) {
  let lastId = store.id * 1_000_000
  const newId = () => ++lastId
  const frontOf = (at: Store) => ofStore(world.staff, at)[0]!.id
  /** In the evening; what happens today has just happened. */
  const day = (daysAgo: number) =>
    daysAgo
      ? time
          .day()
          .subtract(daysAgo, 'day')
          .startOf('day')
          .hour(20)
          .minute(daysAgo % 60)
          .valueOf()
      : time.now()
  const receipt = (at: Store, paidAt: number, payments: Payment[]) => ({
    id: newId(),
    paidAt,
    cashierId: frontOf(at),
    payments,
    reductions: [],
  })

  function serve(at: Store, daysAgo: number, itemId: number, reductions: Reduction[], payments: Payment[]) {
    const { price } = world.items.find(({ id }) => id === itemId)!
    const line = { id: newId(), itemId, number: 1, price, createdAt: day(daysAgo), saleId: frontOf(at) }
    booksOf(world, at).enter('lines', line)
    booksOf(world, at).settle([{ line, reductions }], receipt(at, day(daysAgo), payments))
  }
  return { world, store, books: booksOf(world, store), newId, frontId: frontOf(store), day, receipt, serve }
}
type Desk = ReturnType<typeof deskOf>

function cardStory(desk: Desk, card: Card, openedDaysAgo: number): CardStory {
  const { world, store, books, newId, day } = desk
  const purse: Purse = { principal: 0, gift: 0, ...card.imported }
  const type = world.cardTypes.find(({ id }) => id === card.typeId)!

  function topUp(kind: 'card' | 'recharge', daysAgo: number, money: number, gifts: TopUp['gifts']) {
    const points = type.kind === cardKinds.storedValue ? money / 10 : 0
    const ruleId = kind === 'card' ? undefined : rulesOf(world, type).find(({ price }) => price === money)?.id
    const receipt = desk.receipt(store, day(daysAgo), [{ methodId: methodOf('微信'), money }])
    books.enter('bills', {
      ...receipt,
      kind,
      topUp: { cardId: card.id, ruleId, gifts, points, sellers: [{ staffId: desk.frontId, money }] },
    })
    purse.principal += money
    for (const gift of gifts) if (gift.from <= day(daysAgo)) purse.gift += gift.money
    return receipt.id
  }
  const saleId = card.imported
    ? undefined
    : topUp('card', openedDaysAgo, type.price, [{ money: type.gift, from: card.openedAt }])

  return {
    card,
    recharge(daysAgo, money, gifts) {
      const dated = gifts.map(([daysLater, given]) => ({
        money: given,
        from: day(daysAgo - daysLater),
        instalment: daysLater > 0,
      }))
      topUp('recharge', daysAgo, money, dated)
    },
    consume(daysAgo, name, { elsewhere, coupon } = {}) {
      const at = elsewhere ? world.stores[(world.stores.indexOf(store) + 1) % world.stores.length]! : store
      const item = named(world.items, at, name)
      const off: Reduction = coupon
        ? {
            kind: 'coupon',
            sourceId: coupon.id,
            money: world.couponKinds.find(({ id }) => id === coupon.kindId)!.money!,
          }
        : { kind: 'discount', money: toCents(item.price * 0.12) }
      const money = toCents(item.price - off.money)
      const gift = giftShare(money, purse)
      Object.assign(purse, {
        principal: toCents(purse.principal - money + gift),
        gift: toCents(purse.gift - gift),
      })
      desk.serve(
        at,
        daysAgo,
        item.id,
        [off],
        [{ methodId: methodOf('会员卡'), money, cardId: card.id, gift }],
      )
    },
    give(daysAgo, name, number, { days, extra }) {
      const { id: itemId, price } = named(world.items, store, name)
      const givenAt = day(daysAgo)
      const voucher: Voucher = {
        id: newId(),
        storeId: store.id,
        cardId: card.id,
        itemId,
        number,
        price,
        givenAt,
        ...(extra ? { extra } : { billId: saleId }),
        from: daysAgo ? givenAt : businessDay(givenAt, store.setTime).to,
        expiresAt: businessDay(day(daysAgo - days), '00:00').to,
      }
      books.enter('vouchers', voucher)
      return voucher
    },
    use: (daysAgo, { id, itemId, price }) =>
      desk.serve(store, daysAgo, itemId!, [{ kind: 'count', sourceId: id, number: 1, money: price }], []),
    exchange: (daysAgo, points, name) =>
      books.enter('points', {
        id: newId(),
        storeId: store.id,
        cardId: card.id,
        at: day(daysAgo),
        points,
        name,
      }),
  }
}

function memberStory(desk: Desk, member: Member): MemberStory {
  const { world, store, books, newId, day } = desk
  return {
    day,
    open(daysAgo, no, type, { password, ...traits } = {}) {
      const id = regularsCardId(store.id, no)
      const card: Card = {
        id,
        storeId: store.id,
        no: `${store.id}${no}`,
        memberId: member.id,
        openedAt: day(daysAgo),
        typeId: named(world.cardTypes, store, type).id,
        ...(password && { passwordDigest: digestOf(id, demoCardPassword) }),
        ...traits,
      }
      books.enter('cards', card)
      member.createdAt = Math.min(member.createdAt, card.openedAt)
      return cardStory(desk, card, daysAgo)
    },
    coupon(daysAgo, kind) {
      const given = couponFrom(named(world.couponKinds, store, kind), store, day(daysAgo))
      const coupon = { id: newId(), memberId: member.id, ...given }
      books.enter('coupons', coupon)
      return coupon
    },
  }
}

/** By the place in `regulars`, and by the end of the card's number. */
export const regularsId = (storeId: number, index: number) => storeId * 1_000_000 + 9001 + index
export const regularsCardId = (storeId: number, no: string) => storeId * 1_000_000 + Number(no)

export function seedRegulars(sowing: Sowing) {
  const desk = deskOf(sowing)
  const { id: storeId } = sowing.store
  regulars.forEach(({ name, sex, birthday, labels, remark, picture, story }, i) => {
    const member: Member = {
      id: regularsId(storeId, i),
      storeId,
      phone: regularsPhone(storeId, i),
      name,
      sex,
      birthday,
      labels,
      remark,
      picture,
      ...(story ? { source: 1, recommenderId: desk.frontId } : { source: 7 }),
      isMessage: !!story,
      createdAt: desk.day(18),
    }
    desk.books.enter('members', member)
    story?.(memberStory(desk, member))
  })
}
