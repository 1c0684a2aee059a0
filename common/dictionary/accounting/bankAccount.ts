import { stamps, userDefined } from '../columns.ts'
import { grouped } from '../grouped.ts'
import type { Table } from '../table.ts'

export const bankAccount: Table = {
  entity: 'BankAccount',
  table: 'bankaccountmst',
  prefix: 'ba_',
  key: ['ba_no'],
  ...grouped({
    General: {
      ba_code: { type: 'code', required: true, quick: true },
      ba_desc: { type: 'text', required: true, quick: true },
      ba_bank_branch_no: { type: 'reference', to: 'BankBranch', quick: true },
      ba_type: {
        type: 'choice',
        choices: [
          [1, 'Current'],
          [2, 'Savings'],
          [3, 'Fixed Deposit'],
        ],
      },
      ba_account_no: { type: 'text', quick: true },
      ba_reg_name: { type: 'text', label: 'Name As In Bank Account' },
      ba_reg_no: { type: 'text', label: 'ID No As In Bank Account' },
      ba_gl_acc_no: { type: 'reference', to: 'Account', only: { acct_type: 2 }, quick: true },
      ba_flag: { type: 'flag', initial: 1, quick: true },
    },
    'User Defined': userDefined('ba_'),
    System: {
      ba_no: { type: 'serial' },
      ba_sorting: { type: 'integer' },
      ...stamps('ba_'),
    },
  }),
  list: ['ba_code', 'ba_desc', 'ba_bank_branch_no', 'ba_type', 'ba_account_no', 'ba_gl_acc_no', 'ba_flag'],
  search: ['ba_code', 'ba_desc', 'ba_bank_branch_no', 'ba_account_no', 'ba_flag'],
}
