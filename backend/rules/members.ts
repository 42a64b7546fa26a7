import { errCodes, isMobileNumber } from '@contract'
import dayjs from 'dayjs'
import { refuse } from '../core/refusal'
import { booksOf } from '../ledger/books'
import type { HeldCoupon, Member } from '../ledger/memberRecords'
import { membersIn } from '../ledger/members'
import { businessDay } from '../ledger/period'
import { findIn, ofStore, type CouponKind, type Store } from '../world'
import type { Floor } from './floor'

const WALK_IN = 6
/** A birthday has only month and day. This year stands for all, because it has a 29 February. */
const ANY_YEAR = '2000'

export interface Enrolment {
  name: string
  phone: string
  /** "MMDD", or empty. */
  birthday: string
  remark: string
  isMessage: boolean
  /** The sales person, if any. */
  recommenderId: string
}

function dateOf(birthday: string) {
  const date = `${ANY_YEAR}-${birthday.slice(0, 2)}-${birthday.slice(2)}`
  // A day that doesn't exist rolls over into the next month.
  return dayjs(date).format('YYYY-MM-DD') === date ? date : refuse('生日有误，请按月日填写，如 0315')
}

/** A coupon of this kind, given at this moment. */
export function couponFrom(
  kind: CouponKind,
  store: Store,
  givenAt: number,
): Omit<HeldCoupon, 'id' | 'memberId'> {
  const { to: tomorrow } = businessDay(givenAt, store.setTime)
  return {
    storeId: store.id,
    kindId: kind.id,
    givenAt,
    from: kind.nextDay ? tomorrow : givenAt,
    expiresAt: dayjs(givenAt)
      .add(kind.days + 1, 'day')
      .startOf('day')
      .valueOf(),
  }
}

/** Enrols a new member. Returns the kinds of coupons that they get as a welcome. */
export function enrol({ world, time, store }: Floor, { recommenderId, birthday, ...form }: Enrolment) {
  if (!form.name) refuse('请输入姓名')
  if (!isMobileNumber(form.phone)) refuse('手机号有误')
  const seller = recommenderId ? findIn(world.staff, store, recommenderId, '销售员工') : undefined
  const date = birthday ? dateOf(birthday) : undefined
  if (membersIn(world, store).some(({ phone }) => phone === form.phone))
    refuse('该手机号已是会员', errCodes.memberRefused)

  const member: Member = {
    ...form,
    id: world.newId(),
    storeId: store.id,
    birthday: date,
    // The sources 1 to 4 are the kinds of staff.
    source: seller?.staffType ?? WALK_IN,
    recommenderId: seller?.id,
    createdAt: time.now(),
  }
  const books = booksOf(world, store)
  books.enter('members', member)
  const gifts = ofStore(world.couponKinds, store).filter(({ welcome }) => welcome)
  for (const kind of gifts)
    books.enter('coupons', { id: world.newId(), memberId: member.id, ...couponFrom(kind, store, time.now()) })
  return gifts
}
