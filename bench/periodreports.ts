import { orderCalls, type ReportCall } from '../common/actions/periodreports/periodReports.ts'
import { connect } from './connect.ts'
import { fillWithMillion } from './fillWithMillion.ts'
import { type Figure, hasRows, percentile95, timeRuns } from './measure.ts'
import type { BenchService } from './startService.ts'

type Values = Record<string, string | number>
type Timed = readonly [name: string, pathOf: (run: number) => string]

/** Every order report on a million orders of three years; the slowest of them counts. */
export async function measureReports(service: BenchService): Promise<Figure[]> {
  await service.inDatabase(fillWithMillion)
  const { send, end } = await connect(service)
  const { name, value } = await timeSlowest(send, pathsOf(orderCalls, { hd_type1: 'AR', bilctrl_doc: 'AR-ORD' }))
  end()
  return [{ name: `Slowest report of a million orders (${name})`, value, unit: 'ms', limit: { most: 300 } }]
}

/**
 * The call that takes longest at the 95th percentile. Some stores or customers had no business in a period, but a report
 * that finds none for anybody measures nothing, unless it asks for today, which has hardly begun.
 */
export async function timeSlowest(send: (method: string, path: string) => Promise<unknown>, calls: readonly Timed[]) {
  let slowest = { name: '', value: 0 }
  for (const [name, pathOf] of calls) {
    let isFound = pathOf(0).includes('/Today/')
    const ask = async (run: number) => (isFound = hasRows(await send('GET', pathOf(run))) || isFound)
    const value = percentile95(await timeRuns(20, ask))
    if (!isFound) throw new Error(`${name} finds nothing.`)
    if (value > slowest.value) slowest = { name, value }
  }
  return slowest
}

/** The calls as a screen makes them, with `given` in their paths. Documents come by pages of 500. */
export const pathsOf = (calls: readonly ReportCall[], given: Values): Timed[] =>
  calls.map(({ name, level, action }) => [
    name,
    (run) => fill(action.path, run, given) + (level === 'documents' ? '?limit=500' : ''),
  ])

/** Asks for another store, customer and so on in each run, always in months that are over. */
function fill(path: string, run: number, given: Values): string {
  const lastMonth = new Date()
  lastMonth.setUTCDate(0)
  const values: Values = {
    ...given,
    pos_sales_only: run % 2,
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
