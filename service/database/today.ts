import { sql } from './sql.ts'

/** The day that it is for the company whose tables a query reads. */
export const today = sql`(
  select (now() at time zone time_zone)::date from kestrova.companies where schema = current_schema())`
