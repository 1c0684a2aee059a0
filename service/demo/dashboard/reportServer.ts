import type { FastifyInstance, FastifyRequest } from 'fastify'
import type { Company, Service } from '../../core/call.ts'
import { type Language, readLanguage } from '../../core/mailTexts.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { type Bar, drawBars } from './drawBars.ts'
import { drawPoster, type Poster } from '../notifications/drawPoster.ts'

const user = 'reports'
const passwordOf = (service: Service) => service.secretKey.sign('demo report server')

/** Points the demo companies at the small report server below; the service's port may change from start to start. */
export async function setUpReportServer(service: Service): Promise<void> {
  for (const company of service.companies.list('DEMO')) {
    const settings = {
      kv_api_host: '127.0.0.1',
      kv_api_port: String(service.settings.port),
      kv_api_version: 'v1',
      kv_api_custid: String(company.id),
      kv_api_db_port: '5432',
      kv_api_htaccess_username: user,
    }
    await service.database.transaction(company.schema, async (db) => {
      for (const [name, value] of Object.entries(settings))
        await db.run(sql`update qel_setting set qelt_action_value = ${value} where qelt_name = ${name}`)
      await db.run(
        sql`update qel_setting set qelt_secret = ${service.secretKey.encrypt(passwordOf(service))}
          where qelt_name = 'kv_api_htaccess_password'`,
      )
    })
  }
}

interface Graph {
  title: Readonly<Record<Language, string>>
  /** Its bars, values in thousands; months are labelled by their first day. */
  query: Sql
}

const months = (table: 'bill_header' | 'ord_header') => {
  const source =
    table === 'bill_header' ? sql`bill_header where hd_doc = 'AR-BIL'` : sql`ord_header where hd_doc = 'AR-ORD'`
  return sql`select to_char(month, 'YYYY-MM-DD') as label, month = date_trunc('month', now()) as is_current,
    coalesce((select sum(hd_amount) / 1000 from (select hd_amount, hd_trandate
      from ${source} and hd_active = 1) document where date_trunc('month', hd_trandate) = month), 0) as value
    from generate_series(date_trunc('month', now()) - interval '11 months', date_trunc('month', now()),
      interval '1 month') month order by month`
}

const graphs: Readonly<Record<number, Graph>> = {
  1: {
    title: { en: 'Sales of 12 months, RM thousand', th: 'ยอดขาย 12 เดือน (พันริงกิต)', zh: '近 12 个月销售额（千令吉）' },
    query: months('bill_header'),
  },
  2: {
    title: { en: 'Orders of 12 months, RM thousand', th: 'ใบสั่งขาย 12 เดือน (พันริงกิต)', zh: '近 12 个月订单额（千令吉）' },
    query: months('ord_header'),
  },
  3: {
    title: {
      en: 'Sales by store this year, RM thousand',
      th: 'ยอดขายปีนี้ตามคลัง/สาขา (พันริงกิต)',
      zh: '今年各仓库/门店销售额（千令吉）',
    },
    query: sql`select st_code as label, false as is_current, coalesce(sum(hd_amount), 0) / 1000 as value
      from storemst left join bill_header on hd_store = st_no and hd_doc = 'AR-BIL' and hd_active = 1
        and hd_trandate >= date_trunc('year', now()) group by st_code order by st_code`,
  },
}

/** Pictures of the broadcast messages by file name. */
const posters: Readonly<Record<string, Poster>> = {
  'stock-count.svg': {
    title: 'Who counts where',
    rows: [
      ['A', 'Dry goods: warehouse team'],
      ['B', 'Drinks: drivers'],
      ['C', 'Household: office'],
    ],
  },
  'delivery-days.svg': {
    title: 'New delivery days',
    rows: [
      ['Mon', 'Klang Valley'],
      ['Wed', 'Penang and Kedah'],
      ['Fri', 'Johor and Melaka'],
    ],
  },
}

/**
 * Stands in for a company's report server in the demo: draws graphs from the saved documents, for the stored sign-in
 * only.
 */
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
    const language = readLanguage(request.headers['accept-language'])
    const month = new Intl.DateTimeFormat(language, { month: 'narrow', timeZone: 'UTC' })
    for (const bar of bars) if (/^\d{4}-\d\d-01$/.test(bar.label)) bar.label = month.format(new Date(bar.label))
    return reply.type('image/svg+xml').send(drawBars(graph.title[language], bars))
  })
  server.get('/KestrovaNotes/Files/:company/:name', (request, reply) => {
    const { company, name } = request.params as Record<string, string>
    const poster = posters[name!]
    if (!poster || !findCompany(request, company!)) return reply.callNotFound()
    return reply.type('image/svg+xml').send(drawPoster(poster))
  })
}
