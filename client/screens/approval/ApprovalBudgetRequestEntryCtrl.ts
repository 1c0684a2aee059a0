import { entityResource, type Row } from '../../core/resource.ts'
import type { ColumnDefinition, TabDefinition } from '../../forms/definitions.ts'
import { leaveTypeOptions } from '../../forms/personnelOptions.ts'
import type { TableConfig } from '../../forms/tableConfig.ts'
import { field, isoDate, select } from './approvalFields.ts'
import ApprovalTransEntryCtrl from './ApprovalTransEntryCtrl.ts'

const number = { type: 'number' }
const userDefined = ['text', 'text', 'textarea', 'boolean', 'number', 'number', 'number', 'number', 'datetime', 'date']
const rowFields = [
  'aprdt_objective',
  'aprdt_description',
  'aprdt_start_date',
  'aprdt_end_date',
  'aprdt_start_time',
  'aprdt_end_time',
  'aprdt_date_nums',
  'aprdt_distance',
  'aprdt_use_budget',
  'aprdt_disc_percent',
  'aprdt_disc_number',
  'aprdt_amount_budget',
]

/** A request for money. No route leads here, and without rows of its own it can be neither made nor approved. */
export default class ApprovalBudgetRequestEntryCtrl extends ApprovalTransEntryCtrl {
  readonly title = 'Approval Budget'
  /** The grid of its rows, which the page doesn't show. */
  readonly listing: TableConfig = {
    tName: 'approvalBudgetRequest_rows',
    tSearches: [],
    tCols: rowFields.map((colField) => ({ colField, colHead: colField, ordering: false })),
    tOptions: { colTools: true },
  }

  protected get fields(): ColumnDefinition[] {
    return [
      field('aprq_docno', 'Document No', { readonly: true }),
      select('aprq_approval_no', 'Approval No', leaveTypeOptions),
      field('aprq_date', 'Date', isoDate),
      field('aprq_start_date', 'Date From', isoDate),
      field('aprq_end_date', 'Date To', isoDate),
      field('aprq_time1', 'Time 1', { type: 'time' }),
      field('aprq_time2', 'Time 2', { type: 'time' }),
      field('aprq_objective', 'Objective', { type: 'textarea' }),
      field('aprq_sum_date_nums', 'Number of the Date', number),
      field('aprq_sum_distance', 'Distance', number),
      field('aprq_sum_use_budget', 'Price', number),
      field('aprq_sum_disc_per', 'Discount %', number),
      field('aprq_sum_disc_num', 'Discount', number),
      field('aprq_sum_disc_net', 'Discount(net)', { ...number, readonly: true }),
      field('aprq_sum_net_budget', 'Amount', { ...number, readonly: true }),
    ]
  }

  override get tabDefs(): TabDefinition[] {
    const status = field('aprq_approval_status', 'Approval Status', { type: 'boolean' })
    const free = userDefined.map((type, at) => field(`aprq_userdefine${at + 1}`, `aprq_userdefine${at + 1}`, { type }))
    return [
      ...super.tabDefs,
      { id: 'Approval', title: 'Approval', active: false, colDefs: [status] },
      { id: 'UserDefinition', title: 'User Definition', active: false, colDefs: free },
    ]
  }

  protected override get parts(): string[] {
    return [...super.parts, 'ApprovalRequestHeader', 'ApprovalRequestDetail']
  }

  protected start(): Row {
    return {}
  }

  protected override async askForStored(): Promise<() => void> {
    const header = await entityResource('ApprovalRequestHeader', ['aprq_no']).getRow({ aprq_no: this.number })
    return () => Object.assign(this.approvalRequestHeader, header)
  }

  protected override async prepare(): Promise<undefined> {
    this.warnOfNoRows()
  }

  protected async sendApproval() {
    return { result: false }
  }
}
