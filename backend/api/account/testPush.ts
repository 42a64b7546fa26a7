import { msgSwitches } from '@contract'
import { refuse } from '../../core/refusal'
import type { EitherContext } from '../../endpoints'

/** The `dataCode` of a message that refers to no record: a tap on it opens nothing. */
export const NO_RECORD = 0

/** Sends a test message to the phone of the person who asks. */
export function testPush(context: EitherContext, content: string) {
  const { phone, msgSwitch } = (context.staff ?? context.owner)!
  if (msgSwitch === msgSwitches.off) refuse('消息通知已关闭，请先开启')
  if (!context.push(phone, '推送测试', content, { dataCode: NO_RECORD }))
    refuse('手机未连接推送服务，请稍后重试')
}
