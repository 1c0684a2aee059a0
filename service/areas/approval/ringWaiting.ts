import type { ApprovalRequestHeader } from '../../../common/actions/approval/approvalRequest.ts'
import { boardRoute } from '../../../common/actions/approval/timeAttendanceBoard.ts'
import { statuses } from '../../../common/rules/approvalRequests.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import type { Call } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { notifyUsers, requestTypes } from '../notifications/notifyUsers.ts'
import { isActiveUser, levels, sheetLevels } from './chains.ts'
import { isDayOver } from './isDayOver.ts'
import { ringBell } from './ringBell.ts'
import { tellOfStranded } from './tellOfStranded.ts'

/** Rings for what has come to wait for someone without a call of his own. Runs every hour. */
export async function ringWaiting(call: Call): Promise<void> {
  await ringNewApprovers(call)
  await ringForSheets(call)
  await tellOfStranded(call)
}

/** The requests that wait, each with those whose turn it is. */
const waiting = sql`(
  select distinct on (aprq_no) request.*, approvers
  from approval_request_header request join ${levels} on chain = approval_group and requester = aprq_emp_request
  where aprq_approval_status in (${statuses.pending}, ${statuses.inProgress}) and aprq_sys_delete_flag = 0
  order by aprq_no, "order" > aprq_approved_level desc, abs("order" - aprq_approved_level)
) waiting`

const isPending = sql`noti_type = any(${Object.values(requestTypes)}) and noti_desc_status = 'Pending'`

/** A request with its last ring, if any, and the users whose turn it is though they haven't heard it. */
type Overlooked = ApprovalRequestHeader & { approvers: number[]; event: number | null; users: number[] }

/**
 * Approvers leave, and roles, supervisors and chains change: those whose turn it is then hear of the request, and it
 * goes from the bells of the others. Whoever was told already isn't told again.
 */
async function ringNewApprovers(call: Call) {
  const overlooked = await call.db.rows<Overlooked>(sql`
    select * from (
      select *, (select max(noti_id) from notification_event where ${isPending} and noti_refid = aprq_no) as event
      from ${waiting}) rung, lateral (
      select array_agg(user_no) as users from usermst where user_emp_id = any(approvers) and ${isActiveUser}
        and user_no not in (select noti_user_no from notification_target where noti_event_id = event)) untold
    where users is not null`)
  for (const { approvers, event, users, ...request } of overlooked)
    if (!event) await ringBell(call, request, approvers, 'Pending')
    else
      await call.db.run(sql`insert into notification_target (noti_event_id, noti_user_no)
        select ${event}, unnest(${users}::integer[])`)
  // Deleted, so that whoever may decide again is told again, also if he had cleared his bell before his holiday.
  await call.db.run(sql`delete from notification_target using notification_event, usermst
    where noti_id = noti_event_id and user_no = noti_user_no and ${isPending}
      and (noti_refid, coalesce(user_emp_id, 0)) not in (select aprq_no, unnest(approvers) from ${waiting})`)
}

/** Whoever has days on the board hears of it once a day. The oldest stands for them all: the board shows it first. */
async function ringForSheets(call: Call) {
  const { db, session } = call
  const type = 'Time Attendance'
  const today = todayIn(session.company.timeZone)
  const day = sql`(noti_sys_last_mod_date at time zone ${session.company.timeZone})::date`
  const waiting = await db.rows<{ record: number; users: number[]; told: number[] }>(sql`
    select record, array_agg(user_no) as users, array(
        select noti_user_no from notification_target join notification_event on noti_id = noti_event_id
        where noti_type = ${type} and ${day} = ${today}) as told
    from (
      select distinct on (user_no) user_no, time_id as record
      from ${sheetLevels} join usermst on user_emp_id = any(approvers) and ${isActiveUser},
        lateral (select time_id, time_checkdate from thp_timesheet
          where time_empid = requester and time_approval_status is null and ${isDayOver(call)}
            and time_sys_delete_flag = 0
          order by time_checkdate, time_id limit 1) oldest
      order by user_no, time_checkdate, time_id
    ) oldest group by record`)
  // For whom a colleague has decided them all, nothing waits any more.
  await db.run(sql`delete from notification_target using notification_event
    where noti_id = noti_event_id and noti_type = ${type} and noti_cleared = 0
      and (${day} < ${today} or noti_user_no <> all(${waiting.flatMap(({ users }) => users)}))`)
  for (const { record, users, told } of waiting)
    await notifyUsers(
      call,
      users.filter((user) => !told.includes(user)),
      {
        type,
        record,
        text: 'Time sheets are waiting for your approval.',
        status: 'Pending',
        path: boardRoute,
      },
    )
}
