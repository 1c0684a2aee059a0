import type { Companies, Company, Service } from '../../core/call.ts'
import { logFault } from '../../core/logFault.ts'
import type { Language } from '../../core/mailTexts.ts'
import type { Database, Db } from '../../database/database.ts'
import { announce } from '../../database/News.ts'
import { quote, raw, sql } from '../../database/sql.ts'
import { equipCompany } from './equipCompany.ts'

const columns = sql`id, cust_id as "custId", name, schema, time_zone as "timeZone", is_public as "isPublic"`

/**
 * The list of whole companies, which follows what other services add. The demo companies, whose passwords many know,
 * are on it only with `hasDemo`; nobody can sign in to them otherwise.
 */
export async function openCompanies(database: Database, hasDemo: boolean): Promise<Companies> {
  let companies: Company[] = []
  let reading: Promise<unknown> = Promise.resolve()
  const read = async () => {
    companies = await database.rows<Company>(
      sql`select ${columns} from kestrova.companies where is_whole and (${hasDemo} or cust_id <> 'DEMO') order by id`,
    )
  }
  // One after the other, so that an older list never takes the place of a newer one.
  const reload = () => (reading = reading.then(read, read)) as Promise<void>
  database.news.on('companies', () => {
    if (!database.news.isHeard || database.isClosed) return
    reload().catch((error: unknown) => logFault('The companies could not be read', error))
  })
  await reload()
  return {
    find: (id) => companies.find((company) => company.id === id),
    list: (custId) =>
      companies.filter((company) => custId === undefined || company.custId.toLowerCase() === custId.toLowerCase()),
    reload,
  }
}

/**
 * Makes a company with its tables and standard records, named in its language. Nobody sees it before `finishCompany`.
 */
export async function beginCompany(
  service: Service,
  wanted: Omit<Company, 'id' | 'schema'>,
  language?: Language,
): Promise<Company> {
  const [next] = await service.database.rows<{ id: number }>(
    sql`select nextval(pg_get_serial_sequence('kestrova.companies', 'id')) as id`,
  )
  const company = { ...wanted, id: next!.id, schema: `company_${next!.id}` }
  const { id, custId, name, schema, timeZone, isPublic } = company
  await service.database.rebuild(schema, async (db) => {
    await db.run(sql`
      insert into kestrova.companies (id, cust_id, name, founded_as, schema, time_zone, is_public, is_whole)
      values (${id}, ${custId}, ${name}, ${name}, ${schema}, ${timeZone}, ${isPublic}, false)`)
    await equipCompany(service, db, company, { isNew: true, language })
  })
  return company
}

/** Puts a company on the list of every service. */
export async function finishCompany({ database, companies }: Service, { id, schema }: Company): Promise<void> {
  await database.transaction(schema, async (db) => {
    await db.run(sql`update kestrova.companies set is_whole = true where id = ${id}`)
    db.atEnd(announce('companies'))
  })
  await companies.reload()
}

/**
 * Lists a company as its own first record has it: under its name at the sign-in, in mails and at its clock stations, and
 * with its time zone. True when it lies in another zone from now on.
 */
export async function relistCompany(db: Db, { id }: Company): Promise<boolean> {
  const [relisted] = await db.rows<{ is_moved: boolean }>(sql`
    update kestrova.companies listed set name = comp_name, time_zone = coalesce(comp_time_zone, old.time_zone)
    from kestrova.companies old, companymst
    where listed.id = ${id} and old.id = listed.id and comp_id = 1
      and (old.name, old.time_zone) <> (comp_name, coalesce(comp_time_zone, old.time_zone))
    returning listed.time_zone <> old.time_zone as is_moved`)
  if (relisted) db.atEnd(announce('companies'))
  return Boolean(relisted?.is_moved)
}

/** Removes a company that was begun and not finished. */
export const abandonCompany = (database: Database, { id, schema }: Company): Promise<void> =>
  database.rebuild(schema, async (db) => {
    if (await db.run(sql`delete from kestrova.companies where id = ${id} and not is_whole`))
      await db.run(raw(`drop schema if exists ${quote(schema)} cascade`))
  })

/** Removes what kills have left unfinished: all of one customer, else what nobody can be at work on any more. */
export async function removeUnfinished(database: Database, custId?: string): Promise<void> {
  const isMeant = custId ? sql`cust_id = ${custId}` : sql`at < now() - interval '1 hour'`
  const left = await database.rows<Company>(
    sql`select ${columns} from kestrova.companies where not is_whole and ${isMeant}`,
  )
  for (const company of left) await abandonCompany(database, company)
}
