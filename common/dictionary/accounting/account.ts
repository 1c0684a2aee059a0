import { approvalStatus, stamps, userDefined } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'

/** Whoever may open the list of accounts may read the books. */
export const bookReaders = ['/Accounting/Master/AccountListing']

export const account: Table = {
  entity: 'Account',
  table: 'accountmst',
  prefix: 'acct_',
  key: ['acct_no'],
  ...grouped({
    General: {
      acct_code: { type: 'code', required: true, quick: true },
      acct_name1: { type: 'text', required: true, quick: true },
      acct_name2: { type: 'text' },
      acct_group: {
        type: 'choice',
        choices: [
          [1, 'Asset'],
          [2, 'Liability'],
          [3, 'Equity'],
          [4, 'Income'],
          [5, 'Cost of Sales'],
          [6, 'Expense'],
        ],
        quick: true,
      },
      /** Receipts and the cash book offer bank and cash accounts by it. */
      acct_type: {
        type: 'choice',
        choices: [
          [1, 'General'],
          [2, 'Bank'],
          [3, 'Cash'],
        ],
        initial: 1,
        quick: true,
      },
      acct_identity: { type: 'text' },
      acct_activate: { type: 'flag', initial: 1, quick: true },
      acct_balance: { type: 'money', initial: 0, readOnly: true },
    },
    Tax: {
      acct_vatable: { type: 'flag', quick: true },
      acct_input_tax: { type: 'reference', to: 'TaxGroup', only: { vat_module: 'INPUT' }, quick: true },
      acct_output_tax: { type: 'reference', to: 'TaxGroup', only: { vat_module: 'OUTPUT' } },
      acct_msic: { type: 'reference', to: 'Msicitem', label: 'MISC' },
      acct_gst_threshold: { type: 'money' },
      acct_sst_ar_rate: { type: 'decimal' },
      acct_sst_ap_rate: { type: 'decimal' },
      acct_sst_tariff: { type: 'text' },
      acct_capital_goods: { type: 'flag' },
    },
    'Fixed Asset': {
      acct_asset: { type: 'flag' },
      acct_asset_depreciation_acc_link: { type: 'reference', to: 'Account', label: 'Asset Depreciation Account' },
      acct_asset_disposal_acc_link: { type: 'reference', to: 'Account', label: 'Asset Disposal Account' },
    },
    Posting: {
      acct_source: { type: 'reference', to: 'Source' },
      acct_job: { type: 'reference', to: 'Job', opens: ['acct_task'] },
      acct_task: { type: 'reference', to: 'Task' },
      acct_ob_pl_acc_lnk: { type: 'reference', to: 'Account', label: 'OB P&L Account Link' },
      acct_cs_pl_acc_lnk: { type: 'reference', to: 'Account', label: 'CS P&L Account Link' },
      acct_allocation_ratio_no: { type: 'text' },
      acct_pvalue: { type: 'decimal', signed: true, label: 'P Value' },
      acct_recall: { type: 'text' },
    },
    'User Defined': userDefined('acct_'),
    System: {
      acct_no: { type: 'serial', label: 'No.' },
      acct_sys: { type: 'flag', label: 'System Account' },
      acct_default: { type: 'flag' },
      acct_view_database: { type: 'text' },
      acct_approval_status: approvalStatus,
      acct_sorting: { type: 'integer' },
      ...stamps('acct_'),
    },
  }),
  list: ['acct_code', 'acct_name1', 'acct_group', 'acct_type', 'acct_vatable', 'acct_balance', 'acct_activate'],
  search: ['acct_code', 'acct_name1', 'acct_group', 'acct_type', 'acct_activate'],
  keptFor: 'documents',
  readers: ['/Accounting/Transaction/CashBook'],
  pickers: ['/MobilePOS/MobilePOSStoreMapping'],
}
