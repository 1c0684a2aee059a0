import { ExtendedApprovalBudget, type BudgetNotes } from '../../../common/actions/approval/approvalBudget.ts'
import { notyHelper } from '../../core/notices.ts'
import { openScreen } from '../../core/openScreen.ts'
import { resource, type Row } from '../../core/resource.ts'
import { t } from '../../core/translations.ts'
import { isBlank } from '../../forms/checkText.ts'
import { today } from '../../forms/dates.ts'
import { departmentOptions, employeeOptions, leaveTypeOptions } from '../../forms/personnelOptions.ts'
import type { Grid, TableConfig } from '../../forms/tableConfig.ts'
import { refuse } from '../../forms/validation.ts'
import { period, select } from './approvalFields.ts'
import { ApprovalScreen } from './ApprovalScreen.ts'
import { checkFields } from './checkFields.ts'
import { keepInOrder } from './keepInOrder.ts'

const schemes = {
  model: 'LeaveScheme',
  optId: 'lshd_id',
  optText: ['lshd_code', 'lshd_name'],
  sorting: { column: 'lshd_name' },
  placeholder: 'Select Schemes',
}

const scopes = [
  select('leaveScheme', 'Scheme', { ...schemes, multiple: true }),
  select('department', 'Department', { ...departmentOptions, multiple: true }),
  select('employee', 'Employee', { ...employeeOptions, where: { emp_active: 1 }, multiple: true }),
]

const days = (colField: string, colHead: string) => ({ colField, colHead, ordering: true, colAlign: 'right' as const })

/** Gives many employees their leave budgets for a period at once. */
export default class ApprovalBudgetGenerateCtrl extends ApprovalScreen {
  static refs = ['columns', 'tableConfig', 'notes']
  readonly values: Row = { dateFrom: `${today().slice(0, 4)}-01-01`, dateTo: `${today().slice(0, 4)}-12-31` }
  readonly columns = [
    ...period('dateFrom', 'dateTo', 'DD/MM/YYYY', true),
    select('approval', 'Leave types', { ...leaveTypeOptions, multiple: true }, { mandatory: true }),
    ...scopes,
  ]
  readonly tableConfig: TableConfig = {
    tName: 'ApprovalBudgetGenerate',
    tSearches: [],
    tRows: [],
    tCols: [
      { colField: 'emp_display_name', colHead: 'Employee', ordering: true },
      { colField: 'approval_display_name', colHead: 'Leave Type', ordering: true },
      days('budget_number', 'Entitle'),
      days('budget_used', 'Used'),
      days('budget_balance', 'Days left'),
    ],
    tOptions: { emptyText: 'The generated budgets are shown here.' },
  }
  isReady = false
  /** What the last run tells; nothing before the first. */
  notes: BudgetNotes | undefined = undefined

  override async open(): Promise<void> {
    const opened = await openScreen(this, { part: 'Approvals', denied: 'page' })
    Object.assign(this, { isReady: Boolean(opened), permission: opened?.permission })
    keepInOrder(this.values, 'dateFrom', 'dateTo')
  }

  async generate(): Promise<void> {
    if (!checkFields(this.values, this.columns) || !this.areFieldsValid()) return
    const sent = Object.fromEntries(Object.entries(this.values).filter(([, value]) => !isBlank(value)))
    const places = scopes.map(({ id }) => id)
    if (!places.some((id) => id in sent))
      return refuse(this.values, places, t('You need to have at least 1 option to proceed!'))
    await this.attempt(async () => {
      const { data, ...notes } = await resource(ExtendedApprovalBudget).generateAdj(sent as never)
      this.notes = notes
      this.find<Grid>(this.tableConfig.tName)?.commitListing(data)
      const { kept, overlapping, beginning } = notes
      if (![data, kept, overlapping, beginning].some(({ length }) => length))
        notyHelper.notify(t('No leave scheme of these employees grants such leave.'), 'warning')
    })
  }
}
