import { numbered, series, stamps, userDefined } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'

export const job: Table = {
  entity: 'Job',
  table: 'jobmst',
  prefix: 'jb_',
  key: ['jb_no'],
  ...grouped({
    General: {
      jb_code: { type: 'code', required: true, quick: true },
      jb_name1: { type: 'text', required: true, quick: true },
      jb_name2: { type: 'text' },
      jb_type: { type: 'text' },
      jb_status: {
        type: 'choice',
        choices: [
          [1, 'Open'],
          [2, 'On Hold'],
          [3, 'Completed'],
          [4, 'Cancelled'],
        ],
        initial: 1,
        quick: true,
      },
      jb_debtor: { type: 'reference', to: 'Debtor', quick: true },
      jb_creditor: { type: 'reference', to: 'Creditor' },
      jb_supervisor: { type: 'reference', to: 'Employee', only: { emp_active: 1 }, offers: { emp_employed_flag: 1 }, quick: true },
      jb_pono: { type: 'text', label: 'PO No.' },
      jb_ref: { type: 'text' },
      jb_flag: { type: 'flag', initial: 1, quick: true },
    },
    Progress: {
      jb_start_date: { type: 'date', quick: true },
      jb_target_end_date: { type: 'date', notBefore: 'jb_start_date', quick: true },
      jb_actual_end_date: { type: 'date', notBefore: 'jb_start_date' },
      /** Percent. */
      jb_completion: { type: 'decimal' },
    },
    'Contract & Costs': {
      jb_contract_sum: { type: 'money' },
      jb_est_expense: { type: 'money' },
      jb_est_reimburse: { type: 'money' },
      jb_track_reimburseable: { type: 'flag', label: 'Track Reimbursable' },
      jb_retention_flag: { type: 'flag' },
      jb_retention_value: { type: 'money' },
    },
    Address: {
      ...numbered(series('jb_address', 4), { type: 'text' }),
      jb_area: { type: 'reference', to: 'Area' },
      jb_contact: { type: 'text' },
    },
    'User Defined': userDefined('jb_'),
    System: {
      jb_no: { type: 'serial', label: 'No.' },
      jb_sorting: { type: 'integer' },
      ...stamps('jb_'),
    },
  }),
  list: ['jb_code', 'jb_name1', 'jb_debtor', 'jb_supervisor', 'jb_start_date', 'jb_target_end_date', 'jb_contract_sum', 'jb_status', 'jb_flag'],
  search: ['jb_code', 'jb_name1', 'jb_debtor', 'jb_status', 'jb_flag'],
  keptFor: 'documents',
}
