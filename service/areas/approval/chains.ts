import { boardRoute } from '../../../common/actions/approval/timeAttendanceBoard.ts'
import { entryRoutes, type RequestGroup, requestGroups } from '../../../common/rules/approvalRequests.ts'
import type { Call, Session } from '../../core/call.ts'
import type { Db } from '../../database/database.ts'
import { join, raw, type Sql, sql } from '../../database/sql.ts'
import { employeeName } from '../../entities/namesakes.ts'
import { isGone } from '../access/mayEnter.ts'
import { writingRoles } from '../access/readRights.ts'

/** A level as it stands for one requester: any of its approvers decides. */
export interface Level {
  order: number
  approvers: number[]
}

export const isActiveUser = raw('user_active = 1 and user_sys_delete_flag = 0')

/** Active employees who haven't left, with an active user of one of these roles. */
const canDecide = (roles: Sql) => sql`emp_active = 1 and emp_sys_delete_flag = 0
  and not ${isGone} and exists (select from usermst join roleusermap using (user_no)
    where user_emp_id = emp_id and ${isActiveUser} and role_no = any(${roles}))`

/** On which screen each kind of request is decided, by its chain. */
type Screens = Readonly<Partial<Record<RequestGroup, string>>>

/**
 * The levels of the chains as they stand now for every employee. An approver can decide on the chain's screen. The
 * requester is left out, unless he is the last of those named. A level with nobody is passed over.
 */
const levelsOn = (screens: Screens) => sql`(
  with screen as materialized (
    select chain, array(select role_no from ${writingRoles(raw('path'))} writing) as roles
    from (values ${join(Object.entries(screens).map(([chain, path]) => sql`(${chain}::integer, ${path})`))})
      deciding (chain, path)
  ), decider as not materialized (
    select chain, emp_id as id from thp_employee, screen where ${canDecide(raw('roles'))}
  ), level as materialized (
    select approval_grp_no as chain, apvctrlm_order as "order", apvctrlm_by_parent = 1 as is_by_parent,
      array(select id from decider where chain = approval_grp_no
        and id = any(string_to_array(apvctrlm_by_emp_defines, ',')::integer[])) as named
    from approval_approver_control join approval_approver_control_map using (apvctrl_no)
    where apvctrl_active = 1 and apvctrl_sys_delete_flag = 0
  )
  select * from (
    select level.chain, emp_id as requester, "order", case
        when is_by_parent then array_remove(array[nullif(parent.id, emp_id)], null)
        when named = array[emp_id] then named
        else array_remove(named, emp_id) end as approvers
      from thp_employee cross join level left join decider parent on parent.id = emp_parentid
        and parent.chain = level.chain
  ) every where cardinality(approvers) > 0
) levels`

/** The levels that decide on requests. */
export const levels = levelsOn(entryRoutes)

/** The levels that decide an employee's requests now, in order. */
export const readLevels = (db: Db, group: RequestGroup, employee: number): Promise<Level[]> =>
  db.rows<Level>(sql`select "order", approvers from ${levels}
    where chain = ${group} and requester = ${employee} order by "order"`)

/** Whom the chains name for whose requests, whether he can decide or not, with the columns `chain`, `requester` and `id`. */
export const namedApprovers = sql`(
  select approval_grp_no as chain, emp_id as requester, unnest(case when apvctrlm_by_parent = 1 then array[emp_parentid]
    else string_to_array(apvctrlm_by_emp_defines, ',')::integer[] end) as id
  from approval_approver_control join approval_approver_control_map using (apvctrl_no), thp_employee
  where apvctrl_active = 1 and apvctrl_sys_delete_flag = 0) named`

/** Somebody whom a chain names, though he can't decide. */
interface Powerless {
  id: number
  name: string
  hasUser: boolean
}

/** Those of some employees who can't decide on a kind of request. */
export const findPowerless = (db: Db, group: RequestGroup, employees: readonly number[]): Promise<Powerless[]> =>
  db.rows<Powerless>(sql`
    select emp_id as id, ${employeeName} as name,
      exists (select from usermst where user_emp_id = emp_id and ${isActiveUser}) as "hasUser"
    from thp_employee where emp_id = any(${employees})
      and not (${canDecide(sql`array(select role_no from ${writingRoles(sql`${entryRoutes[group]}`)} writing)`)})
    order by name`)

/**
 * Who is named by those levels of a chain that are passed over, as nobody whom they name can decide. HR should know.
 */
export async function nameIdle(db: Db, group: number, levels: readonly (readonly number[])[]): Promise<string[]> {
  if (!(group in entryRoutes)) return []
  const powerless = new Map(
    (await findPowerless(db, group as RequestGroup, levels.flat())).map(({ id, name }) => [id, name]),
  )
  const idle = levels.filter((named) => named.every((id) => powerless.has(id))).flat()
  return [...new Set(idle)].map((id) => powerless.get(id)!)
}

/** The level whose turn it is. Where a changed chain has none after the one that approved, the last decides again. */
export const findTurn = (standing: readonly Level[], approvedLevel: number): Level | undefined =>
  standing.find(({ order }) => order > approvedLevel) ?? standing.at(-1)

/** For whom the user approves at some level, as a query in brackets with the columns `chain` and `requester`. */
export const approvedBy = ({ employeeId }: Session): Sql =>
  sql`(select chain, requester from ${levels} where ${employeeId} = any(approvers))`

/** Who decides at some level on whose time sheets. Nobody signs off his own, also where he alone is named. */
export const sheetLevels = sql`(select * from ${levelsOn({ [requestGroups.timeAttendance]: boardRoute })}
  where approvers <> array[requester]) levels`

/**
 * Who is next where a request has reached a level, as a query in brackets: from `before` on and below `until`. The first
 * comes at 0, and the last goes on deciding beyond every other.
 */
export const turns = sql`(
  select chain, requester, approvers, lag("order", 1, 0) over in_turn as before,
    case when lead("order") over in_turn is null then 1000000 else "order" end as until
  from ${levels} window in_turn as (partition by chain, requester order by "order"))`

/** A level at which the user approves, and for whom. */
export interface OwnLevel {
  employees: number[]
  /** Those of `turns`. */
  before: number
  until: number
}

/** The same people in one chain, by the levels at which the user approves for them. */
export const readOwnLevels = ({ db, session }: Call, group: RequestGroup) =>
  db.rows<OwnLevel>(sql`
    select before, until, array_agg(requester) as employees from ${turns} turn
    where chain = ${group} and ${session.employeeId} = any(approvers) group by before, until`)

/** The users who sign in as these employees. */
export async function readUsers(db: Db, employees: readonly number[]): Promise<number[]> {
  const users = await db.rows<{ user_no: number }>(
    sql`select user_no from usermst where user_emp_id = any(${employees}) and ${isActiveUser}`,
  )
  return users.map(({ user_no }) => user_no)
}
