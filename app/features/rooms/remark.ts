import { failedBy, prefixed, replyOrLongToast, toastOutcome } from '@/common/feedback'
import { Outdated } from '@/common/seen'
import RemarkDialog from '@/components/RemarkDialog.vue'
import type { SeenRoom } from '@/features/guests/seeRoom'
import { ifStillHere, openLayer } from '@/frame'
import { getRoomRemark, updateRemark, type Tried } from './operations'

/**
 * All characters that a remark can't contain. It keeps Latin and Chinese text with their punctuation, and line
 * breaks.
 */
const NOT_KEPT =
  /[^\u0020-\u007e\u0080-\u00be\u2000-\u201f\u2022\u2026\u20ac\u2e80-\ua4cf\uf900-\ufaff\ufe30-\ufe4f\uff00-\uffef\r\n]/g

/** Opens a dialog that changes a room's present remark. */
export async function editRemark(room: SeenRoom, tried: Tried) {
  const read = getRoomRemark([room.code])
  const record = (await ifStillHere(replyOrLongToast(read, prefixed('获取房间备注失败！'))))?.data[0]
  if (!record) return
  async function submit(typed: string) {
    const call = updateRemark(room, record!, typed.replace(NOT_KEPT, ''))
    const done = tried(await toastOutcome(call, '备注修改成功！', prefixed('修改备注失败！')))
    return done || failedBy(call, Outdated)
  }
  await openLayer(RemarkDialog, { remark: record.remark, submit })
}
