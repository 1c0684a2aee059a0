import { addStamps, stamps } from '../columns.ts'
import { codeList } from '../codeList.ts'
import type { Table } from '../table.ts'

export const typeOfPayment: Table = {
  entity: 'TypeOfPayment',
  table: 'type_of_paymentmst',
  prefix: 'tpop_',
  key: ['tpop_no'],
  columns: {
    tpop_no: { type: 'serial' },
    tpop_code: { type: 'code', required: true },
    tpop_name1: { type: 'text', required: true },
    tpop_nature: {
      type: 'choice',
      choices: [
        [1, 'Cash'],
        [3, 'Credit Card'],
        [6, 'Voucher'],
      ],
      required: true,
    },
    tpop_sorting: { type: 'integer' },
    ...stamps('tpop_'),
  },
  readers: ['*'],
  writers: 'calls',
}

export const creditCard = codeList({ entity: 'CreditCardMaster', title: 'Credit Card', table: 'credit_cardmst', prefix: 'ccard_' })

/** How a bill of the point of sale was paid. */
export const posPayment: Table = {
  entity: 'PosPymtDetail',
  title: 'Payment',
  table: 'pos_pymt_detail',
  prefix: 'pymt_',
  key: ['pymt_id', 'pymt_transeq_no', 'pymt_transno', 'pymt_type1', 'pymt_type2'],
  columns: {
    pymt_id: { type: 'serial' },
    pymt_transeq_no: { type: 'integer', label: 'Line' },
    pymt_transno: { type: 'integer' },
    pymt_type1: { type: 'code' },
    pymt_type2: { type: 'code' },
    pymt_type: { type: 'reference', to: 'TypeOfPayment', required: true },
    pymt_bil_amount: { type: 'money', label: 'Bill Amount', required: true },
    pymt_received_amt: { type: 'money', label: 'Total Received Amount', required: true },
    pymt_balance: { type: 'money', initial: 0 },
    pymt_info1: { type: 'reference', to: 'CreditCardMaster', label: 'Credit Card Type' },
    /** "xxxxxx" and the last four digits; the rest is never kept. */
    pymt_info2: { type: 'text', size: 10, label: 'Credit Card Number' },
    pymt_info3: { type: 'text', label: 'Payment Reference' },
    pymt_info4: { type: 'text' },
    pymt_info5: { type: 'text' },
    pymt_active: { type: 'flag', initial: 1 },
    pymt_cashreg_id: { type: 'reference', to: 'PosCashRegStartClose', label: 'Counter Session' },
    ...addStamps('pymt_'),
  },
  indexes: [
    ['pymt_transno', 'pymt_type1', 'pymt_type2'],
    // All that a closing reads of a session's payments, which lie scattered among those of other counters.
    ['pymt_cashreg_id', 'pymt_active', 'pymt_transno', 'pymt_type1', 'pymt_type2', 'pymt_type', 'pymt_bil_amount'],
  ],
  writers: 'calls',
}
