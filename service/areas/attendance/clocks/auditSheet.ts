import { timeSheet } from '../../../../common/dictionary/people/timeSheet.ts'
import { showDay } from '../../../../common/rules/businessDays.ts'
import type { CheckField } from '../../../../common/rules/sheetPairs.ts'
import { minuteAt } from '../../../../common/rules/wallClock.ts'
import type { Call, Row } from '../../../core/call.ts'
import { sql } from '../../../database/sql.ts'
import { audit, type Changed } from '../../../entities/audit.ts'
import type { Sheet } from './sheetRecords.ts'
import type { WorkedDay } from './workOutSheets.ts'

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
  await auditSheets(call, [{ sheet: before, fields: changed }])
}

/** Enters typed hours in the audit log, as "Hours Rounded: 8.00 → 9.50". Hours that are approved as they stand need no row. */
export const auditHours = (call: Call, before: Sheet, hours: Row): Promise<void> =>
  auditSheets(call, [{ sheet: before, fields: changedHours(before, hours) }])

/**
 * Enters what becomes of paid hours by another plan or a moved clock: whoever changes them so is named as one who types
 * them. A day that had none yet is only planned late.
 */
export function auditRefiled(call: Call, days: readonly WorkedDay[]): Promise<void> {
  const paid = days.flatMap(({ sheet, stored, isChanged }) =>
    stored && isChanged && paidFields.some((field) => Number(stored[field])) ? { sheet, stored } : [],
  )
  const hoursOf = (sheet: Sheet) => Object.fromEntries(paidFields.map((field) => [field, sheet[field]]))
  return auditSheets(
    call,
    paid.map(({ sheet, stored }) => ({ sheet: stored, fields: changedHours(stored, hoursOf(sheet)) })),
  )
}

const paidFields = Object.keys(timeSheet.columns).filter((field) => field.includes('roundedtime'))

function changedHours(before: Sheet, hours: Row): Changed[] {
  const show = (value: unknown) => Number(value ?? 0).toFixed(2)
  const shown = Object.keys(hours).map((field) => [field, show(before[field]), show(hours[field])] as const)
  return shown.filter(([, former, now]) => former !== now)
}

async function auditSheets(call: Call, sheets: readonly { sheet: Sheet; fields: readonly Changed[] }[]) {
  const changed = sheets.filter(({ fields }) => fields.length)
  if (!changed.length || !call.address) return
  const employees = await call.db.rows<{ emp_id: number; name: string }>(sql`
    select emp_id, concat_ws(' ', emp_code, emp_firstname, emp_lastname) as name from thp_employee
    where emp_id = any(${[...new Set(changed.map(({ sheet }) => sheet.time_empid))]}::int[])`)
  const names = new Map(employees.map(({ emp_id, name }) => [emp_id, name]))
  const entries = changed.map(({ sheet: { time_id, time_empid, time_checkdate }, fields }) => ({
    key: time_id!,
    text: `${names.get(time_empid)} · ${showDay(time_checkdate)}`,
    fields,
  }))
  audit(call, 'TimeSheet', 'Modify', entries)
}

/** The regular times are called what the card calls them. */
const nameOf = (field: CheckField) => field.replace(/^time_check/, 'clock_')
