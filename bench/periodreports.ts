import { Agent, request } from 'node:http'
import type pg from 'pg'
import { orderCalls } from '../common/actions/periodreports/periodReports.ts'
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

/** Orders of three lines each, laid in directly: saving them one by one would take half an hour. */
async function fillWithMillion(client: pg.Client) {
  const indexes = await client.query(
    `select indexname, indexdef from pg_indexes where schemaname = current_schema() and tablename in ('ord_header', 'ord_detail') and indexname not like '%_pkey'`,
  )
  for (const { indexname } of indexes.rows) await client.query(`drop index ${indexname}`)
  await client.query(`
    insert into ord_header (hd_doc, hd_transno, hd_type1, hd_type2, hd_refno, hd_trandate, hd_customer, hd_salesman, hd_store, hd_source, hd_active, hd_name1, hd_vat_amt, hd_xtax, hd_round, hd_amount, hd_sys_add_date)
    select 'AR-ORD', 5000000 + n, 'AR', 'SO', 'B' || n, day, 1 + (hashint4(n) & 15), 1 + (hashint4(n) >> 4 & 3), 1 + (hashint4(n) >> 8 & 3), 1 + (hashint4(n) >> 12 & 3), 1, 'Customer', 1.2, 0, 0, 21.2, day + n % 43200 * interval '1 second'
    from (select n, current_date - 1095 + (n::bigint * 1095 / 1000000)::integer as day from generate_series(1, 1000000) n) given`)
  await client.query(`
    insert into ord_detail (dt_transno, dt_transeqno, dt_type1, dt_type2, dt_trandate, dt_customer, dt_salesman, dt_prdcode, dt_active, dt_desc, dt_qty, dt_price, dt_amount, dt_gross_vat_amount)
    select hd_transno, line, hd_type1, hd_type2, hd_trandate, hd_customer, hd_salesman, 1 + (hashint4(hd_transno + line) & 127), 1, 'Product', 1, 20, 20, 1.2
    from ord_header, generate_series(1, 3) line where hd_transno between 5000001 and 6000000`)
  for (const { indexdef } of indexes.rows) await client.query(indexdef)
  await client.query('vacuum analyze ord_header, ord_detail, document_days')
}
