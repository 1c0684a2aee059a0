import { stamps, userDefined } from '../columns.ts'
import type { Table } from '../table.ts'

/** A till of a store, tied to one device. */
export const posCounter: Table = {
  entity: 'PosCashRegmst',
  title: 'Counter',
  table: 'pos_cash_regmst',
  prefix: 'cr_',
  key: ['cr_id', 'cr_store'],
  columns: {
    cr_id: { type: 'serial' },
    cr_store: { type: 'reference', to: 'Store' },
    cr_no: { type: 'integer', required: true },
    cr_code: { type: 'code', required: true },
    cr_desc: { type: 'text', label: 'Counter Name' },
    ...userDefined('cr_'),
    cr_userdefine1: { type: 'text', label: 'Device', index: true },
    ...stamps('cr_'),
  },
  unique: [['cr_no']],
  readers: ['/MobilePOS/MobilePOSList', '/Reports/POSSalesReport/ClosingReport'],
  writers: 'calls',
}

/** From the opening of a counter to its closing. */
export const posSession: Table = {
  entity: 'PosCashRegStartClose',
  title: 'Counter Session',
  table: 'pos_cash_reg_start_close',
  prefix: 'tcr_',
  key: ['tcr_no'],
  columns: {
    tcr_no: { type: 'serial' },
    /** `cr_id` of the counter. */
    tcr_id: { type: 'integer', label: 'Counter', required: true, index: true },
    tcr_pos_store_no: { type: 'reference', to: 'Store', label: 'Store', required: true },
    tcr_open_amt: { type: 'money', label: 'Open Counter Amount', required: true },
    tcr_opentime: { type: 'dateTime', label: 'Opened', required: true },
    tcr_open_userno: { type: 'reference', to: 'User', label: 'Opened By', required: true },
    tcr_close_amt: { type: 'money' },
    /** Empty while the counter is open. */
    tcr_closetime: { type: 'dateTime', label: 'Closed', index: true },
    tcr_close_userno: { type: 'reference', to: 'User', label: 'Closed By' },
  },
  display: ['tcr_no'],
  writers: 'calls',
}
