import { stamps, userDefined } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Column, Table } from '../table.ts'

const account: Column = { type: 'reference', to: 'Account' }

export const businessNature: Table = {
  entity: 'BusinessNature',
  table: 'bussnaturemst',
  prefix: 'bn_',
  key: ['bn_no'],
  ...grouped({
    General: {
      bn_code: { type: 'code', required: true, quick: true },
      bn_name1: { type: 'text', required: true, quick: true },
      bn_name2: { type: 'text', quick: true },
      bn_type: { type: 'text', quick: true },
    },
    'Debtor Accounts': {
      bn_ar_control_acno: account,
      bn_ar_invoice_acno: account,
      bn_ar_return_acno: account,
      bn_ar_bank_acno: account,
      bn_ar_cogs_acno: account,
    },
    'Creditor Accounts': {
      bn_ap_control_acno: account,
      bn_ap_invoice_acno: account,
      bn_ap_return_acno: account,
      bn_ap_bank_acno: account,
    },
    'User Defined': userDefined('bn_'),
    System: {
      bn_no: { type: 'serial' },
      bn_sorting: { type: 'integer' },
      ...stamps('bn_'),
    },
  }),
  list: ['bn_code', 'bn_name1', 'bn_type', 'bn_ar_control_acno', 'bn_ap_control_acno'],
  search: ['bn_code', 'bn_name1', 'bn_type'],
}
