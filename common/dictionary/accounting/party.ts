import { approvalStatus, numbered, series, stamps, userDefined } from '../columns.ts'
import type { Column } from '../table.ts'

type Columns = Record<string, Column>

const text: Column = { type: 'text' }
const flag: Column = { type: 'flag' }
const account: Column = { type: 'reference', to: 'Account' }
/** What stands on an account of income or expenses, or among the money, would falsify it. */
export const balanceAccounts = { acct_type: [null, 1], acct_group: [null, 1, 2, 3] } as const
const taxGroup: Column = { type: 'reference', to: 'TaxGroup' }

/** What debtors and creditors have in common, in the pieces of which their forms are made. */
export function party(prefix: string) {
  const prefixed = (columns: Columns): Columns => Object.fromEntries(Object.entries(columns).map(([name, column]) => [prefix + name, column]))
  const modified = `${prefix}sys_last_mod_date`
  const { [modified]: lastChange, ...otherStamps } = stamps(prefix)
  return {
    identity: prefixed({
      code: { type: 'code', required: true, quick: true },
      name1: { type: 'text', required: true, quick: true },
      name2: text,
      co_reg_no: text,
      contact_person: text,
      off_tel: { type: 'phone', quick: true },
      email: { type: 'email' },
      website: text,
    }),
    terms: prefixed({
      area_no: { type: 'reference', to: 'Area', quick: true },
      salesman_no: { type: 'reference', to: 'SalesMan', quick: true },
      term: { type: 'reference', to: 'Term', required: true, quick: true },
      /** Most that may be outstanding. Who types a 0 to stop a debtor must see that it lets him buy anything. */
      limit: { type: 'money', quick: true, zero: 'No Limit' },
      currency: { type: 'reference', to: 'Currency' },
    }),
    standing: {
      ...prefixed({
        vendor_since: { type: 'date' },
        date_of_status_verified: { type: 'date' },
        balance: { type: 'money', initial: 0, readOnly: true },
        remark: { type: 'note' },
      }),
      [modified]: lastChange!,
    },
    address: prefixed({
      ...numbered(series('address', 4), text),
      postcode_no: { type: 'reference', to: 'PostCode' },
      state_no: { type: 'reference', to: 'State' },
      country_no: { type: 'reference', to: 'Country' },
      attention: text,
      designation_post: text,
      fax: { type: 'phone' },
      to_address: { type: 'reference', to: 'DeliveryAddress' },
    }),
    accounts: prefixed({
      acno: { ...account, only: balanceAccounts },
      acno_cn: { ...account, label: 'CN Account No' },
      bank_acno: { ...account, only: { acct_type: 2 } },
      bank_account_no: { type: 'reference', to: 'BankAccount', label: 'Bank Account' },
      payment_mode_no: { type: 'reference', to: 'PaymentMethod' },
      source: { type: 'reference', to: 'Source' },
      job: { type: 'reference', to: 'Job', opens: [`${prefix}task`] },
      task: { type: 'reference', to: 'Task' },
      vat_group: taxGroup,
      tax: taxGroup,
      gst_no: text,
      sst_category: text,
      tax_ref: { type: 'text', label: 'Tax Reference' },
      tax_prompt: text,
      co_reg_name: text,
      vat_flag: flag,
      wt_flag: flag,
    }),
    charges: prefixed({
      ...numbered(['disc', ...series('disc', 4)], { type: 'decimal' }),
      deposit: { type: 'money' },
      charges: { type: 'money' },
      fees: { type: 'money' },
    }),
    documents: prefixed({
      doc_type: text,
      ord_type: text,
      bill_type: text,
      statement_group: text,
      post_use_statement: flag,
      po_quotation_purging: text,
      alert_services: flag,
      follow_acc: flag,
    }),
    classification: prefixed({
      group: text,
      class: text,
      type: text,
      mode: text,
      business: text,
      buss_analcode: text,
      st_concept: text,
      rating: text,
      status: text,
      prospect: text,
      recommend: text,
      support: text,
      target_sales: { type: 'money' },
      ref_no: text,
      map_code: text,
    }),
    /** Last balance, opening balance and those of 24 months. */
    balances: prefixed(numbered(['mlb', 'mob', ...months], { type: 'money', readOnly: true })),
    userDefined: userDefined(prefix),
    system: {
      ...prefixed({
        no: { type: 'serial' },
        approval_status: approvalStatus,
        custom_approval_date: { type: 'date', readOnly: true },
        sorting: { type: 'integer' },
      }),
      ...otherStamps,
    },
  }
}

const months = Array.from({ length: 24 }, (_, i) => `m${String(i + 1).padStart(2, '0')}`)
