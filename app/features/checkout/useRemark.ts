import { ref } from 'vue'
import { longToast } from '@/common/feedback'
import { dataOf } from '@/common/request'
import { getRoomRemark } from '@/features/rooms/operations'

/** The rooms' remarks are the beginning of the bill's. `readRemark` reads them where that has failed so far. */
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
