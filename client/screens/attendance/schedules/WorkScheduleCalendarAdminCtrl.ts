/*
 * Lists the planned employees of the chosen department as calendar items and hands them to the
 * inherited calendar, which loads and shows their plans.
 */
import { plannedEmployees } from '../../../../common/actions/attendance/schedules/plannedEmployees.ts'
import { tellApart } from '../../../../common/rules/employeeNames.ts'
import { resource } from '../../../core/resource.ts'
import { toEmployeeItem } from '../../../forms/employeeItem.ts'
import WorkScheduleCalendarCtrl from './WorkScheduleCalendarCtrl.ts'

/** The month calendar for any department of the company. */
export default class WorkScheduleCalendarAdminCtrl extends WorkScheduleCalendarCtrl {
  protected override readonly modalTitles = { create: 'Create Work Schedule', edit: 'Edit Employee Work Schedule' }

  async chooseDepartment(): Promise<void> {
    const { deptId } = this.choice
    try {
      // With no department chosen the filter goes out as an empty list, not as a list holding
      // null.
      const { subordinates } = await resource(plannedEmployees).getEmployeesByDeptId({ deptId: deptId ? [deptId] : [] })
      // The choice may have changed while the request ran; a late answer must not replace the
      // newer department's employees.
      if (deptId !== this.choice.deptId) return
      const nameOf = tellApart(subordinates)
      await this.showEmployees(subordinates.map((employee) => toEmployeeItem(employee, nameOf)))
    } catch (failure) {
      this.tell(failure)
    }
  }
}
