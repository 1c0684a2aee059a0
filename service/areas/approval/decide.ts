/*
 * Moves a request through its decisions: approved level by level, turned down, taken back or
 * withdrawn. The functions that start from a request's number first hold its standing, then check
 * the user's part in it, and only then write the header and ring or silence the bell. Status and
 * aprq_approved_level in the header together say how far a request has come. Once the last level
 * has approved, settle carries the request out, and taking an approved leave back runs the same
 * moves in reverse.
 */
import type { ApprovalRequestHeader, SeenRequest } from '../../../common/actions/approval/approvalRequest.ts'
import { clockFrom } from '../../../common/actions/attendance/clocks/timeSheet.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { isWaiting, type RequestGroup, requestGroups, statuses } from '../../../common/rules/approvalRequests.ts'
import { instantOfMinute } from '../../../common/rules/wallClock.ts'
import { AppError } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { sql } from '../../database/sql.ts'
import { parse } from '../../entities/conditions.ts'
import { demand } from '../../entities/rights.ts'
import { change, insert } from '../../entities/save.ts'
import { employeeName } from '../../entities/namesakes.ts'
import { storeClocks } from '../attendance/clocks/storeClocks.ts'
import { settleLeave } from '../attendance/schedules/settleLeave.ts'
import { findTurn, type Level } from './chains.ts'
import { auditLeave } from './auditLeave.ts'
import { checkLeave } from './checkLeave.ts'
import { demandWorkDay } from './demandFreeDays.ts'
import { demandUnworked } from './demandUnworked.ts'
import { ringBell, silenceBell } from './ringBell.ts'
import { settleDays } from './settleDays.ts'
import { holdStanding, type Standing } from './standing.ts'

const done = { result: true }

/** Approves for the level whose turn it is; after the last level the request takes effect. */
export async function approveRequest(call: Call, seen: SeenRequest, group: RequestGroup) {
  const number = seen.aprq_no
  const standing = await holdStanding(call, number, group)
  const { order } = await demandTurn(call, standing, seen)
  // An approval that is already recorded is left as it is, instead of failing the whole call.
  await call.db.run(sql`insert into approval_approver_control_approved
      (aprq_no, emp_approved_id, apv_approved_order, apv_sys_add_date)
    values (${number}, ${call.session.employeeId}, ${order}, now()) on conflict do nothing`)
  // Searches by order and not by order + 1, as levels with nobody to decide are missing from the
  // standing: after level 1 of 1 and 3 comes 3. With none left, the request takes effect.
  const next = standing.levels.find((level) => level.order > order)
  const reached = { aprq_approved_level: order }
  if (next) {
    const header = await write(call, number, { ...reached, ...decidedBy(call, statuses.inProgress) })
    await ringBell(call, header, next.approvers, 'Pending')
  } else {
    // Days, budget and other leaves may have changed since the leave was asked for, so it is
    // checked again before anything is marked as approved.
    if (group === requestGroups.leave) {
      await checkLeave(call, standing.header, 'approved')
      await demandWorkDay(call, standing.header)
    }
    await settle(call, standing.header, reached)
  }
  return done
}

/** Marks a request approved and carries it out. A change of date moves no plan. */
export async function settle(call: Call, request: ApprovalRequestHeader, more: Row = {}): Promise<void> {
  if (request.approval_group === requestGroups.leave) await demandUnworked(call, request)
  // The level reached comes in through more, so that status and level change in one write. The
  // steps below work with the returned header, which carries the new status.
  const header = await write(call, request.aprq_no, { ...more, ...decidedBy(call, statuses.approved) })
  if (header.approval_group === requestGroups.leave) await moveLeave(call, header)
  if (header.approval_group === requestGroups.timeAttendance) await fileMissedClock(call, header)
  await ringBell(call, header, [header.aprq_emp_request], 'Approved')
}

/** Turns a request down, with the reason for its requester. */
export async function rejectRequest(call: Call, seen: SeenRequest, message: string | null | undefined) {
  const number = seen.aprq_no
  // Turning down takes the same turn as approving. A single level is enough to end the request.
  await demandTurn(call, await holdStanding(call, number), seen)
  const rejects = tableOf('ApprovalReject')!
  const reject_message = parse(rejects, 'reject_message', message?.trim() ?? '')
  await insert(call, rejects, { reject_aprq_no: number, reject_message })
  // The approved level stays as it was, which lets findOwnDecision tell later at which level the
  // request was turned down.
  const header = await write(call, number, decidedBy(call, statuses.rejected))
  await ringBell(call, header, [header.aprq_emp_request], 'Reject')
  return done
}

/** A leave waits again for whoever takes his decision back, so that he can turn it down; what it had taken returns. */
export async function cancelLeave(call: Call, seen: SeenRequest) {
  const number = seen.aprq_no
  const standing = await holdStanding(call, number, requestGroups.leave)
  demandDecided(standing, seen)
  const { level, before } = findOwnDecision(call, standing)
  // Withdraws the user's own approval and those that came after it. If he decides at level 2 of 3
  // and all have approved, before is 1: the records of 2 and 3 go, and the request is in progress
  // again with level 1 reached.
  await call.db.run(sql`delete from approval_approver_control_approved
    where aprq_no = ${number} and apv_approved_order > ${before}`)
  // Nothing reached means pending, as for a request that nobody has decided on. Clearing the
  // approver undoes what decidedBy wrote.
  const header = await write(call, number, {
    aprq_approval_status: before ? statuses.inProgress : statuses.pending,
    aprq_approved_level: before,
    aprq_emp_approver: null,
    aprq_approve_user: null,
  })
  // The standing still holds the status from before the write. Only an approved leave had taken
  // days, so only then is there something to return.
  if (standing.header.aprq_approval_status === statuses.approved) await moveLeave(call, header)
  await ringBell(call, header, [header.aprq_emp_request], 'Taken back by')
  await ringBell(call, header, level.approvers, 'Pending')
  return done
}

