import { foldCode } from '../../../common/rules/makeAlike.ts'
import { demandYes } from '../../core/ask.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'

/**
 * Whoever gets the number of somebody who has left may have his name typed over the other's: the hours and the leave of
 * both would be his, and paid to him. They tell it, since they lie before the day on which he joined; where that day
 * stays as it was or none is kept, as of helpers for a few weeks, another end of the work does, or another first and last
 * name.
 */
export async function demandSamePerson(call: Call, after: Row, before: Row): Promise<void> {
  const { emp_id: id, emp_datejoined: joined } = after
  if (!call.answers || after.emp_firstname === before.emp_firstname) return
  const isJoinedAnew = joined !== before.emp_datejoined
  if (!isJoinedAnew && !isTakenBack(after, before) && !isCalledOtherwise(after, before)) return
  const day = isJoinedAnew ? joined : 'infinity'
  const hasFormer = await call.db.row(sql`select
    where exists (select from thp_timesheet where time_empid = ${id} and time_checkdate < ${day})
      or exists (select from approval_request_header where aprq_emp_request = ${id} and aprq_date < ${day})`)
  if (hasFormer) demandYes(call, 'isSame', isStillHe, { former: titleOf(before), other: titleOf(after) })
}

/** He was to leave on another day, or had left and works here again. */
const isTakenBack = (after: Row, before: Row) =>
  (before.emp_dateresigned && after.emp_dateresigned !== before.emp_dateresigned) ||
  after.emp_daterejoined !== before.emp_daterejoined ||
  (after.emp_active && !before.emp_active)

/** Neither capitals that are put right nor names that change places make another person. */
function isCalledOtherwise(after: Row, before: Row): boolean {
  const [names, former] = [after, before].map(({ emp_firstname, emp_lastname }) =>
    [emp_firstname, emp_lastname].map((name) => foldCode((name as string | null) ?? '')),
  ) as [string[], string[]]
  return [...names, ...former].every(Boolean) && !names.some((name) => former.includes(name))
}

const titleOf = ({ emp_code, emp_firstname, emp_lastname }: Row) =>
  `${emp_code as string} : ${[emp_firstname, emp_lastname].filter(Boolean).join(' ')}`

const isStillHe =
  'Is {{other}} still the same person as {{former}}? All hours and leave stay with this record. For somebody new, answer "No" and leave without saving. Then give the old record another code, and begin with an empty form.'
