import { routes } from '../../../common/routes/routes.ts'
import { userSetup } from '../../../common/routes/userSetup.ts'
import { forbidden, notFound } from '../../core/appError.ts'
import type { Call, Row } from '../../core/call.ts'
import { join, type Sql, sql } from '../../database/sql.ts'
import { ownBranches, ownDepartments } from '../../entities/ownPeople.ts'

/** Condition on employees whose accounts the caller manages; nothing when he isn't confined to some. */
export function managedEmployees(call: Call): Sql | undefined {
  const { rights } = call.session
  const hasDepartments = rights.has(userSetup.byDepartment) || rights.has(userSetup.byDepartmentListing)
  const own = [
    ...(hasDepartments ? [sql`emp_deptid in ${ownDepartments(call)}`] : []),
    ...(rights.has(userSetup.byBranchListing) ? [sql`emp_branchid in ${ownBranches(call)}`] : []),
  ]
  return own.length && !rights.has(userSetup.userListing) ? sql`(${join(own, ' or ')})` : undefined
}

/** Condition on users whose employee meets a condition. */
export const hasEmployee = (condition: Sql): Sql =>
  sql`user_emp_id in (select emp_id from thp_employee where ${condition})`

/** Condition on the users that the caller may open; his own account is always among them. */
export function usersWithin(call: Call): Sql | undefined {
  const managed = managedEmployees(call)
  return managed && sql`(user_no = ${call.session.userNo} or ${hasEmployee(managed)})`
}

/** Whether the caller may manage the account of an employee. */
export async function isManaged(call: Call, employee: unknown): Promise<boolean> {
  const managed = managedEmployees(call)
  if (!managed) return true
  return Boolean(await call.db.row(sql`select from thp_employee where emp_id = ${employee ?? null} and ${managed}`))
}

/** Lets the caller change a stored user: 404 for one outside his reach, 403 for one who may do more than he. */
export async function demandManagedUser(call: Call, user: Row): Promise<void> {
  if (user.user_no === call.session.userNo) return
  if (!(await isManaged(call, user.user_emp_id))) throw notFound()
  await demandRightsOf(call, rolesOf(user))
}

/** Numbers of the roles that a user's record names. */
export const rolesOf = (user?: Row): number[] =>
  typeof user?.user_roles === 'string' ? [...new Set(user.user_roles.split(',').filter(Boolean).map(Number))] : []

/** On a menu there is nothing to change, so its permission means nothing. */
export const menus: ReadonlySet<string> = new Set([
  '/',
  ...routes.filter(({ screen }) => screen === 'CoreMenuCtrl').map(({ path }) => path),
])

/** Refuses roles that hold a right which the caller lacks, unless he could grant it to himself anyway. */
export async function demandRightsOf({ db, session: { rights } }: Call, roles: readonly number[]): Promise<void> {
  if (!roles.length || rights.get(userSetup.grants) === 'full') return
  const grants = await db.rows<{ route_path: string; role_permission: string }>(sql`
    select route_path, role_permission from rolemst join roleroutemap using (role_no) join routemst using (route_no)
    where role_no = any(${roles}) and role_sys_delete_flag = 0`)
  const isHeld = ({ route_path: path, role_permission }: (typeof grants)[number]) =>
    rights.get(path) === 'full' || (rights.has(path) && (role_permission === '1' || menus.has(path)))
  if (!grants.every(isHeld)) throw forbidden('This user or role has rights that you do not have.')
}
