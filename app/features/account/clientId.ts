import { reasonOf, sendGet } from '@/common/request'
import { device } from '@/device'

/** Tells the backend to which phone the push messages of a new login go. Both roles use this endpoint. */
export async function uploadClientId() {
  try {
    const uniCid = await device().push.clientId()
    if (uniCid) await sendGet('/api/staffAppletUser/setUniCid', { uniCid })
  } catch (error) {
    console.warn('push client id:', reasonOf(error))
  }
}
