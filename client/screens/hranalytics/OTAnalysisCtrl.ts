import type { EmployeeAttendance } from '../../../common/actions/hranalytics/reportRows.ts'
import { t } from '../../core/translations.ts'
import type { ColumnDefinition } from '../../forms/definitions.ts'
import { refuse } from '../../forms/validation.ts'
import { periodColumns } from '../attendance/schedules/lookUps.ts'
import { analyses, AnalysisScreen } from './AnalysisScreen.ts'
import type { ApprovalStatus } from './overtimeFigures.ts'
import { activeBranches, branchField, choiceField, departmentField, keysOf, thisMonth } from './searchFields.ts'

const statuses = [
  ['All', 'Approved / Pending'],
  [1, 'Approved'],
  ['Pending', 'Pending'],
  [2, 'Denied'],
] as const

/** Whether one of these fields names a department or a branch; else a notice asks for one. */
export function namesPlace(searches: Record<string, unknown>, ...places: string[]): boolean {
  const isNamed = places.some((field) => searches[field])
  if (!isNamed) refuse(searches, places, t('Department or Location must be select one!'), 'error')
  return isNamed
}

/** Regular hours and overtime of a department or a branch. */
export default class OTAnalysisCtrl extends AnalysisScreen {
  static refs = ['timesheets', 'unplaced']
  readonly pageTitle: string = 'OTAnalysis'
  searches = {
    ...thisMonth(),
    approvalStatus: 'All' as ApprovalStatus | null,
    branchId: null as number | null,
    departmentId: null as number | null,
  }
  timesheets: EmployeeAttendance[] | undefined = undefined
  /** Those with hours whom no department and no branch finds. */
  unplaced: readonly string[] = []

  get fields(): ColumnDefinition[] {
    const status = choiceField('approvalStatus', 'Approval Status', statuses, { placeholder: 'Approved / Pending' })
    return [status, ...periodColumns('Date From', 'Date To'), ...this.placeFields]
  }

  protected get placeFields(): ColumnDefinition[] {
    const { managed, searches } = this
    return [
      branchField({ where: managed && { ...activeBranches, cb_no: managed } }),
      departmentField('departmentId', {
        afterSelected: () => managed && searches.departmentId && (searches.branchId = null),
      }),
    ]
  }

  async getOTAnalysis(): Promise<void> {
    const { searches } = this
    if (!this.hasFilled(searches, 'dateFrom', 'dateTo') || !namesPlace(searches, 'branchId', 'departmentId')) return
    const { dateFrom, dateTo } = searches
    const period = { dateFrom, dateTo }
    const reply = await this.ask('rows', () => this.fetch(period))
    if (reply) Object.assign(this, { timesheets: reply.data, unplaced: reply.unplaced ?? [] })
  }

  /** The department goes by its own key, not by a list of its people: that would lose those who have left. */
  protected fetch(period: {
    dateFrom: string
    dateTo: string
  }): Promise<{ data: EmployeeAttendance[]; unplaced?: string[] }> {
    const { branchId, departmentId } = this.searches
    const places = { branchId: keysOf(branchId || this.managed), departmentId: keysOf(departmentId) }
    return analyses.getOTAnalysis({ ...period, ...places, ...this.reach })
  }
}
