import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { gunzipSync } from 'node:zlib'
import { upgradeWhenUsed } from '../areas/companies/upgradeCompany.ts'
import type { Company, Row } from '../core/call.ts'
import { loadSchema } from '../database/dumpSchema.ts'
import { type Sql, sql } from '../database/sql.ts'
import type { Caller, TestService } from './openTestService.ts'

const folder = join(import.meta.dirname, 'oldCompany')
const [id, schema] = [900, 'company_900']

/**
 * Opens "Rimau Trading", a registered company that version 1.38.5 made and used from October to December 2026, after
 * its upgrade. It has two debtors with orders, invoices and a receipt, an open till, plans, clocks, a leave budget
 * with a request, and an employee who has left. `before` changes what that version left behind.
 */
export async function openOldCompany(tested: TestService, before?: Sql) {
  const { service } = tested
  const { database, companies } = service
  const listed = JSON.parse(gunzipSync(await readFile(join(folder, 'listed.json.gz'))).toString()) as Company
  await database.rebuild(schema, async (db) => {
    await loadSchema(db, schema, join(folder, 'company.jsonl.gz'))
    await db.run(sql`insert into kestrova.companies
      select * from json_populate_record(null::kestrova.companies, ${JSON.stringify({ ...listed, id, schema })})`)
    if (before) await db.run(before)
  })
  await companies.reload()
  await upgradeWhenUsed(service)
  return {
    company: companies.find(id)!,
    rows: <T = Row>(query: Sql) => database.transaction(schema, (db) => db.rows<T>(query)),
    /** Signs "admin", its administrator, or "bala", a salesman with leave to take, in. */
    async signIn(login: 'admin' | 'bala'): Promise<Caller> {
      const secret = { grant_type: 'client_credentials', client_id: id, client_secret: `${login}:rimau-password` }
      return tested.callerOf(id, (await tested.anyone.post('/oauth/token', secret)).body.access_token)
    },
  }
}
