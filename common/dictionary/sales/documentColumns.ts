import { addStamps, documentState, stamps, userDefined } from '../columns.ts'
import type { Column } from '../table.ts'

type Columns = Readonly<Record<string, Column>>

/** Head of an order or a bill. Names and addresses are the document's own copies. */
export const headerColumns: Columns = {
  /** Class, e.g. "AR-ORD". */
  hd_doc: { type: 'code', label: 'Document' },
  hd_transno: { type: 'integer' },
  /** "AR" sales, "AP" purchases. */
  hd_type1: { type: 'code', label: 'Side' },
  /** Name of the document type's bill control, e.g. "POS". */
  hd_type2: { type: 'code', label: 'Document Type' },
  hd_bilctrl_type: { type: 'code', label: 'Bill Control Type' },
  hd_refno: { type: 'text', size: 50, required: true, index: true },
  hd_trandate: { type: 'date', label: 'Date', required: true },
  hd_date: { type: 'date', label: 'Document Date' },
  hd_customer: { type: 'reference', to: 'Debtor', required: true },
  hd_yourno: { type: 'text', size: 800, label: 'Your Ref.', index: true },
  hd_idocstat_id: { type: 'reference', to: 'InventoryDocumentStatus', label: 'Status' },
  hd_idocstat_code: { type: 'code', label: 'Status' },
  hd_status: { type: 'code', label: 'Document Status' },
  /** Only active documents count in stock, books and figures. */
  hd_active: { ...documentState, choices: [...documentState.choices!, [0, 'Waiting']], label: 'Active' },
  hd_salesman: { type: 'reference', to: 'SalesMan' },
  hd_store: { type: 'reference', to: 'Store' },
  hd_source: { type: 'reference', to: 'Source' },
  hd_job: { type: 'reference', to: 'Job' },
  hd_task: { type: 'reference', to: 'Task' },
  hd_acc_no: { type: 'reference', to: 'Account' },
  hd_terms: { type: 'reference', to: 'Term' },
  hd_name1: { type: 'text' },
  hd_name2: { type: 'text' },
  hd_add1: { type: 'text' },
  hd_add2: { type: 'text' },
  hd_add3: { type: 'text' },
  hd_add4: { type: 'text' },
  hd_o_tel: { type: 'text', label: 'Office Telephone' },
  hd_o_fax: { type: 'text', label: 'Office Fax' },
  hd_attention: { type: 'text' },
  hd_area: { type: 'reference', to: 'Area' },
  hd_delto: { type: 'reference', to: 'DeliveryAddress', label: 'Delivery Address' },
  hd_remark: { type: 'text', size: 1000 },
  hd_reason_no: { type: 'reference', to: 'Reason', label: 'Reason' },
  hd_currency: { type: 'reference', to: 'Currency' },
  hd_rate: { type: 'decimal' },
  hd_vat_group: { type: 'reference', to: 'TaxGroup' },
  hd_vat_type: { type: 'text' },
  hd_vat_percent: { type: 'decimal' },
  /** Sum of the lines before bill discount and taxes. */
  hd_gross: { type: 'money' },
  hd_percent: { type: 'decimal', label: 'Discount Percent' },
  hd_discount: { type: 'money' },
  hd_xdiscount: { type: 'money', label: 'Discount as Keyed' },
  /** Tax on the whole bill. */
  hd_percent_tax: { type: 'decimal', label: 'Tax Percent' },
  hd_tax: { type: 'money' },
  hd_xtax: { type: 'money', label: 'Other Tax' },
  /** Sum of the lines' taxes. */
  hd_vat_amt: { type: 'money' },
  hd_round: { type: 'money', label: 'Rounding' },
  /** What is to be paid: with all taxes and the rounding. */
  hd_amount: { type: 'money', required: true, initial: 0 },
  /** Ties a changed document to its earlier form. */
  hd_match_id: { type: 'text' },
  /** While a change of it waits for a decision: the change with which that began. The log has the form before it. */
  hd_counted_id: { type: 'text', label: 'Waiting' },
  /** Goods of which an invoice that waits for a decision brings what was ordered for a later day; blanks part them. */
  hd_early: { type: 'note', label: 'Waiting' },
  ...userDefined('hd_'),
  ...addStamps('hd_'),
  ...stamps('hd_'),
}

