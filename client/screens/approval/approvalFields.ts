import { type ColumnSource, defineColumn } from '../../forms/defineColumn.ts'
import type { YearHints } from '../../forms/dateValue.ts'
import type { ColumnDefinition, FieldOptions } from '../../forms/definitions.ts'
import { employeeOptions } from '../../forms/personnelOptions.ts'

/** Options of a select list of the kinds of request. */
export const approvalGroups: FieldOptions = {
  model: 'ApprovalGroup',
  optId: 'approval_grp_no',
  optText: '{{approval_grp_code}} : {{approval_grp_name}}',
  sorting: { column: 'approval_grp_name' },
  placeholder: 'Select Module',
}

/** A field; a text box unless `more` says otherwise. */
export const field = (id: string, title: string, more: Partial<ColumnSource> = {}): ColumnDefinition =>
  defineColumn({ id, title, ...more })

/** A field that is chosen from a list. */
export const select = (id: string, title: string, options: FieldOptions, more: Partial<ColumnSource> = {}) =>
  field(id, title, { type: 'select', options, ...more })

/** "Date From" and "Date To", of which the second can't lie before the first. */
export const period = (
  from: string,
  to: string,
  dfFormat: string,
  mandatory = false,
  hints: YearHints = {},
): ColumnDefinition[] => [
  field(from, 'Date From', { type: 'date', mandatory, options: { dfFormat, dfSyncDateStart: `#${to}`, ...hints } }),
  field(to, 'Date To', { type: 'date', mandatory, options: { dfFormat, dfSyncDateEnd: `#${from}`, ...hints } }),
]

/** The choice of half a day. */
export const halfDay = (id: string): ColumnDefinition =>
  select(id, 'Half day', {
    data: [
      { id: 1, text: '1st half' },
      { id: 2, text: '2nd half' },
    ],
    placeholder: 'Select Half Day',
  })

/** How the entries of requests show a date. */
export const isoDate = { type: 'date', options: { dfFormat: 'YYYY-MM-DD' } }

/** What every request's form shows of the service's own. */
export const ownFields = {
  number: field('aprq_docno', 'Docno', { readonly: true }),
  date: field('aprq_date', 'Date', { ...isoDate, readonly: true }),
  applicant: select('aprq_emp_request', 'Applicant', employeeOptions, { readonly: true }),
  status: field('aprq_approval_status', 'Status', { type: 'approvalStatus' }),
}
