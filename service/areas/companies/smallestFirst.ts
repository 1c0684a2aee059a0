import type { Company, Service } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

/** The companies in the order of their data's size, as the database has last noted it. */
export async function smallestFirst({ database, companies }: Service): Promise<Company[]> {
  const sizes = await database.rows<{ schema: string; pages: number }>(sql`
    select nspname as schema, sum(relpages) as pages from pg_class join pg_namespace on pg_namespace.oid = relnamespace
    where relkind = 'r' group by nspname`)
  const pages = new Map(sizes.map((one) => [one.schema, one.pages]))
  const sizeOf = ({ schema }: Company) => pages.get(schema) ?? 0
  return companies.list().toSorted((one, other) => sizeOf(one) - sizeOf(other))
}
