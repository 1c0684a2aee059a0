import { plannedEmployees } from '../../../common/actions/attendance/schedules/plannedEmployees.ts'
import type { PlanningRow } from '../../../common/actions/hranalytics/reportRows.ts'
import { resource } from '../../core/resource.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { type EmployeeItem, toEmployeeItem } from '../../forms/employeeItem.ts'
import { periodColumns } from '../attendance/schedules/lookUps.ts'
import { groupRows } from '../../forms/groupRows.ts'
import { analyses, AnalysisScreen } from './AnalysisScreen.ts'
import { namesPlace } from './OTAnalysisCtrl.ts'
import { branchField, departmentField, groupByField, keysOf, thisMonth } from './searchFields.ts'

/** The planned hours of a department or a branch. */
export default class PlanningAnalysisCtrl extends AnalysisScreen {
  static refs = ['found']
  searches = {
    ...thisMonth(),
    groupBy: 'Date' as string | null,
    deptId: null as number | null,
    branchId: null as number | null,
  }
  employees: EmployeeItem[] = []
  /** All rows of the last search. */
  found: PlanningRow[] | undefined = undefined

  get fields(): ColumnDefinition[] {
    const department = departmentField('deptId', { afterSelected: () => void this.loadEmployees() })
    return [groupByField, ...periodColumns('Date From', 'Date To'), department, branchField()]
  }

  /** The rows of all who aren't unticked. */
  get workschedules(): PlanningRow[] | undefined {
    const hidden = new Set(this.employees.filter(({ isChecked }) => !isChecked).map(({ emp_id }) => emp_id))
    return hidden.size ? this.found?.filter(({ ws_employee }) => !hidden.has(ws_employee)) : this.found
  }

  async loadEmployees(): Promise<void> {
    this.employees = []
    const deptId = keysOf(this.searches.deptId)
    const list = async () => (deptId.length ? resource(plannedEmployees).getEmployeesByDeptId({ deptId }) : undefined)
    const reply = await this.ask('employees', list, { isQuiet: true })
    if (reply && !this.employees.length) this.employees = reply.subordinates.map((one) => toEmployeeItem(one))
  }

  async getPlanningAnalysis(): Promise<void> {
    const { searches } = this
    if (!this.hasFilled(searches, 'dateFrom', 'dateTo') || !namesPlace(searches, 'deptId', 'branchId')) return
    const { dateFrom, dateTo, deptId, branchId } = searches
    const request = { dateFrom, dateTo, deptId: keysOf(deptId), branchId: keysOf(branchId) }
    const reply = await this.ask('rows', () => analyses.getPlanningAnalysis(request))
    if (!reply) return
    this.found = reply.data
    this.employees = groupRows(reply.data, (row) => row.ws_employee).map(([emp_id, [row]]) =>
      toEmployeeItem({ ...row!, emp_id }),
    )
  }

  clickEmployeeItem(employee: EmployeeItem): void {
    employee.isChecked = !employee.isChecked
  }
}
