import { name, type Sql, sql } from '../database/sql.ts'

/** `hasLeft` of the common rules about the employees of a query: whoever changes one changes both. */
export const hasLeft = (date: Sql): Sql =>
  sql`(${isGone(name('emp_dateresigned'), date)} or ${isGone(name('emp_dateretired'), date)})`

const isGone = (left: Sql, date: Sql) =>
  sql`coalesce(${left} <= ${date}, false) and not coalesce(emp_daterejoined between ${left} and ${date}, false)`
