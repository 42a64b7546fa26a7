import { msgSwitches, same } from '@contract'
import { replyOrToast } from '@/common/feedback'
import { computed, shallowRef } from 'vue'
import { sendGet } from '@/common/request'
import { msg, useSubmitLock, showModal } from '@/frame'
import { useSession } from '@/store/session'
import { refreshUser } from './user'

/** Whether the signed-in user gets push messages; changes it, and sends a test message. */
export function usePushSwitch() {
  const session = useSession()
  /** What the user has asked for, until the backend has answered. */
  const wanted = shallowRef<boolean>()
  const isOpenPush = computed(
    () => wanted.value ?? (!!session.account && !same(session.account.msgSwitch, msgSwitches.off)),
  )

  const msgToggle = useSubmitLock(async (on: boolean) => {
    wanted.value = on
    if (!on || (await showModal({ title: '提示', content: '是否确定开启APP推送？' })))
      await setMsgSwitch(on ? msgSwitches.on : msgSwitches.off)
    wanted.value = undefined
  })

  async function setMsgSwitch(msgSwitch: number) {
    const { token } = session
    const call = sendGet('/api/staffAppletUser/setMsgSwitch', { msgSwitch })
    const reply = await replyOrToast(call, { thrown: '设置消息开关失败' })
    if (session.token !== token) return
    if (reply) session.applyMsgSwitch(msgSwitch)
    // Another record may still be on its way that was read before the change: this newer one wins. It also shows
    // whether a change without a reply has arrived.
    void refreshUser({ quiet: true })
  }

  const testPush = useSubmitLock(async () => {
    if (await replyOrToast(sendGet('/api/staffAppletUser/testPushMsg'))) msg('推送成功')
  })

  return { isOpenPush, msgToggle, testPush }
}
