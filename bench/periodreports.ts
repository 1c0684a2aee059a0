import { Agent, request } from 'node:http'
import { orderCalls } from '../common/actions/periodreports/periodReports.ts'
import { fillWithMillion } from './fillWithMillion.ts'
import { type Figure, percentile95, timeRuns } from './measure.ts'
import type { BenchService } from './startService.ts'

/** Every order report on a million orders of three years; the slowest of them counts. */
export async function measureReports(service: BenchService): Promise<Figure[]> {
  await service.inDatabase(fillWithMillion)
  const headers = await service.signIn('admin')
  const agent = new Agent({ keepAlive: true })
  const ask = (path: string) =>
    new Promise<void>((resolve, reject) => {
      const call = request(service.url + path, { agent, headers }, (reply) => {
        reply.resume()
        reply.on('end', () =>
          reply.statusCode === 200 ? resolve() : reject(new Error(`${path}: ${reply.statusCode}`)),
        )
      })
      call.on('error', reject)
      call.end()
    })
  const slowest = { name: '', value: 0 }
  for (const { name, level, action } of orderCalls) {
    // Documents come by pages of 500.
    const times = await timeRuns(20, (run) => ask(fill(action.path, run) + (level === 'documents' ? '?limit=500' : '')))
    const value = percentile95(times)
    if (value > slowest.value) Object.assign(slowest, { name, value })
  }
  agent.destroy()
  return [
    {
      name: `Slowest report of a million orders (${slowest.name})`,
      value: slowest.value,
      unit: 'ms',
      limit: { most: 300 },
    },
  ]
}

/** Asks for another store, customer and so on in each run, always in months that are over. */
function fill(path: string, run: number): string {
  const lastMonth = new Date()
  lastMonth.setUTCDate(0)
  const values: Record<string, string | number> = {
    hd_type1: 'AR',
    bilctrl_doc: 'AR-ORD',
    hd_trandate: lastMonth.toISOString().slice(0, 10),
    year: lastMonth.getUTCFullYear(),
    year_number: lastMonth.getUTCFullYear(),
    month_number: lastMonth.getUTCMonth() + 1,
    week: 1 + run,
    week_number: 1 + run,
    hour: run % 12,
  }
  return path.replace(/:(\w+)/g, (_, field: string) => String(values[field] ?? 1 + (run % 4)))
}
