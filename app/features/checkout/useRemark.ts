import { ref } from 'vue'
import { longToast } from '@/common/feedback'
import { dataOf } from '@/common/request'
import { getRoomRemark } from '@/features/rooms/operations'

/** The bill's remark, which starts with those of the rooms. `readRemark` loads them if that hasn't succeeded yet. */
export function useRemark(roomCodes: string[]) {
  const remark = ref('')
  let reading: Promise<void> | undefined
  async function read() {
    if (!roomCodes.length) return
    const rooms = (await dataOf(getRoomRemark(roomCodes))).filter((room) => room.remark)
    const text = rooms.map((room) => `${room.roomCode}-${room.remark}`).join('；')
    remark.value ||= text && `${text}。`
  }
  function readRemark() {
    reading ??= read().catch(() => {
      reading = undefined
      longToast('获取备注失败')
    })
  }
  readRemark()
  return { remark, readRemark }
}
