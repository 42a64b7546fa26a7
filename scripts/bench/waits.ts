import type { Locator, Page } from '@playwright/test'
import { people } from '../../backend/seed/people'
import { billOf, type Had } from '../../backend/testing/bill'
import { STAFF } from '../../contract'
import type { Figure, Lab } from './lab'
import { atRest, staffHome } from './taps'

/*
 * On a weak line, a job takes long if its requests wait for each other's replies; how many there are hardly matters. To
 * count these waits without a clock, all replies are held back until neither the phone nor its user can go on without
 * one. Then those that are due arrive together: that is one wait.
 */

interface Line {
  /** From now on, replies are held back. */
  slowDown: () => void
  /** How many replies are held back. */
  held: () => number
  /** Lets them through, and returns the names of their endpoints. */
  deliver: () => Promise<string[]>
}
type OnLine = Window & { line: Line }

/** Puts the phone on a line that can hold replies back. Runs in the browser's page, before the app. */
function putOnLine() {
  const { fetch } = window
  let isSlow = false
  let waiting: { name: string; reply: Promise<Response>; arrive: () => void }[] = []
  window.fetch = async (address, init) => {
    const sent = fetch(address, init)
    const { pathname } = new URL(String(address))
    if (!isSlow || !pathname.startsWith('/api/')) return sent
    const reply = sent.then(async (response) => new Response(await response.text(), response))
    const name = pathname.split('/').at(-1)!
    await new Promise<void>((arrive) => waiting.push({ name, reply, arrive }))
    return reply
  }
  const line: Line = {
    slowDown: () => void (isSlow = true),
    held: () => waiting.length,
    async deliver() {
      const due = waiting
      waiting = []
      await Promise.all(due.map(({ reply }) => reply))
      for (const { arrive } of due) arrive()
      return [...new Set(due.map(({ name }) => name))]
    },
  }
  Object.assign(window, { line })
}

/** Waits until the phone has done all that it can do without a further reply. */
const settle = (page: Page) =>
  // Turns of the page's own timer are counted, because a busy machine slows them down as it does the app.
  page.evaluate(async () => {
    const { line } = window as unknown as OnLine
    for (let quiet = 0, before = -1; quiet < 16; quiet++) {
      if (line.held() !== before) quiet = 0
      before = line.held()
      await new Promise((on) => setTimeout(on, 50))
    }
  })

/** Finds what the user taps or waits for. */
type Find = (page: Page) => Locator

interface Job {
  what: string
  budget: number
  /** 11 has hand tags, 12 doesn't. */
  storeId: 11 | 12
  /** What the guests of the room have had; by default goods that earn no gift. */
  had?: Had[]
  /** What the user has tapped before the job begins. */
  before: Find[]
  /** What the user taps, one after the other. */
  taps: Find[]
  /** What the user waits for at the end. */
  end: Find
}

const top = (page: Page) => page.locator('.page-shell:not([inert])').last()
const button =
  (name: string | RegExp): Find =>
  (page) =>
    top(page).getByRole('button', { name, exact: true, disabled: false }).last()
const tile =
  (code: string): Find =>
  (page) =>
    top(page).locator('.room-tile', { hasText: code })
const text =
  (words: string): Find =>
  (page) =>
    page.getByText(words)

const board = button('房态技师')
const free = tile('805')
/** Its guests owe something, and nobody is serving them. */
const taken = tile('804')
const newOrder = [taken, button('新增消费')]
const chooseTag: Find[] = [(page) => top(page).locator('.form-chips button').first(), button('确定')]
const addGoods: Find = (page) => top(page).getByRole('button', { name: '增加' }).first()
const ordered = text('新增消费成功')
const till = [taken, button('房间结账')]
const technician: Find[] = [
  (page) => top(page).getByRole('button', { name: '选技师' }).first(),
  (page) => page.getByRole('group', { name: '不限' }).getByRole('button').last(),
]
const cash: Find = (page) => page.getByRole('dialog', { name: '选择支付方式' }).getByText('现金')

