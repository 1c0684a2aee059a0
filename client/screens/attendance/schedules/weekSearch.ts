/*
 * Describes the fields of the week search, each with the filter that limits its choices. The
 * filters are worked out from the current `fields` at the time of the call, so a changed branch or
 * department needs a new call to take effect. The callbacks write to that same object.
 */
import type { ColumnDefinition } from '../../../forms/definitions.ts'
import { branchOptions, departmentOptions, employeeOptions } from '../../../forms/personnelOptions.ts'
import { columnOf } from './lookUps.ts'
import type { Week } from './weekCalendar.ts'

export type WeekSearch = {
  weeks: Week
  branch?: number | null
  depart?: number[] | null
  employees?: number[] | null
}

/**
 * The search panel of the week calendars. A branch narrows the departments and either narrows the employees; `managed`
 * limits all three to some branches.
 */
export function weekSearchColumns(fields: WeekSearch, managed?: readonly number[]): ColumnDefinition[] {
  // A chosen branch takes the place of the managed ones: 3 out of [3, 5] gives [3].
  const branches = fields.branch ? [fields.branch] : managed
  const withEmployees = {
    type: 'belongsTo',
    target: { foreignKey: 'dept_id', targetKey: 'emp_deptid' },
    model: 'Employee',
    where: { emp_branchid: branches },
    required: true,
  }
  // Chosen departments replace the branch as the filter, but `managed` still applies. An empty
  // list counts as no choice.
  const employees = fields.depart?.length
    ? { emp_deptid: fields.depart, emp_branchid: managed }
    : { emp_branchid: branches }
  return [
    columnOf('weeks', 'Date', 'calendar'),
    columnOf('branch', 'Branch', 'select', {
      ...branchOptions,
      where: { cb_active: 1, cb_no: managed },
      // Departments and employees picked under the former branch may not belong to the new one.
      afterSelected: () => Object.assign(fields, { depart: null, employees: null }),
    }),
    columnOf('depart', 'Department', 'select', {
      ...departmentOptions,
      multiple: true,
      where: { dept_active: 1 },
      join: branches && [withEmployees],
      afterSelected: () => Object.assign(fields, { employees: null }),
    }),
    columnOf('employees', 'Employee', 'select', {
      ...employeeOptions,
      multiple: true,
      where: { emp_active: 1, ...employees },
    }),
  ]
}
