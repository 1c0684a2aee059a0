import type { FastifyInstance, FastifyRequest } from 'fastify'
import type { Company, Service } from '../core/call.ts'
import { type Sql, sql } from '../database/sql.ts'

const user = 'reports'
const passwordOf = (service: Service) => service.secretKey.sign('demo report server')

/** Points the demo companies at the small report server below; the service's port may change from start to start. */
export async function setUpReportServer(service: Service): Promise<void> {
  for (const company of service.companies.list('DEMO')) {
    const settings = { kv_api_host: '127.0.0.1', kv_api_port: String(service.settings.port), kv_api_version: 'v1', kv_api_custid: String(company.id), kv_api_db_port: '5432', kv_api_htaccess_username: user }
    await service.database.transaction(company.schema, async (db) => {
      for (const [name, value] of Object.entries(settings)) await db.run(sql`update qel_setting set qelt_action_value = ${value} where qelt_name = ${name}`)
      await db.run(sql`update qel_setting set qelt_secret = ${service.secretKey.encrypt(passwordOf(service))} where qelt_name = 'kv_api_htaccess_password'`)
      await db.run(sql`insert into graph_preference (graph_userno, graph_no) select user_no, graph_no from usermst, unnest(${Object.keys(graphs).map(Number)}::integer[]) graph_no on conflict do nothing`)
    })
  }
}

interface Graph {
  title: string
  /** Rows of `label` and `value`, value in thousands. */
  query: Sql
}

const months = (table: 'bill_header' | 'ord_header') => {
  const source = table === 'bill_header' ? sql`bill_header where hd_doc = 'AR-BIL'` : sql`ord_header where hd_doc = 'AR-ORD'`
  return sql`select to_char(month, 'Mon') as label, coalesce((select sum(hd_amount) / 1000 from (select hd_amount, hd_trandate from ${source}) document where date_trunc('month', hd_trandate) = month), 0) as value
    from generate_series(date_trunc('month', now()) - interval '11 months', date_trunc('month', now()), interval '1 month') month order by month`
}

const graphs: Readonly<Record<number, Graph>> = {
  1: { title: 'Sales of the last 12 months, thousand', query: months('bill_header') },
  2: { title: 'Orders of the last 12 months, thousand', query: months('ord_header') },
  3: {
    title: 'Sales by store this year, thousand',
    query: sql`select st_code as label, coalesce(sum(hd_amount), 0) / 1000 as value from storemst left join bill_header on hd_store = st_no and hd_doc = 'AR-BIL' and hd_trandate >= date_trunc('year', now()) group by st_code order by st_code`,
  },
}

/** Stands in for a company's report server in the demo: draws graphs from the saved documents, for the stored sign-in only. */
export function addReportServer(server: FastifyInstance, service: Service): void {
  const findCompany = (request: FastifyRequest, id: string): Company | undefined => {
    const expected = `Basic ${Buffer.from(`${user}:${passwordOf(service)}`).toString('base64')}`
    const company = service.companies.find(Number(id))
    return request.headers.authorization === expected && company?.custId === 'DEMO' ? company : undefined
  }
  server.get('/v1/modules/kestrova_dynamic/kestrova_report_api.php', async (request, reply) => {
    const { api_id = '', dashGraphNo = '' } = request.query as Record<string, string>
    const company = findCompany(request, api_id)
    const graph = graphs[Number(dashGraphNo)]
    if (!company || !graph) return reply.callNotFound()
    const bars = await service.database.transaction(company.schema, (db) => db.rows<Bar>(graph.query))
    return reply.type('image/svg+xml').send(drawBars(graph.title, bars))
  })
  server.get('/KestrovaNotes/Files/:company/:name', (request, reply) => {
    const { company, name } = request.params as Record<string, string>
    if (!findCompany(request, company!)) return reply.callNotFound()
    return reply.type('image/svg+xml').send(drawPoster(name!.replace(/\.\w+$/, '').replace(/[-_]/g, ' ')))
  })
}

interface Bar {
  label: string
  value: number
}

const text = (words: string) => words.replace(/[<>&]/g, (character) => `&#${character.charCodeAt(0)};`)
const font = 'font-family="IBM Plex Sans, sans-serif" fill="#465256"'

function drawBars(title: string, bars: readonly Bar[]): string {
  const highest = Math.max(1, ...bars.map(({ value }) => value))
  const step = 560 / bars.length
  const drawn = bars.map(({ label, value }, place) => {
    const height = (value / highest) * 220
    const left = 20 + place * step
    const fill = place === bars.length - 1 ? '#005d6e' : '#7dc4d5'
    return `<rect x="${left + step * 0.15}" y="${290 - height}" width="${step * 0.7}" height="${height}" fill="${fill}"/>
      <text x="${left + step / 2}" y="310" text-anchor="middle" font-size="12" ${font}>${text(label)}</text>
      <text x="${left + step / 2}" y="${284 - height}" text-anchor="middle" font-size="11" ${font}>${Math.round(value)}</text>`
  })
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 600 330"><rect width="600" height="330" fill="#fff"/>
    <text x="20" y="28" font-size="16" font-weight="600" font-family="IBM Plex Sans, sans-serif" fill="#131f23">${text(title)}</text>
    <line x1="20" x2="580" y1="290" y2="290" stroke="#7c888c"/>${drawn.join('')}</svg>`
}

const drawPoster = (title: string) => `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 800 400"><rect width="800" height="400" fill="#d7eef4"/><rect x="40" y="40" width="720" height="320" fill="#fff"/>
  <text x="400" y="215" text-anchor="middle" font-size="40" font-weight="600" font-family="IBM Plex Sans, sans-serif" fill="#005d6e">${text(title)}</text></svg>`
