/*
 * Answers managers who list, export and unlock the accounts of their own people, and who choose an
 * employee for an account. The listings share one builder, which joins a search or an export with
 * a condition on employees and turns that into a condition on users. The employee choice takes its
 * limits from the same reach that guards the saving of users.
 */
import type { ExtendedEmployee, ExtendedUser } from '../../../common/actions/access/user.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import type { Table } from '../../../common/dictionary/table.ts'
import { userSetup } from '../../../common/routes/userSetup.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { calledOf } from '../../database/schema.ts'
import { allOf, contains, hasWords, wordsOf } from '../../entities/conditions.ts'
import { ownBranches, ownDepartments } from '../../entities/ownPeople.ts'
import { exportAmong, searchAmong } from '../../entities/read.ts'
import { change } from '../../entities/save.ts'
import { hasEmployee, managedEmployees } from './userReach.ts'
import { listedTo, visibleFields } from '../../entities/rights.ts'

const users = tableOf('User')!

/** A listing of the accounts of the caller's own people, and its export. */
const among =
  <Answer>(answer: (call: Call, table: Table, fields: Row, among: Sql[]) => Answer, isOwn: (call: Call) => Sql) =>
  (call: Call, fields: Row) => {
    // The right to the full listing lifts the limit, so even the department and branch lists then
    // show everybody.
    const seesAll = call.session.rights.has(userSetup.userListing)
    return answer(call, listedTo(call.session, users), fields, seesAll ? [] : [hasEmployee(isOwn(call))])
  }

const isOfDepartments = (call: Call) => sql`emp_deptid in ${ownDepartments(call)}`
const isOfBranches = (call: Call) => sql`emp_branchid in ${ownBranches(call)}`

/** Users as their managers see them. */
export const userHandlers: Handlers<
  Pick<
    typeof ExtendedUser,
    'searchWithDepartment' | 'exportWithDepartment' | 'searchWithBranch' | 'exportWithBranch' | 'unlockUser'
  >
> = {
  searchWithDepartment: among(searchAmong, isOfDepartments),
  exportWithDepartment: among(exportAmong, isOfDepartments),
  searchWithBranch: among(searchAmong, isOfBranches),
  exportWithBranch: among(exportAmong, isOfBranches),

  async unlockUser(call, { user_no }) {
    // The count of changes goes back to 0 together with the device.
    await change(call, users, { user_no }, { user_device: null, user_device_changed: 0 })
    return { result: true, message: 'Unlocked.', status: 'success' }
  },
}

export const employeeChoiceHandlers: Handlers<typeof ExtendedEmployee> = {
  async getSelectWithDepartment(call, { search, pk, limit }) {
    // Compared as text, as `pk` comes from the request; without one the empty array matches
    // nobody.
    const isChosen = sql`emp_id::text = any(${pk ?? []})`
    const employees = tableOf('Employee')!
    const typed = search?.trim() ?? ''
    const shown = visibleFields(call.session, employees)
    // Each word may be found in a field that the caller sees or in the department's name.
    const isTyped = (typed ? wordsOf(typed) : []).map(
      (word) => sql`(${hasWords(employees, word, shown)} or dept_deptname ilike ${contains(word)})`,
    )
    const called = raw(calledOf(employees)!)
    // A chosen employee is listed though inactive or deleted, but not when outside the caller's
    // reach. Chosen ones come first, then an equal code, an equal name and a name that begins with
    // the text. A limit of 0 or none becomes null, which Postgres takes as no limit.
    return {
      data: await call.db.rows(sql`
        select emp_id, emp_code, emp_firstname, emp_lastname, dept_deptname
        from thp_employee left join thp_department on dept_id = emp_deptid
        where ${managedEmployees(call) ?? raw('true')}
          and (${isChosen} or emp_active = 1 and emp_sys_delete_flag = 0 and ${allOf(isTyped)})
        order by ${isChosen} desc, lower(emp_code) = lower(${typed}) desc, ${called} = lower(${typed}) desc,
          ${called} ^@ lower(${typed}) desc, emp_code limit ${limit && limit > 0 ? limit : null}`),
    }
  },
}
