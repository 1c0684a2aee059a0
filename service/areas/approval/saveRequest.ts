/*
 * Stores requests for leave, changed days and missed clocks as their requesters send or change
 * them, and leave that someone else grants outright. What was sent first passes the checks of its
 * kind, which answer the columns to write. `store` then draws a document number and inserts the
 * header, or `change` alters the stored one, and `storeRow` copies a leave into its detail row. A
 * requester's own request then rings for those whose turn it is, while a granted leave is settled
 * at once.
 */
import type { ActionInput, InputOf } from '../../../common/actions/action.ts'
import type {
  ApprovalRequest,
  ApprovalRequestHeader,
  Budget,
  sentRequest,
} from '../../../common/actions/approval/approvalRequest.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import {
  entryRoutes,
  fixedTypes,
  type RequestGroup,
  requestDayCount,
  requestGroups,
  statuses,
} from '../../../common/rules/approvalRequests.ts'
import { todayIn } from '../../../common/rules/businessDays.ts'
import { minuteAt } from '../../../common/rules/wallClock.ts'
import { AppError, badRequest, forbidden } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { sql } from '../../database/sql.ts'
import { parse } from '../../entities/conditions.ts'
import { findFile } from '../../entities/findFile.ts'
import { demand } from '../../entities/rights.ts'
import { change, insert } from '../../entities/save.ts'
import { demandReach } from '../attendance/schedules/reach.ts'
import { readWeekOf } from '../attendance/schedules/readWeekOf.ts'
import { covers, readBudgets } from './budgets.ts'
import { findPowerless, namedApprovers, readLevels } from './chains.ts'
import { checkLeave, type Leave } from './checkLeave.ts'
import { settle } from './decide.ts'
import { demandFreeDays } from './demandFreeDays.ts'
import { demandMissedNight } from './demandMissedNight.ts'
import { findMissedDay } from './findMissedDay.ts'
import { ringBell } from './ringBell.ts'
import { holdStanding } from './standing.ts'
import { tellPassed } from './tellLapsing.ts'

type Sent = InputOf<typeof sentRequest>
type Granted = ActionInput<typeof ApprovalRequest.createByAdmin>
type SentLeave = Sent['appRqDetail'][number]

/**
 * Used for writing, and by `parse` to check single values before they are written.
 */
const headers = tableOf('ApprovalRequestHeader')!
/** How the document numbers of each kind begin. */
const prefixes: Readonly<Record<RequestGroup, string>> = {
  [requestGroups.leave]: 'LV',
  [requestGroups.changeDate]: 'CD',
  [requestGroups.timeAttendance]: 'TA',
}

/** Stores the user's request and tells those who decide first. */
export async function createRequest(call: Call, sent: Sent): Promise<ApprovalRequestHeader> {
  const { db, session } = call
  const group = sent.appRgHeader.approval_group as RequestGroup
  // The cast above checks nothing. A number that names no kind has to stop here, as the route, the
  // reader and the prefix are all looked up by it.
  if (!(group in entryRoutes)) throw badRequest('{{fields}} has a value that can not be stored.', ['approval_group'])
  demand(session.rights.get(entryRoutes[group]) === 'full')
  const employee = session.employeeId
  if (employee === null) throw badRequest("Your user isn't tied to an employee.")
  // The requester is taken from the session, so an employee number sent along has no effect.
  const values = await readers[group](call, sent, { aprq_emp_request: employee })
  // Looked up before `store`, so that a request nobody could decide is neither stored nor uses up
  // a document number.
  const [first] = await readLevels(db, group, employee)
  if (!first) throw await explainNobody(db, group, employee)
  const header = await store(call, group, values)
  await ringBell(call, header, first.approvers, 'Pending')
  return header
}

