import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Browser } from '@playwright/test'
import { build } from 'vite'
import { signInAs } from '../../backend/api/account'
import { Backend } from '../../backend/backend'
import { writePast } from '../../backend/ledger/books'
import { people } from '../../backend/seed/people'
import { serve } from '../../backend/server'
import { findChromium } from '../browser.mjs'

const SLOWDOWN = 4
const secret = (process.env.VITE_SIGN_SECRET = 'bench')

export interface Figure {
  what: string
  measured: number
  budget: number
  unit: string
  /** Further observations, which have no budget. */
  remark?: string
}

export type Store = Awaited<ReturnType<Lab['store']>>
export type Phone = Awaited<ReturnType<Store['phone']>>

export const median = (values: number[]) => values.toSorted((a, b) => a - b)[values.length >> 1]!

/**
 * Sums up many figures by the worst, which has to stay within the budget. The remark names the three worst and the
 * median.
 */
export function summary(what: string, figures: { what: string; measured: number }[]) {
  const worst = figures.toSorted((a, b) => b.measured - a.measured)
  const named = worst.slice(0, 3).map((one) => `${one.what} ${one.measured.toFixed()}`)
  const middle = median(figures.map((one) => one.measured)).toFixed()
  return { what, measured: worst[0]!.measured, remark: `median ${middle}; ${named.join(', ')}` }
}

/** A production build of the app, and a Chromium to run it in. */
export class Lab {
  private constructor(
    private readonly app: string,
    private readonly browser: Browser,
  ) {}

  static async open() {
    const outDir = mkdtempSync(join(tmpdir(), 'store-floor-bench-'))
    // The build for tests is the production build, plus one line that lets the bench open pages.
    await build({ mode: 'test', envDir: false, logLevel: 'warn', build: { outDir } })
    return new Lab(outDir, await chromium.launch({ executablePath: findChromium() }))
  }

  /** A running backend. Its past is written before the measurement, since a real backend has its past, too. */
  async store(rooms?: number) {
    const backend = new Backend({ secret, rooms })
    writePast(backend.world)
    const { address, close } = await serve(backend, { port: 0, app: this.app })
    return { backend, address, close, phone: (who?: keyof typeof people) => this.phone(backend, who) }
  }

  /** A phone on which the app has never run. */
  private async phone(backend: Backend, who?: keyof typeof people) {
    const context = await this.browser.newContext({
      viewport: { width: 390, height: 844 },
      deviceScaleFactor: 2,
      hasTouch: true,
      isMobile: true,
    })
    // tsx wraps named functions in a helper `__name`, which doesn't exist in the page that some of them are sent to.
    await context.addInitScript('window.__name = (named) => named')
    await context.addInitScript(
      (entries) => {
        for (const [key, value] of Object.entries(entries)) localStorage.setItem(key, JSON.stringify(value))
      },
      who ? signInAs(backend, people[who].phone) : {},
    )
    const page = await context.newPage()
    const session = await context.newCDPSession(page)
    const slowDown = () => session.send('Emulation.setCPUThrottlingRate', { rate: SLOWDOWN })
    return { page, session, slowDown, close: () => context.close() }
  }

  async close() {
    await this.browser.close()
    rmSync(this.app, { recursive: true, force: true })
  }
}