/**
 * Sets of columns that headers are searched by. The last holds all that a salesman's figures with a customer are summed
 * from.
 */
export const headerIndexes: readonly (readonly string[])[] = [
  ['hd_customer', 'hd_trandate'],
  ['hd_transno', 'hd_type1', 'hd_type2'],
  ['hd_customer', 'hd_salesman', 'hd_trandate', 'hd_doc', 'hd_active', 'hd_amount', 'hd_vat_amt', 'hd_xtax', 'hd_round'],
]

/** The same for lines and a salesman's figures with a product. */
export const lineIndexes: readonly (readonly string[])[] = [
  ['dt_prdcode', 'dt_trandate'],
  ['dt_trandate'],
  [
    'dt_prdcode',
    'dt_salesman',
    'dt_trandate',
    'dt_customer',
    'dt_type1',
    'dt_active',
    'dt_qty',
    'dt_amount',
    'dt_bill_discount',
    'dt_gross_vat_amount',
    'dt_pvat_type',
  ],
]

/** Line of an order or a bill. The "x" columns hold what was keyed, before later changes. */
export const lineColumns: Columns = {
  dt_transno: { type: 'integer' },
  dt_transeqno: { type: 'integer', label: 'Line' },
  dt_type1: { type: 'code', label: 'Side' },
  dt_type2: { type: 'code', label: 'Document Type' },
  /** The document's date once more, for reports by product. */
  dt_trandate: { type: 'date', label: 'Date', required: true },
  /** Also the document's, for the same. */
  dt_customer: { type: 'reference', to: 'Debtor', side: 'dt_type1', readOnly: true, keeps: false },
  dt_salesman: { type: 'reference', to: 'SalesMan', keeps: false },
  /** Empty on a line that only continues the text of the one before. */
  dt_prdcode: { type: 'reference', to: 'Product', label: 'Product' },
  dt_desc: { type: 'text', size: 1000 },
  dt_unit: { type: 'text', size: 20 },
  dt_sorting: { type: 'text' },
  /** Quantities and prices count base units. */
  dt_qty: { type: 'decimal', required: true, initial: 0 },
  dt_qty_out: { type: 'decimal' },
  /** Ordered, but not yet billed. */
  dt_backorder: { type: 'decimal' },
  dt_price: { type: 'decimal' },
  dt_xprice: { type: 'decimal' },
  /** A promotion has given the price, so it is not what the customer usually pays. */
  dt_promotion: { type: 'flag' },
  /** List price. */
  dt_rec_price: { type: 'decimal' },
  dt_xrec_price: { type: 'decimal' },
  dt_percent: { type: 'decimal', label: 'Discount Percent' },
  /** Discount of the line, below 0. */
  dt_price_net: { type: 'money', label: 'Discount' },
  dt_amount: { type: 'money', required: true, initial: 0 },
  /** Its part of the discount on the whole bill, if there is one. */
  dt_bill_discount: { type: 'money', label: 'Bill Discount' },
  dt_vat_no: { type: 'reference', to: 'TaxGroup', label: 'Tax Group' },
  dt_pvat_type: { type: 'text', label: 'Tax Type' },
  dt_pvat_percent: { type: 'decimal', label: 'Tax Percent' },
  dt_gross_vat_amount: { type: 'money', label: 'Tax Amount' },
  dt_discountable: { type: 'flag', initial: 1 },
  dt_vatable: { type: 'flag', initial: 1 },
  dt_taxable: { type: 'flag', initial: 1 },
  dt_active: { type: 'flag', initial: 1 },
  dt_acc_no: { type: 'reference', to: 'Account', keeps: false },
  dt_source: { type: 'reference', to: 'Source', keeps: false },
  dt_job: { type: 'reference', to: 'Job', keeps: false },
  dt_task: { type: 'reference', to: 'Task', keeps: false },
  dt_docno: { type: 'text' },
  /** All units of the product at the time, and the one chosen. */
  dt_repk_format: { type: 'note' },
  dt_repk_text: { type: 'note' },
  dt_xrepk_format: { type: 'note' },
  dt_xrepk_text: { type: 'note' },
  /** Ties a changed line to its earlier form. */
  dt_match_id: { type: 'text' },
  ...userDefined('dt_'),
  ...stamps('dt_'),
}
