import { cardStates, same, type MemberCard, type MemberUser } from '@contract'
import { failedBy, toastOutcome, replyOrToast } from '@/common/feedback'
import { Outdated, sendSeen, type Seen } from '@/common/seen'
import { idsOf, seePlace, type BindPlace } from '@/features/guests/place'
import { emit, ifStillHere, msg, useSubmitLock, openPage, usePage } from '@/frame'
import type { CardChoice, Purpose } from './purpose'
import { mayRecharge } from './recharge'
import { lookUp } from './requests'
import { NO_PROOF, useCardCheck, type Proof } from './useCardCheck'

type Tapped = MemberCard | MemberUser
/** What the search page returns to its opener after a tap. With nothing, it stays open. */
type Outcome = CardChoice | true | void
type Act<Holder> = (tapped: Holder) => Promise<Outcome> | Outcome
/** What a tap does. Without `member`, only cards can be tapped. */
interface TapActs {
  member?: Act<MemberUser>
  card: Act<MemberCard>
}

const isCard = (tapped: Tapped): tapped is MemberCard => 'userId' in tapped
const holderOf = (tapped: Tapped) =>
  isCard(tapped) ? { userId: tapped.userId, cardId: tapped.id } : { userId: tapped.id, cardId: '' }

/** Binds to the guests for whom the search was opened. If other guests have taken their place, calls `guestsLeft`. */
async function bind(
  tapped: Tapped,
  place: BindPlace,
  seen: Seen<'guests' | 'tags'>,
  guestsLeft: () => void,
): Promise<Outcome> {
  const { userId, cardId } = holderOf(tapped)
  const binding = { phone: tapped.phone ?? '', memberUserId: userId, memberCardId: cardId, ...idsOf(place) }
  const call = sendSeen('POST /api/staffApplet/member/bindMember', binding, seen)
  const isBound = await toastOutcome(call, isCard(tapped) ? '绑定会员卡成功' : '绑定会员成功')
  if (!isBound) {
    if (await failedBy(call, Outdated)) guestsLeft()
    return
  }
  emit('memberBound')
  return true
}

/** Handles a tap on a member or a card that a search has found. `asked` returns the search whose results are shown. */
export function useChoice(
  purpose: Purpose,
  asked: () => { text: string } | undefined,
  answer: (outcome: CardChoice | true) => void,
) {
  const { closePage } = usePage()
  const check = useCardCheck()
  const seenGuests = purpose.kind === 'bind' ? seePlace(purpose) : undefined

  function choiceOf(card: MemberCard, proof: Proof): CardChoice {
    const search = asked()?.text ?? ''
    return { card, search, isPhone: same(search, card.phone) ? 1 : 0, ...proof }
  }

  const toWine = (route: 'pages/wine/addWine' | 'pages/wine/delWine') => (holder: Tapped) =>
    void openPage(route, { holder })
  const forBoth = (act: Act<Tapped>): TapActs => ({ member: act, card: act })
  const actsByPurpose: Record<Purpose['kind'], TapActs> = {
    browse: forBoth(() => {}),
    bind: forBoth((tapped) => bind(tapped, purpose as BindPlace, seenGuests!, closePage)),
    deposit: forBoth(toWine('pages/wine/addWine')),
    withdraw: forBoth(toWine('pages/wine/delWine')),
    recharge: { card: (card) => (mayRecharge(card) ? choiceOf(card, NO_PROOF) : undefined) },
    pay: { card: (card) => check(card).then((proof) => proof && choiceOf(card, proof)) },
  }
  const acts = actsByPurpose[purpose.kind]

  const choose = useSubmitLock(async (tapped: Tapped) => {
    if (!isCard(tapped) && !acts.member) return
    const question = asked()
    const reply = await ifStillHere(replyOrToast(lookUp(holderOf(tapped))))
    if (!reply || question !== asked()) return
    const found = { ...tapped, phone: reply.data.user.phone }
    if (isCard(found) && found.status !== cardStates.normal)
      return msg('此会员卡已过期或无效，请选择其它会员卡！')
    const outcome = await (isCard(found) ? acts.card(found) : acts.member?.(found))
    if (outcome) answer(outcome)
    return !!outcome
  })
  return { choose, takesMembers: !!acts.member }
}
