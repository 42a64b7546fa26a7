import { reasonOf, sendGet } from '@/common/request'
import { device } from '@/device'

/** Tells the backend where the pushes of a new login go, whatever its role. */
export async function uploadClientId() {
  try {
    const uniCid = await device().push.clientId()
    if (uniCid) await sendGet('/api/staffAppletUser/setUniCid', { uniCid })
  } catch (error) {
    console.warn('push client id:', reasonOf(error))
  }
}
