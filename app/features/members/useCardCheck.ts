import { checkWays, type CheckWay, type MemberCard } from '@contract'
import { ref } from 'vue'
import { prefixed, withReason, replyOrToast } from '@/common/feedback'
import { sendGet, sendPost } from '@/common/request'
import { openLayer, usePage } from '@/frame'
import { useStoreSettings } from '@/store/settings'
import { waysFor } from './checkWays'
import type { CardChoice } from './purpose'
import VerificationCode from './VerificationCode.vue'

export type Proof = Pick<CardChoice, 'codeType' | 'checkOutPassword' | 'phoneCode'>
export const NO_PROOF: Proof = { codeType: '0', checkOutPassword: '', phoneCode: '' }

const PAUSE_SECONDS = 59

/**
 * Returns a function that has the guest prove that a card is theirs, if the card or the store demands it. It resolves
 * with nothing if the user gives up.
 */
export function useCardCheck() {
  const page = usePage()
  const settings = useStoreSettings()
  /** Until the next code can be sent, also for another card. */
  const secondsLeft = ref(0)

  function sendCode({ id, phone }: MemberCard) {
    if (secondsLeft.value) return
    // The clock counts, not the timer: a phone delays timers while its user reads the SMS.
    const until = Date.now() + PAUSE_SECONDS * 1000
    secondsLeft.value = PAUSE_SECONDS
    const stop = page.every(1000, () => {
      secondsLeft.value = Math.max(0, Math.round((until - Date.now()) / 1000))
      if (!secondsLeft.value) stop()
    })
    void replyOrToast(
      sendGet('/api/sendMessage/cardSendSmsCode', { phone: phone ?? '', cardId: id, operationType: 1 }),
      withReason('发送验证码失败'),
    )
  }

  return async (card: MemberCard): Promise<Proof | undefined> => {
    const ways = waysFor(card, settings.isConsumeSms)
    if (!ways.length) return NO_PROOF
    let proof: Proof | undefined
    async function verify(type: CheckWay, password: string) {
      const check = sendPost('/api/staffApplet/room/checkPassword', { id: card.id, type, password })
      if (!(await replyOrToast(check, prefixed('验证失败：')))) return false
      proof =
        type === checkWays.sms
          ? { ...NO_PROOF, codeType: '1', phoneCode: password }
          : { ...NO_PROOF, checkOutPassword: password }
      return true
    }
    const props = { phone: card.phone ?? '', ways, secondsLeft, sendCode: () => sendCode(card), verify }
    return (await openLayer(VerificationCode, props)) ? proof : undefined
  }
}
