import { stampNames, stamps, userDefined, userDefinedNames } from '../columns.ts'
import type { Table } from '../table.ts'

/** The choices of short lists that a company words itself. */
export const listItem: Table = {
  entity: 'ListItem',
  table: 'listofvaluemst',
  prefix: 'list_',
  key: ['list_id'],
  columns: {
    list_id: { type: 'serial', label: 'No.' },
    /** Constant of this product; screens ask for it with every list. */
    list_module: { type: 'code', initial: 'zezodozur', readOnly: true },
    list_type: {
      type: 'word',
      label: 'List',
      choices: [
        ['receive_type', 'Receive Types'],
        ['claim_memo_inv', 'Product Claims'],
        ['claim_memo_acc', 'Amount Claims'],
        ['so_approve_reason', 'Sales Order Reasons'],
      ],
      required: true,
      quick: true,
    },
    list_code: { type: 'code', required: true, quick: true },
    list_name1: { type: 'text', label: 'Name', required: true, quick: true },
    list_name2: { type: 'text', quick: true },
    /** Of a receive type its kind: "Cheque" and "Cash" ask for an account of that kind. */
    list_remark: { type: 'text', quick: true },
    list_sorting: { type: 'integer', quick: true },
    list_flag: { type: 'flag', initial: 1, quick: true },
    ...userDefined('list_'),
    ...stamps('list_'),
  },
  groups: {
    General: ['list_type', 'list_code', 'list_name1', 'list_name2', 'list_remark', 'list_sorting', 'list_flag'],
    'User Defined': userDefinedNames('list_'),
    System: ['list_id', 'list_module', ...stampNames('list_')],
  },
  list: ['list_type', 'list_code', 'list_name1', 'list_remark', 'list_sorting', 'list_flag'],
  search: ['list_type', 'list_code', 'list_name1', 'list_flag'],
  order: 'list_sorting',
  unique: [['list_type', 'list_code']],
  keptFor: 'documents',
  readers: ['*'],
}
