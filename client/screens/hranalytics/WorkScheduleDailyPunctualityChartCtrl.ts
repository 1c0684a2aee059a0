/*
 * Supplies the place fields of the punctuality table, lists the employees whom the choice covers,
 * and requests their days. The list and the table are loaded separately from the same searches: a
 * new choice reloads the list, while the table waits for getDailyPunctual. A user with managed
 * branches picks among those and gets no employee field.
 */
import { plannedEmployees } from '../../../common/actions/attendance/schedules/plannedEmployees.ts'
import type { NamedEmployee } from '../../../common/actions/attendance/schedules/scheduleRows.ts'
import { resource } from '../../core/resource.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { toEmployeeItem } from '../../forms/employeeItem.ts'
import { analyses } from './AnalysisScreen.ts'
import { PunctualityTableScreen } from './PunctualityTableScreen.ts'
import { readCheckList } from './readCheckList.ts'
import {
  activeBranches,
  activeDepartments,
  activeEmployees,
  branchField,
  departmentField,
  employeesField,
  keysOf,
} from './searchFields.ts'

/** The punctuality table of any branch, departments or employees. */
export default class WorkScheduleDailyPunctualityChartCtrl extends PunctualityTableScreen {
  get placeFields(): ColumnDefinition[] {
    const { managed, searches } = this
    const afterSelected = () => void this.loadEmployees()
    const departments = departmentField('departmentId', {
      multiple: true,
      where: managed && activeDepartments,
      // The old employees must be cleared before the list is reloaded, since #readChosen puts a
      // choice of employees before one of departments and would list them again.
      afterSelected: () => {
        searches.employee = null
        afterSelected()
      },
    })
    if (managed)
      return [branchField({ multiple: true, where: { ...activeBranches, cb_no: managed }, afterSelected }), departments]
    // With no department chosen the condition is left out altogether, instead of asking for
    // employees in an empty list of departments.
    const emp_deptid = keysOf(searches.departmentId)
    const where = { ...activeEmployees, ...(emp_deptid.length > 0 && { emp_deptid }) }
    return [branchField(), departments, employeesField('employee', { where, afterSelected })]
  }

  /** Lists the employees of the narrowest choice. */
  async loadEmployees(): Promise<void> {
    // Emptied first, so a failed request leaves no employees of the previous choice behind.
    this.employees = []
    const listed = await this.ask('employees', () => this.#readChosen(), { isQuiet: true })
    if (!listed) return
    this.employees = listed.map((employee) => toEmployeeItem(employee))
  }

  /**
   * Employees win over departments, and departments over branches. A branch alone lists people
   * only for a user with managed branches; otherwise the list stays empty.
   */
  async #readChosen(): Promise<NamedEmployee[]> {
    const { employee, departmentId, branchId } = this.searches
    const [deptId, branchIds] = [keysOf(departmentId), keysOf(branchId)]
    if (employee?.length) return readCheckList({ emp_id: employee })
    if (deptId.length) return (await resource(plannedEmployees).getEmployeesByDeptId({ deptId })).subordinates
    return this.managed && branchIds.length ? (await analyses.getEmployeesByBranchIds({ branchIds })).subordinates : []
  }

  async getDailyPunctual(): Promise<void> {
    if (!this.hasFilled(this.searches, 'dateFrom', 'dateTo')) return
    const { dateFrom, dateTo, branchId, departmentId, employee } = this.searches
    // The length is tested because an empty array is truthy and would keep the managed branches
    // from being used. Spreading false, as happens outside the by-branch report, adds no keys.
    const request = {
      dateFrom,
      dateTo,
      branchId: keysOf(keysOf(branchId).length ? branchId : this.managed),
      departmentId: keysOf(departmentId),
      // Only those chosen by name: the list of a department lacks who has left it, and the answer adds them.
      employees: keysOf(employee),
      ...(this.isByBranch && this.reach),
    }
    await this.show(() => analyses.getDailyPunctuality(request), { isWhole: !this.isByBranch, isListing: true })
  }
}