/** The user's last level of those that have decided, with what the levels before it have reached. */
function findOwnDecision({ session }: Call, { header, levels }: Standing) {
  const isApproved = header.aprq_approval_status === statuses.approved
  // An approved request was decided up to the end of the chain. For one turned down, the level
  // whose turn it was is the one that refused.
  const last = isApproved ? levels.at(-1)! : findTurn(levels, header.aprq_approved_level)!
  const isOwn = ({ order, approvers }: Level) => order <= last.order && approvers.includes(session.employeeId!)
  // A user who stands on none of these levels takes back the last decision.
  const level = levels.findLast(isOwn) ?? last
  // Without an earlier level the result is 0, from which the first level has its turn again.
  return { level, before: levels.findLast(({ order }) => order < level.order)?.order ?? 0 }
}

/** An approver deletes a change of date that is decided for him. */
export async function cancelChangeDate(call: Call, seen: SeenRequest) {
  // No turn is demanded here: being an approver of the request is enough.
  demandDecided(await holdStanding(call, seen.aprq_no, requestGroups.changeDate), seen)
  const header = await discard(call, seen.aprq_no)
  await ringBell(call, header, [header.aprq_emp_request], 'Taken back by')
  return done
}

/** The requester deletes a request that still waits. */
export async function withdrawRequest(call: Call, number: number) {
  const { isOwn, header } = await holdStanding(call, number)
  demand(isOwn)
  if (!isWaiting(header.aprq_approval_status)) throw alreadyDecided()
  await discard(call, number)
  return done
}

/**
 * The row stays and is only flagged as deleted.
 */
async function discard(call: Call, number: number): Promise<ApprovalRequestHeader> {
  const header = await write(call, number, { aprq_sys_delete_flag: 1 })
  await silenceBell(call, header)
  return header
}

/** Takes a leave's days and work days, or returns them once it isn't approved any more. */
async function moveLeave(call: Call, leave: ApprovalRequestHeader) {
  // Neither step is told whether the leave is approved, so the header must have its new status
  // before this runs.
  await settleLeave(call, leave.aprq_emp_request, leave.aprq_start_date!, leave.aprq_end_date!)
  await settleDays(call, sql`aprq_no = ${leave.aprq_no}`)
  await auditLeave(call, leave)
}

async function fileMissedClock(call: Call, request: ApprovalRequestHeader) {
  // Cuts the time to hours and minutes, '08:30:00' to '08:30', and reads it together with the date
  // as wall clock time in the company's zone.
  const shown = `${request.aprq_approval_check_date} ${request.aprq_approval_check_time!.slice(0, 5)}`
  const at = instantOfMinute(call.session.company.timeZone, shown)
  const clock = { employee: request.aprq_emp_request, at, from: clockFrom.keyIn, isApproved: true }
  const [filed] = await storeClocks(call, [clock])
  // Links the request to the time sheet that now holds its clock, whose number is known only after
  // storing.
  await write(call, request.aprq_no, { aprq_timesheet_id: filed!.sheet.time_id })
}

/**
 * Rights come first, so that somebody who is no approver learns nothing about the state of the
 * request. The names of those it waits for fill the placeholder in the message.
 */
async function demandTurn({ db }: Call, { header, isApprover, isInTurn, turn }: Standing, seen: SeenRequest) {
  demand(isApprover)
  if (!isWaiting(header.aprq_approval_status)) throw alreadyDecided()
  if (!isInTurn) {
    const others = await db.rows<{ name: string }>(sql`select ${employeeName} as name
      from thp_employee where emp_id = any(${turn?.approvers}) order by name`)
    const names = others.map(({ name }) => name)
    throw new AppError(409, 'not_in_turn', 'This request waits for {{fields}}.', names)
  }
  demandSeen(header, seen)
  return turn!
}

function demandDecided({ header, isApprover, isLevelApproved }: Standing, seen: SeenRequest) {
  demand(isApprover)
  // A request that still waits passes if a level has already approved it, since that approval can
  // be taken back.
  if (isWaiting(header.aprq_approval_status) && !isLevelApproved)
    throw new AppError(409, 'not_decided', 'This request has not been decided yet.')
  demandSeen(header, seen)
}

function demandSeen(header: ApprovalRequestHeader, { aprq_sys_last_mod_date: seen }: SeenRequest) {
  // Compares the modification date the user saw with the stored one; a caller that sends none
  // skips the comparison.
  if (seen && seen !== header.aprq_sys_last_mod_date)
    throw new AppError(409, 'changed', 'This request has changed meanwhile. Please look at it again.')
}

const alreadyDecided = () => new AppError(409, 'decided', 'This request has been decided already.')

const decidedBy = ({ session }: Call, status: number) => ({
  aprq_approval_status: status,
  aprq_emp_approver: session.employeeId,
  aprq_approve_user: session.userNo,
})

const write = (call: Call, aprq_no: number, values: Row) =>
  change(call, tableOf('ApprovalRequestHeader')!, { aprq_no }, values) as Promise<ApprovalRequestHeader>
