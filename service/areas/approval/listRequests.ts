import type { InputOf } from '../../../common/actions/action.ts'
import type { requestSearch } from '../../../common/actions/approval/approvalRequest.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { type RequestGroup, requestGroups, statuses } from '../../../common/rules/approvalRequests.ts'
import { malformed } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { join, name, raw, type Sql, sql } from '../../database/sql.ts'
import { allOf, searchConditions } from '../../entities/conditions.ts'
import { countRows } from '../../entities/countRows.ts'
import { displayTexts } from '../../entities/displays.ts'
import { employeeName, nameApart } from '../../entities/namesakes.ts'
import { demandFew, mostRows } from '../../entities/readAll.ts'
import { type OwnLevel, readOwnLevels, turns } from './chains.ts'

type Search = InputOf<typeof requestSearch>

/** Whose requests a listing shows: the user's own, those that have reached a level of his, or all. */
type Scope = 'own' | 'approver' | 'all'

const headers = tableOf('ApprovalRequestHeader')!

const people = sql`(select emp_id, ${employeeName} as name, concat_ws(' ', emp_firstname, emp_lastname) as sorting
  from thp_employee)`

/** Where the fields that are names come from. */
const joins: Readonly<Record<string, Sql>> = {
  approval_type: sql`join (select approval_no, ${nameApart('Approval')} as leave from approvalmst) type
    on approval_no = aprq_approval_no`,
  aprq_emp_request: sql`join ${people} requester on requester.emp_id = aprq_emp_request`,
  aprq_emp_approver: sql`left join ${people} approver on approver.emp_id = aprq_emp_approver
    left join turn on requester = aprq_emp_request and aprq_approved_level >= before and aprq_approved_level < until
      and aprq_approval_status in (${statuses.pending}, ${statuses.inProgress})`,
}

/** The fields of a row, each with what it is read from. */
const fields = new Map(
  Object.entries({
    aprq_no: 'request.aprq_no',
    aprq_docno: 'aprq_docno',
    aprq_date: 'aprq_date',
    approval_type: 'leave',
    aprdt_start_date: 'aprq_start_date',
    aprdt_end_date: 'aprq_end_date',
    aprdt_date_nums: 'aprq_sum_date_nums',
    aprq_start_date: 'aprq_start_date',
    aprq_end_date: 'aprq_end_date',
    aprq_time_options: 'aprq_time_options',
    aprq_sum_date_nums: 'aprq_sum_date_nums',
    aprq_approval_check_date: 'aprq_approval_check_date',
    aprq_approval_check_time: 'left(aprq_approval_check_time::text, 5)',
    aprq_emp_request: 'requester.name',
    // Those whose turn it is, else who has decided last.
    aprq_emp_approver: 'coalesce(turn.names, approver.name)',
    aprq_approval_status: 'aprq_approval_status',
  }),
)

/** Answers a page of a listing, what waits for the approver first and then the newest, with the number of all rows. */
export const searchRequests = (group: RequestGroup, scope: Scope) => async (call: Call, search: Search) => {
  const found = await findRequests(call, group, scope, search)
  const [limit, offset] = [Math.max(0, search.limit ?? 10), Math.max(0, search.offset ?? 0)]
  const [rows, count] = await Promise.all([
    readRows(call, found, search, Math.min(limit, mostRows), offset),
    countRows(call, headers, found.where),
  ])
  const textsOf = await readTexts(call)
  for (const row of rows) for (const [field, text] of Object.entries(textsOf(row))) row[`_display_${field}`] = text
  return { data: { rows, count } }
}

/** Answers all rows of a listing with the fields asked for. */
export const exportRequests = (group: RequestGroup, scope: Scope) => async (call: Call, search: Search) => {
  const attributes = search.attributes?.length ? search.attributes : [...fields.keys()]
  for (const field of attributes) sourceOf(field)
  const found = await findRequests(call, group, scope, search)
  const rows = demandFew(await readRows(call, found, search, mostRows + 1, 0))
  const textsOf = await readTexts(call)
  const shown = rows.map((row): Row => ({ ...row, ...textsOf(row) }))
  return { data: shown.map((row) => Object.fromEntries(attributes.map((field) => [field, row[field]]))) }
}

/** Answers the words for a row's half and status. */
const readTexts = ({ db }: Call) => displayTexts(db, headers, [{ aprq_time_options: null, aprq_approval_status: null }])