/** Why nobody could approve an employee's request: those whom its chain names can't, or there are none. */
async function explainNobody(db: Db, group: RequestGroup, employee: number): Promise<AppError> {
  const named = await db.rows<{ id: number }>(sql`
    select distinct id from ${namedApprovers} where chain = ${group} and requester = ${employee}`)
  // A requester who is named in his own chain is dropped, or he might be told that he himself
  // lacks an account.
  const others = named.map(({ id }) => id).filter((id) => id !== employee)
  const powerless = await findPowerless(db, group, others)
  const withoutUser = powerless.filter(({ hasUser }) => !hasUser)
  const namesOf = (people: typeof powerless) => people.map(({ name }) => name)
  // A missing account is told first: if one approver has none and another merely may not decide,
  // only the former is named.
  if (withoutUser.length)
    return badRequest('Your approver {{fields}} has no user account. Please ask HR.', namesOf(withoutUser))
  if (powerless.length) return badRequest('Your approver {{fields}} may not decide. Please ask HR.', namesOf(powerless))
  return badRequest('Nobody could approve this request. Please ask HR to name an approver.')
}

/** The requester changes a request that no level has approved yet. */
export async function updateRequest(call: Call, sent: Sent): Promise<ApprovalRequestHeader> {
  // The row stays locked until the transaction ends, so the status checked below can't change
  // before the update.
  const { header, isOwn, turn } = await holdStanding(call, sent.appRgHeader.aprq_no ?? 0)
  const { aprq_no, aprq_emp_request } = header
  // Approvers get through `holdStanding` as well, but only the requester may change what he asked
  // for.
  demand(isOwn)
  if (header.aprq_approval_status !== statuses.pending)
    throw new AppError(409, 'decided', 'This request has been decided already.')
  // The stored kind picks the reader, not the one sent, so a change can't turn a leave into
  // something else.
  const values = await readers[header.approval_group](call, sent, { aprq_no, aprq_emp_request })
  const changed = (await change(call, headers, { aprq_no }, values)) as ApprovalRequestHeader
  await storeRow(call, changed)
  // The old ring shows the former dates. If nobody can decide now, the empty list still has it
  // withdrawn.
  await ringBell(call, changed, turn?.approvers ?? [], 'Pending')
  return changed
}

/** Stores someone else's leave as approved, and answers his week; or why the leave can't be had. */
export async function grantLeave(call: Call, { data, weeks }: Granted) {
  // Only a failure with status 400 becomes an answer that shows its message; all others go on as
  // errors. Nothing has been written by then, so there is nothing to undo.
  const granted = await prepareGrant(call, data).catch((failure: unknown) => {
    if (failure instanceof AppError && failure.status === 400) return failure
    throw failure
  })
  if (granted instanceof AppError) return { status: false, message: granted.message }
  const { leave, passed, budget } = granted
  await demandFreeDays(call, leave)
  await demandMissedNight(call, leave)
  // `settle` needs a stored header, and the week is read only after it, so that the answer already
  // reflects the leave.
  await settle(call, await store(call, requestGroups.leave, leave))
  const week = await readWeekOf(call, data.aprq_emp_request, weeks)
  return { status: true, data: week, ...(await tellPassed(call, leave, passed, budget)) }
}

/** The leave on the first budget of its employee that bears it, and the earlier ones `passed`. Nothing is written. */
async function prepareGrant(call: Call, sent: Granted['data']) {
  await demandReach(call, [sent.aprq_emp_request])
  if (sent.aprq_emp_request === call.session.employeeId) throw forbidden('Your own leave needs a request.')
  const leave = { ...readLeave(sent), aprq_emp_request: sent.aprq_emp_request }
  const budgets = await readBudgets(call.db, leave.aprq_emp_request, leave.aprq_approval_no)
  const covering = budgets.filter((budget) => covers(budget, leave.aprq_start_date, leave.aprq_end_date))
  // For 3 days and covering budgets with 2 and 10 left, the second is taken and the first counts
  // as passed. If none has enough, the first is taken and nothing was passed.
  const budget = covering.find(({ budget_balance }) => budget_balance >= leave.aprq_sum_date_nums) ?? covering[0]
  // Reached when no single budget covers the whole leave. One that covers its first or last day
  // shows that splitting the dates would help, so that is said instead of denying any budget.
  if (!budget && budgets.some((one) => touches(one, leave)))
    throw badRequest('A budget ends within these dates. Please enter the days of each one separately.')
  if (!budget) throw badRequest('The employee has no budget of this leave type for these dates.')
  const values = { ...leave, budget_no: budget.budget_no }
  await checkLeave(call, values, 'asked')
  // A passed budget that ends on the same day is left out: its days lapse no sooner than those of
  // the one used.
  const passed = covering
    .slice(0, covering.indexOf(budget))
    .filter(({ budget_end_date }) => budget_end_date !== budget.budget_end_date)
  return { leave: values, passed, budget }
}

