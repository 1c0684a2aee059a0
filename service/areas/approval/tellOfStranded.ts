import { requestGroups, statuses } from '../../../common/rules/approvalRequests.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { today } from '../../database/today.ts'
import { employeeName } from '../../entities/namesakes.ts'
import { holdersOf, isInUseOn } from '../access/mayEnter.ts'
import { notifyUsers } from '../notifications/notifyUsers.ts'
import { levels, namedApprovers, sheetLevels } from './chains.ts'
import { isDayOver } from './isDayOver.ts'

const type = 'ApproverManagement'
const employees = '/HumanResource/Master/EmployeeListing'
const mostNames = 5

/**
 * Tells HR whose requests and time sheets wait for nobody, as when a supervisor has left: they would wait for ever. Once
 * for the same people, and until they have an approver again.
 */
export async function tellOfStranded(call: Call): Promise<void> {
  const { db } = call
  const names = (await db.rows<{ name: string }>(selectStranded(call))).map(({ name }) => name)
  const figures = {
    count: names.length,
    names: names.slice(0, mostNames).join(', ') + (names.length > mostNames ? ' …' : ''),
  }
  await db.run(sql`delete from notification_target using notification_event
    where noti_id = noti_event_id and noti_type = ${type} and noti_figures <> ${JSON.stringify(figures)}`)
  if (!names.length) return
  const users = await db.rows<{ user_no: number }>(sql`${holdersOf(employees)} and user_no not in (
    select noti_user_no from notification_target join notification_event on noti_id = noti_event_id
    where noti_type = ${type})`)
  await notifyUsers(
    call,
    users.map(({ user_no }) => user_no),
    {
      type,
      record: 0,
      text: 'Employees whose requests or time sheets nobody can decide: {{count}} ({{names}}). Please choose another supervisor or approver for them.',
      figures,
      path: employees,
    },
  )
}

/** Nothing where nobody decides on time sheets, so that no comparison with it holds. */
const deciders = sql`(select array_agg(decider) from ${sheetLevels}, unnest(approvers) decider)::integer[]`

/**
 * Where supervisors never had an account nobody decides on time sheets. Whoever has no supervisor, as after an import, is
 * told where others have one, unless he decides on theirs.
 */
const selectStranded = (call: Call) => sql`
  select ${employeeName} as name from thp_employee where emp_sys_delete_flag = 0 and emp_id in (
    select aprq_emp_request from approval_request_header
    where aprq_approval_status in (${statuses.pending}, ${statuses.inProgress}) and aprq_sys_delete_flag = 0
      and (approval_group, aprq_emp_request) not in (select chain, requester from ${levels})
    union
    select requester from ${namedApprovers} left join usermst on user_emp_id = id
    where chain = ${requestGroups.timeAttendance}
      and case when id is null then requester <> all(${deciders})
        else user_no is not null and not ${isInUseOn(today)} end
      and requester not in (select requester from ${sheetLevels})
      and exists (select from thp_timesheet where time_empid = requester and time_approval_status is null
        and time_sys_delete_flag = 0 and ${isDayOver(call)}))
  order by emp_code`
