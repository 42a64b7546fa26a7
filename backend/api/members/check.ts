import { checkWays, isOn, same } from '@contract'
import { digestOf, TRIES } from '../../core/codes'
import { textOf } from '../../core/params'
import { refuse } from '../../core/refusal'
import { MINUTE } from '../../core/time'
import type { StaffContext } from '../../endpoints'
import type { Card } from '../../ledger/memberRecords'
import { holderOf } from '../../ledger/members'
import type { Store } from '../../world'

/** How long a passed check is valid if no checkout follows, so that the card doesn't stay open for ever. */
const PASS_HOLDS = 60 * MINUTE
/** How long a card's password is blocked after too many wrong tries. */
const BLOCKED_FOR = 10 * MINUTE

/** A password or an SMS code, as a phone sends it. `way` is one of `checkWays`. */
export interface Proof {
  way: unknown
  secret: unknown
}

interface Checks {
  wrong: { count: number; at: number }
  /** The last check that the card has passed, and the person at whose till that was. */
  passed?: { staffId: number; digest: string; at: number }
}
const checks = new WeakMap<Card, Checks>()

function checksOf(card: Card) {
  const known = checks.get(card) ?? { wrong: { count: 0, at: 0 } }
  checks.set(card, known)
  return known
}

const alwaysBySms = ({ settings }: Store) => isOn(settings.isConsumeSms)
const takesCode = (card: Card, store: Store) => !!card.sms || alwaysBySms(store)

/** Sends the card's holder a code that is valid for this card only. */
export function sendCardCode({ world, store, logins }: StaffContext, card: Card) {
  if (!takesCode(card, store)) refuse('，该卡未开启短信验证')
  if (!logins.cardCodes.send(String(card.id), holderOf(world, card).phone)) refuse('，请一分钟后再试')
}

function needPassword({ store, time }: StaffContext, card: Card, digest: string) {
  if (alwaysBySms(store) || !card.passwordDigest) refuse('请使用短信验证')
  const { wrong } = checksOf(card)
  if (time.now() >= wrong.at + BLOCKED_FOR) wrong.count = 0
  if (wrong.count >= TRIES) refuse('密码错误次数过多，请10分钟后再试')
  const fits = digest === card.passwordDigest
  Object.assign(wrong, { count: fits ? 0 : wrong.count + 1, at: time.now() })
  if (!fits) refuse('密码错误')
}

/**
 * Checks that a card's holder has proved the right to pay with it, if the card or the store asks for that. Without
 * `proof`, an earlier check at this person's till counts; it is valid until `spendCheck`.
 */
export function checkCard(context: StaffContext, card: Card, proof?: Proof) {
  const { store, staff, time, logins } = context
  if (!card.passwordDigest && !takesCode(card, store)) return
  const known = checksOf(card)
  const secret = textOf(proof?.secret)
  const digest = digestOf(card.id, secret)
  const { passed } = known
  const hasPassed = passed?.staffId === staff.id && time.now() < passed.at + PASS_HOLDS
  if (hasPassed && (!secret || digest === passed.digest)) return

  if (!secret) refuse('会员卡未验证，请重新选择会员卡')
  if (!same(proof?.way, checkWays.sms)) needPassword(context, card, digest)
  else if (!takesCode(card, store)) refuse('请使用密码验证')
  else if (!logins.cardCodes.fits(String(card.id), secret)) refuse('验证码错误或已失效')
  known.passed = { staffId: staff.id, digest, at: time.now() }
}

/** Ends the validity of a check after a checkout: the next one needs its own. */
export function spendCheck({ logins }: StaffContext, card: Card) {
  checksOf(card).passed = undefined
  logins.cardCodes.spend(String(card.id))
}
