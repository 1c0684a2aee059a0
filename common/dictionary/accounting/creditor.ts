import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'
import { party } from './party.ts'

const common = party('crdt_')

export const creditor: Table = {
  entity: 'Creditor',
  table: 'creditormst',
  prefix: 'crdt_',
  key: ['crdt_no'],
  ...grouped({
    General: { ...common.identity, crdt_flag: { type: 'flag', initial: 1, quick: true }, ...common.terms, ...common.standing },
    Address: common.address,
    'Accounts & Tax': {
      ...common.accounts,
      crdt_account_number: { type: 'text' },
      crdt_tax_natural: { type: 'text' },
      crdt_withholding_tax_id: { type: 'text' },
      crdt_self_bill_approval_no: { type: 'text' },
      crdt_self_bill_from: { type: 'date' },
      crdt_self_bill_to: { type: 'date', notBefore: 'crdt_self_bill_from' },
    },
    'Discounts & Charges': {
      ...common.charges,
      crdt_margin: { type: 'decimal', signed: true },
      crdt_ap_show_master_price: { type: 'flag' },
    },
    Documents: {
      ...common.documents,
      /** Days from an order to its delivery. */
      crdt_lead_time: { type: 'integer' },
      crdt_module_filter: { type: 'text' },
    },
    Classification: { ...common.classification, crdt_ref_no: { type: 'text', label: 'Reference No' } },
    'Monthly Balances': common.balances,
    'User Defined': common.userDefined,
    System: common.system,
  }),
  list: ['crdt_code', 'crdt_name1', 'crdt_name2', 'crdt_area_no', 'crdt_term', 'crdt_off_tel', 'crdt_limit', 'crdt_balance'],
  search: ['crdt_code', 'crdt_name1', 'crdt_area_no', 'crdt_flag'],
  keptFor: 'documents',
  pickers: [
    '/Accounting/Transaction/CashBook',
    '/Accounting/Transaction/IncompleteCashBook',
    '/Reports/CreditorReports/CreditorTransactionList',
    '/Reports/CreditorReports/CreditorProductPurchased',
  ],
}
