import dayjs from 'dayjs'
import { today } from '../../forms/dates.ts'
import type { ColumnDefinition, FieldOptions } from '../../forms/definitions.ts'
import { branchOptions, departmentOptions, employeeOptions } from '../../forms/personnelOptions.ts'
import { columnOf } from '../attendance/schedules/lookUps.ts'

const asDay = (date: dayjs.Dayjs) => date.format('YYYY-MM-DD')

export const thisDay = () => ({ dateFrom: today(), dateTo: today() })
export const thisMonth = () => ({
  dateFrom: asDay(dayjs(today()).startOf('month')),
  dateTo: asDay(dayjs(today()).endOf('month')),
})

/** The keys that a select list holds, whether it takes one or several. */
export const keysOf = (chosen: number | readonly number[] | null | undefined): number[] => [chosen || []].flat()

export const activeBranches = { cb_active: 1, cb_sys_delete_flag: 0 }
export const activeDepartments = { dept_active: 1, dept_sys_delete_flag: 0 }
export const activeEmployees = { emp_active: 1, emp_sys_delete_flag: 0 }

export const branchField = (options: FieldOptions = {}): ColumnDefinition =>
  columnOf('branchId', 'Branch', 'select', {
    ...branchOptions,
    ...options,
  })

export const departmentField = (id: string, options: FieldOptions = {}): ColumnDefinition =>
  columnOf(id, 'Department', 'select', { ...departmentOptions, ...options })

export const employeesField = (id: string, options: FieldOptions = {}): ColumnDefinition =>
  columnOf(id, 'Employee', 'select', { ...employeeOptions, multiple: true, ...options })

/** A choice among fixed values, each with the translation key of its text. */
export const choiceField = (
  id: string,
  title: string,
  choices: readonly (readonly [string | number, string])[],
  options: FieldOptions = {},
): ColumnDefinition =>
  columnOf(id, title, 'select', { data: choices.map(([value, text]) => ({ id: value, text })), ...options })

export type PeopleSearch = { branchId?: number | null; departmentId?: number[] | null; employee?: number[] | null }

/**
 * Branch, departments and employees of a report. With the branches that the user manages each choice narrows the lists
 * after it, and none leads beyond these branches.
 */
export function peopleFields(fields: PeopleSearch, managed?: readonly number[]) {
  const branches = managed && (fields.branchId ? [fields.branchId] : managed)
  const withEmployees = {
    type: 'belongsTo',
    target: { foreignKey: 'dept_id', targetKey: 'emp_deptid' },
    model: 'Employee',
    where: { emp_branchid: branches },
    required: true,
  }
  const departments = managed && fields.departmentId?.length ? fields.departmentId : undefined
  return {
    branch: branchField({
      where: { ...activeBranches, cb_no: managed },
      afterSelected: () => managed && Object.assign(fields, { departmentId: null, employee: null }),
    }),
    departments: departmentField('departmentId', {
      multiple: true,
      where: activeDepartments,
      join: managed && [withEmployees],
      afterSelected: () => managed && Object.assign(fields, { employee: null }),
    }),
    employees: employeesField('employee', {
      where: { ...activeEmployees, emp_branchid: branches, emp_deptid: departments },
    }),
  }
}

export const groupByField = choiceField(
  'groupBy',
  'Group by',
  [
    ['Date', 'Date'],
    ['Employee', 'Employee'],
  ],
  { placeholder: 'Date' },
)
