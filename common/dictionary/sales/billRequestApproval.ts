import type { Table } from '../table.ts'

/** Orders and tax invoices that wait for a manager, mostly because they exceed the debtor's limit. */
export const billRequestApproval: Table = {
  entity: 'BillRequestApproval',
  table: 'bill_request_approval',
  prefix: 'req_',
  key: ['req_no'],
  columns: {
    req_no: { type: 'serial' },
    /** What kind of request it is. */
    req_remark: { type: 'text', label: 'Type' },
    req_desc: { type: 'text', size: 1000 },
    req_status: {
      type: 'word',
      choices: [
        ['REQ', 'Waiting'],
        ['APV', 'Approved'],
        ['DNY', 'Denied'],
      ],
      required: true,
      initial: 'REQ',
      index: true,
    },
    req_user_no: { type: 'reference', to: 'User', label: 'Requested By', required: true },
    req_start_datetime: { type: 'dateTime', label: 'Requested', required: true },
    req_end_user_no: { type: 'reference', to: 'User', label: 'Decided By' },
    req_end_datetime: { type: 'dateTime', label: 'Decided' },
    req_amount: { type: 'money' },
    /** The document asked for. */
    req_doc: { type: 'code' },
    req_transno: { type: 'integer' },
    req_type1: { type: 'code' },
    req_type2: { type: 'code' },
  },
  indexes: [['req_transno']],
  display: ['req_desc'],
  writers: 'calls',
}