/** An illness over New Year is borne by each year's budget, and by none as a whole. */
const touches = (budget: Budget, { aprq_start_date: start, aprq_end_date: end }: ReturnType<typeof readLeave>) =>
  covers(budget, start, start) || covers(budget, end, end)

/** What each kind takes from a sent request, checked. */
const readers: Readonly<
  Record<RequestGroup, (call: Call, sent: Sent, own: Pick<Leave, 'aprq_no' | 'aprq_emp_request'>) => Promise<Row>>
> = {
  async [requestGroups.leave](call, { appRgHeader: header, appRqDetail: rows }, own) {
    if (rows.length !== 1) throw badRequest('A leave has exactly one row.')
    // The requester names his budget himself, whereas `prepareGrant` searches for one. `own` is
    // spread after the sent fields, so it wins.
    const leave = { ...readLeave(rows[0]!), ...own, budget_no: header.budget_no ?? null }
    await checkLeave(call, leave, 'asked')
    await demandMissedNight(call, leave)
    // Attaching a file opens it to the approvers, so it must be one that the requester may read.
    const file = header.aprq_approval_document && (await findFile(call, header.aprq_approval_document))
    // The path that was found is stored, not the text that was sent. Without a document it is
    // null, so a change that leaves it out drops the former one.
    return { ...leave, aprq_approval_document: file ? file.path : null }
  },

  async [requestGroups.changeDate](_call, { appRgHeader: header }, own) {
    const start = filled('aprq_start_date', header.aprq_start_date)
    const days = readDays(start, filled('aprq_end_date', header.aprq_end_date), header.aprq_time_options)
    return {
      ...own,
      ...days,
      aprq_approval_no: fixedTypes.changeDate,
      aprq_objective: readReason(header.aprq_objective),
    }
  },

  async [requestGroups.timeAttendance](call, { appRgHeader: header }, own) {
    const date = filled('aprq_approval_check_date', header.aprq_approval_check_date)
    const time = filled('aprq_approval_check_time', header.aprq_approval_check_time)
    // Both sides are text of the form date, space, hour and minute, which sorts by time. Seconds
    // are cut off, so a clock at 08:30:45 still passes during the minute 08:30 of the company's
    // time zone.
    if (`${date} ${time.slice(0, 5)}` > minuteAt(call.session.company.timeZone, Date.now()))
      throw badRequest('A missed clock can not lie in the future.', [
        'aprq_approval_check_date',
        'aprq_approval_check_time',
      ])
    // A slip in the year would leave a time sheet that stands first on every approver's board.
    refuseAncient(date, 'aprq_approval_check_date')
    // The day stored is the one that `findMissedDay` answers for this clock, not simply the date
    // as typed.
    return {
      ...own,
      aprq_approval_check_date: await findMissedDay(call, own.aprq_emp_request, date, time),
      aprq_approval_check_time: time,
      aprq_approval_no: fixedTypes.timeAttendance,
      aprq_objective: readReason(header.aprq_objective),
    }
  },
}

/**
 * The two tables use the word objective differently: `aprdt_objective` holds the leave type, while
 * `aprq_objective` holds the reason, which a row keeps in `aprdt_description`. `storeRow` maps
 * them back the same way.
 */
