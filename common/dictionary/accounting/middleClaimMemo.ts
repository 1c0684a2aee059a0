import { keyedStamps, photo, posting, stamps } from '../columns.ts'
import { bookReaders } from './account.ts'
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
    /** Pieces, and what one of them is credited with. */
    cm_qty: { type: 'decimal' },
    cm_price: { type: 'decimal' },
    /** `hd_transno` and `hd_type2` of the invoice whose price is credited, if there is one. */
    cm_bill_no: { type: 'integer', label: 'Tax Invoice' },
    cm_bill_type: { type: 'code', label: 'Document Type' },
    cm_amount: { type: 'money', required: true },
    cm_reason: { type: 'reference', to: 'Reason', required: true },
    cm_remark: { type: 'text', size: 1000, required: true },
    cm_picture: photo,
    /** The document made from the claim exists. */
    cm_gen_status: { type: 'flag' },
    cm_posting: posting,
    ...keyedStamps('cm_'),
    ...stamps('cm_'),
  },
  display: ['cm_no', 'cm_remark'],
  readers: bookReaders,
  writers: 'calls',
}