/** Which requests a listing shows, and which of them stand first unless it is sorted by a column. */
interface Found {
  group: RequestGroup
  where: Sql
  isFirst: Sql | undefined
}

async function findRequests(call: Call, group: RequestGroup, scope: Scope, search: Search): Promise<Found> {
  const levels = scope === 'approver' ? await readOwnLevels(call, group) : []
  const { aprq_docno, aprq_emp_request, aprq_approval_no, aprq_approval_status: status } = search
  const from = search.aprdt_start_date ?? search.aprq_start_date
  const to = search.aprdt_end_date ?? search.aprq_end_date
  const time = search.aprq_approval_check_time?.slice(0, 5)
  // The leave listings offer no "In-Progress".
  const isAnyWaiting = group === requestGroups.leave && status === statuses.pending
  const aprq_approval_status = isAnyWaiting ? [statuses.pending, statuses.inProgress] : status
  const where = allOf([
    sql`approval_group = ${group} and aprq_sys_delete_flag = 0`,
    ...(scope === 'own' ? [sql`aprq_emp_request = ${call.session.employeeId}`] : []),
    ...(scope === 'approver' ? [anyOf(levels.map(hasReached))] : []),
    ...searchConditions(call, headers, { aprq_docno, aprq_emp_request, aprq_approval_no, aprq_approval_status }),
    ...(from ? [sql`aprq_end_date >= ${from}`] : []),
    ...(to ? [sql`aprq_start_date <= ${to}`] : []),
    ...(time ? [sql`aprq_approval_check_time between ${time} and ${`${time}:59`}`] : []),
  ])
  return { group, where, isFirst: levels.length ? anyOf(levels.map(isInTurn)) : undefined }
}

const anyOf = (cases: Sql[]): Sql => (cases.length ? sql`(${join(cases, ' or ')})` : raw('false'))

const hasReached = ({ employees, before }: OwnLevel): Sql =>
  sql`aprq_emp_request = any(${employees})
    and (aprq_approved_level >= ${before} or aprq_approval_status = ${statuses.approved})`

const isInTurn = ({ employees, before, until }: OwnLevel): Sql =>
  sql`aprq_emp_request = any(${employees}) and aprq_approval_status in (${statuses.pending}, ${statuses.inProgress})
    and aprq_approved_level >= ${before} and aprq_approved_level < ${until}`

/** The page is chosen first, so that only its rows look up their names. */
function readRows({ db }: Call, { group, where, isFirst }: Found, search: Search, limit: number, offset: number) {
  const { orderColumn, orderDirection } = search
  const requests = sql`from approval_request_header request`
  const way = raw(!orderColumn || orderDirection?.toUpperCase() === 'DESC' ? 'desc' : 'asc')
  const sorting = orderColumn === 'aprq_emp_request' ? raw('requester.sorting') : orderColumn && sourceOf(orderColumn)
  const order = sql`${sorting ? sql`${sorting} ${way} nulls last,` : raw('')} request.aprq_no ${way}`
  // Only the few that stand first are sorted; the others come in the order of their key.
  const chosen =
    orderColumn || !isFirst
      ? sql`select aprq_no, false as is_first ${requests} ${joins[orderColumn ?? ''] ?? raw('')} where ${where}`
      : sql`select * from (select aprq_no, true as is_first ${requests} where ${where} and ${isFirst} union all
          (select aprq_no, false ${requests} where ${where} and not ${isFirst}
            order by aprq_no desc limit ${limit + offset})) request`
  // A few people decide for many: their names are put together once.
  const namesOfNext = sql`array_to_string(array(select name from ${people} one where emp_id = any(approvers)
    order by sorting), ', ')`
  return db.rows(sql`with next as materialized (select * from ${turns} every where chain = ${group}),
    turn as materialized (select * from next join (
      select approvers, ${namesOfNext} as names from (select distinct approvers from next) same) named using (approvers))
    select ${join([...fields].map(([field, source]) => sql`${raw(source)} as ${name(field)}`))}
    from (${chosen} order by is_first desc, ${order} limit ${limit} offset ${offset}) page
    join approval_request_header request using (aprq_no) ${join(Object.values(joins), ' ')}
    order by is_first desc, ${order}`)
}

function sourceOf(field: string): Sql {
  const source = fields.get(field)
  if (!source) throw malformed(`Unknown field ${field}.`, [field])
  return raw(source)
}
