/*
 * Turns stored members, cards, vouchers, coupons and treatment files into the objects that the
 * contract describes. Optional fields that a record lacks are filled with null or a default, and
 * stored times become text. memberDetail ties the parts together: it gets the accounts once and
 * passes them down through memberCard to countVoucher and coupon, so balances and remaining counts
 * in one reply share one source. What belongs to a store, such as coupons and treatments, passes
 * isInSight first, so the same member can look different to different people.
 */
import {
  applyStates,
  clockKinds,
  fromNextDay,
  NO_EXPIRY,
  type CareLabel,
  type CareRecord,
  type CountVoucher,
  type Coupon,
  type MemberCard,
  type MemberDetail,
  type MemberUser,
} from '@contract'
import dayjs from 'dayjs'
import { total } from '../../core/amounts'
import { dateOf } from '../../core/time'
import type { EitherContext } from '../../endpoints'
import type { Accounts } from '../../ledger/accounts'
import { subjectOf } from '../../ledger/cardBills'
import type { Card, HeldCoupon, Member, Voucher } from '../../ledger/memberRecords'
import { holderOf, stateOf, typeOf } from '../../ledger/members'
import { accountsOf } from '../../rules/cards'
import { find, type CareFile } from '../../world'
import { cardsOf, isInSight } from './visibility'

/** Sent in place of a password, to say that the card has one. */
const HAS_PASSWORD = '*'.repeat(16)
/**
 * Compared with whole days, which dayjs rounds down: a coupon with 4 days and 23 hours left counts
 * as 4 and is marked, one with exactly 5 days left isn't.
 */
const EXPIRES_SOON_DAYS = 5

/**
 * The expiry is the first moment that no longer counts, so one millisecond is taken off to name
 * the last valid day: an expiry at midnight at the start of 1 June gives 31 May. A missing expiry,
 * or 0, gives NO_EXPIRY.
 */
const lastDayOf = (expiresAt?: number) => (expiresAt ? dateOf(expiresAt - 1) : NO_EXPIRY)

/**
 * Gives the time since sign-up in the largest fitting units: 14 months become 1年2个月, 24 months 2年
 * and 3 months 3个月.
 */
function ageOf(createdAt: number, now: number) {
  const months = dayjs(now).diff(createdAt, 'month')
  // Under one full month both parts below would be empty, so this case counts days, starting with
  // 0天 on the first day.
  if (!months) return `${dayjs(now).diff(createdAt, 'day')}天`
  const [years, rest] = [Math.floor(months / 12), months % 12]
  return (years ? `${years}年` : '') + (rest ? `${rest}个月` : '')
}

/** A member's treatment records, the newest first. */
export const careFilesOf = (context: EitherContext, member: Member) =>
  context.world.careFiles
    .filter((file) => file.memberId === member.id && isInSight(context, file))
    .sort((a, b) => b.endedAt - a.endedAt)

/** The member's condition after their last treatment. */
export const careLabelsOf = (context: EitherContext, member: Member): CareLabel[] =>
  careFilesOf(context, member)[0]?.after.labels ?? []

/**
 * The labels come from the last treatment that the person asking can see, so they depend on the
 * context. A recommender who isn't among the staff gives null and doesn't make the request fail.
 */
export function memberUser(context: EitherContext, member: Member): MemberUser {
  const { world, time } = context
  const { id, name, phone, isMessage, createdAt } = member
  return {
    id,
    name,
    phone,
    sex: member.sex ?? 0,
    birthday: member.birthday ?? null,
    labels: member.labels ?? null,
    remark: member.remark ?? null,
    mainPicture: member.picture ?? null,
    labelList: careLabelsOf(context, member),
    storeName: world.storeOf(member.storeId).name,
    sourceType: member.source,
    recommenderName: world.staff.find((one) => one.id === member.recommenderId)?.name ?? null,
    userTime: ageOf(createdAt, time.now()),
    isMessage,
    createTime: time.text(createdAt),
  }
}

/**
 * The number is what the accounts say is left, not a field of the voucher. isUse is a constant
 * here, because memberCard drops the vouchers with nothing left after this conversion.
 */
export function countVoucher(
  { world, time }: EitherContext,
  accounts: Accounts,
  voucher: Voucher,
): CountVoucher {
  const { id, code, name, picture } = subjectOf(world, voucher)
  return {
    id: voucher.id,
    itemId: id,
    itemCode: code,
    itemName: name,
    mainPicture: picture ?? null,
    number: accounts.leftOf(voucher),
    price: voucher.price,
    expiryTime: lastDayOf(voucher.expiresAt),
    isExpiry: voucher.from > time.now() ? fromNextDay.voucher : 0,
    isUse: applyStates.unused,
  }
}

/**
 * A kind that names at least one item gets type 1, even if it names goods too; otherwise the type
 * is 3.
 */
