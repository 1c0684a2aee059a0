import { numbered, stamps, userDefined } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Column, Table } from '../table.ts'

const account: Column = { type: 'reference', to: 'Account' }
const inputTax: Column = { type: 'reference', to: 'TaxGroup', only: { vat_module: 'INPUT' } }
const outputTax: Column = { type: 'reference', to: 'TaxGroup', only: { vat_module: 'OUTPUT' } }
const categoryPrices = ['a', 'b', 'c', 'd', 'e'].map((price) => `grpinv_percent_price_${price}`)

/** Products of a group are posted to its accounts; its tax holds where a product names none. */
export const inventoryGroup: Table = {
  entity: 'InventoryGroup',
  table: 'groupinvmst',
  prefix: 'grpinv_',
  key: ['grpinv_no'],
  ...grouped({
    General: {
      grpinv_code: { type: 'code', required: true, quick: true },
      grpinv_name1: { type: 'text', required: true, quick: true },
      grpinv_name2: { type: 'text' },
      grpinv_type: { type: 'text', quick: true },
      grpinv_category: { type: 'reference', to: 'Category', quick: true },
      grpinv_brand: { type: 'reference', to: 'Brand' },
      grpinv_model: { type: 'reference', to: 'Model' },
      grpinv_collection: { type: 'reference', to: 'Collection' },
      grpinv_showin_app: { type: 'flag', initial: 1 },
      grpinv_flag: { type: 'flag', initial: 1, quick: true },
    },
    Accounts: {
      grpinv_ar_credit: account,
      grpinv_ar_cash: account,
      grpinv_ar_return: account,
      grpinv_ar_disc: account,
      grpinv_ap_credit: account,
      grpinv_ap_cash: account,
      grpinv_ap_return: account,
      grpinv_ap_disc: account,
      grpinv_stock_acct: { ...account, label: 'Stock Accout' },
      grpinv_cogs_acct: { ...account, label: 'Cogs Accout' },
      grpinv_source: { type: 'reference', to: 'Source' },
      grpinv_job: { type: 'reference', to: 'Job', opens: ['grpinv_task'] },
      grpinv_task: { type: 'reference', to: 'Task' },
    },
    Tax: {
      grpinv_vatable: { type: 'flag', initial: 1 },
      grpinv_vattypeAR: { ...outputTax, label: 'Vat Type AR', quick: true },
      grpinv_vattypeAP: { ...inputTax, label: 'Vat Type AP', quick: true },
      grpinv_taxable: { type: 'flag' },
      grpinv_ar_tax: outputTax,
      grpinv_ar_tax_rate: { type: 'decimal', mayBeEmpty: true },
      grpinv_ap_taxable: { type: 'flag' },
      grpinv_ap_tax: inputTax,
      grpinv_ap_tax_rate: { type: 'decimal', mayBeEmpty: true },
      grpinv_msic: { type: 'reference', to: 'Msicitem' },
      grpinv_tariff: { type: 'text' },
    },
    'Discount & Commission': {
      grpinv_discountable: { type: 'flag', initial: 1 },
      /** The discount is a percentage, not an amount. */
      grpinv_discount_flag: { type: 'flag' },
      grpinv_discount_value: { type: 'decimal' },
      /** The commission is a percentage, not an amount. */
      grpinv_comission_flag: { type: 'flag', label: 'Commission Flag' },
      grpinv_comission_value: { type: 'decimal', label: 'Commission Value' },
      grpinv_commrategroup_no: { type: 'reference', to: 'CommissionRateGroup', label: 'Commission Rate Group' },
      grpinv_sales_target: { type: 'money' },
    },
    Prices: {
      grpinv_autocalculate_abcde_price: { type: 'flag', label: 'Auto Calculate ABCDE Price' },
      ...numbered(categoryPrices, { type: 'decimal', signed: true, mayBeEmpty: true }),
    },
    Handling: {
      grpinv_cost_method: { type: 'text' },
      grpinv_autodeduct_children: { type: 'flag', label: 'Auto Deduct Children' },
      grpinv_allow_autosum: { type: 'flag' },
      grpinv_price_bypass_chk: { type: 'flag' },
      grpinv_cost_bypass_chk: { type: 'flag' },
      grpinv_sn_bypass_chk: { type: 'flag' },
      grpinv_sa_bypass_chk: { type: 'flag' },
      grpinv_sn_post_from: { type: 'text' },
      grpinv_sn_post_to: { type: 'text' },
      grpinv_fnb_grp_type: { type: 'text', label: 'F&B Group Type' },
      grpinv_collect_type: { type: 'text' },
      grpinv_bac_no: { type: 'text' },
      grpinv_crs_materials: { type: 'flag' },
      grpinv_prescribed: { type: 'flag' },
      grpinv_ref: { type: 'text' },
      grpinv_status: { type: 'text' },
    },
    'User Defined': userDefined('grpinv_'),
    System: {
      grpinv_no: { type: 'serial' },
      grpinv_sorting: { type: 'integer' },
      ...stamps('grpinv_'),
    },
  }),
  list: ['grpinv_code', 'grpinv_name1', 'grpinv_type', 'grpinv_vattypeAR', 'grpinv_flag'],
  search: ['grpinv_code', 'grpinv_name1', 'grpinv_category', 'grpinv_brand', 'grpinv_flag'],
  readers: ['/Reports/Product/Catalog', '/Reports/Product/StockBalance'],
}