const jobs: Job[] = [
  { what: 'open the room board', budget: 2, storeId: 11, before: [], taps: [board], end: free },
  {
    what: 'receive guests',
    budget: 2,
    storeId: 11,
    before: [board, free, button('接待开房')],
    taps: [button('确定')],
    end: text('接待开房成功！'),
  },
  {
    what: 'send a technician',
    budget: 2,
    storeId: 11,
    before: [board, free, button('调派技师'), ...technician],
    taps: [button('选好了')],
    end: text('调派成功'),
  },
  {
    what: 'from the board to the goods',
    budget: 2,
    storeId: 12,
    before: [board],
    taps: newOrder,
    end: addGoods,
  },
  {
    what: 'from the board to the goods, with hand tags',
    budget: 2,
    storeId: 11,
    before: [board],
    taps: [...newOrder, ...chooseTag],
    end: addGoods,
  },
  {
    what: 'send an order',
    budget: 2,
    storeId: 12,
    before: [board, ...newOrder, addGoods],
    taps: [button('确认下单')],
    end: ordered,
  },
  {
    what: 'send an order, with hand tags',
    budget: 2,
    storeId: 11,
    before: [board, ...newOrder, ...chooseTag, addGoods],
    taps: [button('确认下单')],
    end: ordered,
  },
  {
    what: 'from the board until the till can take money',
    budget: 4,
    storeId: 11,
    before: [board],
    taps: till,
    end: button('结账'),
  },
  {
    what: 'the same where gifts apply by themselves',
    budget: 5,
    storeId: 12,
    had: [['草本足疗', 2], '西湖龙井'],
    before: [board],
    taps: till,
    end: button('扫呗付款'),
  },
  {
    what: 'pay',
    budget: 3,
    storeId: 11,
    before: [board, ...till],
    taps: [button('结账'), cash, button('确定')],
    end: text('结账成功！'),
  },
]

/** Takes a long tap everywhere: it opens the menu of any room, and does the same as a short one elsewhere. */
const tap = (page: Page, find: Find) => find(page).click({ delay: 500 })

/** Lets replies through until this is there. Returns for each wait what was on its way. */
async function waitsFor(page: Page, find: Find) {
  const waits: string[] = []
  let isThere = false
  // Also notices what is there only for a moment, such as a toast.
  const seen = find(page)
    .waitFor()
    .then(() => (isThere = true))
  for (;;) {
    await settle(page)
    if (isThere) return waits
    const names = await page.evaluate(() => (window as unknown as OnLine).line.deliver())
    // Nothing is on its way any more: this shows what is missing.
    if (!names.length) await seen
    waits.push(names.join(' + '))
  }
}

async function measure(
  lab: Lab,
  { what, budget, storeId, had = ['桂花糕'], before, taps, end }: Job,
): Promise<Figure> {
  const store = await lab.store()
  const { world, time, lastRole } = store.backend
  billOf(world, storeId, time.now(), had)
  const { phone } = people.all
  const { id } = world.staff.find((one) => one.phone === phone && one.storeId === storeId)!
  lastRole.set(phone, { adminType: STAFF, id })
  const { page, close } = await store.phone('all')
  await page.addInitScript(putOnLine)
  await page.goto(store.address)
  await page.locator(staffHome.ready).first().waitFor()
  await atRest(page)
  for (const find of before) {
    await tap(page, find)
    await atRest(page)
  }

  await page.evaluate(() => (window as unknown as OnLine).line.slowDown())
  const waits: string[] = []
  for (const find of taps) {
    waits.push(...(await waitsFor(page, find)))
    await tap(page, find)
  }
  waits.push(...(await waitsFor(page, end)))
  await close()
  await store.close()
  return { what, measured: waits.length, budget, unit: 'in a row', remark: waits.join(' > ') }
}

/** Counts how many replies users wait for, one after the other, in the jobs that a store does all evening. */
export async function* waits(lab: Lab): AsyncGenerator<Figure> {
  for (const job of jobs) yield await measure(lab, job)
}
