import { requestGroups } from '../../common/rules/approvalRequests.ts'

/** Options of a select list of departments. */
export const departmentOptions = {
  model: 'Department',
  optId: 'dept_id',
  optText: ['dept_code', 'dept_deptname'],
  sorting: { column: 'dept_deptname' },
  placeholder: 'Select Department',
}

/** Options of a select list of employees. */
export const employeeOptions = {
  model: 'Employee',
  optId: 'emp_id',
  optText: '{{emp_code}} : {{emp_firstname}} {{emp_lastname}}',
  sorting: { column: 'emp_firstname' },
  placeholder: 'Select Employee',
}

/** Options of a select list of leave types, also of those no longer in use, by which a listing is searched. */
export const anyLeaveTypeOptions = {
  model: 'Approval',
  where: { approval_grp_no: requestGroups.leave },
  optId: 'approval_no',
  optText: '{{approval_code}} : {{approval_name1}}',
  sorting: { column: 'approval_name1' },
  placeholder: 'Select Approval',
}

/** The same of those that can be taken. */
export const leaveTypeOptions = {
  ...anyLeaveTypeOptions,
  where: { ...anyLeaveTypeOptions.where, approval_flag: 1 },
}

/** Options of a select list of branches. */
export const branchOptions = {
  model: 'EmployeeBranch',
  optId: 'cb_no',
  optText: ['cb_code', 'cb_name1'],
  sorting: { column: 'cb_name1' },
  placeholder: 'Select Branch',
}
