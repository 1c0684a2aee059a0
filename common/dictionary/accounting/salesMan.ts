import { master } from '../master.ts'
import type { Table } from '../table.ts'

/** Every sales screen and report shows salesmen, so what is private stays with the employee. */
export const salesMan = master({
  entity: 'SalesMan',
  title: 'Salesman',
  table: 'salemanmst',
  prefix: 'slmn_',
  columns: {
    slmn_area: { type: 'reference', to: 'Area', quick: true },
    slmn_commission_group: { type: 'reference', to: 'CommissionRateGroup' },
  },
  keptFor: 'documents',
  readers: ['*'],
})

/** The salesmen for whom a user sells. */
export const userSalesmanMap: Table = {
  entity: 'UserSalesmanMap',
  table: 'usersalesmanmap',
  prefix: 'usm_',
  key: ['user_no', 'slmn_no'],
  columns: {
    user_no: { type: 'reference', to: 'User' },
    slmn_no: { type: 'reference', to: 'SalesMan', label: 'Salesman' },
  },
  writers: 'administrators',
}
