import { createHash } from 'node:crypto'
import { buildRouteTree } from '../../../common/routes/routeTree.ts'
import { countryAt } from '../../../common/rules/countryAt.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Call, Company, Service } from '../../core/call.ts'
import type { Language } from '../../core/mailTexts.ts'
import type { Db } from '../../database/database.ts'
import { quote, raw, sql } from '../../database/sql.ts'
import { describeSchema, makeSchema } from '../../database/updateSchema.ts'
import { storeRecords } from '../../entities/storeRecords.ts'
import { standardRoles } from '../access/standardRoles.ts'
import { storeRoutes } from '../access/storeRoutes.ts'
import { postUnposted } from '../ledger/postUnposted.ts'
import { findFirstRoles } from './findFirstRoles.ts'
import { giveRecords, standardLabels } from './giveRecords.ts'
import { type GivenRoles, giveRoles } from './giveRoles.ts'
import { localRecords } from './localRecords.ts'
import { neededRecords } from './standard/neededRecords.ts'

/** What a company has been given of the standard. Each is given once: what it has changed or removed since stays so. */
interface Given {
  records: readonly string[]
  roles: GivenRoles
}

const tree = buildRouteTree()

/** Number of the last list of `mends` in `upgradeCompany.ts`. Companies that lack nothing else get it too. */
const lastMends = 14

/** Print of all that this version gives a company. A schema that has it all carries it as its comment. */
export const versionPrint = createHash('sha256')
  .update(JSON.stringify([describeSchema(), tree, standardRoles, standardLabels, neededRecords, lastMends]))
  .digest('hex')

/**
 * Gives a company what it lacks of this version: a new one its tables, and any its routes, roles with their grants,
 * settings, number series and lists. Answers what was refused.
 */
export async function equipCompany(
  service: Service,
  db: Db,
  company: Company,
  { isNew = false, language = 'en' }: { isNew?: boolean; language?: Language } = {},
): Promise<string[]> {
  const call = { ...callOf(service, db, company), language }
  if (isNew) await makeSchema(db, company.schema)
  const stored = await db.row<{ given: Given | null }>(
    sql`select given from kestrova.companies where id = ${company.id}`,
  )
  const given = stored!.given ?? { records: [], roles: await findFirstRoles(db) }
  await storeRoutes(db)
  const roles = await giveRoles(call, tree, given.roles)
  if (isNew) {
    const own = {
      comp_name: company.name,
      comp_custid: company.custId,
      comp_regdate: todayIn(company.timeZone),
      comp_country: countryAt(company.timeZone),
      comp_time_zone: company.timeZone,
    }
    await storeRecords(call, [...localRecords(company.timeZone, language), { Company: [own] }])
  }
  const { records, refused } = isNew ? { records: standardLabels, refused: [] } : await giveRecords(call, given.records)
  // The versions that kept no account of what they gave had no books at first.
  if (!isNew && !stored!.given) await postUnposted(db)
  await db.run(
    sql`update kestrova.companies set given = coalesce(given, '{}') || ${JSON.stringify({ records, roles })}::jsonb
      where id = ${company.id}`,
  )
  if (isNew) await noteVersion(db, company, versionPrint)
  return refused
}

/**
 * Writes on a schema how far it has come: the print of this version once it is whole, else nothing. That the company has
 * had all mends is kept where backups have it too.
 */
export async function noteVersion(db: Db, { id, schema }: Company, print: string): Promise<void> {
  await db.run(sql`update kestrova.companies set given = given || ${JSON.stringify({ mends: lastMends })}::jsonb
    where id = ${id}`)
  await db.run(raw(`comment on schema ${quote(schema)} is '${print}'`))
}

/** Runs work in a company with the rights of the service itself. */
export const asService = <T>(service: Service, company: Company, work: (call: Call) => Promise<T>): Promise<T> =>
  service.database.transaction(company.schema, (db) => work(callOf(service, db, company)))

const rights = new Map(tree.map(({ route_path }) => [route_path, 'full' as const]))

/** A call within a transaction of a company, with the rights of the service itself. */
export function callOf(service: Service, db: Db, company: Company): Call {
  const session = {
    company,
    userNo: 1,
    login: 'service',
    employeeId: null,
    rights,
    leftOut: new Set<string>(),
    family: '',
  }
  return { service, db, session, address: '', receivedAt: Date.now(), language: 'en' }
}