export function coupon({ world, time }: EitherContext, accounts: Accounts, held: HeldCoupon): Coupon {
  const kind = find(world.couponKinds, held.kindId, '优惠券')
  const subjects = [
    ...kind.itemIds.map((id) => find(world.items, id, '项目')),
    ...kind.goodsIds.map((id) => find(world.goods, id, '商品')),
  ]
  // Used twice below. Without it in overTime, a coupon that expired long ago would be marked as
  // expiring soon, since its negative number of days is also below the limit.
  const holds = accounts.holds(held)
  return {
    id: held.id,
    couponId: kind.id,
    couponName: kind.name,
    discountMoney: kind.money ?? null,
    discountRatio: kind.ratio ?? null,
    isDiscount: kind.stacks ? 1 : 0,
    expiryTime: lastDayOf(held.expiresAt),
    isUse: holds ? applyStates.unused : applyStates.unusable,
    status: held.from > time.now() ? fromNextDay.coupon : 0,
    type: kind.itemIds.length ? 1 : 3,
    itemNames: subjects.map(({ name }) => name).join('、'),
    limitClockName: kind.clockTypes.map((type) => clockKinds[type]!.name).join('、'),
    createTime: time.text(held.givenAt),
    activitiesName: kind.activity,
    overTime: holds && dayjs(held.expiresAt).diff(time.now(), 'day') < EXPIRES_SOON_DAYS,
  }
}

/**
 * A member's coupons. They can be used only in the store that gave them. Valid ones come first, and of those the first
 * to expire.
 */
function couponsOf(context: EitherContext, accounts: Accounts, memberId: number) {
  // Sorting comes before the conversion, which turns the expiry into a day's text. If a is valid
  // and b isn't, the first difference is 0 - 1 = -1 and a goes first; if both are alike it is 0
  // and the expiry decides.
  return accounts
    .couponsOf(memberId)
    .filter((held) => isInSight(context, held))
    .sort((a, b) => Number(accounts.holds(b)) - Number(accounts.holds(a)) || a.expiresAt - b.expiresAt)
    .map((held) => coupon(context, accounts, held))
}

/**
 * Used-up vouchers and unusable coupons are left out. The coupons belong to the holder and not to
 * the card, so each card of one member carries the same ones. A card that was never used has an
 * empty updateTime.
 */
export function memberCard(context: EitherContext, accounts: Accounts, card: Card): MemberCard {
  const { world, time } = context
  const type = typeOf(world, card)
  const holder = holderOf(world, card)
  const { balance, principal } = accounts.purseOf(card)
  const lastUse = accounts.lastUseOf(card)
  return {
    id: card.id,
    userId: holder.id,
    cardNo: card.no,
    typeId: type.id,
    typeName: type.name,
    type: type.kind,
    status: stateOf(card, time.now()),
    isChain: type.chain,
    balance,
    realMoney: principal,
    integralScore: total(accounts.pointsOf(card), ({ points }) => points),
    isOpen: type.onSale ? 1 : 0,
    password: card.passwordDigest ? HAS_PASSWORD : '',
    isCardSms: card.sms ? 1 : 0,
    storeId: card.storeId,
    userName: holder.name,
    phone: holder.phone,
    remark: card.remark ?? null,
    updateTime: lastUse ? time.text(lastUse) : '',
    itemList: accounts
      .vouchersOf(card)
      .map((voucher) => countVoucher(context, accounts, voucher))
      .filter(({ number }) => number > 0),
    couponList: couponsOf(context, accounts, holder.id).filter(({ isUse }) => isUse !== applyStates.unusable),
    balanceNotEnough: type.balanceNotEnough,
    balanceNotEnoughRule: type.balanceNotEnoughRule,
  }
}

/**
 * couponList is built anew and not gathered from the cards, whose lists repeat the coupons and
 * lack the unusable ones. number counts vouchers, not the uses left on them: two vouchers with 5
 * and 3 left give 2.
 */
export function memberDetail(context: EitherContext, member: Member): MemberDetail {
  const accounts = accountsOf(context)
  const cardList = cardsOf(context, member).map((card) => memberCard(context, accounts, card))
  const couponList = couponsOf(context, accounts, member.id)
  const itemList = cardList.flatMap((card) => card.itemList ?? [])
  const user = memberUser(context, member)
  return { user, cardList, couponList, itemList, couponNumber: couponList.length, number: itemList.length }
}

/**
 * Item, technician and seller must all exist, since find refuses an unknown id, unlike the lenient
 * search for the recommender in memberUser.
 */
export function careRecord({ world, time }: EitherContext, file: CareFile): CareRecord {
  const { before, after } = file
  const technician = find(world.staff, file.staffId, '技师')
  const seller = find(world.staff, file.saleId, '员工')
  return {
    id: file.id,
    itemName: find(world.items, file.itemId, '项目').name,
    downTime: time.text(file.endedAt),
    technicianCode: technician.cardNo,
    technicianName: technician.name,
    saleCode: seller.cardNo,
    saleName: seller.name,
    beforeLabelList: before.labels,
    afterLabelList: after.labels,
    before: before.text,
    after: after.text,
    beforeFileList: before.media,
    afterFileList: after.media,
  }
}
