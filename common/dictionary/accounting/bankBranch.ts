import { numbered, series, stamps, userDefined } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'

export const bankBranch: Table = {
  entity: 'BankBranch',
  table: 'bankbranchmst',
  prefix: 'bb_',
  key: ['bb_no'],
  ...grouped({
    General: {
      bb_code: { type: 'code', required: true, quick: true },
      bb_name: { type: 'text', required: true, quick: true },
      bb_bank_no: { type: 'reference', to: 'Bank', required: true, quick: true },
      bb_rentas_code: { type: 'code' },
      bb_flag: { type: 'flag', initial: 1, quick: true },
    },
    Address: {
      ...numbered(series('bb_add', 4), { type: 'text' }),
      bb_tel: { type: 'phone', quick: true },
      bb_fax: { type: 'phone' },
    },
    'User Defined': userDefined('bb_'),
    System: {
      bb_no: { type: 'serial' },
      bb_sorting: { type: 'integer' },
      ...stamps('bb_'),
    },
  }),
  list: ['bb_code', 'bb_name', 'bb_bank_no', 'bb_tel', 'bb_flag'],
  search: ['bb_code', 'bb_name', 'bb_bank_no', 'bb_flag'],
}
