import { timeSheet } from '../../../../common/dictionary/people/timeSheet.ts'
import type { Call, Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { change } from '../../../entities/save.ts'
import { auditHours } from './auditSheet.ts'
import type { Decision, Sheet } from './sheetRecords.ts'

/** Approves or denies a locked sheet with the rounded hours that are paid. It stays so until a clock changes it. */
export async function settleSheet(call: Call, timeId: number, decision: Decision, roundedHours: Row): Promise<void> {
  const sheet = await call.db.row<Sheet>(sql`select * from thp_timesheet where time_id = ${timeId}`)
  await auditHours(call, sheet!, roundedHours)
  await change(call, timeSheet, { time_id: timeId }, { ...roundedHours, time_approval_status: decision })
}
