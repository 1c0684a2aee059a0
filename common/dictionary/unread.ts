interface Unread {
  /** Whole groups of the form. */
  panels?: readonly string[]
  /** Single columns, without the table's prefix where they have it, separated by blanks. */
  fields?: string
}

const partyFields = `currency bank_account_no payment_mode_no tax sst_category tax_ref tax_prompt vat_flag wt_flag
  date_of_status_verified approval_status custom_approval_date`
const marks: Unread = { fields: 'status flag' }
const status: Unread = { fields: 'status' }
const personnelLists = `EmployeeBranch EmployeeCategory Division Section Factory Grade CostControl JobClass City Hostel
  Locker Religion Nationality Race MaritalStatus`

/**
 * Fields by entity that look like settings, but that no rule, screen or report reads; take one out when something
 * begins to. Facts that people look up, such as addresses, notes and papers, are not among them. A party's currency is:
 * documents copy it, but count every amount in the company's own.
 */
export const unread: Readonly<Record<string, Unread>> = {
  Account: {
    panels: ['Fixed Asset', 'Posting'],
    fields: `identity output_tax msic gst_threshold sst_ar_rate sst_ap_rate sst_tariff capital_goods sys
      default view_database approval_status`,
  },
  Approval: { fields: 'from' },
  Area: { fields: 'group ref status' },
  Bank: { panels: ['Payment File'] },
  BusinessNature: {
    fields: 'ar_invoice_acno ar_return_acno ar_bank_acno ar_cogs_acno ap_invoice_acno ap_return_acno ap_bank_acno',
  },
  Category: { fields: 'ecom_icon' },
  Color: { fields: 'scheme' },
  Company: {
    fields: `lang default gst_period gst_cga_first_tax_year_from gst_cga_first_tax_year_to margin_scheme_no transaction
      key1 key2 key3 key4 key5 userno expiry_date dbsize chk_date last_update`,
  },
  Country: { fields: 'ref status' },
  Creditor: {
    panels: ['Discounts & Charges', 'Documents', 'Classification', 'Monthly Balances'],
    fields: `${partyFields} to_address vat_group tax_natural self_bill_approval_no self_bill_from self_bill_to`,
  },
  Currency: { fields: 'ref status' },
  Debtor: {
    panels: ['Credit & Charges', 'Documents', 'Classification', 'Monthly Balances'],
    fields: `${partyFields} einvoice shipment cogs_acno msic_multiple flag`,
  },
  DeliveryAddress: { fields: 'vat_group' },
  Department: { fields: 'messaging levelno status flag' },
  Employee: {
    panels: ['Payroll'],
    fields: `salesman driver workpattern_day_auto work_pattern regularhours login_card fill_normal_by_ot auto_add_absent
      levelno status approval_status flag`,
  },
  EmployeeType: status,
  Holiday: status,
  HolidayScheme: { fields: 'day_type status' },
  InventoryDocumentStatus: {
    panels: ['Permissions'],
    fields: 'dt_neg_active dt_import dt_cross_import out_of_stock print_status tmp_ref_if_inactive dt_active_tmp_ref',
  },
  InventoryGroup: {
    panels: ['Accounts', 'Prices', 'Handling'],
    fields: `model collection showin_app vatable vattypeAP taxable ar_tax ar_tax_rate ap_taxable ap_tax ap_tax_rate msic
      tariff discountable discount_value comission_value commrategroup_no sales_target`,
  },
  Job: { fields: 'track_reimburseable retention_flag' },
  JobTitle: status,
  RefnoBatchControl: { fields: 'custom_format' },
  ...Object.fromEntries(personnelLists.split(/\s+/).map((entity) => [entity, marks])),
}
