import type { EmployeeAttendance } from '../../../common/actions/hranalytics/reportRows.ts'
import { analyses } from './AnalysisScreen.ts'
import { type EmployeeClockStatus, PunctualityTableScreen } from './PunctualityTableScreen.ts'
import { keysOf } from './searchFields.ts'

/** The punctuality of the user himself and of the departments that he manages. Its page has their selector. */
export default class PunctualityChartEssCtrl extends PunctualityTableScreen {
  get placeFields() {
    return []
  }

  async getDailyPunctual(): Promise<void> {
    if (!this.hasFilled(this.searches, 'dateFrom', 'dateTo', 'departmentId')) return
    const { dateFrom, dateTo, departmentId, employees } = this.searches
    const request = { dateFrom, dateTo, departmentId: keysOf(departmentId), employees }
    await this.show(() => analyses.getDailyPunctualityEss(request), {})
  }

  protected override statusOf(row: EmployeeAttendance): EmployeeClockStatus {
    return row.TimeSheets.length ? 'clocked' : super.statusOf(row)
  }
}
