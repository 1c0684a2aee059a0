import { addStamps, photo, posting, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** Claims of debtors, for goods or for an amount. */
export const middleClaimMemo: Table = {
  entity: 'MiddleClaimMemo',
  title: 'Claim Memo',
  table: 'middle_claim_memo',
  prefix: 'cm_',
  key: ['cm_no'],
  columns: {
    cm_no: { type: 'serial' },
    /** Code of the claim type's list item. */
    cm_type: { type: 'code', required: true },
    cm_debtor: { type: 'reference', to: 'Debtor', required: true, index: true },
    cm_date: { type: 'date', required: true, index: true },
    cm_product_no: { type: 'reference', to: 'Product', label: 'Product' },
    cm_qty: { type: 'decimal' },
    cm_price: { type: 'decimal' },
    cm_amount: { type: 'money', required: true },
    cm_reason: { type: 'reference', to: 'Reason', required: true },
    cm_remark: { type: 'text', size: 1000, required: true },
    cm_picture: photo,
    /** The document made from the claim exists. */
    cm_gen_status: { type: 'flag' },
    cm_posting: posting,
    ...addStamps('cm_'),
    ...stamps('cm_'),
  },
  display: ['cm_no', 'cm_remark'],
  writers: 'calls',
}
