import { type Sql, sql } from './sql.ts'

/** The day on which a moment lies for the company whose tables a query reads. */
export const dayOf = (moment: Sql): Sql => sql`(
  select (${moment} at time zone time_zone)::date from kestrova.companies where schema = current_schema())`

/** The day that it is there. */
export const today = dayOf(sql`now()`)
