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

const byDepartment = {
  method: 'POST',
  right: {
    routes: ['/HumanResource/Master/EmployeeByDepartmentListing', '/HumanResource/Master/EmployeeByDepartment'],
  },
  isOpen: true,
} as const

const byBranch = {
  method: 'POST',
  right: { routes: ['/HumanResource/Master/EmployeeByBranchList'] },
  isOpen: true,
} as const

/** Employees as their managers see them; the search fields are those of the employee listing. */
export const ExtendedEmployee = {
  searchWithDepartment: action({
    ...byDepartment,
    path: '/api/Employee/EmployeeByDepartment',
    reply: type<SearchReply>(),
  }),
  exportWithDepartment: action({
    ...byDepartment,
    path: '/api/Employee/EmployeeByDepartment/Export',
    reply: type<DataReply<Record<string, unknown>>>(),
  }),
  searchWithBranches: action({ ...byBranch, path: '/api/Employee/EmployeeByBranches', reply: type<SearchReply>() }),
  exportWithBranches: action({
    ...byBranch,
    path: '/api/Employee/EmployeeByBranches/Export',
    reply: type<DataReply<Record<string, unknown>>>(),
  }),
}
