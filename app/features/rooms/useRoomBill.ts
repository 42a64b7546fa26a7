import { storeModels, type Id } from '@contract'
import { dataOrToast } from '@/common/feedback'
import { computed } from 'vue'
import { useLoad } from '@/common/load'
import { sendPost } from '@/common/request'
import { loadBill } from '@/features/bills/bill'
import { billSums } from '@/features/bills/lines'
import { tagLists } from '@/features/bills/settling'

/**
 * A room and its bill. Loading the bill also loads the room, because in a hand-tag store the bill is that of the tags
 * in it now.
 */
export function useRoomBill(roomId: Id, store: { storeId: Id; storeModel: number }, forOwner: boolean) {
  const { storeId, storeModel } = store
  const readRoom = () =>
    dataOrToast(
      sendPost(`/api/${forOwner ? 'homeApplet' : 'staffApplet'}/room/getRoomInfo`, { roomId, storeId }),
      { duration: 2000 },
    )
  const room = useLoad(readRoom)

  const bill = useLoad(async () => {
    const info = readRoom()
    void room.ask(() => info)
    if (storeModel !== storeModels.handTags) return loadBill({ roomIds: [roomId], storeId }, forOwner)
    const { handCodes } = tagLists((await info).handList)
    return handCodes.length ? loadBill({ handCodes, storeId }, forOwner) : []
  })

  return { room, bill, sums: computed(() => bill.data.value && billSums(bill.data.value)) }
}
