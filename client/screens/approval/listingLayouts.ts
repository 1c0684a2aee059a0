/*
 * Builds the table columns and search fields for each kind of request once, when the module loads.
 * `between` sets the columns peculiar to a kind among those that all kinds share. The search
 * fields are constants which each kind puts in its own order; only the listings of others'
 * requests can be searched by applicant.
 */
import { type RequestGroup, statuses } from '../../../common/rules/approvalRequests.ts'
import type { ColumnDefinition, GridColumn } from '../../forms/definitions.ts'
import { employeeOptions, anyLeaveTypeOptions } from '../../forms/personnelOptions.ts'
import { field, period, select } from './approvalFields.ts'

interface Layout {
  columns: GridColumn[]
  /** Search fields among one's own requests, and among those of others. */
  own: ColumnDefinition[]
  others: ColumnDefinition[]
}

/**
 * `more` is spread last, so it can overrule the ordering, as the status column does.
 */
const column = (colField: string, colHead: string, more: Partial<GridColumn> = {}): GridColumn => ({
  colField,
  colHead,
  ordering: true,
  ...more,
})
const date = (name: string, head: string, colFormatDate = 'DD/MM/YYYY') =>
  column(name, head, { colFormat: 'date', colFormatDate })
const days = (name: string) => column(name, 'Days', { colAlign: 'right' })

const between = (...columns: GridColumn[]): GridColumn[] => [
  column('aprq_docno', 'Docno'),
  ...columns,
  column('aprq_emp_request', 'Applicant'),
  column('aprq_emp_approver', 'Approver'),
  column('aprq_approval_status', 'Status', {
    ordering: false,
    colTranslate: true,
    colComponent: { cp_type: 'approvalStatus', cp_options: { size: 'small', disable: true } },
  }),
]

/**
 * The filter for leave below picks from these by id, so an entry added here appears there too.
 */
const states = [
  { id: statuses.pending, text: 'Pending' },
  { id: statuses.inProgress, text: 'In-Progress' },
  { id: statuses.rejected, text: 'Rejected' },
  { id: statuses.approved, text: 'Approved' },
]
const statusAmong = (data: typeof states) =>
  select('aprq_approval_status', 'Status', { data, placeholder: 'Select Status' })

/**
 * The layouts share these objects: a change to one reaches each listing that uses it.
 */
const number = field('aprq_docno', 'Docno')
const applicant = select('aprq_emp_request', 'Applicant', employeeOptions)
const leaveType = select('aprq_approval_no', 'Leave Type', anyLeaveTypeOptions)
/**
 * Leave keeps its period in the `aprdt_` fields and a change of date in the `aprq_` ones. The ids
 * must match the columns of the same kind.
 */
const leaveDates = period('aprdt_start_date', 'aprdt_end_date', 'DD/MM/YYYY')
/**
 * Leave offers three of the four states, without "In-Progress".
 */
const leaveStatus = statusAmong(states.filter(({ id }) => id !== statuses.inProgress))
const changeDates = period('aprq_start_date', 'aprq_end_date', 'YYYY-MM-DD')
const status = statusAmong(states)
const time = field('aprq_approval_check_time', 'Clock-In/Out Time', { type: 'time' })

/** Columns and search fields of each kind's listings. */
export const listingLayouts: Readonly<Record<RequestGroup, Layout>> = {
  1: {
    columns: between(
      column('approval_type', 'Leave Type'),
      date('aprdt_start_date', 'Date From'),
      date('aprdt_end_date', 'Date To'),
      days('aprdt_date_nums'),
    ),
    own: [number, leaveType, ...leaveDates, leaveStatus],
    others: [number, applicant, ...leaveDates, leaveType, leaveStatus],
  },
  2: {
    columns: between(
      date('aprq_start_date', 'Date From'),
      date('aprq_end_date', 'Date To'),
      column('aprq_time_options', 'Half day', { ordering: false, colTranslate: true }),
      days('aprq_sum_date_nums'),
    ),
    own: [number, status, ...changeDates],
    others: [number, applicant, ...changeDates, status],
  },
  3: {
    columns: between(
      date('aprq_date', 'Date'),
      date('aprq_approval_check_date', 'Clock-In/Out Date', 'YYYY/MM/DD'),
      column('aprq_approval_check_time', 'Clock-In/Out Time'),
    ),
    own: [number, time, status],
    others: [number, applicant, time, status],
  },
}
