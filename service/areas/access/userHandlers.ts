import type { ExtendedEmployee, ExtendedUser } from '../../../common/actions/access/user.ts'
import { tableOf } from '../../../common/dictionary/dictionary.ts'
import { userSetup } from '../../../common/routes/userSetup.ts'
import type { Call, Handlers, Row } from '../../core/call.ts'
import { raw, type Sql, sql } from '../../database/sql.ts'
import { hasWords } from '../../entities/conditions.ts'
import { ownBranches, ownDepartments } from '../../entities/ownPeople.ts'
import { searchAmong } from '../../entities/read.ts'
import { change } from '../../entities/save.ts'
import { hasEmployee, managedEmployees } from './userReach.ts'
import { listedTo, visibleFields } from '../../entities/rights.ts'

const users = tableOf('User')!

const searchOwn = (call: Call, fields: Row, employees: Sql) =>
  searchAmong(
    call,
    listedTo(call.session, users),
    fields,
    call.session.rights.has(userSetup.userListing) ? [] : [hasEmployee(employees)],
  )

/** Users as their managers see them. */
export const userHandlers: Handlers<
  Pick<typeof ExtendedUser, 'searchWithDepartment' | 'searchWithBranch' | 'unlockUser'>
> = {
  searchWithDepartment: (call, fields) => searchOwn(call, fields, sql`emp_deptid in ${ownDepartments(call)}`),
  searchWithBranch: (call, fields) => searchOwn(call, fields, sql`emp_branchid in ${ownBranches(call)}`),

  async unlockUser(call, { user_no }) {
    await change(call, users, { user_no }, { user_device: null, user_device_changed: 0 })
    return { result: true, message: 'Unlocked.', status: 'success' }
  },
}

export const employeeChoiceHandlers: Handlers<typeof ExtendedEmployee> = {
  async getSelectWithDepartment(call, { search, pk, limit }) {
    const isChosen = sql`emp_id::text = any(${pk ?? []})`
    const employees = tableOf('Employee')!
    const isTyped = search?.trim()
      ? hasWords(employees, search.trim(), visibleFields(call.session, employees))
      : raw('true')
    return {
      data: await call.db.rows(sql`
        select emp_id, emp_code, emp_firstname, emp_lastname, dept_deptname
        from thp_employee left join thp_department on dept_id = emp_deptid
        where ${managedEmployees(call) ?? raw('true')}
          and (${isChosen} or emp_active = 1 and emp_sys_delete_flag = 0 and ${isTyped})
        order by ${isChosen} desc, emp_code limit ${limit && limit > 0 ? limit : null}`),
    }
  },
}
