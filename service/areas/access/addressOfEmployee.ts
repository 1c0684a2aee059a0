import { type Sql, sql } from '../../database/sql.ts'
import { mayEnter } from './mayEnter.ts'

/** Where the employee of a query gets his mails: at his own address, else at that of his account. */
export const addressOfEmployee: Sql = sql`coalesce(nullif(trim(emp_email), ''), (
  select user_email from usermst where user_emp_id = emp_id and user_email <> '' and ${mayEnter}
  order by user_email_confirm desc, user_no limit 1))`
