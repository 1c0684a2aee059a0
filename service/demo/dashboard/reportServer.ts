/*
 * Lets the service answer report requests of the demo companies itself. giveReportServer marks a
 * company by storing the user name; setUpReportServer finds companies by that mark and writes the
 * address and password into their settings; the routes accept that same user and password. A
 * company without the mark is left alone by the setup.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { drawGraph } from '../../areas/dashboard/reportGraphs.ts'
import type { Call, Company, Service } from '../../core/call.ts'
import { readLanguage } from '../../core/mailTexts.ts'
import { sql } from '../../database/sql.ts'
import { storeRecords } from '../../entities/storeRecords.ts'
import { drawPoster, type Poster } from '../notifications/drawPoster.ts'

const user = 'reports'
const userSetting = 'kv_api_htaccess_username'
/**
 * Worked out anew at each use instead of being kept. The stored setting and the check in
 * findCompany agree only while both sign the same text with the same key.
 */
const passwordOf = (service: Service) => service.secretKey.sign('demo report server')

/** Gives a demo company the small report server below, with three graphs for those who answer for the figures. */
export async function giveReportServer(call: Call): Promise<void> {
  // This changes a row and adds none: without that setting in the table no mark is left, and
  // setUpReportServer passes the company over.
  await call.db.run(sql`update qel_setting set qelt_action_value = ${user} where qelt_name = ${userSetting}`)
  const graphs = ['admin', 'sales', 'accounts'].flatMap((graph_userno) =>
    [1, 2, 3].map((graph_no) => ({ graph_userno, graph_no })),
  )
  await storeRecords(call, [{ GraphPreference: graphs }])
}

/** Tells the demo companies that have it where it is; the service's port may change from start to start. */
export async function setUpReportServer(service: Service): Promise<void> {
  for (const company of service.companies.list('DEMO')) {
    const settings = {
      kv_api_host: '127.0.0.1',
      kv_api_port: String(service.settings.port),
      kv_api_version: 'v1',
      kv_api_custid: String(company.id),
      kv_api_db_port: '5432',
    }
    // One transaction for each company, so its host, port and password change together.
    await service.database.transaction(company.schema, async (db) => {
      const isGiven = sql`qelt_name = ${userSetting} and qelt_action_value = ${user}`
      // This leaves only the transaction of this company; the loop goes on with the next.
      if (!(await db.row(sql`select from qel_setting where ${isGiven}`))) return
      for (const [name, value] of Object.entries(settings))
        await db.run(sql`update qel_setting set qelt_action_value = ${value} where qelt_name = ${name}`)
      // The password goes into qelt_secret, encrypted, unlike the settings above, which are plain
      // text in qelt_action_value.
      await db.run(
        sql`update qel_setting set qelt_secret = ${service.secretKey.encrypt(passwordOf(service))}
          where qelt_name = 'kv_api_htaccess_password'`,
      )
    })
  }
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
 * Stands in for a company's own report server in the demo: answers graphs and the pictures of messages, for the stored
 * sign-in only.
 */
export function addReportServer(server: FastifyInstance, service: Service): void {
  // Gives undefined for a wrong sign-in as well as for an id that is no demo company, so callers
  // answer both in the same way.
  const findCompany = (request: FastifyRequest, id: string): Company | undefined => {
    const expected = `Basic ${Buffer.from(`${user}:${passwordOf(service)}`).toString('base64')}`
    const company = service.companies.find(Number(id))
    return request.headers.authorization === expected && company?.custId === 'DEMO' ? company : undefined
  }
  server.get('/v1/modules/kestrova_dynamic/kestrova_report_api.php', async (request, reply) => {
    const { api_id = '', dashGraphNo = '' } = request.query as Record<string, string>
    const company = findCompany(request, api_id)
    const language = readLanguage(request.headers['accept-language'])
    // Without a company no transaction is opened. That, and a drawGraph that yields nothing, both
    // end as not found.
    const graph =
      company &&
      (await service.database.transaction(company.schema, (db) =>
        drawGraph(db, company, Number(dashGraphNo), language),
      ))
    return graph ? reply.type('image/svg+xml').send(graph) : reply.callNotFound()
  })
  server.get('/KestrovaNotes/Files/:company/:name', (request, reply) => {
    const { company, name } = request.params as Record<string, string>
    // The pictures are the same for all companies; the company in the path only serves the check
    // of the sign-in.
    const poster = posters[name!]
    if (!poster || !findCompany(request, company!)) return reply.callNotFound()
    return reply.type('image/svg+xml').send(drawPoster(poster))
  })
}
