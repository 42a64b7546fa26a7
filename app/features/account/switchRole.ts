import { errCodes } from '@contract'
import { replyOrToast } from '@/common/feedback'
import { replacingLogin, sendGet } from '@/common/request'
import { msg, relaunch } from '@/frame'
import { useSession } from '@/store/session'
import { uploadClientId } from './clientId'

/** Moves the login to the user's other role, and starts again from its "我的". False, with a toast, when refused. */
export async function switchRole(): Promise<boolean> {
  const session = useSession()
  const { token } = session
  const call = replacingLogin(sendGet('/api/staffAppletUser/switchId'), '切换身份时网络中断，请重新登录')
  const reply = await replyOrToast(call, {
    refused: (reason, errCode) => (errCode === errCodes.notRegistered ? '手机号不存在，请先注册' : reason),
    thrown: '切换失败',
  })
  // If the user has signed out meanwhile, the new login isn't wanted any more.
  if (!reply || session.token !== token) return false
  session.applyLogin(reply.data)
  void uploadClientId()
  if (session.isStaff) msg('切换成功')
  await (session.isOwner
    ? relaunch('pages/initPage', { current: '4' })
    : relaunch('pages/mineIndex/userIndex'))
  return true
}
