import { beforeEach, expect, it, vi } from 'vitest'
import { sendGet, sendPost } from './request'

vi.mock('./config', () => ({ url_config: 'https://backend.test', signSecret: '' }))
vi.mock('@/store/session', () => ({ useSession: () => ({ token: 'T', clientInfo: {} }) }))

const fetch = vi.fn<(address: URL, request: RequestInit) => Promise<Response>>()
vi.stubGlobal('fetch', fetch)
beforeEach(() => void fetch.mockReset().mockResolvedValue(new Response('{"errCode":0,"data":[]}')))
const lost = new TypeError('Failed to fetch')

it('asks once more for what got lost, as a new request', async () => {
  fetch.mockRejectedValueOnce(lost)
  expect((await sendPost('/api/appletMenu/getMenuList')).data).toEqual([])
  const stamps = fetch.mock.calls.map(([, { headers }]) => new Headers(headers).get('timestamp'))
  expect(new Set(stamps).size).toBe(2)
  fetch.mockRejectedValue(lost)
  await expect(sendPost('/api/appletMenu/getMenuList')).rejects.toThrow('网络异常')
  expect(fetch).toHaveBeenCalledTimes(4)
})

it('never repeats by itself what changes something', async () => {
  fetch.mockRejectedValue(lost)
  await expect(sendGet('/api/staffApplet/room/lockHands', { handCodeList: 'A01' })).rejects.toThrow(
    '网络异常',
  )
  expect(fetch).toHaveBeenCalledOnce()
})
