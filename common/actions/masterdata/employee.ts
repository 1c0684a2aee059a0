import { action, type } from '../action.ts'
import type { DataReply, SearchReply } from '../replies.ts'
import { selectRequest } from '../selectRequest.ts'

export interface DepartmentOption {
  dept_id: number
  dept_code: string
  dept_deptname: string
}

export const ExtendedDepartment = {
  /** Departments that the signed-in employee belongs to or leads; all of them for who keeps the employees. */
  getDepartment: action({
    method: 'GET',
    path: '/api/Department/ByEmployee',
    right: 'signedIn',
    input: selectRequest,
    reply: type<DataReply<DepartmentOption>>(),
  }),
}

/** Employees as their managers see them; the search fields are those of the employee listing. */
export const ExtendedEmployee = {
  searchWithDepartment: action({
    method: 'POST',
    path: '/api/Employee/EmployeeByDepartment',
    right: {
      routes: ['/HumanResource/Master/EmployeeByDepartmentListing', '/HumanResource/Master/EmployeeByDepartment'],
    },
    isOpen: true,
    reply: type<SearchReply>(),
  }),
  searchWithBranches: action({
    method: 'POST',
    path: '/api/Employee/EmployeeByBranches',
    right: { routes: ['/HumanResource/Master/EmployeeByBranchList'] },
    isOpen: true,
    reply: type<SearchReply>(),
  }),
}
