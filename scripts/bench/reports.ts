import type { Api } from '../../contract'
import { act } from '../../backend/api'
import { Backend } from '../../backend/backend'
import { dateOf, DAY } from '../../backend/core/time'
import { reportEndpoints } from '../../backend/api/reports'
import { people } from '../../backend/seed/people'
import { median, summary, type Figure } from './lab'

const TRIES = 15

/**
 * Measures how long each report over three months keeps the backend busy, because the boards get no live frames
 * meanwhile.
 */
export async function* reports(): AsyncGenerator<Figure> {
  const backend = new Backend({ secret: '' })
  const now = backend.time.now()
  const [from, to] = [dateOf(now - 90 * DAY), dateOf(now)]
  const query = {
    storeId: 11,
    timeStart: from,
    timeEnd: to,
    startTime: from,
    endTime: to,
    checkOutType: 1,
    queryType: 0,
    offset: 1,
    size: 100,
  }
  const figures = []
  for (const { name } of Object.values(reportEndpoints)) {
    const tries = []
    for (let i = 0; i < TRIES; i++) {
      // Measures processor time, so that other programs on this machine make no difference.
      const begun = process.cpuUsage()
      await act(backend, people.owner.phone, name, query as unknown as Api[typeof name]['params'])
      tries.push(process.cpuUsage(begun).user / 1000)
    }
    figures.push({ what: name.split('/').slice(-2).join('/'), measured: median(tries) })
  }
  yield { ...summary('a report of three months, in the backend', figures), budget: 50, unit: 'ms' }
}
