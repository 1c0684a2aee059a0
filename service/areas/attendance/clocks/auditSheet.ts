import { showDay } from '../../../../common/rules/businessDays.ts'
import type { CheckField } from '../../../../common/rules/sheetPairs.ts'
import { minuteAt } from '../../../../common/rules/wallClock.ts'
import type { Call, Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { audit, type Changed } from '../../../entities/audit.ts'
import type { Sheet } from './sheetRecords.ts'

/** Enters corrected times in the audit log, as "Clock-Out: 19:01 → 18:45". */
export async function auditTimes(
  call: Call,
  before: Sheet,
  after: Sheet,
  fields: readonly CheckField[],
): Promise<void> {
  const show = (time: string | null | undefined) => {
    if (!time) return ''
    const [date, minute] = minuteAt(call.session.company.timeZone, Date.parse(time)).split(' ') as [string, string]
    return date === before.time_checkdate ? minute : `${showDay(date)} ${minute}`
  }
  const changed = fields.map((field): Changed => [nameOf(field), show(before[field]), show(after[field])])
  await auditSheet(call, before, changed)
}

/** Enters typed hours in the audit log, as "Hours Rounded: 8.00 → 9.50". Hours that are approved as they stand need no row. */
export async function auditHours(call: Call, before: Sheet, hours: Row): Promise<void> {
  const show = (value: unknown) => Number(value ?? 0).toFixed(2)
  const shown = Object.keys(hours).map((field) => [field, show(before[field]), show(hours[field])] as const)
  await auditSheet(
    call,
    before,
    shown.filter(([, former, now]) => former !== now),
  )
}

async function auditSheet(call: Call, { time_id, time_empid, time_checkdate }: Sheet, fields: readonly Changed[]) {
  if (!fields.length) return
  const employee = await call.db.row<{ name: string }>(sql`
    select concat_ws(' ', emp_code, emp_firstname, emp_lastname) as name from thp_employee where emp_id = ${time_empid}`)
  const text = `${employee!.name} · ${showDay(time_checkdate)}`
  audit(call, 'TimeSheet', 'Modify', [{ key: time_id!, text, fields }])
}

/** The regular times are called what the card calls them. */
const nameOf = (field: CheckField) => field.replace(/^time_check/, 'clock_')
