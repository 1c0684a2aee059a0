import { runInAction } from 'mobx'
import { plannedEmployees } from '../../../common/actions/attendance/schedules/plannedEmployees.ts'
import { notyHelper } from '../../core/notices.ts'
import { resource } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'
import { type EmployeeItem, toEmployeeItem } from '../../forms/employeeItem.ts'
import { departmentOptions } from '../../forms/personnelOptions.ts'
import type { FieldProps } from '../fieldProps.ts'
import { KvSelectList } from './KvSelectList.tsx'

const departments = { ...departmentOptions, model: 'ExtendedDepartment', modelMethod: 'getDepartment' }

interface Props extends FieldProps {
  /** Gets the page's check list: empty at every change, then the chosen department's employees, all ticked. */
  employees?: (items: EmployeeItem[]) => void
  /** Observable search record whose `employees` become their ids. */
  searches?: { employees?: number[] }
}

/** One of the departments that the signed-in employee may see, and with it its employees. */
export function KvDepartmentSelectList({ employees, searches, ...props }: Props) {
  const show = (items: EmployeeItem[]) =>
    runInAction(() => {
      if (searches?.employees) searches.employees = items.map(({ emp_id }) => emp_id)
      employees?.(items)
    })
  const changed = async (deptId: unknown) => {
    props.changed?.(deptId)
    show([])
    if (!deptId || !(employees || searches)) return
    try {
      const { subordinates } = await resource(plannedEmployees).getEmployeeSelfService({ deptId: [Number(deptId)] })
      if (props.record[props.field] === deptId) show(subordinates.map((employee) => toEmployeeItem(employee)))
    } catch (failure) {
      notyHelper.displayError(failure, t)
    }
  }
  return <KvSelectList {...props} options={departments} changed={(deptId) => void changed(deptId)} />
}
