import { addDays } from '../../../../common/rules/businessDays.ts'
import type { Call } from '../../../core/call.ts'
import { fixed, listSlot, sql } from '../../../database/sql.ts'
import { lockEmployees } from '../schedules/storedPlans.ts'
import { type EmployeeDays, readStretches } from './readStretches.ts'
import { type WorkedDay, workOutSheets } from './workOutSheets.ts'
import { writeSheets } from './writeSheets.ts'

export interface EmployeeDay {
  employee: number
  date: string
  /** The instant of a missed clock of that day that was just approved. */
  approved?: number
}

/** A night shift takes clocks of the days beside it, which then lack them: so far a change can be felt. */
const daysAround = 3

/** Works out anew the time sheets on and around days whose plans or clocks have changed, and answers them. */
export async function refileDays(call: Call, days: readonly EmployeeDay[]): Promise<WorkedDay[]> {
  if (!days.length) return []
  const { db, updatesSince = '' } = call
  const affected = findAffected(days)
  const [, company, stretches] = await Promise.all([
    lockEmployees(call, [...affected.keys()]),
    db.row<{ zone: string }>(selectZone()),
    readStretches(db, [...affected.values()]),
  ])
  const approvedOf = (employee: number) =>
    days.flatMap((day) => (day.employee === employee ? (day.approved ?? []) : []))
  const isAffected = (employee: number, date: string) => {
    const { from, to } = affected.get(employee)!
    return from <= date && date <= to && date >= updatesSince
  }
  const refiled = stretches.flatMap((stretch) => {
    const { employee } = stretch
    return workOutSheets(stretch, company!.zone, approvedOf(employee), (date) => isAffected(employee, date))
  })

  await writeSheets(
    call,
    refiled.flatMap(({ sheet, isChanged }) => (isChanged ? [sheet] : [])),
  )
  const links = refiled.flatMap(({ sheet: { time_id }, clocks }) =>
    clocks.flatMap(({ clock_no, clock_id }) => (clock_id === time_id ? [] : [{ clock_no, time_id }])),
  )
  if (links.length)
    await db.run(
      link(
        links.map(({ clock_no }) => clock_no),
        links.map(({ time_id }) => time_id),
      ),
    )
  const kept = new Set(refiled.map(({ sheet }) => sheet.time_id))
  const emptied = stretches.flatMap(({ sheets }) =>
    sheets.filter((one) => isAffected(one.time_empid, one.time_checkdate) && !kept.has(one.time_id)),
  )
  if (emptied.length)
    await db.run(sql`delete from thp_timesheet where time_id = any(${emptied.map(({ time_id }) => time_id)}::int[])
      and not exists (select from thp_rawtimesheet where clock_id = time_id)`)
  return refiled
}

function findAffected(days: readonly EmployeeDay[]): Map<number, EmployeeDays> {
  const affected = new Map<number, EmployeeDays>()
  for (const { employee, date } of days) {
    const { from = date, to = date } = affected.get(employee) ?? {}
    affected.set(employee, { employee, from: date < from ? date : from, to: date > to ? date : to })
  }
  for (const one of affected.values())
    Object.assign(one, { from: addDays(one.from, -daysAround), to: addDays(one.to, daysAround) })
  return affected
}

const link = fixed(
  'link clocks',
  sql`update thp_rawtimesheet set clock_id = sheet
    from unnest(${listSlot(0, 'int')}, ${listSlot(1, 'int')}) as link (clock, sheet)
    where clock_no = clock and clock_no = any(${listSlot(0, 'int')})`,
)

/** Read once the employees are held: the zone may have been corrected since this call began. */
const selectZone = fixed('zone', sql`select time_zone as zone from kestrova.companies where schema = current_schema()`)
