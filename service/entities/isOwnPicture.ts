import type { Table } from '../../common/dictionary/table.ts'
import type { Call, Row } from '../core/call.ts'
import { sql } from '../database/sql.ts'

/** The one change that needs no right: a user makes a picture that he uploaded the face of his own employee. */
export async function isOwnPicture({ db, session }: Call, table: Table, keys: Row, values: Row): Promise<boolean> {
  const isOwnRecord = table.entity === 'Employee' && String(keys.emp_id) === String(session.employeeId)
  if (!isOwnRecord || Object.keys(values).join() !== 'emp_picture1') return false
  const picture = await db.row(sql`select from kestrova.files where path = ${values.emp_picture1}
    and company_id = ${session.company.id} and user_no = ${session.userNo} and mime_type like 'image/%'`)
  return Boolean(picture)
}
