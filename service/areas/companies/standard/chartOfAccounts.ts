/*
 * Builds the accounts and tax groups that a company starts with and hands them over as an ordered
 * list of steps. The tables refer to each other by code: a tax group names the account it is
 * posted to, and an expense names its input tax. Rental (910-000), for example, names TX8, which
 * in turn names account 350-000 from the first step. Merging or reordering the steps would store a
 * row before the one it names.
 */
import type { Row } from '../../../core/call.ts'
import { rowsOf } from '../../../entities/rowsOf.ts'
import type { Records } from '../../../entities/storeRecords.ts'

/**
 * Stored in acct_group. The position in the list gives the number, so a new group belongs at the
 * end: put in front, it would shift the numbers of those after it.
 */
const [asset, liability, equity, income, costOfSales, expense] = [1, 2, 3, 4, 5, 6]
/**
 * Stored in acct_type. Only 310-000 is marked as bank, and only 320-000 and 320-100 as cash; the
 * other accounts, expenses included, are general.
 */
const [general, bank, cash] = [1, 2, 3]

/**
 * These accounts carry no input tax and so depend on nothing, which lets them go first. Among them
 * are 350-000 and 420-000, which the tax groups name; renaming either code means changing vat_acno
 * as well.
 */
const accounts = rowsOf('acct_code acct_name1 acct_group acct_type', [
  ['100-000', 'Share Capital', equity, general],
  ['150-000', 'Retained Earnings', equity, general],
  ['200-000', 'Furniture and Fittings', asset, general],
  ['200-100', 'Motor Vehicles', asset, general],
  ['200-900', 'Accumulated Depreciation', asset, general],
  ['300-000', 'Trade Debtors', asset, general],
  ['310-000', 'Bank', asset, bank],
  ['320-000', 'Cash in Hand', asset, cash],
  ['320-100', 'Petty Cash', asset, cash],
  ['330-000', 'Stock', asset, general],
  ['340-000', 'Deposits and Prepayments', asset, general],
  ['350-000', 'Input Tax', asset, general],
  ['400-000', 'Trade Creditors', liability, general],
  ['410-000', 'Accruals', liability, general],
  ['420-000', 'Output Tax', liability, general],
  ['500-000', 'Sales', income, general],
  ['510-000', 'Sales Returns', income, general],
  ['520-000', 'Discounts Allowed', income, general],
  ['530-000', 'Other Income', income, general],
  ['600-000', 'Purchases', costOfSales, general],
  ['610-000', 'Purchase Returns', costOfSales, general],
  ['620-000', 'Discounts Received', costOfSales, general],
  ['630-000', 'Cost of Goods Sold', costOfSales, general],
])

/**
 * Rates are percentages, kept as text. The groups at rate 0 (EX, ZP, EP) end before vat_acno, as
 * they have no tax to post. The expenses below refer to TX, TX8, ZP and EP, so those codes must
 * stay. Naming a group is what makes an expense vatable, whatever its rate: Bank Charges with EP
 * gets acct_vatable 1, Depreciation without a code gets 0.
 */
const taxGroups = rowsOf('vat_code vat_name1 vat_module vat_type vat_rate vat_acno', [
  ['ST5', 'Sales Tax 5%', 'OUTPUT', 'Exclude', '5', '420-000'],
  ['ST10', 'Sales Tax 10%', 'OUTPUT', 'Exclude', '10', '420-000'],
  ['SV6', 'Service Tax 6%', 'OUTPUT', 'Exclude', '6', '420-000'],
  ['SV8', 'Service Tax 8%', 'OUTPUT', 'Exclude', '8', '420-000'],
  ['SI8', 'Service Tax 8% in Price', 'OUTPUT', 'Include', '8', '420-000'],
  ['VO7', 'VAT 7% (Thailand)', 'OUTPUT', 'Exclude', '7', '420-000'],
  ['EX', 'Exempt', 'OUTPUT', 'Exemption', '0'],
  ['TX', 'GST on Purchases 6%', 'INPUT', 'Include', '6', '350-000'],
  ['TX8', 'Service Tax on Purchases 8%', 'INPUT', 'Include', '8', '350-000'],
  ['VI7', 'VAT on Purchases 7% (Thailand)', 'INPUT', 'Include', '7', '350-000'],
  ['ZP', 'Zero-rated Purchases', 'INPUT', 'Include', '0'],
  ['EP', 'Exempt Purchases', 'INPUT', 'Exemption', '0'],
])

/**
 * Expenses with the tax that suppliers charge; a company has the one that its country gives back. The cash book offers
 * them. Without one an entry would stay incomplete.
 */
const expenses = rowsOf('acct_code acct_name1 acct_input_tax', [
  ['900-000', 'Salaries and Wages', 'EP'],
  ['900-100', 'Staff Welfare', 'TX8'],
  ['910-000', 'Rental', 'TX8'],
  ['910-100', 'Electricity and Water', 'TX8'],
  ['910-200', 'Repairs and Maintenance', 'TX8'],
  ['920-000', 'Telephone and Internet', 'TX8'],
  ['920-100', 'Printing and Stationery', 'TX'],
  ['930-000', 'Travelling', 'ZP'],
  ['930-100', 'Fuel and Toll', 'EP'],
  ['940-000', 'Advertising', 'TX8'],
  ['950-000', 'Insurance', 'TX8'],
  ['960-000', 'Professional Fees', 'TX8'],
  ['970-000', 'Bank Charges', 'EP'],
  ['980-000', 'Depreciation'],
]).map((row): Row => ({ ...row, acct_group: expense, acct_type: general, acct_vatable: row.acct_input_tax ? 1 : 0 }))

/** Taxes are posted to accounts, and expenses bear taxes: hence in three steps. */
export const accountRecords: readonly Records[] = [
  { Account: accounts },
  { TaxGroup: taxGroups },
  { Account: expenses },
]
