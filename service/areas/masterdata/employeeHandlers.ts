/*
 * Answers requests for departments and employees within the caller's reach. The employee handlers
 * pass a shared search or export the table as it is listed to the session and, unless the caller
 * sees all, one condition on department or branch. Departments are read as options first and
 * narrowed afterwards in memory.
 */
import type {
  DepartmentOption,
  ExtendedDepartment,
  ExtendedEmployee,
} from '../../../common/actions/masterdata/employee.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Table } from '../../../common/dictionary/table.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { type Sql, sql } from '../../database/sql.ts'
import { getOptions } from '../../entities/getOptions.ts'
import { ownBranches, ownDepartments } from '../../entities/ownPeople.ts'
import { exportAmong, searchAmong } from '../../entities/read.ts'
import { listedTo } from '../../entities/rights.ts'

const employees = tableOf('Employee')!

/** Whoever keeps the employees sees all of them; others see their own people. */
const seesAll = ({ session }: Call) => session.rights.has('/HumanResource/Master/EmployeeListing')

export const departmentHandlers: Handlers<typeof ExtendedDepartment> = {
  async getDepartment(call, request) {
    // The request may replace the order but not lift the missing limit, which stands after it. A
    // limit applied here would count departments that are dropped below, so that a caller whose
    // own come late in the order might get none.
    const { data } = await getOptions(call, tableOf('Department')!, {
      orderColumn: 'dept_deptname',
      ...request,
      limit: undefined,
    })
    // Undefined lets all departments through, whereas an empty set lets none through.
    const own = seesAll(call)
      ? undefined
      : new Set((await call.db.rows<{ dept_id: number }>(ownDepartments(call))).map(({ dept_id }) => dept_id))
    const rows = data as unknown as DepartmentOption[]
    // A limit of null becomes undefined, since slicing up to null would return nothing.
    return { data: rows.filter(({ dept_id }) => !own || own.has(dept_id)).slice(0, request.limit ?? undefined) }
  },
}

/** A listing of the caller's own people, and its export. */
const among =
  <Answer>(answer: (call: Call, table: Table, fields: Row, among: Sql[]) => Answer, isOwn: (call: Call) => Sql) =>
  (call: Call, fields: Row) =>
    answer(call, listedTo(call.session, employees), fields, seesAll(call) ? [] : [isOwn(call)])

/**
 * The subquery has to bring its own parentheses, as none are added here.
 */
const isOfDepartments = (call: Call) => sql`emp_deptid in ${ownDepartments(call)}`
const isOfBranches = (call: Call) => sql`emp_branchid in ${ownBranches(call)}`

export const employeeHandlers: Handlers<typeof ExtendedEmployee> = {
  searchWithDepartment: among(searchAmong, isOfDepartments),
  exportWithDepartment: among(exportAmong, isOfDepartments),
  searchWithBranches: among(searchAmong, isOfBranches),
  exportWithBranches: among(exportAmong, isOfBranches),
}
