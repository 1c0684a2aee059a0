import { stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** Price of a product for a price category, instead of the product's own. */
export const productPriceCategory: Table = {
  entity: 'ProductPriceCategorymst',
  title: 'Product Price Category',
  table: 'product_price_categorymst',
  prefix: 'ppc_',
  key: ['ppc_category_no', 'ppc_product_no'],
  columns: {
    ppc_category_no: { type: 'reference', to: 'PriceCategory' },
    ppc_product_no: { type: 'reference', to: 'Product', index: true, keeps: false },
    ppc_price: { type: 'decimal', places: 10, required: true },
    ...stamps('ppc_'),
  },
  writers: 'administrators',
}

/** Price for a time, agreed with one debtor or, without him, that of a promotion. */
export const customerPreplan: Table = {
  entity: 'CustPreplanmst',
  title: 'Customer Pre-plan',
  table: 'cust_preplanmst',
  prefix: 'pre_',
  key: ['pre_no'],
  columns: {
    pre_no: { type: 'serial' },
    pre_debtor_no: { type: 'reference', to: 'Debtor', keeps: false },
    pre_product_no: { type: 'reference', to: 'Product', required: true, keeps: false },
    /** For one base unit, whose larger units cost a round amount: a tray of thirty at 12.20. */
    pre_price: { type: 'decimal', places: 10, required: true },
    /** First and last day; without them the price holds always. */
    pre_start_date: { type: 'date' },
    pre_end_date: { type: 'date', notBefore: 'pre_start_date' },
    /** The least number of base units at which a promotion holds; any will do when empty. */
    pre_qty: { type: 'decimal' },
    ...stamps('pre_'),
  },
  indexes: [['pre_debtor_no', 'pre_product_no']],
  writers: 'administrators',
}
