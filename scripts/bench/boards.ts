import type { Page } from '@playwright/test'
import { frameCodes, LIVE_PATH } from '../../contract'
import { act } from '../../backend/api'
import { people } from '../../backend/seed/people'
import type { Figure, Lab } from './lab'

interface Board {
  boardLink?: WebSocket
}

/** Opens the room board of a store with 300 rooms and 286 technicians, with its live link in `window.boardLink`. */
async function largeBoards(lab: Lab) {
  const store = await lab.store(300)
  const { page, slowDown, close } = await store.phone('all')
  await slowDown()
  // Only the board's link is kept: notices come over another socket.
  const content = `const construct = (Native, [address]) => {
      const link = new Native(address)
      if (address.includes('${LIVE_PATH}')) window.boardLink = link
      return link
    }
    window.WebSocket = new Proxy(WebSocket, { construct })`
  await page.addInitScript({ content })
  await page.goto(store.address)
  await page.getByText('房态技师').tap()
  await linked(page)
  return { large: store.backend, page, close: () => close().then(store.close) }
}

/**
 * Waits for the live link. If it opens late, the board loads once more, which would undo what the measured frames
 * bring.
 */
const linked = (page: Page) =>
  page.waitForFunction(() => (window as unknown as Board).boardLink?.readyState === 1)

/** Returns the longest time between two frames of the screen while a board receives these live frames. */
function longestFrame(page: Page, frames: string[]) {
  // The live frames are sent from within the page: Chromium reports those from the network to Playwright, which takes
  // longer than the board itself.
  return page.evaluate(async (texts) => {
    const link = (window as unknown as Board).boardLink!
    const { port1, port2 } = new MessageChannel()
    port2.onmessage = ({ data }) => link.dispatchEvent(new MessageEvent('message', { data }))
    await new Promise((done) => setTimeout(done, 500))
    for (const text of texts) port1.postMessage(text)
    let longest = 0
    let last = await new Promise<number>(requestAnimationFrame)
    for (const end = last + 2000; last < end;) {
      const now = await new Promise<number>(requestAnimationFrame)
      longest = Math.max(longest, now - last)
      last = now
    }
    return longest
  }, frames)
}

/** Sends bursts of live frames to a large room board; each frame changes one room. */
async function burstOfRooms(lab: Lab) {
  const { large, page, close } = await largeBoards(lab)
  await page.locator('.list-view[aria-busy=false] .room-tile').nth(299).waitFor()

  const [store] = large.world.stores
  const rooms = large.world.rooms.filter((room) => room.storeId === store!.id)
  const query = {
    id: 1,
    staffId: '',
    roomTypeId: rooms[0]!.typeId,
    roomFloorName: '',
    roomAreaId: '',
    bedNumber: '',
  }
  const taken = await act(large, people.all.phone, 'POST /api/staffApplet/room/getHomeInfo', query)
  const guests = taken.find((room) => room.staffList!.length && !room.callNum)!
  let longest = 0
  for (let burst = 0; burst < 5; burst++) {
    const frames = Array.from({ length: 100 }, (_, i) => {
      const { id, code, name } = rooms[(burst * 100 + i) % rooms.length]!
      return JSON.stringify({
        code: frameCodes.roomChanged,
        data: { ...guests, id, code, name, remark: `${burst}-${i}` },
      })
    })
    longest = Math.max(longest, await longestFrame(page, frames))
    await page.getByText(`备注:${burst}-99`).waitFor()
  }
  await close()
  return figure('100 of 300 rooms change', longest)
}

/** The same for the technician board; each frame changes the first technician of a queue and moves them to its end. */
async function burstOfTechnicians(lab: Lab) {
  const { large, page, close } = await largeBoards(lab)
  await page.getByRole('tab', { name: '技师' }).tap()
  await page.getByText('全部(286)').waitFor()
  const head = page.locator('.list-view[aria-busy=false] .tech-tile').first()
  await head.waitFor()
  await linked(page)
  // Otherwise the browser might clear away the 300 rooms of the other tab during the measurement.
  await page.requestGC()

  const { id: groupId } = large.world.queueGroups[0]!
  const query = { id: '', groupId, roomTypeId: '', storeId: '' }
  const queue = await act(large, people.all.phone, 'POST /api/staffApplet/room/getStaffListByGroupId', query)
  const serving = queue.find(({ time }) => time)!
  let longest = 0
  for (let burst = 0; burst < 5; burst++) {
    const frames = Array.from({ length: 100 }, (_, i) => {
      const { id, code, staffName } = queue[(burst * 100 + i) % queue.length]!
      const companeStaff = {
        ...serving,
        staffId: id,
        cardNo: code,
        name: staffName,
        shifts: `${burst}-${i}班`,
      }
      const move = { groupId, seatIndex: queue.length - 1, companeStaff }
      return JSON.stringify({ code: frameCodes.techniciansChanged, data: { groupList: [move] } })
    })
    longest = Math.max(longest, await longestFrame(page, frames))
    const { code, staffName } = queue[((burst + 1) * 100) % queue.length]!
    await head.getByText(new RegExp(`^(${code}|${staffName})$`)).waitFor()
  }
  await close()
  return figure('100 of 286 technicians move', longest)
}

const figure = (burst: string, longest: number): Figure => ({
  what: `longest frame of the screen while ${burst}`,
  // Screen frames last a sixtieth of a second, so 50.1 ms means three of them: within the budget.
  measured: Math.round(longest),
  budget: 50,
  unit: 'ms',
})

export async function* boards(lab: Lab): AsyncGenerator<Figure> {
  yield await burstOfRooms(lab)
  yield await burstOfTechnicians(lab)
}
