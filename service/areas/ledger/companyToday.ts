import { sql } from '../../database/sql.ts'

/** The company's present day, in SQL. */
export const companyToday = sql`(
  now() at time zone (select time_zone from kestrova.companies where schema = current_schema()))::date`
