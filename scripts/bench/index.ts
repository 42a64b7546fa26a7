import { back } from './back'
import { boards } from './boards'
import { Lab } from './lab'
import { memory } from './memory'
import { openings } from './pages'
import { reports } from './reports'
import { start } from './start'
import { waits } from './waits'

/*
 * Measures a production build in Chromium, where time counts on a processor slowed down four times. Fails if a figure
 * exceeds its budget.
 * `npm run bench -- boards` runs one of the measurements, `npm run bench -- pages wine` measures only some pages.
 */
const measurements = { start, waits, memory, boards, back, reports, pages: openings }
const [only, part] = process.argv.slice(2)
const chosen = Object.entries(measurements).filter(([name]) => !only || name === only)
if (!chosen.length) throw new Error(`Choose one of: ${Object.keys(measurements).join(', ')}`)

const lab = await Lab.open()
let over = 0
try {
  for (const [, measure] of chosen)
    for await (const { what, measured, budget, unit, remark } of measure(lab, part)) {
      const holds = measured <= budget
      if (!holds) over++
      const figure = `${+measured.toFixed(unit === 'ms' ? 0 : 1)} ${unit} (at most ${budget})`
      console.log(`${holds ? ' ok ' : 'OVER'}  ${what}: ${figure}${remark ? `; ${remark}` : ''}`)
    }
} finally {
  await lab.close()
}
console.log(over ? `${over} over their budget` : 'All within their budgets')
process.exitCode = over ? 1 : 0
