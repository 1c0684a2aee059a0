import type { NamedEmployee } from '../../common/actions/attendance/schedules/scheduleRows.ts'
import { employeeNameLine } from '../../common/rules/employeeNames.ts'
import { decodeHtmlEntity } from './htmlEntities.ts'

/** One line of a list in which employees are ticked. */
export interface EmployeeItem {
  emp_id: number
  text: string
  isChecked: boolean
}

/** An employee as a ticked line, by default named with his code. */
export const toEmployeeItem = <Employee extends NamedEmployee>(
  employee: Employee,
  nameOf: (employee: Employee) => string = employeeNameLine,
): EmployeeItem => ({
  emp_id: employee.emp_id,
  text: decodeHtmlEntity(nameOf(employee)),
  isChecked: true,
})
