import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'
import { party } from './party.ts'

const common = party('dbtr_')

export const debtor: Table = {
  entity: 'Debtor',
  table: 'debtormst',
  prefix: 'dbtr_',
  key: ['dbtr_no'],
  ...grouped({
    General: {
      ...common.identity,
      dbtr_co_reg_no: { type: 'text', label: 'Co Registration No' },
      dbtr_acc_active: { type: 'flag', initial: 1, quick: true },
      dbtr_einvoice: { type: 'flag', label: 'E-Invoice' },
      ...common.terms,
      /** Above it a document waits for those who decide on it: who writes the documents mustn't lift it. */
      dbtr_limit: { ...common.terms.dbtr_limit!, deciders: ['/Inventory/Transaction/ApprovalRequestList'] },
      /** Which of a product's prices the debtor pays. */
      dbtr_price_category: { type: 'reference', to: 'PriceCategory', quick: true },
      ...common.standing,
    },
    Address: { ...common.address, dbtr_shipment: { type: 'text' } },
    'Accounts & Tax': {
      ...common.accounts,
      dbtr_co_reg_name: { type: 'text', label: 'Co Registration Name' },
      dbtr_cogs_acno: { type: 'reference', to: 'Account' },
      dbtr_msic_multiple: { type: 'references', to: 'Msicitem', label: 'Multiple MSIC' },
    },
    'Credit & Charges': {
      /** Days beyond the term before a document counts as overdue. */
      dbtr_term_grace: { type: 'integer' },
      dbtr_limit_action: { type: 'text' },
      dbtr_cn_limit_amt: { type: 'money' },
      ...common.charges,
      dbtr_finance_charges: { type: 'decimal' },
      dbtr_minimum_bill_amount: { type: 'money' },
      dbtr_bill_based_margin: { type: 'flag' },
    },
    Documents: {
      ...common.documents,
      dbtr_statementcycle_no: { type: 'text', label: 'Statement Cycle No' },
      dbtr_estatement: { type: 'flag', label: 'E-Statement' },
      dbtr_ereceipt: { type: 'flag', label: 'E-Receipt' },
      dbtr_email_cc: { type: 'text' },
      dbtr_email_bcc: { type: 'text' },
      dbtr_leaddays: { type: 'integer', label: 'Lead Days' },
    },
    Classification: {
      ...common.classification,
      dbtr_buss_analcode: { type: 'text', label: 'Bussiness Analysis Code' },
      dbtr_salesman_multiple: { type: 'references', to: 'SalesMan', label: 'Multiple Salesman' },
      dbtr_business_nature_multiple: { type: 'references', to: 'BusinessNature', label: 'Multiple Business Nature' },
      dbtr_agent: { type: 'text' },
      dbtr_dealer: { type: 'text' },
      dbtr_collect_type: { type: 'text' },
      dbtr_short_code: { type: 'text' },
      dbtr_contractual_debtor: { type: 'flag' },
    },
    'Monthly Balances': common.balances,
    'User Defined': common.userDefined,
    System: { dbtr_flag: { type: 'flag', initial: 1 }, ...common.system },
  }),
  list: ['dbtr_code', 'dbtr_name1', 'dbtr_name2', 'dbtr_area_no', 'dbtr_salesman_no', 'dbtr_term', 'dbtr_off_tel', 'dbtr_limit', 'dbtr_balance'],
  search: ['dbtr_code', 'dbtr_name1', 'dbtr_area_no', 'dbtr_salesman_no', 'dbtr_acc_active'],
  keptFor: 'documents',
  pickers: ['/Accounting/Transaction/DebtorJournal', '/Accounting/Transaction/CreditNote', '/Inventory/Transaction/ClaimMemo'],
}
