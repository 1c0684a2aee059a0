import { keyedStamps, photo, posting, stamps } from '../columns.ts'
import type { Table } from '../table.ts'

/** Money received from debtors, with the documents that it settles. */
export const middleReceiptAck: Table = {
  entity: 'MiddleReceiptAck',
  title: 'Receipt Acknowledge',
  table: 'middle_receipt_ack',
  prefix: 'ra_',
  key: ['ra_no'],
  columns: {
    ra_no: { type: 'serial', label: 'No' },
    ra_type: { type: 'reference', to: 'ListItem', only: { list_type: 'receive_type' }, label: 'Type', required: true },
    ra_status: {
      type: 'choice',
      choices: [
        [1, 'New'],
        [2, 'Changed'],
        [3, 'Posted'],
        [9, 'Cancel'],
      ],
      required: true,
      initial: 1,
    },
    ra_dbcr_no: { type: 'reference', to: 'Debtor', label: 'Debtor', required: true, index: true },
    ra_receipt_date: { type: 'date', required: true },
    ra_receipt_amount: { type: 'money', required: true },
    ra_cheque_date: { type: 'date' },
    ra_cheque_refno2: { type: 'text', label: 'Cheque No.', initial: '' },
    ra_description: { type: 'text', size: 1000, initial: '' },
    ra_reason: { type: 'text', size: 1000, label: 'Reason' },
    ra_picture: photo,
    /** "key=amount;" for each document settled. */
    ra_reserve: { type: 'note' },
    ra_reserve_reference: { type: 'note', label: 'Related Document' },
    ra_user: { type: 'reference', to: 'User', label: 'User', readOnly: true },
    ra_bankcash_acc: { type: 'reference', to: 'Account', label: 'Bank Cash Account' },
    /** Its number among the official receipts. */
    ra_post_ref: { type: 'text', label: 'Receipt No' },
    ra_postto: { type: 'text', label: 'Post To' },
    ra_postto_ref: { type: 'text', label: 'Post To Reference' },
    ra_posting: { ...posting, index: true },
    ...keyedStamps('ra_'),
    ...stamps('ra_'),
  },
  // The cancelled ones are few, and are searched for among all years.
  partialIndexes: [{ on: ['ra_receipt_date'], where: { ra_status: 9 } }],
  list: ['ra_post_ref', 'ra_receipt_date', 'ra_dbcr_no', 'ra_type', 'ra_cheque_refno2', 'ra_reserve_reference', 'ra_receipt_amount', 'ra_user', 'ra_status'],
  search: ['ra_dbcr_no', 'ra_receipt_date', 'ra_post_ref', 'ra_type', 'ra_cheque_refno2'],
  display: ['ra_post_ref'],
  order: 'ra_receipt_date',
  descending: true,
  readers: ['/Accounting/Transaction/ReceiptAcknowledge'],
  listers: ['/Accounting/Transaction/ReceiptAcknowledgeListing'],
  writers: 'calls',
}
