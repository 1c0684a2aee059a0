import { posting } from '../columns.ts'
import type { Table } from '../table.ts'

/**
 * Stock in hand at the end of a day on which it changed; the latest row is the present stock. Its rows outlive a
 * movement that was deleted, so only movements keep their store and product.
 */
export const stockSummary: Table = {
  entity: 'SummaryPrdtMovementByStore',
  title: 'Stock by Store',
  table: 'summary_prdt_movement_by_store',
  prefix: 'summst_',
  key: ['summst_store_no', 'summst_prdt_no', 'summst_date'],
  columns: {
    summst_store_no: { type: 'reference', to: 'Store', keeps: false },
    summst_prdt_no: { type: 'reference', to: 'Product', keeps: false },
    summst_date: { type: 'date' },
    summst_prdt_stock: { type: 'decimal', label: 'Stock', required: true, initial: 0 },
  },
  indexes: [['summst_prdt_no', 'summst_store_no', 'summst_date']],
  writers: 'calls',
}

/** Every change of stock with the document that made it. */
export const stockMovement: Table = {
  entity: 'MercMovement',
  title: 'Stock Movement',
  table: 'merc_movement',
  prefix: 'move_',
  key: ['move_no'],
  columns: {
    move_no: { type: 'serial' },
    move_date: { type: 'date', required: true },
    move_store_no: { type: 'reference', to: 'Store', required: true },
    move_product_no: { type: 'reference', to: 'Product', required: true },
    /** Positive into the store, negative out of it. */
    move_qty: { type: 'decimal', required: true, signed: true },
    /** Opening stock has none. */
    move_posting: posting,
    /** Key of the bill; a claim is found by its posting. */
    move_transno: { type: 'integer', readOnly: true },
    move_type1: { type: 'code', readOnly: true },
    move_type2: { type: 'code', readOnly: true },
  },
  indexes: [['move_product_no', 'move_store_no', 'move_date'], ['move_posting']],
  writers: 'administrators',
}

/** The moves of each product in each store, summed, so that the stock of a whole store is read in one go. */
export const presentStock: Table = {
  entity: 'PresentStock',
  title: 'Stock by Store',
  table: 'present_stock',
  prefix: 'move_',
  key: ['move_product_no', 'move_store_no'],
  columns: {
    move_product_no: { type: 'reference', to: 'Product' },
    move_store_no: { type: 'reference', to: 'Store' },
    move_qty: { type: 'decimal' },
    documents: { type: 'integer' },
  },
  display: [],
  unique: [],
  writers: 'calls',
  sumsOf: ['merc_movement'],
}