const readLeave = (row: SentLeave) => ({
  aprq_approval_no: row.aprdt_objective,
  aprq_objective: readReason(row.aprdt_description, 'aprdt_description'),
  ...readDays(row.aprdt_start_date, row.aprdt_end_date, row.aprdt_time_options),
})

/**
 * Dates are compared as text, which works because year, month and day stand in that order with
 * fixed widths.
 */
function readDays(start: string, end: string, sentHalf: number | null | undefined) {
  if (end < start) throw badRequest('Date To is before Date From.')
  refuseAncient(start, 'aprq_start_date')
  // Half a day makes sense only within a single day. From the 12th to the 13th a sent half is
  // dropped without an error and both dates count in full; from the 12th to the 12th it is checked
  // and kept.
  const half = start === end && sentHalf ? (parse(headers, 'aprq_time_options', sentHalf) as number) : null
  const days = requestDayCount(start, end, half)
  return { aprq_start_date: start, aprq_end_date: end, aprq_time_options: half, aprq_sum_date_nums: days }
}

/**
 * Compared as text, '1999-12-31' sorts before '2000' and is refused, while '2000-01-01' sorts
 * after its own beginning and passes. A year typed as 0024 is caught, too.
 */
function refuseAncient(date: string, field: string) {
  if (date < '2000') throw badRequest('This date lies too far back.', [field])
}

/**
 * Trimmed first, so a reason of mere spaces counts as blank. `field` only changes which input a
 * blank is reported for; the rules are those of the header's column.
 */
const readReason = (text: string | null | undefined, field = 'aprq_objective') =>
  parse(headers, 'aprq_objective', filled(field, text?.trim()))

/**
 * An empty text is refused like a missing one.
 */
function filled(field: string, value: string | null | undefined): string {
  if (!value) throw new AppError(400, 'required', 'Data can not be blank.', [field])
  return value
}

async function store(call: Call, group: RequestGroup, values: Row): Promise<ApprovalRequestHeader> {
  const { db, session } = call
  // Counting and reading in one statement locks the group's row until the transaction ends: a
  // second request of this kind waits and gets the next number, and a failure gives the number
  // back. A counter still null yields 1, hence LV000001 for a leave. Each kind needs its row in
  // this table.
  const counted = await db.row<{ number: number }>(sql`
    update approval_groupmst set approval_grp_cur_no = coalesce(approval_grp_cur_no, 0) + 1
    where approval_grp_no = ${group} returning approval_grp_cur_no as number`)
  // The fields set here come after `values` and so win over them.
  const header = (await insert(call, headers, {
    ...values,
    approval_group: group,
    aprq_docno: prefixes[group] + String(counted!.number).padStart(6, '0'),
    aprq_date: todayIn(session.company.timeZone),
    aprq_add_user: session.userNo,
  })) as ApprovalRequestHeader
  await storeRow(call, header)
  return header
}

/** The row of a leave repeats its header, which the listings read alone. */
async function storeRow({ db }: Call, { aprq_no, approval_group }: ApprovalRequestHeader) {
  if (approval_group !== requestGroups.leave) return
  // Replacing the row serves new and changed requests alike; for a new one there is nothing to
  // delete.
  await db.run(sql`delete from approval_request_detail where aprdt_aprq_no = ${aprq_no}`)
  // Copied from the stored header, not from what was sent, so this must run after the header is
  // written. A leave has exactly one row, hence the fixed 1.
  await db.run(sql`
    insert into approval_request_detail (aprdt_transno, aprdt_aprq_no, aprdt_emp_request, aprdt_objective,
      aprdt_description, aprdt_start_date, aprdt_end_date, aprdt_time_options, aprdt_date_nums)
    select 1, aprq_no, aprq_emp_request, aprq_approval_no,
      aprq_objective, aprq_start_date, aprq_end_date, aprq_time_options, aprq_sum_date_nums
    from approval_request_header where aprq_no = ${aprq_no}`)
}
