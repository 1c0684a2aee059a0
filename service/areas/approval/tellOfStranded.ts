import { requestGroups, statuses } from '../../../common/rules/approvalRequests.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { today } from '../../database/today.ts'
import { employeeName } from '../../entities/namesakes.ts'
import { isInUseOn } from '../access/mayEnter.ts'
import { tellOffice } from '../access/tellOffice.ts'
import { levels, nameIdle, namedApprovers, sheetLevels } from './chains.ts'
import { isDayOver } from './isDayOver.ts'

const type = 'ApproverManagement'

/**
 * Tells HR whose requests and time sheets wait for nobody, as when a supervisor has left: they would wait for ever. And
 * which approvers are passed over, since others now decide alone.
 */
export async function tellOfStranded(call: Call): Promise<void> {
  const stranded = await call.db.rows<{ name: string }>(selectStranded(call))
  await tellOffice(call, {
    type,
    record: 0,
    names: stranded.map(({ name }) => name),
    text: 'Employees whose requests or time sheets nobody can decide: {{count}} ({{names}}). Please choose another supervisor or approver for them.',
    path: '/HumanResource/Master/EmployeeListing',
  })
  await tellOffice(call, {
    type,
    record: 1,
    names: await readIdle(call),
    text: 'Approvers who can no longer decide: {{count}} ({{names}}). Requests pass them over until you name others.',
    path: '/Approval/Master/ApproverManagementListing',
  })
}

async function readIdle({ db }: Call): Promise<string[]> {
  const levels = await db.rows<{ chain: number; named: number[] }>(sql`
    select approval_grp_no as chain, string_to_array(apvctrlm_by_emp_defines, ',')::integer[] as named
    from approval_approver_control join approval_approver_control_map using (apvctrl_no)
    where apvctrl_active = 1 and apvctrl_sys_delete_flag = 0 and apvctrlm_by_emp_defines is not null`)
  const names = await Promise.all(levels.map(({ chain, named }) => nameIdle(db, chain, [named])))
  return [...new Set(names.flat())].sort()
}

/** Nothing where nobody decides on time sheets, so that no comparison with it holds. */
const deciders = sql`(select array_agg(decider) from ${sheetLevels}, unnest(approvers) decider)::integer[]`

/**
 * Where supervisors never had an account nobody decides on time sheets. Whoever has no supervisor, as after an import, is
 * told where others have one, unless he decides on theirs. A supervisor whose account a successor has taken over had one.
 * Whose hours were decided until now is always told: his new supervisor may have no account, or a role without the board,
 * or the whole chain was deleted.
 */
const selectStranded = (call: Call) => sql`
  select ${employeeName} as name from thp_employee where emp_sys_delete_flag = 0 and emp_id in (
    select aprq_emp_request from approval_request_header
    where aprq_approval_status in (${statuses.pending}, ${statuses.inProgress}) and aprq_sys_delete_flag = 0
      and (approval_group, aprq_emp_request) not in (select chain, requester from ${levels})
    union
    select requester from ${namedApprovers}
    where chain = ${requestGroups.timeAttendance}
      and case when id is null then requester <> all(${deciders})
        else exists (select from usermst where id in (user_emp_id, user_last_emp_id))
          and not exists (select from usermst where user_emp_id = id and ${isInUseOn(today)}) end
      and requester not in (select requester from ${sheetLevels})
      and exists (select from thp_timesheet where time_empid = requester and time_approval_status is null
        and time_sys_delete_flag = 0 and ${isDayOver(call)})
    union
    select time_empid from thp_timesheet where time_empid not in (select requester from ${sheetLevels})
      and time_approval_status is null and time_sys_delete_flag = 0 and ${isDayOver(call)}
      and time_empid in (select time_empid from thp_timesheet where time_approval_status > 0))
  order by emp_code`
