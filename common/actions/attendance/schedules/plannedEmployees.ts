import { action, type } from '../../action.ts'
import type { DataReply } from '../../replies.ts'
import { selectRequest } from '../../selectRequest.ts'
import type { PlannedEmployee } from './scheduleRows.ts'

const ofDepartments = {
  method: 'GET',
  right: 'signedIn',
  input: { deptId: 'integers?' },
  reply: type<{ subordinates: PlannedEmployee[] }>(),
} as const

/** The calls of `ExtendedEmployee` that list the active employees whom the user reaches, by code. */
export const plannedEmployees = {
  getEmployeesByDeptId: action({ ...ofDepartments, path: '/api/Employee/EmployeeListByDeptId/:deptId' }),
  getEmployeeSelfService: action({ ...ofDepartments, path: '/api/Employee/Employee/SelfService/:deptId' }),
  getSelectOptionsByRole: action({
    method: 'GET',
    path: '/api/SelectOptions/EmployeeByRole',
    right: 'signedIn',
    input: selectRequest,
    reply: type<DataReply<Record<string, unknown>>>(),
  }),
}

export const ExtendedEmployeeBranchMap = {
  /** The branches actively mapped to the user. Only a refusal has `status`. */
  getBranchManager: action({
    method: 'GET',
    path: '/api/EmployeeBranchMap/GET/BranchManager',
    right: 'signedIn',
    reply: type<DataReply<{ cb_no: number; emp_id: number }> & { status?: false; message?: string }>(),
  }),
}
