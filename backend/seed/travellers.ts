import { deskOf, memberStory, regularsCardId } from './memberStories'
import type { SeedContext } from './context'

const WEEKS = 18
const [OWN, FRIENDS] = ['6601', '6602']

/**
 * Each store has a member who also goes to the company's other stores, and one who gets money transferred from there.
 * So every month any two stores have something to settle, in both directions.
 */
export function seedTravellers(context: SeedContext) {
  const { world, store } = context
  const desk = deskOf(context, store.id * 1_000_000 + 300_000)
  const opened = WEEKS * 7 + 1
  const cards = ['钱逸', '孟超'].map((name, i) => {
    const member = {
      id: desk.newId(),
      storeId: store.id,
      name,
      phone: `134${store.id}00000${i + 1}`,
      sex: 1,
      source: 1,
      recommenderId: desk.frontId,
      isMessage: true,
      createdAt: desk.day(opened),
    }
    return memberStory(desk, member).open(opened, [OWN, FRIENDS][i]!, '钻石卡')
  })
  const [own, friends] = [cards[0]!, cards[1]!]

  // One of them goes more often than another, because equal visits would cancel out.
  const place = world.stores.indexOf(store)
  for (let week = WEEKS - 1; week >= 0; week--) {
    const daysAgo = week * 7 + 1
    const elsewhere = 1 + (week % 2)
    const there = desk.storeAt({ elsewhere })
    if (week % (place + 3) === 1) own.recharge(daysAgo, 2000, [[0, 400]], { elsewhere })
    // Travellers from different stores come at different hours.
    own.consume(daysAgo, ['精油SPA', '经典足疗', '草本足疗'][place]!, { elsewhere, hour: 12 + place * 2 })
    own.take(daysAgo, 20 + place * 20, { toCardId: regularsCardId(there.id, FRIENDS), remark: '转给朋友' })
    if (week % 3 === 0) friends.take(daysAgo, 30, { elsewhere, remark: '补扣上次少收的茶点' })
  }
}
