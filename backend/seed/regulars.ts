/*
 * Keeps a list of sample members as data and turns it into member records for one store. Each
 * entry may carry a `story`, a callback that opens cards and plays out visits, recharges and
 * coupons through the handle it gets. `seedRegulars` walks the list in order, derives id and phone
 * from the store id and the position, passes the record to `memberStory` and then runs the story
 * on the result.
 */
import { cardStates } from '@contract'
import type { Member } from '../ledger/memberRecords'
import { deskOf, memberStory, type MemberStory } from './memberStories'
import type { SeedContext } from './context'

export { demoCardPassword, regularsCardId } from './memberStories'

/*
 * The members for trying the demo. Each store has the same ones with different numbers. Generated guests never pay with
 * their cards, so what they hold is the same on every day.
 */

export const regularsPhone = (storeId: number, index: number) => `137${storeId}00000${index + 1}`

interface Regular extends Pick<Member, 'name' | 'sex' | 'birthday' | 'labels' | 'remark' | 'picture'> {
  says: string
  /** The guest's name in other stores, by store id. */
  nameElsewhere?: Record<number, string>
  /**
   * Left out for a guest without a card. `seedRegulars` also reads its absence: such a member gets
   * another `source`, no recommender and `isMessage` false.
   */
  story?: (member: MemberStory) => void
}

/**
 * The position of an entry is part of its identity, so add new ones at the end. In store 11 the
 * first has the id 11009001 and the phone 13711000001. A tenth entry would get a phone with 12
 * digits, one too many.
 */
export const regulars: Regular[] = [
  {
    name: '王丽华',
    says: '金卡和次卡，有优惠券、调理档案和存酒',
    sex: 0,
    birthday: '1986-08-21',
    labels: '怕凉,喜欢安静',
    remark: '力度偏轻',
    picture: '/media/portrait.svg',
    // The first number of a step counts days back, so no step on a card has a larger one than its
    // opening: 8801 opens at 100 and is first used at 92.
    story({ open, coupon }) {
      const gold = open(100, '8801', '金卡', { remark: '公司客户' })
      gold.consume(92, '精油SPA')
      // The inner call runs first, so the coupon from day 70 exists when the visit on day 61
      // spends it. The nested `give` further down works the same way.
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
    // A search by the end of the phone number finds all three, because theirs end alike.
    nameElsewhere: { 12: '张伟民', 13: '张伟康' },
    says: '连锁的钻石卡，在别的门店用过，密码或短信验证码都可以',
    sex: 1,
    birthday: '1981-03-09',
    story({ open }) {
      const chain = open(90, '8805', '钻石卡', { password: true, sms: true })
      chain.consume(64, '中式推拿')
      chain.consume(8, '精油SPA', { elsewhere: 1 })
    },
  },
  { name: '刘芳', says: '没有会员卡', sex: 0, birthday: '1993-05-17' },
  {
    name: '陈志远',
    says: '挂失、过期、冻结和作废的卡各一张',
    sex: 1,
    // Three of these cards get a status. The expired one gets only an expiry date.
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
      // The codes run from 8811 to 8814 and so follow 8810 above. Principal 100 and gift 50 make
      // up the 150 promised in `says`.
      for (const [i, type] of ['银卡', '金卡', '钻石卡', '开业纪念卡'].entries())
        open(400, `881${i + 1}`, type, { imported: { principal: 100, gift: 50 } })
    },
  },
]

/** The member id of a regular, by its index in `regulars`. */
export const regularsId = (storeId: number, index: number) => storeId * 1_000_000 + 9001 + index

export function seedRegulars(context: SeedContext) {
  const { id: storeId } = context.store
  const desk = deskOf(context, storeId * 1_000_000)
  regulars.forEach(({ name, nameElsewhere, sex, birthday, labels, remark, picture, story }, i) => {
    const member: Member = {
      id: regularsId(storeId, i),
      storeId,
      phone: regularsPhone(storeId, i),
      name: nameElsewhere?.[storeId] ?? name,
      sex,
      birthday,
      labels,
      remark,
      picture,
      ...(story ? { source: 1, recommenderId: desk.frontId } : { source: 7 }),
      isMessage: !!story,
      createdAt: desk.day(18),
    }
    // Needed without a story too: nothing else here passes the new record on.
    const told = memberStory(desk, member)
    story?.(told)
  })
}
