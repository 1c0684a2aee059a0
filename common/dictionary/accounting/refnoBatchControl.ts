import { stamps } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'
import { ledgerDocuments, ledgers } from './refNoStat.ts'

export const refnoBatchControl: Table = {
  entity: 'RefnoBatchControl',
  title: 'Reference Number Batch Control',
  table: 'refno_batch_control',
  prefix: 'refctrl_',
  key: ['refctrl_batch_no', 'refctrl_class', 'refctrl_type1', 'refctrl_type2'],
  ...grouped({
    General: {
      refctrl_code: { type: 'code', required: true, quick: true },
      refctrl_desc: { type: 'text', quick: true },
      refctrl_batch_no: { type: 'integer', required: true, quick: true },
      refctrl_class: { type: 'word', choices: ledgers, required: true, quick: true },
      refctrl_type1: { type: 'word', choices: ledgers, required: true, quick: true },
      refctrl_type2: { type: 'word', choices: ledgerDocuments, required: true, quick: true },
      /** The number used last. */
      refctrl_cur_no: { type: 'integer', initial: 0, quick: true },
      refctrl_custom_format: { type: 'text' },
    },
    System: stamps('refctrl_'),
  }),
  list: ['refctrl_code', 'refctrl_desc', 'refctrl_batch_no', 'refctrl_class', 'refctrl_type1', 'refctrl_type2', 'refctrl_cur_no'],
  search: ['refctrl_code', 'refctrl_desc', 'refctrl_class'],
}
